/*
 * Checks how settings become JSON and return, and how the store keeps them in files. The first
 * tests work on text alone: a record is written, the text is altered, and reading it shows which
 * members are taken and which keep their defaults. The others drive the one shared SettingsStore
 * through saving and loading, with a second window played by writing its file directly. Since
 * store and files outlive a test, the fixture clears both before each one.
 */
#include "app/SettingsStore.h"

#include "app/Host.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsJson.h"
#include "support/TestData.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
// A failed read shows as false, but the record isn't reset: it keeps the members read before the
// exception, which one test relies on.
template <class T>
bool reads(const std::string& text, T& record) {
    try {
        readJson(text, nullptr, record);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

// Replaces the first occurrence only. If there is none, the expectation names the missing text,
// and replace() then throws std::out_of_range, so a test can't go on with unaltered text.
std::string replaced(std::string text, const std::string& from, const std::string& to) {
    const size_t place = text.find(from);
    EXPECT_NE(place, std::string::npos) << from;
    return text.replace(place, from.size(), to);
}
} // namespace

TEST(SettingsJson, TextOfARecord) {
    EXPECT_EQ(writeJson("orvitone lifecycle", Lifecycle{"1.1.0", ""}), R"({
    "orvitone lifecycle": {
        "cereal_class_version": 1,
        "version number": "1.1.0",
        "version suffix": ""
    }
})");
}

TEST(SettingsJson, SavedMembersReturnAndOthersDoNot) {
    Settings settings;
    settings.ui.browser.directory.favorites = {"/b", "/a"};
    settings.ui.editor.tools.open = {{"Bloom Tool", false}};
    settings.ui.editor.zoomMode = 3;
    settings.ui.settings.clipping = true;
    // Too large for 32 bits, so a narrower type on the way would change it. The text must also
    // hold it as a bare number, not in quotes.
    settings.system.lastUpdateCheckTime = 5'000'000'000;
    settings.last.presetCreatorName = "Ann \"A\" Ñ";
    const std::string text = writeJson("any name", settings);

    Settings read;
    ASSERT_TRUE(reads(text, read));
    EXPECT_THAT(read.ui.browser.directory.favorites, ElementsAre("/b", "/a"));
    EXPECT_EQ(read.ui.editor.tools.open, settings.ui.editor.tools.open);
    EXPECT_TRUE(read.ui.settings.clipping);
    EXPECT_EQ(read.system.lastUpdateCheckTime, 5'000'000'000);
    EXPECT_EQ(read.last.presetCreatorName, "Ann \"A\" Ñ");
    // The zoom mode isn't saved: 3 was set, but the new record still has its default, 1.
    EXPECT_EQ(read.ui.editor.zoomMode, 1);
    EXPECT_THAT(text, HasSubstr("\"last update check time\": 5000000000,"));
}

TEST(SettingsJson, OlderVersionsKeepTheDefaultsOfLaterMembers) {
    BatchSettings batch;
    // All three differ from their defaults, so a true after reading shows that the member was not
    // taken from the text.
    batch.preserveMetadata = batch.preserveLocation = batch.addOrvitoneInfo = false;
    const std::string text =
        replaced(writeJson("batch", batch), "\"cereal_class_version\": 5", "\"cereal_class_version\": 3");
    BatchSettings read;
    ASSERT_TRUE(reads(text, read));
    // Version 3 already had this member, so the saved false is read. The two below came later and
    // stay true, although the text holds false for them as well.
    EXPECT_FALSE(read.preserveMetadata);
    EXPECT_TRUE(read.preserveLocation);
    EXPECT_TRUE(read.addOrvitoneInfo);
}

TEST(SettingsJson, ReadingStopsAtTheFirstMissingValueAndKeepsTheRest) {
    SystemSettings system;
    system.enableLog = true;
    system.undoMaxHistorySize = 7;
    system.checkForBetaUpdates = true;
    SystemSettings read;
    // Renaming one key makes its value missing. What is read before it has already reached the
    // record, and what comes after it, such as checkForBetaUpdates, keeps its default.
    EXPECT_FALSE(reads(replaced(writeJson("system", system), "\"undo enabled\"", "\"other\""), read));
    EXPECT_TRUE(read.enableLog);
    EXPECT_EQ(read.undoMaxHistorySize, 7);
    EXPECT_FALSE(read.checkForBetaUpdates);
}

TEST(SettingsJson, RefusesWhatDoesNotFit) {
    const std::string good = writeJson("batch", BatchSettings());
    // Nesting this deep could exhaust the stack of a reader that calls itself for each bracket; it
    // has to end in an exception instead.
    const std::string nested(200'000, '[');
    // Besides broken or foreign texts, these are near misses: one character after the end, 90.0
    // for an integer, 1 for a bool, and a record without its version. Values are not converted to
    // fit.
    for (const std::string& text :
         {std::string(), std::string("{}"), std::string("[]"), std::string("7"), nested, good + "x",
          replaced(good, "\"jpeg_quality\": 100", "\"jpeg_quality\": 90.0"),
          replaced(good, "\"preserve_location\": true", "\"preserve_location\": 1"),
          replaced(good, "\"cereal_class_version\"", "\"version\"")}) {
        BatchSettings read;
        EXPECT_FALSE(reads(text, read)) << text.substr(0, 200);
    }
}

namespace {
// The fixture is itself the Host, so that configureUndo() catches the undo options the store
// passes on.
class SettingsStoreTest : public testing::Test, protected Host {
protected:
    void SetUp() override {
        setHost(this);
        // The files have the same paths in each test, and a .bad copy left by an earlier one would
        // spoil the checks for its existence.
        for (const std::string& path : {settingsFilePath(), lifecycleFilePath(), favoritesFilePath()})
            for (const char* ending : {"", ".bad"})
                std::filesystem::remove(path + ending);
        store.settings = {};
        store.favorites = {};
    }
    void TearDown() override {
        // The fixture is destroyed after this, so the pointer to it must not stay behind.
        setHost(nullptr);
        store.settings = {};
        Logger::instance().debugEnabled = false;
    }
    void configureUndo(const UndoSettings& options) override { undo = options; }

    SettingsStore& store = SettingsStore::instance();
    UndoSettings undo{};
};
} // namespace

TEST_F(SettingsStoreTest, WhatIsSavedLoads) {
    store.settings.system.undoMaxHistorySize = 12;
    store.settings.system.enableDebugLog = true;
    store.favorites.presets = {"b", "a"};
    store.saveAll();
    // With the memory emptied, the values checked below can only come from the files.
    store.settings = {};
    store.favorites = {};

    store.loadAll();
    EXPECT_TRUE(store.settingsLoaded);
    EXPECT_TRUE(store.lifecycleLoaded);
    EXPECT_EQ(undo.maxHistorySize, 12);
    EXPECT_TRUE(Logger::instance().debugEnabled);
    // The presets return in sorted order, not in the order they were given.
    EXPECT_THAT(store.favorites.presets, ElementsAre("a", "b"));
    EXPECT_FALSE(std::filesystem::exists(settingsFilePath() + ".bad"));
}

TEST_F(SettingsStoreTest, WindowsKeepEachOthersChanges) {
    std::vector<std::string>& folders = store.settings.ui.browser.directory.favorites;
    folders = {"/a", "/b"};
    store.settings.system.undoMaxHistorySize = 5;
    store.settings.ui.editor.tools.open = {{"Bloom Tool", true}};
    store.saveAll();
    store.loadAll();

    // Plays a second window that began with the same settings: it drops /a, adds /theirs, sets 7
    // and closes the tool, then saves first.
    Settings other = store.settings;
    other.ui.browser.directory.favorites = {"/b", "/theirs"};
    other.system.undoMaxHistorySize = 7;
    other.ui.editor.tools.open = {{"Bloom Tool", false}};
    writeFile(settingsFilePath(), writeJson("any name", other));
    folders.push_back("/ours");
    store.settings.last.imageExportDir = "/out";
    store.saveSettings();
    // Saving again must not bring back /a or the 5 of this window, which were replaced by the
    // other's values.
    store.saveSettings();

    store.loadAll();
    // Both sets of changes to the list /a, /b are joined: /a goes, /theirs and /ours are added.
    // Where this window changed nothing, as with the history size, the other's value wins.
    EXPECT_THAT(folders, ElementsAre("/b", "/theirs", "/ours"));
    EXPECT_EQ(store.settings.system.undoMaxHistorySize, 7);
    EXPECT_FALSE(store.settings.ui.editor.tools.open["Bloom Tool"]);
    EXPECT_EQ(store.settings.last.imageExportDir, "/out");
}

TEST_F(SettingsStoreTest, FirstStartHasDefaults) {
    // Not the default, so the 100 below proves that loading configures undo even without a file.
    undo.maxHistorySize = 0;
    store.loadAll();
    EXPECT_FALSE(store.settingsLoaded);
    EXPECT_EQ(undo.maxHistorySize, 100);
    EXPECT_FALSE(std::filesystem::exists(settingsFilePath() + ".bad"));
}

TEST_F(SettingsStoreTest, TheFirstWindowsKeepEachOthersChanges) {
    // Finds no file, so what the other window writes next is new to this one. Adding a preset must
    // join the two lists instead of overwriting the file.
    store.loadAll();
    Favorites other;
    other.presets = {"theirs"};
    writeFile(favoritesFilePath(), writeJson("favorites", other));
    store.setFavoritePreset("ours", true);
    store.loadFavorites();
    EXPECT_THAT(store.favorites.presets, ElementsAre("ours", "theirs"));
}

TEST_F(SettingsStoreTest, ReadsFavoritesOfOtherVersions) {
    // A smaller record than the current one: the two lists it has must be read all the same.
    writeFile(favoritesFilePath(),
              R"({"favorites": {"cereal_class_version": 1, "film profiles": ["x"], "presets": ["p"]}})");
    store.loadFavorites();
    EXPECT_THAT(store.favorites.filmProfiles, ElementsAre("x"));
    EXPECT_THAT(store.favorites.presets, ElementsAre("p"));
}

TEST_F(SettingsStoreTest, KeepsACopyOfADamagedFile) {
    const std::string damaged = R"({"favorites": {"cereal_class_version": 1, "film profiles": ["x"], )";
    writeFile(favoritesFilePath(), damaged);
    store.loadAll();
    // Saving puts a new file in place of the damaged one, so the copy has to exist by then.
    store.saveAll();
    EXPECT_EQ(readFile(favoritesFilePath() + ".bad"), damaged);
}

TEST_F(SettingsStoreTest, FavoritePresetsAreSavedOnlyWhenTheyChange) {
    // Removes the file first, so that its existence afterwards tells whether this call saved. The
    // favorites in memory stay, which makes the calls below build on each other.
    const auto savedBy = [&](const std::string& name, bool favorite) {
        std::filesystem::remove(favoritesFilePath());
        store.setFavoritePreset(name, favorite);
        return std::filesystem::exists(favoritesFilePath());
    };
    EXPECT_TRUE(savedBy("a", true));
    EXPECT_TRUE(store.isFavoritePreset("a"));
    // Nothing changes when a favorite is added twice, when one that isn't there is removed, or
    // when the name is empty, so nothing is written.
    EXPECT_FALSE(savedBy("a", true));
    EXPECT_FALSE(savedBy("b", false));
    EXPECT_FALSE(savedBy("", true));
    EXPECT_TRUE(savedBy("a", false));
    EXPECT_FALSE(store.isFavoritePreset("a"));
}

TEST_F(SettingsStoreTest, UnknownToolsAreOpen) {
    EXPECT_TRUE(store.isToolOpen("New Tool"));
    // A tool counts as open until it is closed, and closing it writes the settings file at once.
    store.setToolOpen("New Tool", false);
    EXPECT_FALSE(store.isToolOpen("New Tool"));
    EXPECT_THAT(readFile(settingsFilePath()), HasSubstr("\"New Tool\""));
}
