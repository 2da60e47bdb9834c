/*
 * Checks how the list places, keeps, selects and scrolls its items, with items named by single
 * letters so that a string describes a whole list. The helper list turns such strings into items
 * and its state back into strings, and records the index of each click it is told of. Clicks are
 * sent straight to an item, so most tests never show the list.
 */
#include "ui/BaseListView.h"
#include "commands/CommandManager.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QScrollBar>
#include <gmock/gmock.h>

namespace {
struct Item : BaseListItem {
    explicit Item(char letter)
        : BaseListItem({80, 60})
        , m_name(letter) {}
    std::string key() const override { return {m_name}; }
    const char m_name;
};

struct List : BaseListView {
    explicit List(ScrollDirection direction)
        : BaseListView(direction) {
        itemSize = {80, 60};
        spacing = {4, 6};
        resize(200, 100);
    }
    void fill(const std::string& names) {
        std::vector<BaseListItem*> wanted;
        for (const char name : names) {
            // Handing the known item in again, instead of a new one with the same key, is what
            // lets it keep its identity and selection.
            BaseListItem* const known = findItem({name});
            wanted.push_back(known ? known : new Item(name));
        }
        setItems(wanted);
    }
    void click(char name, std::vector<int> heldKeys = {}) {
        // The mouse event itself carries no modifiers: held keys reach the list by way of the
        // command manager. They are reset after the click, or the next one would still count as
        // made with them.
        for (const int key : heldKeys)
            CommandManager::instance().handleKeyEvent(key, QEvent::KeyPress);
        QMouseEvent press(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(findItem({name}), &press);
        CommandManager::instance().resetModifiers();
    }
    std::string selected() const {
        std::string names;
        for (const BaseListItem* item : selectedItems())
            names += item->key();
        return names;
    }
    std::string places() const {
        std::string all;
        for (const BaseListItem* item : items)
            all += std::to_string(item->x()) + "," + std::to_string(item->y()) + " ";
        const QSize content = scrollArea->widget()->size();
        return all + "in " + std::to_string(content.width()) + "x" + std::to_string(content.height());
    }
    QSize computeItemSize() const override { return {width() - 20, width() - 20}; }
    void onItemClicked(int index) override { clicked.push_back(index); }

    using BaseListView::adaptiveItemSize;
    using BaseListView::autoSelectFirst;
    using BaseListView::multiSelect;
    using BaseListView::scrollArea;
    std::vector<int> clicked;
};

using enum BaseListView::ScrollDirection;
} // namespace

TEST(BaseListView, PlacesItsItemsInARowOrAGrid) {
    List row(Horizontal);
    row.fill("abc");
    // Each item takes 80 + 4 across, and the content counts the last gap too: 3 * 84 = 252.
    EXPECT_EQ(row.places(), "0,0 84,0 168,0 in 252x60");
    List grid(Vertical);
    grid.fill("abcde");
    // Two items need 164 of the 200, a third would need 248. Three rows of 60 + 6 make 198.
    EXPECT_EQ(grid.places(), "0,0 84,0 0,66 84,66 0,132 in 200x198");
    grid.resize(30, 100);
    grid.fill("ab");
    // Narrower than one item, the list still keeps one column.
    EXPECT_EQ(grid.places(), "0,0 0,66 in 30x132");
}

TEST(BaseListView, KeepsTheItemsThatStay) {
    List list(Vertical);
    list.show();
    list.autoSelectFirst = true;
    list.fill("abc");
    const QPointer first(list.findItem("a"));
    const QPointer second(list.findItem("b"));
    EXPECT_EQ(list.clicked, std::vector{0});
    list.fill("ca");
    // No event loop runs here, so deletions put off with deleteLater() have to be carried out by
    // hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(second);
    EXPECT_EQ(list.findItem("a"), first);
    // The selection follows the item, which moved from 0 to 1.
    EXPECT_EQ(list.selectedIndex(), 1);
    EXPECT_TRUE(list.scrollArea->isVisible());
    list.clear();
    EXPECT_FALSE(list.scrollArea->isVisible());
    EXPECT_EQ(list.selectedIndex(), -1);
}

TEST(BaseListView, SelectsOneOrSeveral) {
    List list(Vertical);
    list.fill("abcde");
    list.click('b');
    list.click('d', {Qt::Key_Shift});
    EXPECT_EQ(list.selected(), "d");

    list.clearSelection();
    list.multiSelect = true;
    list.click('c', {Qt::Key_Shift});
    EXPECT_EQ(list.selected(), "") << "there is nothing yet to select from";
    // The steps build on each other. Shift replaces the selection by the range from a to the
    // clicked item, so b after d shrinks it to ab. Control adds or removes one item. The range
    // still starts at a after Control has deselected it, and both keys together select the clicked
    // item alone.
    const struct {
        char clicked;
        std::vector<int> held;
        const char* selected;
    } steps[] = {
        {'a', {}, "a"},
        {'d', {Qt::Key_Shift}, "abcd"},
        {'b', {Qt::Key_Shift}, "ab"},
        {'e', {Qt::Key_Control}, "abe"},
        {'a', {Qt::Key_Control}, "be"},
        {'c', {Qt::Key_Shift}, "abc"},
        {'d', {Qt::Key_Shift, Qt::Key_Control}, "d"},
    };
    for (const auto& step : steps) {
        list.click(step.clicked, step.held);
        EXPECT_EQ(list.selected(), step.selected);
    }
    // Two clicks before multiSelect, one that selected nothing and seven steps.
    EXPECT_EQ(list.clicked.size(), 10);
    // Five items end at index 4, so neither 5 nor -1 may count as a click.
    list.selectIndex(5);
    list.selectIndex(-1);
    EXPECT_EQ(list.clicked.size(), 10);
}

TEST(BaseListView, ShowsTheSamePartAfterAResize) {
    List list(Vertical);
    list.adaptiveItemSize = true;
    list.show();
    list.fill("abcdefghij");
    list.resize(120, 100);
    list.selectOnly(6);
    QScrollBar& bar = *list.scrollArea->verticalScrollBar();
    // Where the item lies relative to the visible part. Items grow from 100 to 140 with the list,
    // which moves the seventh one down, and the bar has to move along by as much.
    const int offset = bar.value() - list.selectedItem()->y();
    list.resize(160, 100);
    EXPECT_EQ(list.selectedItem()->size(), QSize(140, 140));
    EXPECT_EQ(bar.value() - list.selectedItem()->y(), offset);
}
