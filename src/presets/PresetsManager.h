#pragma once

#include "app/Choice.h"
#include "app/Subject.h"
#include "app/UIState.h"
#include "presets/PresetEntry.h"

#include <functional>
#include <list>
#include <optional>
#include <string>
#include <vector>

/// The presets that the editor lists, in the order shown.
using PresetsState = std::vector<PresetEntry>;

/// The store of film presets, for the GUI thread. It reads the preset folders once, when the first of them is
/// asked for, and follows the published UIState to know what to list.
class PresetsManager {
public:
    /// The first of each is the default.
    static const Choices sortModes;
    static const Choices categories;

    // What PresetEntry::category holds.
    static constexpr const char* myPreset = "my_preset";
    static constexpr const char* importedPreset = "imported_preset";
    static constexpr const char* brandedPreset = "branded_preset";
    static constexpr const char* originalFixed = "original_fixed";
    static constexpr const char* lastEditsFixed = "last_edits_fixed";

    // The ids of the two entries without a file: the default state, and the stored edits of the current
    // image.
    static constexpr const char* originalId = "::orvitone.original::";
    static constexpr const char* lastEditsId = "::orvitone.last_edits::";

    /// The film-type filter for presets that use no film.
    static constexpr const char* noFilm = "No Film";

    static PresetsManager& instance();

    PresetsManager();

    /// Keeps Last Edits up to date with the editor: `savedState` tells the stored state of the image that is
    /// current when `currentImage` publishes.
    void followEditor(Subject<int>& currentImage, std::function<std::optional<orvitone::State>()> savedState);

    /// The same for an image that isn't open in the editor; nothing when no edits are stored for it.
    void setLastEdits(const std::optional<orvitone::State>& state);

    const PresetsState& presetList();
    /// Entries never move while they exist.
    const std::list<PresetEntry>& allPresets();
    /// Null for an id that isn't known. Whoever changes the entry writes it to its file.
    PresetEntry* findPreset(const std::string& id);

    /// Writes a new file for the entry, whose category says where, and gives it its path and time.
    bool saveNewPreset(PresetEntry& entry);

    enum class Deletion { Deleted, FileMissing, Failed };
    Deletion deletePreset(const std::string& id);

    /// -1 for an id that is not listed.
    int sortModeIndex(const std::string& id) const;
    int categoryIndex(const std::string& id) const;

    bool isFixedEntry(const std::string& id);
    bool isBranded(const std::string& id);
    bool isUserEditable(const std::string& id);
    bool isExportable(const std::string& id);
    /// Whether the entry stands for the image without any processing.
    bool showsUnprocessedImage(const std::string& id) const;

    Subject<PresetsState> listSubject;

private:
    void ensureLoaded();
    void loadFolder(const std::string& folder, const char* category);
    void fillLastEdits(const std::optional<orvitone::State>& state);
    void rebuildList(const UIState& ui);
    void publishList();
    std::vector<const PresetEntry*> selectEntries(const UIState& ui);

    std::list<PresetEntry> m_entries;
    PresetsState m_list;
    std::function<std::optional<orvitone::State>()> m_savedState;
    bool m_loaded = false;
    bool m_hasLastEdits = false;
    Subscriptions m_subscriptions;
};
