/*
 * Tests a list view in two kinds of use. List hands it one widget for each letter and reports
 * positions, selection and clicks in a form that is easy to compare. LongList hands over only
 * keys: the view asks itemFor() for tiles around the visible part, and the selection is a set of
 * keys, so it can include entries without a tile. Tiles outside the view may come later, so tests
 * call LongList::settle() before they count on them. Held modifiers are taken from the shared
 * CommandManager.
 */
#include "ui/kit/BaseListView.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QScrollBar>
#include <QTest>
#include <gmock/gmock.h>
#include <set>

namespace {
struct Item : BaseListItem {
    explicit Item(char letter)
        : BaseListItem({80, 60})
        , m_name(letter) {}
    // The braces make a string of one character, the same form in which findItem({name}) looks an
    // item up.
    std::string key() const override { return {m_name}; }
    const char m_name;
};

struct List : BaseListView {
    explicit List(ScrollDirection direction)
        : BaseListView(direction) {
        // With its spacing an item takes 84x66, so the width of 200 holds two in a line.
        itemSize = {80, 60};
        spacing = {4, 6};
        resize(200, 100);
    }
    // Keeps the item of a letter that is already in the list and makes one for a new letter. The
    // view takes over what it is given and later deletes items that a new list leaves out.
    void fill(const std::string& names) {
        std::vector<BaseListItem*> wanted;
        for (const char name : names) {
            BaseListItem* const known = findItem({name});
            wanted.push_back(known ? known : new Item(name));
        }
        setItems(wanted);
    }
    // The event carries no modifier; what counts is the state of the CommandManager. The whole
    // process shares that, so it is cleared again. No release follows, so the press alone has to
    // select.
    void click(char name, ModifierSet held = {}) {
        CommandManager::instance().setPressedModifiers(held);
        QMouseEvent press(QEvent::MouseButtonPress, {}, {}, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(findItem({name}), &press);
        CommandManager::instance().setPressedModifiers({});
    }
    std::string selected() const {
        std::string names;
        for (const BaseListItem* item : items)
            if (item->isSelected())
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
    // Gives the size for adaptiveItemSize: a list 160 wide gets items of 140x140.
    QSize computeItemSize() const override { return {width() - 20, width() - 20}; }
    void onItemClicked(int index) override { clicked.push_back(index); }

    using BaseListView::adaptiveItemSize;
    using BaseListView::autoSelectFirst;
    using BaseListView::multiSelect;
    using BaseListView::scrollArea;
    std::vector<int> clicked;
};

/// Shows numbers; its selection is a set of them.
struct LongList : BaseListView {
    struct Tile : BaseListItem {
        using BaseListItem::BaseListItem;
        std::string key() const override { return shown; }
        std::string shown;
    };
    LongList()
        : BaseListView(ScrollDirection::Vertical) {
        itemSize = {90, 90};
        spacing = {10, 10};
        multiSelect = true;
        resize(400, 300);
        show();
    }
    void fill(int count, int first = 0) {
        std::vector<std::string> numbers;
        for (int i = first; i < first + count; ++i)
            numbers.push_back(std::to_string(i));
        setKeys(numbers);
        settle();
    }
    // One call handles only the events that are pending, and these may queue others, so it takes
    // several rounds.
    static void settle() {
        for (int i = 0; i < 50; ++i)
            QCoreApplication::processEvents();
    }
    QList<BaseListItem*> tiles() const { return scrollArea->findChildren<BaseListItem*>(); }
    /// Whether the tiles in view are the right ones, selected as they should be.
    bool showsWhatItShould() const {
        // Tiles stand 100 apart, four in a line, and are looked up at their centres. Scrolled to
        // 130, rows 1 to 4 are at least partly in view. (count() + 3) / 4 rounds up, so an
        // incomplete last row counts too.
        const int top = scrollArea->verticalScrollBar()->value();
        for (int y = top / 100; y * 100 < std::min(top + 300, (count() + 3) / 4 * 100); ++y)
            for (int x = 0; x < 4 && y * 4 + x < count(); ++x) {
                const auto* tile =
                    qobject_cast<BaseListItem*>(scrollArea->widget()->childAt(x * 100 + 45, y * 100 + 45));
                const std::string& key = keys[static_cast<std::size_t>(y * 4 + x)];
                if (!tile || tile->key() != key || tile->isSelected() != selection.contains(key))
                    return false;
            }
        return true;
    }
    // Works only for an index that has a tile at the moment, so scroll to it first.
    void click(int index, ModifierSet held = {}) {
        CommandManager::instance().setPressedModifiers(held);
        QTest::mouseClick(items[static_cast<std::size_t>(index)], Qt::LeftButton);
        CommandManager::instance().setPressedModifiers({});
    }

    // A tile no longer needed comes in as unused and just gets another key, so a pointer to a tile
    // may come to stand for a different entry. The cast holds because the list's tiles are made
    // here.
    BaseListItem* itemFor(const std::string& key, BaseListItem* unused) override {
        auto* const tile = unused ? static_cast<Tile*>(unused) : new Tile(itemSize);
        tile->shown = key;
        return tile;
    }
    bool isSelected(int index) const override {
        return selection.contains(keys[static_cast<std::size_t>(index)]);
    }
    // Stores keys rather than tiles, so entries out of view can be selected. showSelection() then
    // brings the existing tiles in line.
    void setSelection(const std::vector<int>& indices) override {
        selection.clear();
        for (const int index : indices)
            selection.insert(keys[static_cast<std::size_t>(index)]);
        showSelection();
    }
    // Looks 20 pixels inside the first tile, a point that lies within tiles of 90 as well as of 40
    // pixels.
    std::string firstInView() const {
        const int top = scrollArea->verticalScrollBar()->value();
        return qobject_cast<BaseListItem*>(scrollArea->widget()->childAt(20, top + 20))->key();
    }
    std::set<std::string> selection;
    using BaseListView::makeItemsAnew;
    using BaseListView::scrollArea;
};

using enum BaseListView::ScrollDirection;
} // namespace

TEST(BaseListView, PlacesItsItemsInARowOrAGrid) {
    List row(Horizontal);
    row.fill("abc");
    // The width is 3 x 84 = 252, which includes a gap after the last item.
    EXPECT_EQ(row.places(), "0,0 84,0 168,0 in 252x60");
    List grid(Vertical);
    grid.fill("abcde");
    EXPECT_EQ(grid.places(), "0,0 84,0 0,66 84,66 0,132 in 200x198");
    // Less than the width of one item still gives one in a line, so two items need a height of 2 x
    // 66 = 132.
    grid.resize(30, 100);
    grid.fill("ab");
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
    // No event loop runs here that would carry out deferred deletions, so they are sent by hand.
    // The QPointer then becomes null.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(second);
    EXPECT_EQ(list.findItem("a"), first);
    // The selection follows the item, which moved from index 0 to 1.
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
    // Without multiSelect a held Shift makes no difference.
    list.click('d', HotkeyModifier::Shift);
    EXPECT_EQ(list.selected(), "d");

    list.clearSelection();
    list.multiSelect = true;
    list.click('c', HotkeyModifier::Shift);
    EXPECT_EQ(list.selected(), "") << "there is nothing yet to select from";
    // Each step starts from the result of the one before. Shift selects from a, so a click on b
    // after d shrinks the range. Ctrl adds or removes one item, and even after it took a out,
    // Shift still starts there. Shift and Ctrl together select just the clicked item.
    const struct {
        char clicked;
        ModifierSet held;
        const char* selected;
    } steps[] = {
        {'a', {}, "a"},
        {'d', HotkeyModifier::Shift, "abcd"},
        {'b', HotkeyModifier::Shift, "ab"},
        {'e', HotkeyModifier::Ctrl, "abe"},
        {'a', HotkeyModifier::Ctrl, "be"},
        {'c', HotkeyModifier::Shift, "abc"},
        {'d', {HotkeyModifier::Shift, HotkeyModifier::Ctrl}, "d"},
    };
    for (const auto& step : steps) {
        list.click(step.clicked, step.held);
        EXPECT_EQ(list.selected(), step.selected);
    }
    // Two clicks before multiSelect, one with nothing to select from and seven steps make 10: a
    // click is reported whatever it did to the selection.
    EXPECT_EQ(list.clicked.size(), 10);
    // The five items end at index 4, so 5 and -1 must do nothing.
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
    // One item fits in a line, so the seventh starts at 6 x 106 = 636 and, once items are 140
    // high, at 6 x 146 = 876. The scroll position has to move along to keep this distance.
    const int offset = bar.value() - list.selectedItem()->y();
    list.resize(160, 100);
    EXPECT_EQ(list.selectedItem()->size(), QSize(140, 140));
    EXPECT_EQ(bar.value() - list.selectedItem()->y(), offset);
}

TEST(BaseListView, AShorterListKeepsTheSelectedItemInView) {
    List list(Vertical);
    list.show();
    list.fill("abcdefghij");
    list.resize(100, 300);
    // In a single column this item reaches from 198 to 258. That is in view at a height of 300 but
    // not at 100, unless the list scrolls.
    list.selectOnly(3);
    list.resize(100, 100);
    const int top = list.selectedItem()->y() - list.scrollArea->verticalScrollBar()->value();
    EXPECT_TRUE(top >= 0 && top + 60 <= 100) << top;
}

TEST(BaseListView, StepsThroughItsItems) {
    List list(Horizontal);
    EXPECT_FALSE(list.canNavigate());
    list.show();
    list.fill("abc");
    list.selectNeighbour(1);
    EXPECT_EQ(list.selected(), "a") << "the first step only selects";
    EXPECT_TRUE(list.clicked.empty());
    // Five steps from the first item would pass the end, so it stops at index 2. Unlike the first
    // step, this counts as a click.
    list.selectNeighbour(5);
    EXPECT_EQ(list.selected(), "c");
    EXPECT_EQ(list.clicked, std::vector{2});
    list.selectItem(list.findItem("b"));
    EXPECT_EQ(list.selected(), "b");
    list.selectItem(nullptr);
    EXPECT_EQ(list.selected(), "");
}

TEST(BaseListView, APressBesideTheItemsClearsTheBrowsersSelection) {
    browserFoldersModel().setSelection({"picture.jpg"});
    List list(Vertical);
    list.fill("a");
    list.show();
    QTest::mouseClick(list.findItem("a"), Qt::LeftButton);
    EXPECT_FALSE(browserFoldersModel().selection.empty());
    // The only item ends at 80x60, so this point lies on the bare background.
    QTest::mouseClick(list.scrollArea->viewport(), Qt::LeftButton, {}, {150, 90});
    EXPECT_TRUE(browserFoldersModel().selection.empty());
}

TEST(BaseListView, LongListsHaveItemsOnlyAroundTheVisiblePart) {
    LongList list;
    list.fill(10000);
    // 10000 entries, four in a line, make 2500 lines of 100 pixels.
    EXPECT_EQ(list.scrollArea->widget()->height(), 250000);
    const auto tiles = list.tiles();
    EXPECT_LE(tiles.size(), 28);
    // 249700 is the very end, 250000 less the view's 300. The check before settle() makes sure
    // that tiles in view are right at once and not only after further events.
    for (const int position : {40, 130, 5000, 249700, 300}) {
        list.scrollArea->verticalScrollBar()->setValue(position);
        EXPECT_TRUE(list.showsWhatItShould()) << position;
        LongList::settle();
        EXPECT_TRUE(list.showsWhatItShould()) << position;
    }
    EXPECT_LE(list.tiles().size(), 32);

    // What stays in view keeps its item, the rest is shown with items that are there.
    list.scrollArea->verticalScrollBar()->setValue(0);
    LongList::settle();
    BaseListItem* const fifth = list.findItem("5");
    // The keys now run from 5 to 10004, so entry 5 moves from the second line to the very first
    // place and has to take its tile along.
    list.fill(10000, 5);
    EXPECT_EQ(list.findItem("5"), fifth);
    EXPECT_TRUE(list.showsWhatItShould());
    list.fill(3);
    EXPECT_TRUE(list.showsWhatItShould());
    // This is the place of a fourth tile. childAt() passes over hidden widgets, so tiles kept for
    // later may exist as long as they don't show.
    EXPECT_EQ(list.scrollArea->widget()->childAt(345, 45), nullptr);
    EXPECT_LE(list.tiles().size(), 32);
}

TEST(BaseListView, LongListsStayWhereTheyAreUntilTheyShowSomethingElse) {
    LongList list;
    list.fill(10000);
    list.scrollArea->verticalScrollBar()->setValue(5000);
    EXPECT_EQ(list.firstInView(), "200");
    list.resize(500, 300);
    EXPECT_EQ(list.firstInView(), "200") << "with five in a line";
    list.makeItemsAnew({40, 40});
    EXPECT_EQ(list.firstInView(), "200");
    LongList::settle();
    // Some keys stay, so the list keeps its place, and index 200 now holds key 203. The last fill
    // has no key in common with the one before and starts at the top.
    list.fill(10000, 3);
    EXPECT_EQ(list.firstInView(), "203");
    list.fill(10000, 20000);
    EXPECT_EQ(list.firstInView(), "20000");
}

TEST(BaseListView, LongListsSelectWhatHasNoItem) {
    LongList list;
    list.fill(10000);
    list.click(2);
    // Index 2 + 4000 has no tile yet, so the selection can't depend on one. The view has to scroll
    // there and make it.
    list.selectNeighbour(4000);
    EXPECT_EQ(list.selection, std::set<std::string>{"4002"});
    LongList::settle();
    EXPECT_TRUE(list.showsWhatItShould());
    EXPECT_TRUE(list.findItem("4002"));
    list.scrollArea->verticalScrollBar()->setValue(0);
    // The range starts at 4002, which is out of view again, and ends at 1. That makes 4002
    // entries, most of them without a tile.
    list.click(1, HotkeyModifier::Shift);
    EXPECT_EQ(list.selection.size(), 4002);
    list.click(3, HotkeyModifier::Ctrl);
    EXPECT_EQ(list.selection.size(), 4001);
    EXPECT_TRUE(list.showsWhatItShould());
}

TEST(BaseListView, AnItemWithAnOpenMenuKeepsItsKey) {
    LongList list;
    list.fill(1000);
    BaseListItem* const clicked = list.findItem("1");
    QWidget frame(clicked);
    // A child of this name marks the tile as in use. As long as it is there, scrolling away must
    // neither give the tile another key nor hide it from findItem().
    frame.setObjectName(QStringLiteral("ContextTargetFrame"));
    list.scrollArea->verticalScrollBar()->setValue(9000);
    LongList::settle();
    EXPECT_EQ(clicked->key(), "1");
    EXPECT_EQ(list.findItem("1"), clicked);
    // Without the frame the tile can be used again. The frame lives on the stack, so it mustn't
    // stay the child of a tile that the list may delete.
    frame.setParent(nullptr);
    list.fill(1000, 500);
    EXPECT_TRUE(list.showsWhatItShould());
}
