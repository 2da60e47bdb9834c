#pragma once

#include "app/Subject.h"

#include <QWidget>
#include <string>
#include <vector>

class BaseListView;

/// One tile or row of a list.
class BaseListItem : public QWidget {
    Q_OBJECT

public:
    BaseListItem(QSize size, QWidget* parent = nullptr);

    /// What tells the item from the others of its list.
    virtual std::string key() const = 0;

    bool isSelected() const { return m_selected; }
    virtual void setSelected(bool selected);
    virtual void setItemSize(QSize size) { setFixedSize(size); }

    /// Whether an open context menu acts on the item, which wears its frame then.
    bool isContextTarget() const;

Q_SIGNALS:
    void itemClicked(BaseListItem* item);
    void itemDoubleClicked(BaseListItem* item);

protected:
    virtual void showContextMenu(QContextMenuEvent*) {}

    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent*) override {}
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

    Subscriptions subscriptions;
    /// Parts whose look follows the selection too, by their property of that name.
    std::vector<QWidget*> polishTargets;

private:
    /// Without events, items would keep their hovered look.
    void noticeThatMouseHasLeft();

    bool m_selected = false;
};

/// The list that the object lies in, or null.
BaseListView* parentListView(const QObject* object);
