#pragma once

#include "app/Settings.h"

#include <string>

/// The user's living settings, read and changed in place on the GUI thread, and the only code that reads and
/// writes their files. Whoever changes a preference calls saveAll; everything is saved once more when the
/// process ends. Other windows of the program save too: only changes are written, and theirs are kept.
class SettingsStore {
public:
    static SettingsStore& instance();

    void loadAll();
    void loadSettings();
    void loadLifecycle();
    void loadFavorites();

    void saveAll();
    void saveSettings();
    void saveLifecycle();
    void saveFavorites();

    bool isFavoritePreset(const std::string& name) const;
    void setFavoritePreset(const std::string& name, bool favorite);

    bool isToolOpen(const std::string& name) const;
    void setToolOpen(const std::string& name, bool open);

    void applyUndoOptions();

    Settings settings;
    Lifecycle lifecycle;
    Favorites favorites;
    bool settingsLoaded = false;
    bool lifecycleLoaded = false;

    SettingsStore(const SettingsStore&) = delete;
    SettingsStore& operator=(const SettingsStore&) = delete;

private:
    SettingsStore();
    ~SettingsStore();

    /// Before that the records hold defaults, which must not replace what the user stored.
    bool m_loaded = false;
    // The text of each record as it was last read or saved here: what differs from it was changed here.
    std::string m_knownSettings;
    std::string m_knownLifecycle;
    std::string m_knownFavorites;
};
