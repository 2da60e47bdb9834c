#include "ui/browser/FavDirListView.h"

#include "app/UIStateService.h"
#include "commands/MenuDefinitions.h"
#include "ui/browser/ScrollingLabel.h"
#include "ui/kit/Controls.h"

#include <QContextMenuEvent>
#include <QLabel>
#include <QVBoxLayout>

FavDirItem::FavDirItem(QSize size, const std::string& path)
    : BaseListItem(size)
    , m_path(path)
    , m_pathLabel(new ScrollingLabel(QString::fromStdString(path))) {
    setToolTip(QString::fromStdString(path));
    auto* const name = new QLabel(captionOf(path));
    name->setTextFormat(Qt::PlainText);
    name->setProperty("list_item_primary_bigger", true);
    m_pathLabel->setProperty("list_item_secondary", true);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(8, 4, 8, 4);
    layout->setSpacing(2);
    for (QLabel* label : {name, static_cast<QLabel*>(m_pathLabel)}) {
        layout->addWidget(label);
        polishTargets.push_back(label);
    }
}

void FavDirItem::enterEvent(QEnterEvent*) {
    m_pathLabel->startScrolling();
}

void FavDirItem::leaveEvent(QEvent*) {
    m_pathLabel->stopScrolling();
}

void FavDirItem::showContextMenu(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::favDirContextMenu(m_path), {this});
}

FavDirListView::FavDirListView(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setObjectName(QStringLiteral("FavDirListView"));
    itemSize = {250, 50};
    spacing = {0, 2};
    UIStateService& service = UIStateService::instance();
    subscriptions += service.follow([](const UIState& ui) { return ui.browser.directory.favorites; },
                                    [this](const std::vector<std::string>& favorites) {
                                        std::vector<BaseListItem*> made;
                                        for (const std::string& path : favorites)
                                            made.push_back(new FavDirItem(itemSize, path));
                                        setItems(made);
                                        selectOnly(findIndex(uiState().browser.directory.current));
                                    });
    subscriptions += service.follow([](const UIState& ui) { return ui.browser.directory.current; },
                                    [this](const std::string& path) { selectOnly(findIndex(path)); });
}

void FavDirListView::onItemClicked(int index) {
    UIStateService::instance().change(
        [&](UIState& ui) { ui.browser.directory.current = keys[static_cast<std::size_t>(index)]; });
}
