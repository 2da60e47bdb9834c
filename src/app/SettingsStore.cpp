#include "app/SettingsStore.h"

#include "app/Files.h"
#include "app/Host.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsJson.h"

#include <filesystem>

namespace {
constexpr LogCategory category = LogCategory::Settings;

/// The store while it lives: threads that outlast it may still ask whether to log.
std::atomic<const SettingsStore*> living = nullptr;

/// What doesn't load is replaced by the next save, so its content is kept beside it.
void keepDamagedFile(const std::string& path) {
    std::error_code error;
    const std::string kept = path + ".bad";
    if (std::filesystem::exists(path, error) &&
        !std::filesystem::copy_file(path, kept, std::filesystem::copy_options::overwrite_existing, error))
        std::filesystem::rename(path, kept, error);
}

template <class T>
bool load(const std::string& path, T& record) {
    try {
        readJson(readFile(path), nullptr, record);
        return true;
    } catch (const std::exception&) {
        keepDamagedFile(path);
        return false;
    }
}

struct SaveTexts {
    const char* root;
    const char* notSaved;
    const char* notSerialized;
};

template <class T>
void save(const std::string& path, const T& record, const SaveTexts& texts) {
    try {
        if (!atomicWriteText(path, writeJson(texts.root, record)))
            Logger::log(LogLevel::Error, category, texts.notSaved);
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, category, texts.notSerialized, error.what());
    }
}
} // namespace

bool isLoggingEnabled() {
    const SettingsStore* store = living;
    return store && store->settings.system.enableLog;
}

SettingsStore& SettingsStore::instance() {
    static SettingsStore store;
    return store;
}

SettingsStore::SettingsStore() {
    // What is created first outlives the other: the last save may log.
    Logger::instance();
    living = this;
}

SettingsStore::~SettingsStore() {
    try {
        if (m_loaded)
            saveAll();
    } catch (...) {
        // The process ends; nobody is left to tell.
    }
    living = nullptr;
}

void SettingsStore::loadAll() {
    loadSettings();
    loadLifecycle();
    loadFavorites();
    m_loaded = true;
}

void SettingsStore::loadSettings() {
    Logger::log(LogLevel::Debug, category, "Loading settings");
    settingsLoaded = load(settingsFilePath(), settings);
    if (!settingsLoaded)
        Logger::log(LogLevel::Info, category, "Settings loading error");
    applyUndoOptions();
    Logger::instance().debugEnabled = settings.system.enableDebugLog;
}

void SettingsStore::loadLifecycle() {
    lifecycleLoaded = load(lifecycleFilePath(), lifecycle);
    if (!lifecycleLoaded)
        Logger::log(LogLevel::Warning, category, "Lifecycle file loading error");
}

void SettingsStore::loadFavorites() {
    if (!load(favoritesFilePath(), favorites))
        Logger::log(LogLevel::Warning, category, "Favorites file loading error");
}

void SettingsStore::saveAll() {
    saveSettings();
    saveLifecycle();
    saveFavorites();
}

void SettingsStore::saveSettings() {
    Logger::log(LogLevel::Debug, category, "Saving settings");
    save(settingsFilePath(), settings,
         {"orvitone preferences", "Failed to save settings", "Settings serialization error:"});
}

void SettingsStore::saveLifecycle() {
    save(lifecycleFilePath(), lifecycle,
         {"orvitone lifecycle", "Failed to save lifecycle file", "Lifecycle serialization error:"});
}

void SettingsStore::saveFavorites() {
    save(favoritesFilePath(), favorites,
         {"favorites", "Failed to save favorites file", "Favorites serialization error:"});
}

bool SettingsStore::isFavoritePreset(const std::string& name) const {
    return favorites.presets.contains(name);
}

void SettingsStore::setFavoritePreset(const std::string& name, bool favorite) {
    if (name.empty()) {
        Logger::log(LogLevel::Error, category, "Empty preset while setting favorite status");
        return;
    }
    const bool changed = favorite ? favorites.presets.insert(name).second : favorites.presets.erase(name) > 0;
    if (changed)
        saveFavorites();
}

bool SettingsStore::isToolOpen(const std::string& name) const {
    const auto& open = settings.ui.editor.tools.open;
    const auto tool = open.find(name);
    return tool == open.end() || tool->second;
}

void SettingsStore::setToolOpen(const std::string& name, bool open) {
    settings.ui.editor.tools.open[name] = open;
    saveAll();
}

void SettingsStore::applyUndoOptions() {
    const SystemSettings& system = settings.system;
    host().configureUndo({system.undoSaveIntervalMs, system.undoMaxHistorySize, system.undoEnabled});
}
