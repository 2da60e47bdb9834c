/*
 * Loads and saves three records, each in its own JSON file, in such a way that several running
 * windows can change them. Loading remembers the record's text; saving compares that text with the
 * record and with the file, carries this window's changes over to the file's content and writes
 * the outcome. loadAll has to run before the destructor will save anything. The living pointer
 * lets other threads ask for the logging switch without creating the store.
 */
#include "app/SettingsStore.h"

#include "app/Files.h"
#include "app/Host.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsJson.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <filesystem>

namespace {
constexpr LogCategory category = LogCategory::Settings;

/// The store while it lives: threads that outlast it may still ask whether to log.
std::atomic<const SettingsStore*> living = nullptr;

/// What doesn't load is replaced by the next save, so its content is kept beside it.
void keepDamagedFile(const std::string& path) {
    if (!fileExists(path))
        return;
    const std::string kept = path + ".bad";
    std::error_code error;
    // A hard link can't replace an existing file, so the copy of an earlier failure has to go
    // first. Only the latest damaged file is kept.
    std::filesystem::remove(kept, error);
    std::filesystem::create_hard_link(path, kept, error);
    if (error)
        std::filesystem::rename(path, kept, error);
}

struct SettingsFile {
    const char* root;
    const char* notSaved;
    const char* notSerialized;
};
constexpr SettingsFile settingsFile{"orvitone preferences", "Failed to save settings",
                                    "Settings serialization error:"};
constexpr SettingsFile lifecycleFile{"orvitone lifecycle", "Failed to save lifecycle file",
                                     "Lifecycle serialization error:"};
constexpr SettingsFile favoritesFile{"favorites", "Failed to save favorites file",
                                     "Favorites serialization error:"};

/// `known` becomes the text of the record, which keeps its defaults where nothing can be read. Others may
/// have written the file by the time this window does.
template <class T>
bool load(const SettingsFile& file, const std::string& path, T& record, std::string& known) {
    bool isRead = true;
    try {
        readJson(readDocument(path), nullptr, record);
    } catch (const std::exception&) {
        keepDamagedFile(path);
        isRead = false;
    }
    // Written anew from the record instead of taking the file's own text: save compares texts from
    // writeJson, so that layout or an older format doesn't look like a change.
    known = writeJson(file.root, record);
    return isRead;
}

/// Our changes since `base`, applied to what is stored. Lists are sets: each element is a change of its own.
QJsonValue merge(const QJsonValue& base, const QJsonValue& ours, const QJsonValue& stored) {
    // Untouched here, so the file wins: with a quality of 100 in base and ours and 90 in stored,
    // 90 stays.
    if (ours == base)
        return stored;
    if (ours.isObject()) {
        QJsonObject merged;
        for (const QString& key : ours.toObject().keys())
            merged[key] = merge(base[key], ours[key], stored[key]);
        return merged;
    }
    if (!ours.isArray() || stored == base)
        return ours;
    // With base [a, b], ours [a, c] and stored [a, b, d], this loop keeps a, drops b as removed
    // here and keeps d as added elsewhere. The next one adds c, which gives [a, d, c].
    QJsonArray merged;
    for (const QJsonValue& element : stored.toArray())
        if (ours.toArray().contains(element) || !base.toArray().contains(element))
            merged.append(element);
    // An element in both base and ours but no longer in stored was removed elsewhere, and it isn't
    // brought back.
    for (const QJsonValue& element : ours.toArray())
        if (!base.toArray().contains(element) && !merged.contains(element))
            merged.append(element);
    return merged;
}

/// What to store so that the changes of other running windows stay.
template <class T>
std::string mergeWithFile(const char* root, const std::string& path, const std::string& known,
                          const std::string& ours) {
    const auto parse = [](const std::string& text) {
        return QJsonValue(QJsonDocument::fromJson(QByteArray::fromStdString(text)).object());
    };
    const auto read = [](const std::string& text) {
        T record;
        readJson(text, nullptr, record);
        return record;
    };
    try {
        const std::string stored = writeJson(root, read(readDocument(path)));
        if (stored == known)
            return ours;
        const QJsonValue merged = merge(parse(known), parse(ours), parse(stored));
        // The merged object passes through a record once more, since QJsonObject sorts its keys.
        // Text in the layout of writeJson is what the comparisons here and in save expect.
        return writeJson(root, read(QJsonDocument(merged.toObject()).toJson().toStdString()));
    } catch (const std::exception&) {
        return ours; // there is nothing readable to keep
    }
}

template <class T>
void save(const SettingsFile& file, const std::string& path, const T& record, std::string& known) {
    try {
        const std::string ours = writeJson(file.root, record);
        const std::string text = mergeWithFile<T>(file.root, path, known, ours);
        // The known text becomes ours, not the merged text: this record lacks what others added,
        // and the next save would take that for removals. After a failed write it stays as it was,
        // so the changes are tried again.
        if (text == readDocument(path) || atomicWriteText(path, text))
            known = ours;
        else
            Logger::log(LogLevel::Error, category, file.notSaved);
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, category, file.notSerialized, error.what());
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
    // Only after the last save, so that isLoggingEnabled still answers from the settings while it
    // runs.
    living = nullptr;
}

void SettingsStore::loadAll() {
    loadSettings();
    loadLifecycle();
    loadFavorites();
    // Set even if files couldn't be read, as load catches those failures. Loading a single record
    // doesn't set it, so the destructor saves nothing then.
    m_loaded = true;
}

void SettingsStore::loadSettings() {
    Logger::log(LogLevel::Debug, category, "Loading settings");
    settingsLoaded = load(settingsFile, settingsFilePath(), settings, m_knownSettings);
    if (!settingsLoaded)
        Logger::log(LogLevel::Info, category, "Settings loading error");
    applyUndoOptions();
    Logger::instance().debugEnabled = settings.system.enableDebugLog;
}

void SettingsStore::loadLifecycle() {
    lifecycleLoaded = load(lifecycleFile, lifecycleFilePath(), lifecycle, m_knownLifecycle);
    if (!lifecycleLoaded)
        Logger::log(LogLevel::Warning, category, "Lifecycle file loading error");
}

void SettingsStore::loadFavorites() {
    if (!load(favoritesFile, favoritesFilePath(), favorites, m_knownFavorites))
        Logger::log(LogLevel::Warning, category, "Favorites file loading error");
}

void SettingsStore::saveAll() {
    saveSettings();
    saveLifecycle();
    saveFavorites();
}

void SettingsStore::saveSettings() {
    Logger::log(LogLevel::Debug, category, "Saving settings");
    save(settingsFile, settingsFilePath(), settings, m_knownSettings);
}

void SettingsStore::saveLifecycle() {
    save(lifecycleFile, lifecycleFilePath(), lifecycle, m_knownLifecycle);
}

void SettingsStore::saveFavorites() {
    save(favoritesFile, favoritesFilePath(), favorites, m_knownFavorites);
}

bool SettingsStore::isFavoritePreset(const std::string& name) const {
    return favorites.presets.contains(name);
}

void SettingsStore::setFavoritePreset(const std::string& name, bool favorite) {
    if (name.empty()) {
        Logger::log(LogLevel::Error, category, "Empty preset while setting favorite status");
        return;
    }
    // Both calls tell whether the set changed, so repeating a status writes nothing.
    const bool changed = favorite ? favorites.presets.insert(name).second : favorites.presets.erase(name) > 0;
    if (changed)
        saveFavorites();
}

bool SettingsStore::isToolOpen(const std::string& name) const {
    const auto& open = settings.ui.editor.tools.open;
    const auto tool = open.find(name);
    // A tool that was never toggled has no entry and counts as open.
    return tool == open.end() || tool->second;
}

void SettingsStore::setToolOpen(const std::string& name, bool open) {
    settings.ui.editor.tools.open[name] = open;
    saveAll();
}

// The host gets the values as they are now. After a change to one of the three fields this has to
// be called again.
void SettingsStore::applyUndoOptions() {
    const SystemSettings& system = settings.system;
    host().configureUndo({system.undoSaveIntervalMs, system.undoMaxHistorySize, system.undoEnabled});
}
