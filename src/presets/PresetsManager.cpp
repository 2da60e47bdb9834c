/*
 * Keeps the presets of three folders together with two fixed entries, and publishes the part of
 * them that the UI state selects. m_entries holds them all and is filled once, at the first call
 * that needs it; m_list holds copies of the chosen ones in display order. A change of the UI state
 * or a ping leads to rebuildList, which filters, sorts, copies and publishes. Saving and deleting
 * change the files too, but a saved preset reaches m_list at the next rebuildList.
 */
#include "presets/PresetsManager.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "presets/CoreAssetsManager.h"

#include <QDir>
#include <algorithm>
#include <ctime>
#include <filesystem>
#include <tuple>

namespace {
constexpr LogCategory logCategory = LogCategory::PresetMgr;
constexpr char extension[] = ".ovpreset";

int indexOf(const Choices& choices, const std::string& id) {
    const auto found = std::ranges::find(choices, id, &Choice::id);
    return found == choices.end() ? -1 : static_cast<int>(found - choices.begin());
}

bool usesFilm(const orvitone::State& state) {
    return state.film.enabled && !state.film.profile.id.empty();
}

// The fixed entries are refused here because selectEntries adds them by switches of their own.
// Favorites cut across the categories; any other list is named after its category, so "my_presets"
// takes the entries of category "my_preset".
bool isListed(const PresetEntry& entry, const std::string& list) {
    const std::string& category = entry.category;
    if (category == PresetsManager::originalFixed || category == PresetsManager::lastEditsFixed)
        return false;
    if (list == "favorite_presets")
        return SettingsStore::instance().isFavoritePreset(entry.path);
    return list == category + "s";
}

bool passesFilmFilter(const PresetEntry& entry, const std::string& filter) {
    if (filter.empty() || filter == CoreAssetsManager::allFilms)
        return true;
    if (filter == PresetsManager::noFilm)
        return !usesFilm(entry.state);
    // A film that isn't known gives an empty type, which equals no filter that gets this far, so
    // its preset shows only while films aren't filtered.
    return usesFilm(entry.state) &&
           CoreAssetsManager::instance().filmTypeOfProfile(entry.state.film.profile.id) == filter;
}

/// The fixed entries first. Texts compare by their bytes, since users know this order.
void sortEntries(std::vector<const PresetEntry*>& entries, const std::string& mode) {
    const auto sort = [&](std::string PresetEntry::*key, bool descending) {
        std::ranges::stable_sort(entries, [=](const PresetEntry* a, const PresetEntry* b) {
            // False sorts before true: the original gives (false, true), the last edits (true,
            // false) and other presets (true, true). Places are compared before texts, so a
            // descending order keeps both on top.
            const auto place = [](const PresetEntry* entry) {
                return std::tuple(entry->caption != "Original",
                                  entry->category != PresetsManager::lastEditsFixed);
            };
            if (place(a) != place(b))
                return place(a) < place(b);
            return descending ? a->*key > b->*key : a->*key < b->*key;
        });
    };
    // The position in sortModes carries the meaning: the first two sort by caption, the others by
    // time, and odd ones descend. "date_descending" is 3, hence by time, and 3 % 2 == 1. An
    // unknown mode gives -1 and leaves the entries in the order they came.
    if (const int index = indexOf(PresetsManager::sortModes, mode); index >= 0)
        sort(index < 2 ? &PresetEntry::caption : &PresetEntry::time, index % 2 == 1);
}

/// A file that isn't there yet.
std::string newPresetPath(const std::string& folder, const std::string& caption) {
    const std::string name = caption + nowTimestampText().substr(11, 8); // the time of day
    std::string path;
    // The empty path lets the first pass run. A caption "Warm" at 12:34:56 hashes "Warm12:34:56"
    // and, if that file exists, "Warm12:34:56-2", then "-3", until a path is free.
    for (int attempt = 1; path.empty() || fileExists(path); ++attempt) {
        const std::string suffix = attempt == 1 ? "" : "-" + std::to_string(attempt);
        path = folder + "/" + std::to_string(fnv1a64(name + suffix)) + extension;
    }
    return path;
}
} // namespace

const Choices PresetsManager::sortModes{{"name_ascending", QStringLiteral("By Name A-Z")},
                                        {"name_descending", QStringLiteral("By Name Z-A")},
                                        {"date_ascending", QStringLiteral("Older First")},
                                        {"date_descending", QStringLiteral("Newer First")}};
const Choices PresetsManager::categories{{"branded_presets", QStringLiteral("Orvitone™")},
                                         {"favorite_presets", QStringLiteral("Favorites")},
                                         {"my_presets", QStringLiteral("My Presets")},
                                         {"imported_presets", QStringLiteral("Imported Presets")}};

PresetsManager& PresetsManager::instance() {
    static PresetsManager manager;
    return manager;
}

PresetsManager::PresetsManager() {
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState& ui) { rebuildList(ui); });
    // The ping's number doesn't matter: the list is made anew from the present UI state.
    m_subscriptions +=
        UIStateService::instance().pingSubject.subscribe([this](int) { rebuildList(uiState()); });
}

void PresetsManager::followEditor(Subject<int>& currentImage,
                                  std::function<std::optional<orvitone::State>()> savedState) {
    m_savedState = std::move(savedState);
    m_subscriptions += currentImage.subscribe([this](int) {
        // Before the first load there is nothing to update. ensureLoaded asks m_savedState itself,
        // so a change of image needn't make it read the folders.
        if (m_loaded)
            setLastEdits(m_savedState());
    });
}

void PresetsManager::setLastEdits(const std::optional<orvitone::State>& state) {
    ensureLoaded();
    fillLastEdits(state);
    rebuildList(uiState());
}

void PresetsManager::ensureLoaded() {
    if (m_loaded)
        return;
    // Set before the work, not after: fillLastEdits goes through findPreset, which calls this
    // method again and would recurse without end.
    m_loaded = true;
    Logger::log(LogLevel::Info, logCategory, "User presets dir:", userPresetsDir());
    Logger::log(LogLevel::Info, logCategory, "Branded presets dir:", brandedPresetsDir());
    // The order of the folders remains visible among presets that sort as equal, since the sort is
    // stable.
    loadFolder(importedPresetsDir(), importedPreset);
    loadFolder(userPresetsDir(), myPreset);
    loadFolder(brandedPresetsDir(), brandedPreset);
    m_entries.push_back({.state = orvitone::makeDefaultState(),
                         .caption = "Original",
                         .creator = {},
                         .time = {},
                         .path = originalId,
                         .category = originalFixed});
    m_entries.push_back({.state = {},
                         .caption = {},
                         .creator = {},
                         .time = {},
                         .path = lastEditsId,
                         .category = lastEditsFixed});
    // Needs the entry added just above, because it uses the result of its lookup without a check
    // for null.
    fillLastEdits(m_savedState ? m_savedState() : std::nullopt);
}

void PresetsManager::loadFolder(const std::string& folder, const char* category) {
    const QDir directory(QString::fromStdString(folder));
    for (const QString& name :
         directory.entryList({QStringLiteral("*.ovpreset")}, QDir::Files, QDir::Name | QDir::IgnoreCase)) {
        if (name.compare(QStringLiteral("original.ovpreset"), Qt::CaseInsensitive) == 0)
            continue;
        PresetEntry entry;
        // The path becomes the preset's id, by which favorites and deletion find it.
        // loadPresetEntry leaves it alone, so it is still there for the log on failure.
        entry.path = folder + "/" + name.toStdString();
        entry.category = category;
        if (loadPresetEntry(entry, entry.path))
            m_entries.push_back(std::move(entry));
        else
            Logger::log(LogLevel::Error, logCategory, "Error loading preset", entry.path);
    }
}

// m_hasLastEdits records whether there was a state, which the entry's state can't tell: without
// one it is the same default as the original's. The creator field serves to show the film's
// caption, or noFilm when the film is off or unknown.
void PresetsManager::fillLastEdits(const std::optional<orvitone::State>& state) {
    PresetEntry& entry = *findPreset(lastEditsId);
    m_hasLastEdits = state.has_value();
    if (!state) {
        entry.state = orvitone::makeDefaultState();
        entry.caption = "Last Edits (Original)";
        entry.creator.clear();
        return;
    }
    entry.state = *state;
    entry.caption = "Last Edits";
    entry.creator = usesFilm(*state)
                        ? CoreAssetsManager::instance().filmProfileCaption(state->film.profile.id)
                        : std::string();
    if (entry.creator.empty())
        entry.creator = noFilm;
}

std::vector<const PresetEntry*> PresetsManager::selectEntries(const UIState& ui) {
    const UIState::Editor::Selection& selection = ui.editor.selection;
    std::vector<const PresetEntry*> entries;
    for (const PresetEntry& entry : m_entries)
        if (isListed(entry, selection.presetCategory) && passesFilmFilter(entry, selection.presetFilmFilter))
            entries.push_back(&entry);
    // The fixed entries join past the category and film filters; a known sort mode then moves them
    // to the front.
    if (ui.settings.originalInList)
        entries.push_back(findPreset(originalId));
    if (ui.settings.lastEditsInList)
        entries.push_back(findPreset(lastEditsId));
    sortEntries(entries, selection.presetSorting);
    return entries;
}

void PresetsManager::rebuildList(const UIState& ui) {
    ensureLoaded();
    m_list.clear();
    for (const PresetEntry* entry : selectEntries(ui))
        m_list.push_back(*entry);
    publishList();
}

void PresetsManager::publishList() {
    // A copy, since a subscriber may publish the UIState and so replace the list.
    const PresetsState list = m_list;
    listSubject.publish(list);
}

const PresetsState& PresetsManager::presetList() {
    ensureLoaded();
    return m_list;
}

const std::list<PresetEntry>& PresetsManager::allPresets() {
    ensureLoaded();
    return m_entries;
}

// The pointer leads into a std::list, so it stays good while other presets are added or removed,
// until its own entry is deleted.
PresetEntry* PresetsManager::findPreset(const std::string& id) {
    ensureLoaded();
    const auto found = std::ranges::find(m_entries, id, &PresetEntry::path);
    return found == m_entries.end() ? nullptr : &*found;
}

// Writes time and path into the caller's entry as well, the time even when the category is
// refused, the path even when the file can't be written.
bool PresetsManager::saveNewPreset(PresetEntry& entry) {
    ensureLoaded();
    entry.time = std::to_string(std::time(nullptr));
    if (entry.category != myPreset && entry.category != importedPreset) {
        Logger::log(LogLevel::Error, logCategory, "Invalid new preset type", entry.category);
        return false;
    }
    entry.path =
        newPresetPath(entry.category == myPreset ? userPresetsDir() : importedPresetsDir(), entry.caption);
    if (!writePresetEntry(entry, entry.path)) {
        Logger::log(LogLevel::Error, logCategory, "Could not save preset", entry.path);
        return false;
    }
    Logger::log(LogLevel::Info, logCategory, "Saved new preset", entry.path);
    m_entries.push_back(entry);
    return true;
}

// An entry leaves the lists when this call has removed its file; a missing file or a failed
// removal leaves both lists as they were. Subscribers get the list in all three cases.
PresetsManager::Deletion PresetsManager::deletePreset(const std::string& id) {
    ensureLoaded();
    auto result = Deletion::Deleted;
    std::error_code error;
    if (!fileExists(id)) {
        Logger::log(LogLevel::Warning, logCategory, "Could not delete preset, file does not exist", id);
        result = Deletion::FileMissing;
    } else if (!std::filesystem::remove(id, error)) {
        Logger::log(LogLevel::Error, logCategory, "Could not delete preset file", id);
        result = Deletion::Failed;
    } else {
        // Captures the id by value: the caller's reference may be to the path of an entry that the
        // first erase destroys.
        const auto isDeleted = [id](const PresetEntry& entry) { return entry.path == id; };
        std::erase_if(m_list, isDeleted);
        std::erase_if(m_entries, isDeleted);
    }
    publishList();
    return result;
}

int PresetsManager::sortModeIndex(const std::string& id) const {
    return indexOf(sortModes, id);
}

int PresetsManager::categoryIndex(const std::string& id) const {
    return indexOf(categories, id);
}

bool PresetsManager::isFixedEntry(const std::string& id) {
    const PresetEntry* const entry = findPreset(id);
    return entry && (entry->category == originalFixed || entry->category == lastEditsFixed);
}

bool PresetsManager::isBranded(const std::string& id) {
    const PresetEntry* const entry = findPreset(id);
    return entry && entry->category == brandedPreset;
}

bool PresetsManager::isUserEditable(const std::string& id) {
    return isExportable(id) && !isBranded(id);
}

// An id that isn't found isn't fixed either, so it passes here.
bool PresetsManager::isExportable(const std::string& id) {
    return !id.empty() && !isFixedEntry(id);
}

// Last Edits counts as unprocessed while it stands in for the original, that is, when
// fillLastEdits was last given no state.
bool PresetsManager::showsUnprocessedImage(const std::string& id) const {
    return id == originalId || (id == lastEditsId && !m_hasLastEdits);
}
