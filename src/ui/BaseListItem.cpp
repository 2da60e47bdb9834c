/*
 * Gives list items their selected look, their context menu frame and their click signals. An item
 * does not select itself on a click; it emits a signal, and whoever handles that calls
 * setSelected().
 */
#include "ui/BaseListItem.h"

#include "app/StyleSheet.h"
#include "ui/BaseListView.h"

#include <QMouseEvent>

BaseListItem::BaseListItem(QSize size, QWidget* parent)
    : QWidget(parent) {
    setAttribute(Qt::WA_StyledBackground);
    setFixedSize(size);
}

void BaseListItem::setSelected(bool selected) {
    if (selected == m_selected)
        return;
    m_selected = selected;
    for (QWidget* widget : polishTargets) {
        // Style sheet rules that test a property take effect on a change only after the widget is
        // polished again.
        widget->setProperty("selected", selected);
        repolish(widget);
    }
}

void BaseListItem::setContextTarget(bool on) {
    if (on && !m_contextTargetFrame) {
        m_contextTargetFrame = new QWidget(this);
        m_contextTargetFrame->setObjectName(QStringLiteral("ContextTargetFrame"));
        m_contextTargetFrame->setAttribute(Qt::WA_StyledBackground);
        m_contextTargetFrame->setAttribute(Qt::WA_TransparentForMouseEvents);
    }
    if (!m_contextTargetFrame)
        return;
    // The frame is no part of a layout, so each call fits it to the item's current size.
    m_contextTargetFrame->setGeometry(rect());
    m_contextTargetFrame->raise();
    m_contextTargetFrame->setVisible(on);
}

void BaseListItem::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton)
        Q_EMIT itemClicked(this);
}

void BaseListItem::mouseDoubleClickEvent(QMouseEvent*) {
    Q_EMIT itemDoubleClicked(this);
}

BaseListView* parentListView(const QObject* object) {
    QObject* ancestor = object->parent();
    while (ancestor && !qobject_cast<BaseListView*>(ancestor))
        ancestor = ancestor->parent();
    // The loop ends at null or at an object that qobject_cast accepted, so the static cast holds.
    return static_cast<BaseListView*>(ancestor);
}
