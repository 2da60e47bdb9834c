#pragma once

#include "ui/kit/BaseListView.h"

/// The images that are open in the editor; a click on one makes it the active one.
class FilmStrip final : public BaseListView {
    Q_OBJECT

public:
    explicit FilmStrip(QWidget* parent = nullptr);

protected:
    void onItemClicked(int index) override;
    QSize computeItemSize() const override;

private:
    void refresh();
    void activateSelected();

    QTimer m_activateTimer;
};
