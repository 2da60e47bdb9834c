/*
 * Fills a panel with three filter lists, a list of the presets and a row of command buttons. A
 * pick in a filter is written to the UI state, and the filter follows that state in turn. Each
 * list the manager publishes refreshes the preset list and the like button, so both also show
 * choices made elsewhere.
 */
#include "ui/presets/PresetsTool.h"

#include "app/CommandKeys.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "presets/CoreAssetsManager.h"
#include "presets/PresetsManager.h"
#include "ui/presets/PresetSelection.h"

#include <algorithm>

using Selection = UIState::Editor::Selection;

namespace {
Choices filmFilters() {
    Choices choices;
    // The untranslated name serves as the id and only the label is translated, so a stored filter
    // does not depend on the language.
    for (const char* const type : CoreAssetsManager::filmTypes)
        choices.push_back({type, QObject::tr(type)});
    choices.push_back({PresetsManager::noFilm, QObject::tr(PresetsManager::noFilm)});
    return choices;
}
} // namespace

PresetsTool::PresetsTool(StylingCode place)
    : Tool(place, tr("Films"), "Presets Tool") {
    header->resetButton->hide();
    header->onOffSwitch->hide();
    addButtons();
    addFilter(PresetsManager::categories, &Selection::presetCategory);
    addFilter(filmFilters(), &Selection::presetFilmFilter);
    addFilter(PresetsManager::sortModes, &Selection::presetSorting);
    m_presets = addList({});
    // Sent when the user picks an entry, not when showPresets sets the index, so a refresh applies
    // nothing.
    connect(m_presets, &ComboBox::activated, this, [this] { choosePreset(m_presets->currentId()); });
    // Uses m_presets and, through showFavorite, m_likeButton, so both must be set by now.
    showPresets();
    // Comes with every publication of the UI state.
    subscriptions += PresetsManager::instance().listSubject.subscribe([this](auto&) { showPresets(); });
}

ComboBox* PresetsTool::addList(const Choices& choices) {
    auto* const list = new ComboBox;
    list->setChoices(choices);
    // Long names are cut, not the column widened.
    list->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    bodyLayout->addWidget(list);
    return list;
}

// The member pointer tells which field the list reads and writes: with presetSorting, a pick
// changes the sorting and nothing else in the selection.
void PresetsTool::addFilter(const Choices& choices, std::string Selection::*value) {
    ComboBox* const list = addList(choices);
    connect(list, &ComboBox::activated, this, [=] {
        UIStateService::instance().change(
            [=](UIState& ui) { ui.editor.selection.*value = list->currentId(); });
    });
    // What is not set yet means the first entry.
    subscriptions += UIStateService::instance().follow(
        [=](const UIState& ui) { return ui.editor.selection.*value; },
        [=](const std::string& id) { list->setCurrentIndex(std::max(0, list->findId(id))); });
}

void PresetsTool::addButtons() {
    const auto add = [this](const char* icon, const char* command) {
        auto* const button = new IconButton("iconButton22", icon);
        header->insertWidget(button);
        CommandManager::instance().addControl(command, button);
        return button;
    };
    using namespace ck::editor::tools;
    // Each button is inserted leftmost, so they appear in reverse: like, import, export, add,
    // delete.
    add("deleteButton", DeletePreset);
    add("addButton", AddNewPreset);
    add("exportButton", ExportPreset);
    add("importButton", ImportPreset);
    m_likeButton = add("likeButton", ToggleLikePreset);
    m_likeButton->setCheckable(true);
    // Only the command decides whether it changes.
    connect(m_likeButton, &IconButton::clicked, this, &PresetsTool::showFavorite);
}

void PresetsTool::showPresets() {
    // The first entry has an empty id. Picking it chooses no preset.
    Choices presets{{{}, tr("Select a film")}};
    for (const PresetEntry& preset : PresetsManager::instance().presetList())
        presets.push_back({preset.path, QString::fromStdString(preset.caption)});
    // This runs with every publication of the UI state, so the entries are replaced only when an
    // id or a caption differs.
    if (presets != m_shownPresets) {
        m_presets->setChoices(presets);
        m_shownPresets = std::move(presets);
    }
    // A chosen preset that the filters leave out is not found, and max turns the negative index
    // into 0, the "Select a film" entry.
    m_presets->setCurrentIndex(std::max(0, m_presets->findId(uiState().editor.selection.presetId)));
    showFavorite();
}

void PresetsTool::showFavorite() {
    m_likeButton->setChecked(SettingsStore::instance().isFavoritePreset(uiState().editor.selection.presetId));
}
