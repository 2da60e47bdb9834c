/*
 * Turns the manager's published presets into items and keeps the highlight on the chosen one. A
 * click goes out through choosePreset and comes back as a changed id in the UI state, which
 * showChosen follows; a choice made elsewhere takes the same way back.
 */
#include "ui/presets/PresetList.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "ui/presets/PresetItem.h"
#include "ui/presets/PresetSelection.h"

#include <algorithm>

PresetList::PresetList(QWidget* parent)
    : BaseListView(ScrollDirection::Vertical, parent) {
    setObjectName(QStringLiteral("PresetList"));
    spacing = {4, 4};
    // The manager publishes its list with every UI state, before the state itself arrives here.
    subscriptions += PresetsManager::instance().listSubject.subscribe(
        [this](const PresetsState& presets) { showPresets(presets); });
    subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.editor.selection.presetId; },
                                          [this](const std::string&) { showChosen(); });
    subscriptions += EditManager::instance().gotNoSource.subscribe([this](int) {
        // A renderer that still has a source keeps its previews.
        if (!EditManager::instance().currentContext().renderer->sourceSize().empty())
            return;
        for (BaseListItem* item : items)
            static_cast<PresetItem*>(item)->clearPreview();
    });
    CommandManager& commands = CommandManager::instance();
    commands.whenExecuted(ck::editor::tools::ArrowUp, this, [this] { selectNeighbour(-1); });
    commands.whenExecuted(ck::editor::tools::ArrowDown, this, [this] { selectNeighbour(1); });
}

void PresetList::showPresets(const PresetsState& presets) {
    const UIState::Editor& editor = uiState().editor;
    // With the old items gone, rebuild finds none to reuse and creates them all at the current
    // thumbnail size.
    if (editor.presetListRebuild)
        clear();
    if (!EditManager::instance().hasActiveRenderer())
        return;
    // The order counts as well as the content: a, b against b, a means a rebuild. The loop below
    // needs this, as it pairs items and presets by index.
    if (!std::ranges::equal(keys, presets, {}, {}, &PresetEntry::path))
        rebuild(presets);
    for (std::size_t i = 0; i < items.size(); ++i) {
        auto& item = static_cast<PresetItem&>(*items[i]);
        item.showTexts(presets[i]);
        if (editor.presetsRefresh)
            item.refreshPreview();
    }
}

void PresetList::rebuild(const PresetsState& presets) {
    const bool large = uiState().editor.tools.largeThumbnails;
    itemSize = PresetItem::sizeOf(large);
    std::vector<BaseListItem*> shown;
    for (const PresetEntry& preset : presets) {
        // An item that is already there is reused and keeps its preview.
        BaseListItem* const known = findItem(preset.path);
        shown.push_back(known ? known : new PresetItem(preset, large));
    }
    setItems(shown);
    // The chosen preset may have got its item only now.
    showChosen();
}

void PresetList::showChosen() {
    // If the chosen preset is not listed this is null, and the highlight is removed.
    const BaseListItem* const chosen = findItem(uiState().editor.selection.presetId);
    if (chosen != selectedItem())
        selectItem(chosen);
}

void PresetList::onItemClicked(int index) {
    // A copy, because choosing changes the UI state, and its publication may replace the keys
    // during the call.
    const std::string id = keys[static_cast<std::size_t>(index)];
    // A click on the chosen preset does not apply it again.
    if (id != uiState().editor.selection.presetId)
        choosePreset(id);
}
