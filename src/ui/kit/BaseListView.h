#pragma once

#include "ui/kit/BaseListItem.h"
#include "ui/kit/Controls.h"

#include <QLabel>
#include <QTimer>
#include <optional>
#include <unordered_map>

/// A scrolling list of items, in one row or in a grid.
///
/// Short lists make their items and hand over the whole ordered set; the view keeps those it shows already
/// and deletes the ones that are gone. Their selection is what their items say.
///
/// Long lists hand over keys and override the functions below that are named after them. They have items only
/// for the visible part and its surroundings, which show one key after the other; the selection lies
/// elsewhere.
class BaseListView : public QWidget {
    Q_OBJECT

public:
    enum class ScrollDirection { Horizontal, Vertical };

    explicit BaseListView(ScrollDirection direction, QWidget* parent = nullptr);

    void setItems(const std::vector<BaseListItem*>& newItems);
    /// For long lists. A key that stays keeps its item.
    void setKeys(const std::vector<std::string>& newKeys);
    void clear();

    int count() const { return static_cast<int>(items.size()); }
    /// -1 when no item has the key.
    int findIndex(const std::string& key) const;
    /// Null when no item has the key, also where a long list has none now.
    BaseListItem* findItem(const std::string& key) const;

    /// The first selected item or its index; null or -1 without one.
    BaseListItem* selectedItem() const;
    int selectedIndex() const;

    /// Selects without a word to anybody; an index outside the list selects none.
    void selectOnly(int index);
    /// The same by item; null selects none.
    void selectItem(const BaseListItem* item) { selectOnly(indexOf(item)); }
    /// The same as a click on the item.
    void selectIndex(int index);
    /// The same so many places behind the selected item, or before it, as far as there are any.
    void selectNeighbour(int distance);
    void clearSelection();
    /// False when there is nothing to step through. Without a selection the first step only selects the first
    /// item.
    bool canNavigate();

    void setEmptyText(const QString& text) { m_emptyLabel->setText(text); }

Q_SIGNALS:
    void itemClicked(int index);

protected:
    // For what a list adds to a click; the selection has been updated before.
    virtual void onItemClicked(int /*index*/) {}
    virtual void onItemDoubleClicked(int /*index*/) {}
    virtual void onSelectionChanged() {}
    /// Lists with an adaptive size compute it from the view.
    virtual QSize computeItemSize() const { return itemSize; }

    /// Long lists show the key with the unused item, or with a new one when that is null.
    virtual BaseListItem* itemFor(const std::string& /*key*/, BaseListItem* unused) { return unused; }
    /// Long lists ask the owner of the selection.
    virtual bool isSelected(int index) const;
    /// Long lists tell the owner of the selection, which holds these ascending indices from now on.
    virtual void setSelection(const std::vector<int>& indices);
    /// For long lists whose items have to look different. What is in view stays there.
    void makeItemsAnew(QSize newSize);
    /// Like setKeys, but what is in view stays in its place while others come or go above it.
    void setKeysAround(const std::vector<std::string>& newKeys);
    /// Long lists call it when the selection was changed elsewhere.
    void showSelection();
    void scrollToSelected();
    /// If it is out of view, with as much as possible of what stands around it.
    void centreSelected();

    void mousePressEvent(QMouseEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void showEvent(QShowEvent* event) override;

    Subscriptions subscriptions;
    ScrollArea* const scrollArea;
    /// The parent of all items. Those that are made as its children are styled only once.
    QWidget* const itemParent;
    /// In order. Long lists hold null where they have no item now.
    std::vector<BaseListItem*> items;
    std::vector<std::string> keys;
    /// Subclasses set both before they hand over items.
    QSize itemSize;
    QSize spacing;
    bool autoSelectFirst = false;
    bool multiSelect = false;
    bool adaptiveItemSize = false;
    int columns = 0;

private:
    /// Indices from the first to before the last.
    struct Range {
        int first;
        int last;
        bool contains(int index) const { return index >= first && index < last; }
    };
    /// An item, and how far the visible part starts behind its start.
    struct Anchorage {
        int index;
        int offset;
    };

    void handleItemClicked(BaseListItem* item);
    void handleItemDoubleClicked(BaseListItem* item);
    void selectByClick(int index);
    void reportClick(int index);
    void selectAutomatically();
    int indexOf(const BaseListItem* item) const;

    void setOrder(std::vector<std::string> newKeys, std::vector<BaseListItem*> newItems);
    void adopt(BaseListItem* item);
    void drop(BaseListItem* item);
    void placeItems();
    void place(int index);

    // Of long lists.
    void showVisible();
    void showSurroundings();
    void makeItem(int index);
    BaseListItem* takeUnused();

    QScrollBar* scrollBar() const;
    int visibleLength() const;
    /// Of a visible part that has this length.
    bool isInView(int index, int length) const;
    void scrollTo(int index);
    /// The index's place in the content.
    QRect cell(int index) const;
    /// Of that place along the scroll bar.
    int startOf(int index) const;
    int endOf(int index) const;
    /// What lies within so many screens around the visible part.
    Range inView(double surroundings) const;
    std::optional<Anchorage> visibleAnchorage() const;
    void scrollTo(const std::optional<Anchorage>& anchorage);
    bool vertical() const { return m_direction == ScrollDirection::Vertical; }

    const ScrollDirection m_direction;
    std::unordered_map<std::string, int> m_indices;
    /// Where a range selection with Shift starts.
    std::optional<std::string> m_anchor;
    bool m_long = false;
    std::vector<BaseListItem*> m_unused;
    QTimer m_surroundingsTimer;
    QWidget* const m_emptyPanel;
    QLabel* const m_emptyLabel;
};
