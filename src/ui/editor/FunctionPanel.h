#pragma once

#include "app/Subject.h"

#include <QWidget>
#include <string>
#include <utility>
#include <vector>

/// The left column: one of its pages, which lie upon each other.
class FunctionPanel final : public QWidget {
    Q_OBJECT

public:
    explicit FunctionPanel(QWidget* parent = nullptr);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void showPage(const std::string& name);

    std::vector<std::pair<std::string, QWidget*>> m_pages;
    Subscriptions m_subscriptions;
};
