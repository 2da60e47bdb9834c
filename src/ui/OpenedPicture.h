#pragma once

#include "app/Subject.h"

#include <QWidget>

/// Shows the picture being edited, as large as it fits, until there is an editor.
class OpenedPicture : public QWidget {
    Q_OBJECT

public:
    explicit OpenedPicture(QWidget* parent = nullptr);

    /// Pictures without edits of their own get a film look.
    static void open(const std::string& path);

protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void requestPicture();

    Subscriptions m_subscriptions;
};
