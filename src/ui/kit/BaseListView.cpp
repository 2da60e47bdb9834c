/*
 * Lays out items in a scrolling grid or row and handles selection, navigation and scroll position.
 * Items come in one of two ways: setItems() takes finished widgets, while setKeys() takes only
 * keys and has widgets made for what is in view, then for its surroundings when the event loop is
 * idle. In the second case a slot in items may be null, and widgets that are no longer needed are
 * reused for other keys. Both ways end in setOrder(), which keeps keys, items and the index map in
 * step and then places everything. Clicks go through selectByClick() and then reportClick().
 */
#include "ui/kit/BaseListView.h"

#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"

#include <QCoreApplication>
#include <QScrollBar>
#include <QVBoxLayout>
#include <algorithm>
#include <numeric>
#include <unordered_set>

namespace {
/// On each side of the visible part, in its size: items that are ready when the user scrolls on.
constexpr double surroundings = 0.5;
// Pixels that scrollTo() leaves free beside the item it brings into view.
constexpr int scrollMargin = 50;
} // namespace

BaseListView::BaseListView(ScrollDirection direction, QWidget* parent)
    : QWidget(parent)
    , scrollArea(new ScrollArea)
    , itemParent(new QWidget)
    , m_direction(direction)
    , m_emptyPanel(new QWidget)
    , m_emptyLabel(new QLabel) {
    setAttribute(Qt::WA_StyledBackground);
    // The bars are hidden but still hold the position and range that the rest of the class works
    // with.
    scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scrollArea->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scrollArea->setFrameStyle(QFrame::NoFrame);
    scrollArea->setWidget(itemParent);
    connect(scrollBar(), &QScrollBar::valueChanged, this, &BaseListView::showVisible);
    connect(scrollBar(), &QScrollBar::rangeChanged, this, &BaseListView::showVisible);
    m_surroundingsTimer.setSingleShot(true);
    connect(&m_surroundingsTimer, &QTimer::timeout, this, &BaseListView::showSurroundings);

    auto* const emptyLayout = new QVBoxLayout(m_emptyPanel);
    emptyLayout->addWidget(m_emptyLabel, 0, Qt::AlignCenter);
    m_emptyLabel->setTextFormat(Qt::PlainText);
    setEmptyText(tr("No items to display"));

    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(scrollArea);
    layout->addWidget(m_emptyPanel);
    placeItems();
}

void BaseListView::setItems(const std::vector<BaseListItem*>& newItems) {
    // Items that appear in the new list too are kept; the others are dropped before the order
    // changes.
    const std::unordered_set<BaseListItem*> kept(newItems.begin(), newItems.end());
    for (BaseListItem* item : items)
        if (!kept.contains(item))
            drop(item);
    std::vector<std::string> newKeys;
    newKeys.reserve(newItems.size());
    for (BaseListItem* item : newItems) {
        adopt(item);
        newKeys.push_back(item->key());
    }
    setOrder(std::move(newKeys), newItems);
    selectAutomatically();
}

void BaseListView::setKeys(const std::vector<std::string>& newKeys) {
    m_long = true;
    if (newKeys != keys) {
        // Holds the existing items by their old keys. Each one found under a new key is taken out,
        // so the rest are those that no new key claims.
        std::unordered_map<std::string, BaseListItem*> present;
        for (std::size_t i = 0; i < items.size(); ++i)
            if (items[i])
                present.emplace(keys[i], items[i]);
        const std::size_t shown = present.size();
        std::vector<BaseListItem*> newItems(newKeys.size());
        for (std::size_t i = 0; i < newKeys.size() && !present.empty(); ++i)
            if (const auto item = present.extract(newKeys[i]))
                newItems[i] = item.mapped();
        // An item with an open menu must not turn into another entry, so it is dropped. The others
        // wait for takeUnused().
        for (const auto& [key, item] : present)
            if (item->isContextTarget())
                drop(item);
            else
                m_unused.push_back(item);
        setOrder(newKeys, std::move(newItems));
        // What was in view is gone, so this is another list.
        if (shown > 0 && present.size() == shown)
            scrollBar()->setValue(0);
        // Hidden only now, since setOrder() has already put some of them to use in the visible
        // part.
        for (BaseListItem* item : m_unused)
            item->hide();
    }
    // Needed for unchanged keys too, as the selection may differ even then.
    showSelection();
    selectAutomatically();
}

void BaseListView::setKeysAround(const std::vector<std::string>& newKeys) {
    // Keeps the view steady when entries are added or removed around it. If the position is 250
    // and the first visible item starts at 200, the offset is 50; if that item starts at 600
    // afterwards, the position becomes 650. If it is gone, the next visible key that still exists
    // takes its place.
    const Range seen = inView(0);
    const std::vector<std::string> seenKeys(keys.begin() + seen.first, keys.begin() + seen.last);
    const int offset = seenKeys.empty() ? 0 : scrollBar()->value() - startOf(seen.first);
    setKeys(newKeys);
    const auto kept = std::ranges::find_if(seenKeys, [this](const auto& key) { return findIndex(key) >= 0; });
    if (kept != seenKeys.end())
        scrollBar()->setValue(startOf(findIndex(*kept)) + offset);
}

void BaseListView::setOrder(std::vector<std::string> newKeys, std::vector<BaseListItem*> newItems) {
    keys = std::move(newKeys);
    items = std::move(newItems);
    m_indices.clear();
    // emplace() keeps the first index if a key occurs twice.
    for (int i = 0; i < count(); ++i)
        m_indices.emplace(keys[static_cast<std::size_t>(i)], i);
    placeItems();
}

void BaseListView::selectAutomatically() {
    // Tells onItemClicked() only: neither the itemClicked signal nor onSelectionChanged() follows,
    // unlike after a real click.
    if (autoSelectFirst && !items.empty() && selectedIndex() < 0) {
        selectOnly(0);
        onItemClicked(0);
    }
}

void BaseListView::clear() {
    m_anchor.reset();
    // The unused items are widgets of this list too, so they join the others to be dropped in the
    // same loop.
    items.insert(items.end(), m_unused.begin(), m_unused.end());
    m_unused.clear();
    for (BaseListItem* item : items)
        if (item)
            drop(item);
    setOrder({}, {});
}

void BaseListView::makeItemsAnew(QSize newSize) {
    // Taken first, since it depends on the old item size and the old selection. The emptied slots
    // are filled again by showVisible(), which does so only for lists given by keys.
    const std::optional<Anchorage> anchorage = visibleAnchorage();
    for (auto* all : {&items, &m_unused})
        for (BaseListItem*& item : *all)
            if (item)
                drop(std::exchange(item, nullptr));
    m_unused.clear();
    itemSize = newSize;
    placeItems();
    scrollTo(anchorage);
}

void BaseListView::adopt(BaseListItem* item) {
    if (item->parentWidget() != itemParent)
        item->setParent(itemParent);
    // Items that are kept or reused pass here again; without the unique connection, one click
    // would be handled several times.
    connect(item, &BaseListItem::itemClicked, this, &BaseListView::handleItemClicked, Qt::UniqueConnection);
    connect(item, &BaseListItem::itemDoubleClicked, this, &BaseListView::handleItemDoubleClicked,
            Qt::UniqueConnection);
}

void BaseListView::drop(BaseListItem* item) {
    item->disconnect(this);
    item->setParent(nullptr);
    // Deletion waits for the event loop, since this may run during a signal of the same item.
    item->deleteLater();
}

void BaseListView::placeItems() {
    const QSize step = itemSize + spacing;
    // The last column needs no spacing after it, so one is added to the width: 320 wide with items
    // of 100 and a spacing of 10 gives 330 / 110 = 3 columns.
    if (vertical() && !items.empty())
        columns = std::max(1, (width() + spacing.width()) / step.width());
    if (items.empty())
        itemParent->setFixedSize(0, 0);
    else if (vertical())
        itemParent->setFixedSize(width(), (count() + columns - 1) / columns * step.height());
    else
        itemParent->setFixedSize(count() * step.width(), itemSize.height());
    for (int i = 0; i < count(); ++i)
        place(i);
    m_emptyPanel->setVisible(items.empty());
    scrollArea->setVisible(!items.empty());
    // Last, because it relies on the columns and the size set above.
    showVisible();
}

void BaseListView::place(int index) {
    BaseListItem* const item = items[static_cast<std::size_t>(index)];
    if (!item)
        return;
    item->move(cell(index).topLeft());
    item->show();
}

void BaseListView::showVisible() {
    if (!m_long || items.empty())
        return;
    const Range range = inView(0);
    for (int i = range.first; i < range.last; ++i)
        makeItem(i);
    // A timeout of zero lets pending events go first, so scrolling comes before making items
    // ahead.
    m_surroundingsTimer.start(0);
}

void BaseListView::showSurroundings() {
    // One line at a time, so that nothing has to wait for it.
    const Range range = inView(surroundings);
    const auto begin = items.begin() + range.first;
    const auto end = items.begin() + range.last;
    const auto missing = std::find(begin, end, nullptr);
    if (missing == end)
        return;
    // With 4 columns and the first gap at 9, this makes 9 to 12, then starts the timer again. It
    // ends when the range has no gap left.
    const int first = static_cast<int>(missing - items.begin());
    for (int i = first; i < std::min(range.last, first + std::max(columns, 1)); ++i)
        makeItem(i);
    m_surroundingsTimer.start(0);
}

void BaseListView::makeItem(int index) {
    const auto at = static_cast<std::size_t>(index);
    if (items[at])
        return;
    BaseListItem* const item = itemFor(keys[at], takeUnused());
    adopt(item);
    // Stored before isSelected() is asked, since that reads the item in this slot.
    items[at] = item;
    item->setSelected(isSelected(index));
    place(index);
}

BaseListItem* BaseListView::takeUnused() {
    if (!m_unused.empty()) {
        BaseListItem* const item = m_unused.back();
        m_unused.pop_back();
        return item;
    }
    // What has left the surroundings stays as it is until it is needed elsewhere.
    const Range needed = inView(surroundings);
    // Only items outside the surroundings are taken. Otherwise showSurroundings() would open a new
    // gap for each one it fills and never finish.
    for (int i = 0; i < count(); ++i) {
        BaseListItem*& item = items[static_cast<std::size_t>(i)];
        if (item && !needed.contains(i) && !item->isContextTarget())
            return std::exchange(item, nullptr);
    }
    // With null, itemFor() has nothing to reuse and has to provide a new item.
    return nullptr;
}

int BaseListView::findIndex(const std::string& key) const {
    const auto index = m_indices.find(key);
    return index == m_indices.end() ? -1 : index->second;
}

BaseListItem* BaseListView::findItem(const std::string& key) const {
    // Null also stands for a key whose item has not been made yet.
    const int index = findIndex(key);
    return index < 0 ? nullptr : items[static_cast<std::size_t>(index)];
}

int BaseListView::indexOf(const BaseListItem* item) const {
    // Null is ruled out first, since it would match an empty slot.
    const auto found = item ? std::ranges::find(items, item) : items.end();
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

bool BaseListView::isSelected(int index) const {
    return items[static_cast<std::size_t>(index)]->isSelected();
}

void BaseListView::setSelection(const std::vector<int>& indices) {
    // The indices must be in ascending order for the binary search, and each slot must have an
    // item.
    for (int i = 0; i < count(); ++i)
        items[static_cast<std::size_t>(i)]->setSelected(std::ranges::binary_search(indices, i));
}

void BaseListView::showSelection() {
    for (int i = 0; i < count(); ++i)
        if (BaseListItem* const item = items[static_cast<std::size_t>(i)])
            item->setSelected(isSelected(i));
}

int BaseListView::selectedIndex() const {
    for (int i = 0; i < count(); ++i)
        if (isSelected(i))
            return i;
    return -1;
}

BaseListItem* BaseListView::selectedItem() const {
    const int index = selectedIndex();
    return index < 0 ? nullptr : items[static_cast<std::size_t>(index)];
}

void BaseListView::selectOnly(int index) {
    const bool exists = index >= 0 && index < count();
    // An index out of range clears the selection.
    setSelection(exists ? std::vector{index} : std::vector<int>());
    if (exists)
        scrollTo(index);
}

void BaseListView::selectIndex(int index) {
    if (index < 0 || index >= count())
        return;
    // Acts like a plain click: the item also becomes the anchor for a later Shift click.
    selectOnly(index);
    m_anchor = keys[static_cast<std::size_t>(index)];
    reportClick(index);
}

void BaseListView::selectNeighbour(int distance) {
    // At either end the same item is selected and reported again: from 9 of 10 items, a distance
    // of 1 stays at 9. canNavigate() makes sure that the list isn't empty, which the clamp relies
    // on.
    if (canNavigate())
        selectIndex(std::clamp(selectedIndex() + distance, 0, count() - 1));
}

bool BaseListView::canNavigate() {
    if (!isVisible() || items.empty())
        return false;
    if (selectedIndex() >= 0)
        return true;
    // With nothing selected, the first step only selects the first item, without reporting it, and
    // the caller doesn't move on.
    selectOnly(0);
    return false;
}

void BaseListView::clearSelection() {
    setSelection({});
    onSelectionChanged();
}

void BaseListView::handleItemClicked(BaseListItem* item) {
    if (const int index = indexOf(item); index >= 0) {
        selectByClick(index);
        reportClick(index);
    } else
        onSelectionChanged();
}

void BaseListView::reportClick(int index) {
    onItemClicked(index);
    Q_EMIT itemClicked(index);
    onSelectionChanged();
}

void BaseListView::handleItemDoubleClicked(BaseListItem* item) {
    if (const int index = indexOf(item); index >= 0)
        onItemDoubleClicked(index);
}

void BaseListView::selectByClick(int index) {
    if (!multiSelect) {
        selectOnly(index);
        return;
    }
    const ModifierSet held = CommandManager::instance().pressedModifiers();
    const bool shift = held.testFlag(HotkeyModifier::Shift);
    const bool ctrl = held.testFlag(HotkeyModifier::Ctrl);
    std::vector<int> selection;
    // Shift selects from the anchor to the click: anchor 7 and click 4 give four indices, 4 to 7.
    // The anchor stays, so the next Shift click starts from it again. Without an anchor, or if its
    // key has left the list, nothing changes.
    if (shift && !ctrl) {
        const int start = m_anchor ? findIndex(*m_anchor) : -1;
        if (start < 0)
            return;
        selection.resize(static_cast<std::size_t>(std::abs(index - start)) + 1);
        std::iota(selection.begin(), selection.end(), std::min(index, start));
    } else {
        // Kept as a key, so that it still means the same item after the order has changed.
        m_anchor = keys[static_cast<std::size_t>(index)];
        const bool toggle = ctrl && !shift;
        // Ctrl flips the clicked item and keeps the others: with 2 and 5 selected, a click on 3
        // gives 2, 3, 5 and one on 5 leaves 2. Otherwise only the clicked item is selected. The
        // loop yields the ascending order that setSelection() needs.
        for (int i = 0; i < count(); ++i)
            if (i == index ? !toggle || !isSelected(i) : toggle && isSelected(i))
                selection.push_back(i);
    }
    setSelection(selection);
}

void BaseListView::mousePressEvent(QMouseEvent*) {
    browserFoldersModel().clearSelection();
}

void BaseListView::focusOutEvent(QFocusEvent* event) {
    QWidget::focusOutEvent(event);
    m_anchor.reset();
}

void BaseListView::showEvent(QShowEvent*) {
    scrollToSelected();
}

void BaseListView::scrollToSelected() {
    if (const int selected = selectedIndex(); selected >= 0)
        scrollTo(selected);
}

void BaseListView::centreSelected() {
    // An item from 1000 to 1100 in a view of 400 gives 850, which leaves 150 on both sides.
    if (const int selected = selectedIndex(); selected >= 0 && !isInView(selected, visibleLength()))
        scrollBar()->setValue((startOf(selected) + endOf(selected) - visibleLength()) / 2);
}

void BaseListView::resizeEvent(QResizeEvent* event) {
    // The same part of the list stays in view, also with larger items or more of them in a line.
    const std::optional<Anchorage> anchorage = visibleAnchorage();
    const int selected = selectedIndex();
    const int lengthBefore = vertical() ? event->oldSize().height() : event->oldSize().width();
    // If the list has become shorter and the selected item was wholly in view before, it is
    // brought back into view below. The visible length is already the new one here, hence the old
    // one from the event.
    const bool selectionStays =
        selected >= 0 && visibleLength() < lengthBefore && isInView(selected, lengthBefore);
    if (adaptiveItemSize && computeItemSize() != itemSize) {
        itemSize = computeItemSize();
        // Unused items are resized too, since they may be placed later without being made anew.
        for (const auto* all : {&items, &m_unused})
            for (BaseListItem* item : *all)
                if (item)
                    item->setItemSize(itemSize);
    }
    placeItems();
    scrollTo(anchorage);
    if (selectionStays)
        scrollTo(selected);
}

void BaseListView::wheelEvent(QWheelEvent* event) {
    // The scroll area leaves what would scroll it upwards or downwards.
    if (!vertical())
        QCoreApplication::sendEvent(scrollBar(), event);
}

QScrollBar* BaseListView::scrollBar() const {
    return vertical() ? scrollArea->verticalScrollBar() : scrollArea->horizontalScrollBar();
}

int BaseListView::visibleLength() const {
    const QSize size = scrollArea->viewport()->size();
    return vertical() ? size.height() : size.width();
}

bool BaseListView::isInView(int index, int length) const {
    const int position = scrollBar()->value();
    return startOf(index) >= position && endOf(index) <= position + length;
}

void BaseListView::scrollTo(int index) {
    if (isInView(index, visibleLength()))
        return;
    const int extent = visibleLength();
    const int position = scrollBar()->value();
    const int start = startOf(index);
    const int end = endOf(index);
    // Centred if the item doesn't fit with both margins: 320 + 100 is more than 400. Otherwise it
    // moves just far enough: in a view of 400 at position 0, an item from 600 to 700 gives 350 and
    // ends 50 before the edge.
    if (end - start + 2 * scrollMargin > extent)
        scrollBar()->setValue((start + end - extent) / 2);
    else
        scrollBar()->setValue(start < position ? start - scrollMargin : end + scrollMargin - extent);
}

void BaseListView::scrollTo(const std::optional<Anchorage>& anchorage) {
    if (anchorage)
        scrollBar()->setValue(startOf(anchorage->index) + anchorage->offset);
}

QRect BaseListView::cell(int index) const {
    const QSize step = itemSize + spacing;
    // With 3 columns, index 7 lies in column 1 of row 2, both counted from 0.
    const QPoint place = vertical() ? QPoint(index % columns, index / columns) : QPoint(index, 0);
    return {{place.x() * step.width(), place.y() * step.height()}, itemSize};
}

int BaseListView::startOf(int index) const {
    return vertical() ? cell(index).top() : cell(index).left();
}

int BaseListView::endOf(int index) const {
    // The spacing after the item doesn't count.
    return startOf(index) + (vertical() ? itemSize.height() : itemSize.width());
}

BaseListView::Range BaseListView::inView(double around) const {
    const QSize step = itemSize + spacing;
    const int stepLength = vertical() ? step.height() : step.width();
    const int perLine = vertical() ? columns : 1;
    const int margin = static_cast<int>(around * visibleLength());
    const int start = scrollBar()->value() - margin;
    const int end = scrollBar()->value() + visibleLength() + margin;
    // Whole lines, the first rounded down and the end, which is exclusive, rounded up. With steps
    // of 110, 3 columns, position 250 and a length of 400, the range is 6 to 18. A start before
    // the list is clamped to 0.
    return {std::clamp(start / stepLength * perLine, 0, count()),
            std::clamp((end + stepLength - 1) / stepLength * perLine, 0, count())};
}

std::optional<BaseListView::Anchorage> BaseListView::visibleAnchorage() const {
    if (items.empty())
        return {};
    const int position = scrollBar()->value();
    int reference = selectedIndex();
    // The selected item is the reference if any part of it is visible, otherwise the first item
    // that ends below the position.
    if (reference < 0 || endOf(reference) <= position || startOf(reference) >= position + visibleLength()) {
        reference = 0;
        while (reference < count() && endOf(reference) <= position)
            ++reference;
        if (reference == count())
            return {};
    }
    // The offset is negative if the item starts after the position: at 250 with a start of 330 it
    // is -80, so a new start of 400 leads to 320.
    return Anchorage{reference, position - startOf(reference)};
}
