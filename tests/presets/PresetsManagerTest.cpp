/*
 * Runs PresetsManager against preset files on disk and compares the captions it lists. The usual
 * path is that write() makes a file, list() sets category and sorting, and captions() publishes
 * the UI state before it reads the manager's list. UI state, settings store and preset folders are
 * shared between tests, so whatever a test leaves there can change the next one.
 */
#include "presets/PresetsManager.h"

#include "app/Files.h"
#include "app/UIStateService.h"
#include "support/LogCapture.h"
#include "support/UIState.h"

#include <filesystem>
#include <gmock/gmock.h>

using namespace orvitone;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// GoogleTest builds a new fixture, and so a new manager, for each test before SetUp runs. The
// files are written later, so the manager must pick up presets that appear after its construction.
class PresetsManagerTest : public testing::Test {
protected:
    void SetUp() override {
        UIStateService::instance().setReady();
        writableUiState() = {};
        list("my_presets", "name_ascending");
    }
    void TearDown() override {
        // Both folders go with all they hold, so the directories used here must belong to the
        // tests alone.
        std::filesystem::remove_all(userPresetsDir());
        std::filesystem::remove_all(importedPresetsDir());
        writableUiState() = {};
    }

    // The caption serves as file name and as stored caption, so a second call with the same folder
    // and caption writes to the same path. The manager takes the returned path as the preset's id.
    static std::string write(const std::string& folder, const std::string& caption,
                             const std::string& time = {}, const State& state = {}) {
        const std::string path = folder + "/" + caption + ".ovpreset";
        EXPECT_TRUE(writePresetEntry(
            {.state = state, .caption = caption, .creator = {}, .time = time, .path = {}, .category = {}},
            path));
        return path;
    }
    static void list(const char* category, const char* sorting) {
        writableUiState().editor.selection.presetCategory = category;
        writableUiState().editor.selection.presetSorting = sorting;
    }
    std::vector<std::string> captions() {
        // Changes made through writableUiState() have to be published before presetList() is asked
        // for.
        UIStateService::instance().publish();
        std::vector<std::string> texts;
        for (const PresetEntry& entry : manager.presetList())
            texts.push_back(entry.caption);
        return texts;
    }

    PresetsManager manager;
};

} // namespace

// Captions compare byte by byte, not by case or number: A is 0x41 and precedes the lower-case
// letters, and a10 precedes a9 because the character 1 is less than 9.
TEST_F(PresetsManagerTest, SortsByBytesBehindTheFixedEntries) {
    for (const auto& [caption, time] :
         {std::pair("b", "100"), {"A", "99"}, {"a10", ""}, {"a9", "5"}, {"Original", "1"}})
        write(userPresetsDir(), caption, time);
    const std::string last = "Last Edits (Original)";
    // A file of this name is not loaded.
    EXPECT_THAT(captions(), ElementsAre("Original", last, "A", "a10", "a9", "b"));
    // The caption inside the file stays Original, so the preset now loads under its new name,
    // capital extension included.
    std::filesystem::rename(userPresetsDir() + "/Original.ovpreset", userPresetsDir() + "/o.OVPRESET");

    PresetsManager other;
    const auto sorted = [&](const char* mode) {
        list("my_presets", mode);
        // Called only to publish the UI state; its captions come from the fixture's manager, not
        // from the one tested here.
        captions();
        std::vector<std::string> texts;
        for (const PresetEntry& entry : other.presetList())
            texts.push_back(entry.caption);
        return texts;
    };
    // By bytes the user's Original would stand between A and a10, yet it stays in front with the
    // fixed entries in either direction.
    EXPECT_THAT(sorted("name_ascending"), ElementsAre("Original", "Original", last, "A", "a10", "a9", "b"));
    EXPECT_THAT(sorted("name_descending"), ElementsAre("Original", "Original", last, "b", "a9", "a10", "A"));
    // Times compare as text too: 100 comes before 5, and 5 before 99, hence b, a9, A.
    EXPECT_THAT(sorted("date_ascending"), ElementsAre("Original", "Original", last, "a10", "b", "a9", "A"));
    EXPECT_THAT(sorted("date_descending"), ElementsAre("Original", "Original", last, "A", "a9", "b", "a10"));
}

TEST_F(PresetsManagerTest, ListsWhatIsAskedFor) {
    State film;
    film.film.profile.id = "unknown";
    const std::string favorite = write(userPresetsDir(), "film", {}, film);
    write(userPresetsDir(), "plain");
    write(importedPresetsDir(), "imported");
    const std::string damaged = importedPresetsDir() + "/damaged.ovpreset";
    // This is valid JSON, but preset is a number and not an object. Only this file may fail to
    // load; the others stay listed.
    writeFile(damaged, "{\"preset\": 1}");
    writeFile(importedPresetsDir() + "/other.json", "{}");
    writableUiState().settings.lastEditsInList = false;

    const LogCapture log;
    // The imported folder is read even while the user's presets are listed, as the logged error
    // shows.
    EXPECT_THAT(captions(), ElementsAre("Original", "film", "plain"));
    EXPECT_THAT(log.text(), HasSubstr("*ERROR* [Preset Mgr] Error loading preset " + damaged));
    EXPECT_THAT(log.text(), Not(HasSubstr("other.json")));
    list("imported_presets", "none");
    EXPECT_THAT(captions(), ElementsAre("imported", "Original"));
    // Hiding the original outweighs marking it as a favourite, so it is missing from the
    // favourites below.
    writableUiState().settings.originalInList = false;
    SettingsStore::instance().setFavoritePreset(favorite, true);
    SettingsStore::instance().setFavoritePreset(PresetsManager::originalId, true);
    list("favorite_presets", "name_ascending");
    EXPECT_THAT(captions(), ElementsAre("film"));
    // TearDown does not reset the settings store, so the favourites are taken back here. The
    // EXPECT checks above let the test get this far even when they fail.
    SettingsStore::instance().setFavoritePreset(favorite, false);
    SettingsStore::instance().setFavoritePreset(PresetsManager::originalId, false);

    list("my_presets", "name_ascending");
    writableUiState().editor.selection.presetFilmFilter = "All Films";
    EXPECT_THAT(captions(), ElementsAre("film", "plain"));
    writableUiState().editor.selection.presetFilmFilter = PresetsManager::noFilm;
    EXPECT_THAT(captions(), ElementsAre("plain"));
    writableUiState().editor.selection.presetFilmFilter = "Instant";
    EXPECT_THAT(captions(), IsEmpty());
}

TEST_F(PresetsManagerTest, NewPresetsNeverReplaceOthers) {
    PresetEntry entry{
        .state = {}, .caption = "Same", .creator = {}, .time = {}, .path = {}, .category = "my_preset"};
    std::set<std::string> paths;
    // saveNewPreset() writes the chosen path back into the entry. The next round hands that path
    // in again and must still get another one, so three rounds leave three paths in the set.
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(manager.saveNewPreset(entry));
        EXPECT_TRUE(fileExists(entry.path));
        paths.insert(entry.path);
    }
    EXPECT_EQ(paths.size(), 3U);
    EXPECT_THAT(captions(), ElementsAre("Original", "Last Edits (Original)", "Same", "Same", "Same"));

    entry.category = "branded_preset";
    const LogCapture log;
    EXPECT_FALSE(manager.saveNewPreset(entry));
    EXPECT_THAT(log.text(), HasSubstr("Invalid new preset type branded_preset"));
}

TEST_F(PresetsManagerTest, DeletesTheFileWithItsEntry) {
    const std::string path = write(userPresetsDir(), "gone");
    const std::string other = write(userPresetsDir(), "other");
    captions();
    std::vector<size_t> published;
    const auto subscription =
        manager.listSubject.subscribe([&](const PresetsState& state) { published.push_back(state.size()); });
    // The id may be the entry's own text.
    EXPECT_EQ(manager.deletePreset(manager.findPreset(path)->path), PresetsManager::Deletion::Deleted);
    EXPECT_FALSE(fileExists(path) || manager.findPreset(path));
    EXPECT_TRUE(fileExists(other));
    // No file is removed by these two calls, yet the list is published again: three calls give
    // three sizes. Each is 3, from two fixed entries, two files and one deletion.
    EXPECT_EQ(manager.deletePreset(path), PresetsManager::Deletion::FileMissing);
    EXPECT_EQ(manager.deletePreset(PresetsManager::originalId), PresetsManager::Deletion::FileMissing);
    EXPECT_THAT(published, ElementsAre(3, 3, 3));
}

TEST_F(PresetsManagerTest, LastEditsFollowTheEditor) {
    std::optional<State> saved;
    Subject<int> currentImage;
    manager.followEditor(currentImage, [&] { return saved; });
    EXPECT_THAT(captions(), ElementsAre("Original", "Last Edits (Original)"));
    EXPECT_TRUE(manager.showsUnprocessedImage(PresetsManager::lastEditsId));

    saved.emplace();
    saved->film.enabled = false;
    saved->film.iso_index = 0.5F;
    // Publishing the current image is enough to renew the entry from the callback; captions() is
    // not called again.
    currentImage.publish(0);
    const PresetEntry& entry = manager.presetList().at(1);
    EXPECT_EQ(entry.caption, "Last Edits");
    EXPECT_EQ(entry.creator, "No Film");
    EXPECT_EQ(entry.state.film.iso_index, 0.5F);
    EXPECT_FALSE(manager.showsUnprocessedImage(PresetsManager::lastEditsId));
    EXPECT_TRUE(manager.showsUnprocessedImage(PresetsManager::originalId));
}

TEST_F(PresetsManagerTest, TellsWhatMayBeDoneWithAPreset) {
    const std::string mine = write(userPresetsDir(), "mine");
    EXPECT_TRUE(manager.isUserEditable(mine) && manager.isExportable(mine));
    for (const std::string id : {"", PresetsManager::originalId, PresetsManager::lastEditsId})
        EXPECT_FALSE(manager.isUserEditable(id) || manager.isExportable(id)) << id;
}

TEST_F(PresetsManagerTest, ChoicesHaveIdsAndPlaces) {
    EXPECT_EQ(manager.sortModeIndex("date_ascending"), 2);
    EXPECT_EQ(manager.categoryIndex("favorite_presets"), 1);
    EXPECT_EQ(manager.categoryIndex("none"), -1);
}

TEST_F(PresetsManagerTest, UnreadableFilesLeaveAnEntryAlone) {
    PresetEntry entry{
        .state = {}, .caption = "Kept", .creator = {}, .time = {}, .path = "p", .category = "c"};
    EXPECT_FALSE(loadPresetEntry(entry, userPresetsDir() + "/none.ovpreset"));
    EXPECT_EQ(entry.caption, "Kept");

    State state;
    state.print_options.print_media.profile.id = "linear";
    const std::string path = write(userPresetsDir(), "written", "7", state);
    EXPECT_THAT(readFile(path), HasSubstr("\"caption\": \"Linear\""));
    std::string text = readFile(path);
    // The 14 characters are the key, colon, space and value with their quotes. Only the id
    // changes; the caption Linear stays in the file, and loading gets the id back from it.
    text.replace(text.find("\"id\": \"linear\""), 14, "\"id\": \"\"");
    writeFile(path, text);
    EXPECT_TRUE(loadPresetEntry(entry, path));
    // Caption and time come from the file, while path and category stay as the caller set them:
    // written, 7, p and c joined.
    EXPECT_EQ(entry.caption + entry.time + entry.path + entry.category, "written7pc");
    EXPECT_EQ(entry.state.print_options.print_media.profile.id, "linear");
}
