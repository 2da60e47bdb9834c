#pragma once

#include "ui/BaseListItem.h"
#include "ui/Controls.h"

#include <QLabel>
#include <optional>

/// A scrolling list of item widgets, in one row or in a grid. The owner makes the items and hands over the
/// whole ordered set; the view keeps those it shows already and deletes the ones that are gone.
class BaseListView : public QWidget {
    Q_OBJECT

public:
    enum class ScrollDirection { Horizontal, Vertical };

    explicit BaseListView(ScrollDirection direction, QWidget* parent = nullptr);

    void setItems(const std::vector<BaseListItem*>& newItems);
    void clear();
    /// Null when no item has the key.
    BaseListItem* findItem(const std::string& key) const;

    /// The first selected item or its index; null or -1 without one.
    BaseListItem* selectedItem() const;
    int selectedIndex() const;
    std::vector<BaseListItem*> selectedItems() const;

    /// Selects without a word to anybody.
    void selectOnly(int index);
    /// The same as a click on the item.
    void selectIndex(int index);
    void clearSelection();

    void setContextTargets(const std::vector<std::string>& keys);
    void clearContextTargets() { setContextTargets({}); }
    void setEmptyText(const std::string& text) { m_emptyLabel->setText(QString::fromStdString(text)); }

public Q_SLOTS:
    void handle_setViewEnabled(bool enabled) { setEnabled(enabled); }

Q_SIGNALS:
    void itemClicked(int index);

protected:
    // For what a list adds to a click; the selection has been updated before.
    virtual void onItemClicked(int /*index*/) {}
    virtual void onItemDoubleClicked(int /*index*/) {}
    virtual void onSelectionChanged() {}
    /// Lists with an adaptive size compute it from the view.
    virtual QSize computeItemSize() const { return itemSize; }

    void focusOutEvent(QFocusEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

    Subscriptions subscriptions;
    ScrollArea* const scrollArea;
    std::vector<BaseListItem*> items;
    /// Subclasses set both before they hand over items.
    QSize itemSize;
    QSize spacing;
    bool autoSelectFirst = false;
    bool multiSelect = false;
    bool adaptiveItemSize = false;
    int columns = 0;

private:
    /// An item, and how far the visible part starts behind its start.
    struct Anchorage {
        int index;
        int offset;
    };

    void handleItemClicked(BaseListItem* item);
    void handleItemDoubleClicked(BaseListItem* item);
    void selectByClick(BaseListItem* item);
    void selectRange(const BaseListItem* from, const BaseListItem* to);
    int indexOf(const BaseListItem* item) const;
    void drop(BaseListItem* item);
    void placeItems();
    void showEmptyState();
    void scrollTo(BaseListItem* item) { scrollArea->ensureWidgetVisible(item, 50, 50); }
    QScrollBar* scrollBar() const;
    int startOf(const BaseListItem* item) const;
    std::optional<Anchorage> visibleAnchorage() const;

    const ScrollDirection m_direction;
    /// Where a range selection with Shift starts.
    BaseListItem* m_anchor = nullptr;
    QWidget* const m_content;
    QWidget* const m_emptyPanel;
    QLabel* const m_emptyLabel;
};
