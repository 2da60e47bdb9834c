/*
 * Gives list entries their selected and hovered look and turns mouse input into signals. The item
 * only reports clicks; the list decides what gets selected and calls setSelected() in return.
 */
#include "ui/kit/BaseListItem.h"

#include "app/StyleSheet.h"
#include "ui/kit/BaseListView.h"

#include <QMouseEvent>
#include <QPointer>
#include <QStyleOption>
#include <QStylePainter>

BaseListItem::BaseListItem(QSize size, QWidget* parent)
    : QWidget(parent) {
    setFixedSize(size);
}

void BaseListItem::setSelected(bool selected) {
    if (selected == m_selected)
        return;
    m_selected = selected;
    update();
    // Style rules that depend on a property take effect only after polishing anew.
    for (QWidget* widget : polishTargets) {
        widget->setProperty("selected", selected);
        repolish(widget);
    }
}

bool BaseListItem::isContextTarget() const {
    return findChild<QWidget*>(QStringLiteral("ContextTargetFrame"), Qt::FindDirectChildrenOnly);
}

bool BaseListItem::event(QEvent* event) {
    if (event->type() == QEvent::Show || event->type() == QEvent::Move)
        noticeThatMouseHasLeft();
    return QWidget::event(event);
}

void BaseListItem::noticeThatMouseHasLeft() {
    // Covers items that scroll away under a resting mouse, or whose context menu took the leave
    // event.
    if (underMouse() && !rect().contains(mapFromGlobal(QCursor::pos()))) {
        setAttribute(Qt::WA_UnderMouse, false);
        update();
    }
}

void BaseListItem::paintEvent(QPaintEvent*) {
    // Told to the style in this way, since lists may select thousands at once: another value of a property
    // would need each item to be styled anew.
    QStyleOption option;
    option.initFrom(this);
    option.state.setFlag(QStyle::State_Selected, m_selected);
    QStylePainter(this).drawPrimitive(QStyle::PE_Widget, option);
}

void BaseListItem::mousePressEvent(QMouseEvent* event) {
    // The event stays accepted for other buttons too, so presses don't reach the list behind.
    if (event->button() == Qt::LeftButton)
        Q_EMIT itemClicked(this);
}

void BaseListItem::contextMenuEvent(QContextMenuEvent* event) {
    // The item may be deleted while its menu is open, hence the guard.
    const QPointer present(this);
    showContextMenu(event);
    if (present)
        noticeThatMouseHasLeft();
}

void BaseListItem::mouseDoubleClickEvent(QMouseEvent*) {
    Q_EMIT itemDoubleClicked(this);
}

BaseListView* parentListView(const QObject* object) {
    QObject* ancestor = object->parent();
    while (ancestor && !qobject_cast<BaseListView*>(ancestor))
        ancestor = ancestor->parent();
    // The loop ends at a BaseListView or at null, so the cast holds.
    return static_cast<BaseListView*>(ancestor);
}
