/*
 * Shows one picture with each listed preset applied. Being shown starts a visit: the saved edits
 * are looked up, the items are created, and the picture is loaded in the background and handed to
 * the render service the previews share. Being hidden ends the visit, empties the list and makes a
 * load still under way worthless.
 */
#include "ui/presets/VariantsList.h"

#include "app/BackgroundWorkers.h"
#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "catalog/Catalog.h"
#include "commands/CommandManager.h"
#include "engine/PresetRenderService.h"
#include "imageio/ImageKinds.h"
#include "presets/PresetsManager.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/presets/VariantsItem.h"

#include <QHideEvent>

namespace {
constexpr int pictureSide = 600;
constexpr int captionsHeight = 40;
} // namespace

VariantsList::VariantsList(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setObjectName(QStringLiteral("VariantsList"));
    spacing = {4, 4};
    subscriptions += UIStateService::instance().follow(
        [](const UIState& ui) { return ui.showPresetCaptions; },
        [this](bool captions) {
            // 600 by 640 with captions, 600 by 600 without. Items already there are resized by
            // showPresets.
            itemSize = {pictureSide, pictureSide + (captions ? captionsHeight : 0)};
            if (!items.empty())
                showPresets();
        });
}

// The window's own events, as when it is minimised, change nothing.

void VariantsList::showEvent(QShowEvent* event) {
    BaseListView::showEvent(event);
    if (!event->spontaneous())
        enter();
}

void VariantsList::hideEvent(QHideEvent* event) {
    if (!event->spontaneous())
        leave();
}

void VariantsList::enter() {
    const std::string path = browserFoldersModel().variantsImagePath;
    if (isRawFile(path)) {
        // Its dialog must not hold up those who wait for the same publication.
        const auto refuse = [] { showErrorMessage(tr("RAW files are not supported in Variants yet.")); };
        QMetaObject::invokeMethod(this, refuse, Qt::QueuedConnection);
        return;
    }
    const auto saved = catalogInstance().loadSavedEdits(path, {});
    // Comes before showPresets, which reads the manager's list. Null tells the manager that this
    // picture has no saved edits.
    PresetsManager::instance().setLastEdits(saved ? std::optional(saved->state) : std::nullopt);
    showPresets();
    loadSource(path, saved ? saved->source : SourceSettings());
}

void VariantsList::leave() {
    // A load keeps the number of the visit it began in. One begun in visit 3 finds 4 after this
    // line, and its result is dropped.
    ++m_visit;
    clear();
    // Replaces the error text that a failed load may have left.
    setEmptyText(tr("No items to display"));
    // Else the editor's presets would show this picture until the next one is read.
    PresetRenderService::instance().clearSource();
}

void VariantsList::loadSource(const std::string& path, const SourceSettings& chosen) {
    EditSettings development;
    // Only the source settings are taken over; all other edits keep their defaults, so the presets
    // don't add to earlier changes.
    development.source = chosen;
    // Items are measured in logical pixels, the picture in physical ones: a ratio of 1.5 asks for
    // 900.
    const int side = static_cast<int>(pictureSide * UIStateService::instance().devicePixelRatio());
    const ThumbnailRequest request{.path = path, .size = {side, side}, .cover = true, .edits = development};
    const auto show = [this, visit = m_visit](const Thumbnail& source) {
        if (visit == m_visit)
            showSource(source);
    };
    // The worker may outlast the list, so it does not touch the list itself. It asks the mailbox
    // address whether the owner is still in use and posts the result there; without a result
    // nothing is posted.
    BackgroundWorkers::instance().start([=, owner = m_mailbox.address()] {
        if (const auto source = loadThumbnail(request, [&] { return owner.isInUse(); }))
            owner.post([show, source] { show(*source); });
    });
}

void VariantsList::showSource(const Thumbnail& source) {
    // An empty image means that reading failed. The items then make way for the message.
    if (!source.image.empty())
        return PresetRenderService::instance().setSource(source.image);
    clear();
    setEmptyText(tr("Error loading"));
}

void VariantsList::showPresets() {
    std::vector<BaseListItem*> shown;
    for (const PresetEntry& preset : PresetsManager::instance().presetList()) {
        BaseListItem* const known = findItem(preset.path);
        shown.push_back(known ? known : new VariantsItem(preset, itemSize));
        // A reused item may still have the size from before the captions were switched.
        shown.back()->setItemSize(itemSize);
    }
    setItems(shown);
}

// Whichever item is clicked, the view is cancelled and no preset is applied here.
void VariantsList::onItemClicked(int /*index*/) {
    CommandManager::instance().execute(ck::variants::Cancel);
}
