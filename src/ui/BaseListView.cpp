/*
 * Lays item widgets out in a row or a grid inside a scroll area and keeps track of which are
 * selected. setItems() takes the whole ordered set, drops what is gone, connects what is new and
 * lets placeItems() set the positions. A click on an item arrives in handleItemClicked(), which
 * updates the selection before it calls the hooks and emits the signal. The selection itself lives
 * in the items, and the view finds it by asking them in list order. On a resize the items may
 * change size and are placed again, after which the scroll position is restored.
 */
#include "ui/BaseListView.h"

#include "commands/CommandManager.h"

#include <QScrollBar>
#include <QVBoxLayout>
#include <algorithm>
#include <unordered_set>

BaseListView::BaseListView(ScrollDirection direction, QWidget* parent)
    : QWidget(parent)
    , scrollArea(new ScrollArea)
    , m_direction(direction)
    , m_content(new QWidget)
    , m_emptyPanel(new QWidget)
    , m_emptyLabel(new QLabel) {
    setAttribute(Qt::WA_StyledBackground);
    // Hidden scroll bars keep their range and value, so scrollBar() can still read and set the
    // position.
    scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scrollArea->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scrollArea->setFrameStyle(QFrame::NoFrame);
    scrollArea->setWidget(m_content);

    auto* const emptyLayout = new QVBoxLayout(m_emptyPanel);
    emptyLayout->addWidget(m_emptyLabel, 0, Qt::AlignCenter);
    setEmptyText("No items to display");

    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(scrollArea);
    layout->addWidget(m_emptyPanel);
    showEmptyState();
}

void BaseListView::setItems(const std::vector<BaseListItem*>& newItems) {
    const std::unordered_set<BaseListItem*> kept(newItems.begin(), newItems.end());
    for (BaseListItem* item : items)
        if (!kept.contains(item))
            drop(item);
    items = newItems;
    for (BaseListItem* item : items)
        if (item->parentWidget() != m_content) {
            item->setParent(m_content);
            connect(item, &BaseListItem::itemClicked, this, &BaseListView::handleItemClicked);
            connect(item, &BaseListItem::itemDoubleClicked, this, &BaseListView::handleItemDoubleClicked);
        }
    placeItems();
    if (autoSelectFirst && !items.empty() && !selectedItem()) {
        // Subclasses hear of this selection through onItemClicked(), but itemClicked() is not
        // emitted and onSelectionChanged() is not called.
        selectOnly(0);
        onItemClicked(0);
    }
}

void BaseListView::clear() {
    setItems({});
}

void BaseListView::drop(BaseListItem* item) {
    // A pointer left here would dangle once the item is deleted.
    if (m_anchor == item)
        m_anchor = nullptr;
    item->disconnect(this);
    item->setParent(nullptr);
    // Deletion waits for the event loop, so an item may be dropped while one of its own signals is
    // still being handled.
    item->deleteLater();
}

void BaseListView::placeItems() {
    const int count = static_cast<int>(items.size());
    const QSize step = itemSize + spacing;
    const bool grid = m_direction == ScrollDirection::Vertical;
    if (grid && count > 0)
        columns = std::max(1, (width() + spacing.width()) / step.width());
    const int perRow = grid ? columns : count;
    for (int i = 0; i < count; ++i) {
        // In a grid of 4 columns, item 5 goes to column 5 % 4 = 1 and row 5 / 4 = 1. In a single
        // row perRow equals count, so the row is 0 throughout.
        items[static_cast<size_t>(i)]->move(i % perRow * step.width(), i / perRow * step.height());
        // setParent() hides a widget, so new items have to be shown explicitly.
        items[static_cast<size_t>(i)]->show();
    }
    if (count == 0)
        m_content->setFixedSize(0, 0);
    else if (grid)
        m_content->setFixedSize(width(), (count + columns - 1) / columns * step.height());
    else
        m_content->setFixedSize(count * step.width(), itemSize.height());
    showEmptyState();
}

void BaseListView::showEmptyState() {
    m_emptyPanel->setVisible(items.empty());
    scrollArea->setVisible(!items.empty());
}

BaseListItem* BaseListView::findItem(const std::string& key) const {
    const auto item = std::ranges::find(items, key, &BaseListItem::key);
    return item == items.end() ? nullptr : *item;
}

int BaseListView::indexOf(const BaseListItem* item) const {
    const auto found = std::ranges::find(items, item);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

BaseListItem* BaseListView::selectedItem() const {
    const auto item = std::ranges::find_if(items, &BaseListItem::isSelected);
    return item == items.end() ? nullptr : *item;
}

int BaseListView::selectedIndex() const {
    return indexOf(selectedItem());
}

std::vector<BaseListItem*> BaseListView::selectedItems() const {
    std::vector<BaseListItem*> selected;
    std::ranges::copy_if(items, std::back_inserter(selected), &BaseListItem::isSelected);
    return selected;
}

// An index that matches no item, such as -1, deselects everything.
void BaseListView::selectOnly(int index) {
    for (int i = 0; i < static_cast<int>(items.size()); ++i) {
        BaseListItem* const item = items[static_cast<size_t>(i)];
        item->setSelected(i == index);
        if (i == index)
            scrollTo(item);
    }
}

void BaseListView::selectIndex(int index) {
    if (index < 0 || index >= static_cast<int>(items.size()))
        return;
    // With multiSelect on, the click handling below does not scroll, so this call is what brings
    // the item into view.
    selectOnly(index);
    handleItemClicked(items[static_cast<size_t>(index)]);
}

void BaseListView::clearSelection() {
    for (BaseListItem* item : items)
        item->setSelected(false);
    onSelectionChanged();
}

void BaseListView::setContextTargets(const std::vector<std::string>& keys) {
    for (BaseListItem* item : items)
        item->setContextTarget(std::ranges::find(keys, item->key()) != keys.end());
}

void BaseListView::handleItemClicked(BaseListItem* item) {
    // The index is taken before the hooks run, and an item that is not in the list changes no
    // selection.
    if (const int index = indexOf(item); index >= 0) {
        selectByClick(item);
        onItemClicked(index);
        Q_EMIT itemClicked(index);
    }
    onSelectionChanged();
}

void BaseListView::handleItemDoubleClicked(BaseListItem* item) {
    if (const int index = indexOf(item); index >= 0)
        onItemDoubleClicked(index);
}

void BaseListView::selectByClick(BaseListItem* item) {
    if (!multiSelect) {
        selectOnly(indexOf(item));
        return;
    }
    const ModifierSet& held = CommandManager::instance().pressedModifiers();
    const bool shift = held.contains(HotkeyModifier::Shift);
    const bool ctrl = held.contains(HotkeyModifier::Ctrl);
    // Shift alone selects a range and leaves m_anchor in place, so the next range starts at the
    // same item. With the anchor at 2, a Shift click on 5 selects 2 to 5, and one on 1 then
    // selects 1 to 2.
    if (shift && !ctrl) {
        selectRange(m_anchor, item);
        return;
    }
    m_anchor = item;
    // Ctrl alone toggles the item and leaves the others as they are. Neither key, or both
    // together, selects just this item.
    if (ctrl && !shift)
        item->setSelected(!item->isSelected());
    else
        for (BaseListItem* other : items)
            other->setSelected(other == item);
}

void BaseListView::selectRange(const BaseListItem* from, const BaseListItem* to) {
    // The braces matter: this form of minmax returns values, while the one with two arguments
    // would return references to temporaries that are already gone. A null or unknown item has
    // index -1, which becomes first and leaves the selection unchanged.
    const auto [first, last] = std::minmax({indexOf(from), indexOf(to)});
    if (first < 0)
        return;
    for (int i = 0; i < static_cast<int>(items.size()); ++i)
        items[static_cast<size_t>(i)]->setSelected(i >= first && i <= last);
}

void BaseListView::focusOutEvent(QFocusEvent* event) {
    QWidget::focusOutEvent(event);
    // After this a Shift click has no start and selects nothing until another click sets the
    // anchor.
    m_anchor = nullptr;
}

void BaseListView::showEvent(QShowEvent*) {
    if (BaseListItem* const selected = selectedItem())
        scrollTo(selected);
}

void BaseListView::resizeEvent(QResizeEvent*) {
    // While the items change their size, the same part of the list stays in view.
    const std::optional<Anchorage> anchorage = adaptiveItemSize ? visibleAnchorage() : std::nullopt;
    if (adaptiveItemSize && computeItemSize() != itemSize) {
        itemSize = computeItemSize();
        for (BaseListItem* item : items)
            item->setItemSize(itemSize);
    }
    // Needed even when the item size stays the same, since the number of columns depends on the
    // width. It must also come before the scrolling, because startOf() reads the new positions.
    placeItems();
    // An item that started at 440 with the view at 460 has the offset 20; if it now starts at 480,
    // the view goes to 500.
    if (anchorage)
        scrollBar()->setValue(startOf(items[static_cast<size_t>(anchorage->index)]) + anchorage->offset);
}

QScrollBar* BaseListView::scrollBar() const {
    return m_direction == ScrollDirection::Vertical ? scrollArea->verticalScrollBar()
                                                    : scrollArea->horizontalScrollBar();
}

int BaseListView::startOf(const BaseListItem* item) const {
    return m_direction == ScrollDirection::Vertical ? item->y() : item->x();
}

std::optional<BaseListView::Anchorage> BaseListView::visibleAnchorage() const {
    const bool vertical = m_direction == ScrollDirection::Vertical;
    const int position = scrollBar()->value();
    const int extent = vertical ? scrollArea->viewport()->height() : scrollArea->viewport()->width();
    const auto endsBehindStart = [&](const BaseListItem* item) {
        // An item that ends exactly at the scroll position is out of view and does not count.
        return startOf(item) + (vertical ? item->height() : item->width()) > position;
    };
    const BaseListItem* reference = selectedItem();
    // The selected item is the reference while any part of it is visible, otherwise the first item
    // that reaches into view.
    if (!reference || !endsBehindStart(reference) || startOf(reference) >= position + extent) {
        const auto first = std::ranges::find_if(items, endsBehindStart);
        if (first == items.end())
            return {};
        reference = *first;
    }
    // The offset is negative when the item starts inside the view: position 200 and start 250 give
    // -50.
    return Anchorage{indexOf(reference), position - startOf(reference)};
}
