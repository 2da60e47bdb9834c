/*
 * Tests the catalog through its public calls and, where that isn't enough, through the files below
 * its folder. The fixture gives each test a new folder with an open Catalog; a second connection
 * to the same database changes things behind its back, and files are damaged, moved or blocked on
 * purpose. Edits are told apart by their rotation, which serves as a number that can be read back.
 * Tests of damage close one catalog before they expect the next to renew the database.
 */
#include "catalog/Catalog.h"

#include "app/Hash.h"
#include "catalog/CatalogDatabase.h"
#include "support/LogCapture.h"

#include <thread>

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {
// The angle marks the document: equal angles give equal documents, different ones different
// documents.
EditSettings editsRotatedBy(double degrees) {
    EditSettings edits;
    edits.crop.rotation = degrees;
    return edits;
}

/// -1 when there are none.
double rotation(const std::optional<EditSettings>& edits) {
    // The tests save no negative angles, so -1 can't be mistaken for edits.
    return edits ? edits->crop.rotation : -1;
}

std::size_t fileCount(const fs::path& folder) {
    std::size_t count = 0;
    // Folders are walked through but not counted; a bool adds 0 or 1.
    for (const auto& entry : fs::recursive_directory_iterator(folder))
        count += entry.is_regular_file();
    return count;
}

class CatalogTest : public testing::Test {
protected:
    // Declared before the members that are made from it, because members are initialized in the
    // order of their declaration.
    const std::string directory =
        testDataDir() / testing::UnitTest::GetInstance()->current_test_info()->name();
    const fs::path editStates = directory + "/blobs/edit_states";
    Catalog catalog{directory};

    // Uses a connection of its own, closed again at once, while the fixture's catalog stays open.
    void exec(const std::string& sql) const {
        SqliteDatabase(directory + "/catalog.db", SqliteDatabase::Access::ReadWrite).exec(sql);
    }
};
} // namespace

// The id is the SHA-256 of the path, so it survives a change of the file's content. Adding a known
// path again returns that id and leaves the row alone: the size stays 5 although the file has 7
// bytes by then.
TEST_F(CatalogTest, EntriesAreKnownByTheirPath) {
    const std::string path = testDataDir() / "photos" / "a.JPG";
    writeFile(path, "12345");
    fs::last_write_time(path, fs::file_time_type::clock::from_sys(std::chrono::sys_seconds(1'000'000'000s)));

    EXPECT_FALSE(catalog.findEntryByPath(path));
    const std::string id = catalog.getOrCreateEntryId(path);
    EXPECT_EQ(id, sha256Hex(path));
    writeFile(path, "1234567");
    EXPECT_EQ(catalog.addEntry(path), id);

    const auto entry = catalog.findEntryByPath(path);
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->entry_id, id);
    EXPECT_EQ(entry->project_entry_id, "");
    EXPECT_EQ(entry->filename, "a.JPG");
    EXPECT_EQ(entry->directory, testDataDir() / "photos");
    EXPECT_EQ(entry->file_size, 5);
    // The file's time is 1,000,000,000 seconds after 1970. The catalog counts from 1601, which is
    // 11,644,473,600 seconds earlier, and the sum is 12,644,473,600.
    EXPECT_EQ(entry->file_modified_at, 12'644'473'600);
    EXPECT_EQ(entry->edit_blob_id, "");
    EXPECT_EQ(entry->created_at, entry->updated_at);

    // The literal pins the id down, even if sha256Hex and the catalog should change together. Ids
    // are stored, so another hash would no longer find the rows of existing catalogs.
    EXPECT_EQ(catalog.addEntry("/photos/a.jpg"),
              "3a9ecb83c83c4d14a2ab4405fd310b78a877453c7e58bd9c8281901016f33010");
    EXPECT_EQ(catalog.findEntryByPath("/photos/a.jpg")->file_size, 0);
}

// Ratings go from 0 to 5: 9 becomes 5 and -3 becomes 0.
TEST_F(CatalogTest, RatingsAreClampedAndFoundForManyPaths) {
    const auto rate = [&](const char* path, int rating) {
        EXPECT_TRUE(catalog.setRating(catalog.addEntry(path), rating));
    };
    rate("/a", 9);
    rate("/b", -3);
    rate("/c", 2);
    // True means that nothing failed, not that there was a row to change.
    EXPECT_TRUE(catalog.setRating("unknown", 1));
    // The answers come in the order of the paths asked for, with 0 for a path that isn't in the
    // catalog.
    EXPECT_THAT(catalog.ratings({"/c", "/unknown", "/a", "/b"}), ElementsAre(2, 0, 5, 0));
}

TEST_F(CatalogTest, KeepsEditsOfEntriesAndSlots) {
    const std::string a = catalog.addEntry("/a");
    const std::string b = catalog.addEntry("/b");
    const LogCapture log;
    EXPECT_FALSE(catalog.loadEditState(a));
    EXPECT_EQ(catalog.savedEditsId("/a", ""), "");
    EXPECT_TRUE(catalog.saveEditState(a, editsRotatedBy(1)));
    EXPECT_TRUE(catalog.saveEditState(b, editsRotatedBy(1)));
    // Two entries with equal edits share one file.
    EXPECT_EQ(fileCount(editStates), 1);

    // With true as the last argument the slot takes over the edits that the image has now. From
    // then on both go their own ways: the image changes to 2 while the slot stays at 1.
    const auto slots = catalog.addToProject(catalog.createProject("p"), {a}, true);
    ASSERT_THAT(slots, SizeIs(1));
    EXPECT_TRUE(catalog.saveEditState(a, editsRotatedBy(2)));
    EXPECT_EQ(rotation(catalog.loadProjectEditState(slots[0])), 1);
    EXPECT_TRUE(catalog.saveProjectEditState(slots[0], editsRotatedBy(3)));
    EXPECT_EQ(rotation(catalog.loadEditState(a)), 2);
    // One file for each of the angles 1, 2 and 3; b still uses the first.
    EXPECT_EQ(fileCount(editStates), 3);

    EXPECT_TRUE(catalog.clearEditState(a));
    EXPECT_EQ(catalog.savedEditsId("/a", ""), "");
    EXPECT_EQ(rotation(catalog.loadProjectEditState(slots[0])), 3);
    EXPECT_TRUE(catalog.clearProjectEditState(slots[0]));
    EXPECT_FALSE(catalog.loadProjectEditState(slots[0]));
    // Entries and slots without edits are an ordinary case and must not be logged.
    EXPECT_EQ(log.text(), "");

    // A lost file is told of, but no reason to fail.
    fs::remove_all(editStates);
    EXPECT_FALSE(catalog.loadEditState(b));
    // The database still refers to the document although its file is gone, so the id alone doesn't
    // prove that the edits can be loaded.
    EXPECT_NE(catalog.savedEditsId("/b", ""), "");
    EXPECT_THAT(log.text(), HasSubstr("WARNING [Catalog] Edit blob not found for entry: " + b));
}

// A seed of 0 stands for none. It is filled in from the image, so the entry, its path, its
// snapshots and its slots all agree, while another image gets another seed. As equal edits of two
// images share one file, the seed can't come from that file.
TEST_F(CatalogTest, EditsWithoutASeedGetTheSameOneForTheSameImage) {
    const std::string a = catalog.addEntry("/a"), b = catalog.addEntry("/b");
    for (const std::string& entry : {a, b})
        ASSERT_TRUE(catalog.saveEditState(entry, {}));
    const auto seed = [](const std::optional<EditSettings>& edits) {
        return edits.value().state.film_damage.seed;
    };
    const auto own = seed(catalog.loadEditState(a));
    EXPECT_NE(own, 0U);
    EXPECT_NE(seed(catalog.loadEditState(b)), own);
    EXPECT_EQ(seed(catalog.loadSavedEdits("/a", "")), own);
    EXPECT_EQ(seed(catalog.loadSnapshotEditState(catalog.createSnapshot(a, "", editsRotatedBy(1)))), own);
    const auto slots = catalog.addToProject(catalog.createProject("p"), {a}, true);
    EXPECT_EQ(seed(catalog.loadProjectEditState(slots.at(0))), own);

    // A seed that was set is kept and not replaced by the image's own.
    EditSettings drawn;
    drawn.state.film_damage.seed = 7;
    ASSERT_TRUE(catalog.saveEditState(a, drawn));
    EXPECT_EQ(seed(catalog.loadEditState(a)), 7U);
}

TEST_F(CatalogTest, ReportsEditsThatWereNotSaved) {
    EXPECT_FALSE(catalog.saveEditState("unknown", {}));
    EXPECT_FALSE(catalog.saveProjectEditState("unknown", {}));

    const std::string id = catalog.addEntry("/a");
    EXPECT_TRUE(catalog.saveEditState(id, editsRotatedBy(1)));
    // A plain file now has the name of the folder, so no document can be written below it. This
    // works for root too, whom permissions wouldn't stop.
    fs::rename(editStates, directory + "/kept");
    writeFile(editStates, "in the way");
    EXPECT_FALSE(catalog.saveEditState(id, editsRotatedBy(2)));
    EXPECT_EQ(catalog.createSnapshot(id, "s", editsRotatedBy(2)), "");
    fs::remove(editStates);
    fs::rename(directory + "/kept", editStates);
    // The failed save has left the row as it was: it still refers to the document with angle 1.
    EXPECT_EQ(rotation(catalog.loadEditState(id)), 1);
}

// A snapshot takes the place of the one with the same name on the same entry, under a new id. An
// empty name is allowed, and the list begins with the newest.
TEST_F(CatalogTest, SnapshotsReplaceThoseOfTheSameName) {
    const std::string entry = catalog.addEntry("/a");
    const std::string first = catalog.createSnapshot(entry, "First", editsRotatedBy(1));
    const std::string other = catalog.createSnapshot(entry, "", editsRotatedBy(2));
    std::this_thread::sleep_for(2ms); // The time is part of the id.
    const std::string second = catalog.createSnapshot(entry, "First", editsRotatedBy(3));
    EXPECT_NE(first, second);
    EXPECT_FALSE(catalog.getSnapshot(first));
    EXPECT_EQ(rotation(catalog.loadSnapshotEditState(second)), 3);
    EXPECT_EQ(catalog.getSnapshot(second)->name, "First");

    const auto ids = [&] {
        std::vector<std::string> all;
        for (const CatalogSnapshot& snapshot : catalog.listSnapshots(entry))
            all.push_back(snapshot.id);
        return all;
    };
    EXPECT_THAT(ids(), ElementsAre(second, other));
    EXPECT_TRUE(catalog.deleteSnapshot(other));
    // As with ratings, an id that isn't there is no failure when something is to be deleted.
    EXPECT_TRUE(catalog.deleteSnapshot("unknown"));
    EXPECT_THAT(ids(), ElementsAre(second));
    EXPECT_EQ(catalog.createSnapshot("unknown", "First", {}), "");
}

// A slot has an id of its own, apart from the image's, so the same image can have several in a
// project. The apostrophes in names and ids check that they reach the database as values and don't
// end a string in the SQL.
TEST_F(CatalogTest, ProjectsHoldImagesInSlots) {
    const std::string a = catalog.addEntry("/x/a.jpg");
    const std::string b = catalog.addEntry("/x/b.jpg");
    catalog.setRating(b, 4);
    const std::string trip = catalog.createProject("trip");
    const std::string other = catalog.createProject("It's Other");
    EXPECT_THAT(catalog.addToProject(trip, {}, false), IsEmpty());
    EXPECT_THAT(catalog.addToProject("un'known", {a}, false), IsEmpty());
    EXPECT_EQ(catalog.countProjectEntries("un'known"), 0);

    // One image may be there twice.
    const auto slots = catalog.addToProject(trip, {b, "unknown", a, b}, true);
    // Four were given, but the unknown entry gets no slot and doesn't keep the others out. The
    // slots come back in the order given: b, a, b.
    ASSERT_THAT(slots, SizeIs(3));
    const auto rows = catalog.listProjectEntries(trip);
    ASSERT_THAT(rows, SizeIs(3));
    EXPECT_EQ(rows[0].project_entry_id, slots[0]);
    EXPECT_EQ(rows[0].entry_id, b);
    EXPECT_EQ(rows[0].path, "/x/b.jpg");
    EXPECT_EQ(rows[0].rating, 4);
    EXPECT_EQ(rows[1].filename, "a.jpg");
    EXPECT_EQ(catalog.getProjectEntry(slots[2])->entry_id, b);

    // These slots belong to the other project, so nothing is removed although the call succeeds.
    // That leaves 3 - 1 = 2 after the next line.
    EXPECT_TRUE(catalog.removeFromProject(other, slots));
    EXPECT_TRUE(catalog.removeFromProject(trip, {slots[0]}));
    EXPECT_EQ(catalog.countProjectEntries(trip), 2);

    EXPECT_TRUE(catalog.renameProject(trip, "Zoo"));
    auto projects = catalog.listProjects();
    ASSERT_THAT(projects, SizeIs(2));
    // Sorted by name: the renamed project was made first but comes second.
    EXPECT_EQ(projects[0].name, "It's Other");
    EXPECT_EQ(projects[1].id, trip);
    EXPECT_EQ(projects[1].entry_count, 2);
    EXPECT_EQ(catalog.getProject(trip)->name, "Zoo");

    EXPECT_TRUE(catalog.deleteProject(trip));
    EXPECT_FALSE(catalog.getProject(trip));
    EXPECT_THAT(catalog.listProjectEntries(trip), IsEmpty());
    EXPECT_FALSE(catalog.getProjectEntry(slots[1]));
    // Slots go with their project; the images and their ratings stay.
    EXPECT_EQ(catalog.getEntry(b)->rating, 4);
}

TEST_F(CatalogTest, PreviewsAreSmall) {
    const std::string entry = catalog.addEntry("/a");
    const std::string slot = catalog.addToProject(catalog.createProject("p"), {entry}, false).at(0);
    EXPECT_FALSE(catalog.loadPreview(entry));

    // Sizes are width by height. The longer side is brought down to 2048 and the other one
    // follows, rounded: 4000 * 2048 / 6000 = 1365.3 gives 1365, and 100 * 2048 / 2049 = 99.95
    // gives 100. Smaller images aren't enlarged, and no side drops below 1: 2 * 2048 / 10000 would
    // be 0.4.
    const std::pair<cv::Size, cv::Size> cases[] = {
        {{6000, 4000}, {2048, 1365}}, {{2049, 100}, {2048, 100}}, {{5001, 4000}, {2048, 1638}},
        {{400, 267}, {400, 267}},     {{10000, 2}, {2048, 1}},
    };
    for (const auto& [given, stored] : cases) {
        EXPECT_TRUE(catalog.storePreview(entry, cv::Mat(given, CV_8UC3, cv::Scalar(10, 100, 200))));
        const auto loaded = catalog.loadPreview(entry);
        ASSERT_TRUE(loaded);
        EXPECT_EQ(loaded->size(), stored);
        EXPECT_EQ(loaded->type(), CV_8UC3);
        // The tolerance leaves room for a format that doesn't keep colors exactly.
        EXPECT_NEAR(loaded->at<cv::Vec3b>(0, 0)[2], 200, 4);
    }

    const cv::Mat tiny(3, 3, CV_8UC3, cv::Scalar());
    // The last argument picks one of two places, 1 or 2, and other numbers count as 1. So the
    // slot's preview stored with 3 is found at 1 and not at 2, and asking for -1 gives the entry's
    // preview from the last case above, which has one row.
    EXPECT_TRUE(catalog.storePreview(entry, tiny, 2));
    EXPECT_TRUE(catalog.storeProjectPreview(slot, tiny, 3));
    EXPECT_EQ(catalog.loadPreview(entry, 2)->rows, 3);
    EXPECT_EQ(catalog.loadPreview(entry, -1)->rows, 1);
    EXPECT_EQ(catalog.loadProjectPreview(slot, 1)->rows, 3);
    EXPECT_FALSE(catalog.loadProjectPreview(slot, 2));

    // Refused are an empty image, one with two channels and one that is too wide, even when
    // maxSide would let it through.
    EXPECT_FALSE(catalog.storePreview(entry, {}));
    EXPECT_FALSE(catalog.storePreview(entry, cv::Mat(3, 3, CV_8UC2)));
    EXPECT_FALSE(catalog.storePreview(entry, cv::Mat(1, 16384, CV_8UC3), 1, {.maxSide = 20000}));
    EXPECT_EQ(catalog.loadPreview(entry)->rows, 1);
}

TEST_F(CatalogTest, StaysClosedWhenItCannotBeOpened) {
    // The catalog needs a folder of this name, and a file is in its place.
    writeFile(directory + "/broken/blobs", "In the way of a folder");
    const LogCapture log;
    Catalog closed(directory + "/broken");
    EXPECT_FALSE(closed.isOpen());
    EXPECT_EQ(closed.condition(), Catalog::Condition::Closed);
    EXPECT_THAT(log.text(), HasSubstr("*ERROR* [Catalog] Initialization failed: "));
    // A closed catalog can still be called: changes report failure and queries give empty answers,
    // so callers need no check of their own.
    EXPECT_EQ(closed.addEntry("/a"), "");
    EXPECT_FALSE(closed.saveEditState("a", {}));
    EXPECT_THAT(closed.listProjects(), IsEmpty());
    EXPECT_THAT(closed.ratings({"/a"}), ElementsAre(0));
}

TEST_F(CatalogTest, KeepsADamagedDatabaseAndBeginsANewOne) {
    const std::string path = directory + "/damaged/catalog.db";
    Catalog(directory + "/damaged").addEntry("/a");
    std::string bytes = readFile(path);
    // The first 100 bytes are the header of an SQLite file. Without it the damage shows as soon as
    // the file is opened, and the renewal happens in that same start.
    bytes.replace(0, 100, 100, 'x');
    writeFile(path, bytes);
    // A log left over from the old file must not be applied to the new one.
    writeFile(path + "-wal", "changes of the old one");

    {
        Catalog renewed(directory + "/damaged");
        EXPECT_EQ(renewed.condition(), Catalog::Condition::Renewed);
        EXPECT_TRUE(readFile(path + ".bad") == bytes);
        EXPECT_TRUE(renewed.findEntryByPath("/a"));
        EXPECT_NE(renewed.addEntry("/b"), "");
        // The condition tells what this one start did. A second catalog finds a sound file and is
        // fine, even while the first still says that it was renewed.
        EXPECT_EQ(Catalog(directory + "/damaged").condition(), Catalog::Condition::Fine);
    }
    // This time there is nothing to rescue, but a catalog still begins and the file is kept. The
    // newest damaged file gets the name .bad, and the earlier one moves on to .bad2.
    writeFile(path, std::string(1000, 'y'));
    EXPECT_EQ(Catalog(directory + "/damaged").condition(), Catalog::Condition::Renewed);
    EXPECT_EQ(readFile(path + ".bad").size(), 1000u);
    EXPECT_TRUE(readFile(path + ".bad2") == bytes);
}

TEST_F(CatalogTest, RenewsADatabaseThatIsDamagedInTheMiddle) {
    constexpr int count = 2000;
    const std::string folder = directory + "/damaged";
    const std::string path = folder + "/catalog.db";
    const auto fileNumber = [](int i) { return "/photos/" + std::to_string(i) + ".jpg"; };
    std::vector<std::string> files;
    {
        Catalog sound(folder);
        sound.changeTogether([&] {
            for (int i = 0; i < count; ++i)
                sound.setRating(sound.addEntry(files.emplace_back(fileNumber(i))), 3);
        });
        // The last image gets the edits, the snapshot and the slot, because its row lies far from
        // the page that is damaged below.
        const std::string last = sound.getOrCreateEntryId(files.back());
        sound.saveEditState(last, editsRotatedBy(1));
        sound.createSnapshot(last, "s", editsRotatedBy(2));
        sound.addToProject(sound.createProject("p"), {last}, true);
    }
    // A page of the table, where the name follows the path; in an index it doesn't.
    std::string bytes = readFile(path);
    const std::string middle = fileNumber(count / 2);
    const std::size_t page = bytes.find(middle + fileNameOf(middle)) / 4096 * 4096;
    writeFile(path, bytes.replace(page, 4096, 4096, 'x'));

    {
        // Opening doesn't read the damaged page, so the catalog seems fine until a query comes
        // across it.
        Catalog damaged(folder);
        EXPECT_EQ(damaged.condition(), Catalog::Condition::Fine);
        int told = 0;
        // Damage is told once, however many queries meet it. Whoever registers after it was found
        // is told at once, which brings the count to 2.
        damaged.whenDamaged([&] { ++told; });
        damaged.ratings(files);
        damaged.ratings(files);
        EXPECT_EQ(told, 1);
        damaged.whenDamaged([&] { ++told; });
        EXPECT_EQ(told, 2);
        // What another window writes would get lost.
        EXPECT_EQ(Catalog(folder).condition(), Catalog::Condition::Fine);
    }
    // Now that no other catalog has the file open, this start renews it.
    Catalog renewed(folder);
    EXPECT_EQ(renewed.condition(), Catalog::Condition::Renewed);
    EXPECT_TRUE(fs::exists(path + ".bad"));
    // No rating is lost despite the damaged page, since an index holds them as well.
    EXPECT_EQ(std::ranges::count(renewed.ratings(files), 3), count);
    const std::string last = renewed.findEntryByPath(files.back())->entry_id;
    EXPECT_EQ(rotation(renewed.loadEditState(last)), 1);
    ASSERT_THAT(renewed.listSnapshots(last), SizeIs(1));
    ASSERT_THAT(renewed.listProjects(), SizeIs(1));
    EXPECT_EQ(renewed.listProjects()[0].entry_count, 1);
    // The renewal is over, and the next start doesn't repeat it.
    EXPECT_EQ(Catalog(folder).condition(), Catalog::Condition::Fine);
}

TEST_F(CatalogTest, CompletesAnUnfinishedDatabaseOnly) {
    const std::string id = catalog.addEntry("/a");
    const auto version = [&] {
        // Opening completes the tables if need be, so the version read here is the one after that
        // step.
        const SqliteDatabase database = openCatalogDatabase(directory + "/catalog.db");
        SqliteStatement row(database, "SELECT value FROM meta WHERE key = 'schema_version'");
        return row.step() ? row.text(0) : "";
    };
    EXPECT_EQ(version(), "1");
    // Version 0 marks a database whose making was interrupted. The next opening has to bring back
    // the trigger and the table and set the version to 1, without touching the rows that are
    // there.
    exec("UPDATE meta SET value = '0'; DROP TRIGGER entries_updated; DROP TABLE tags");
    EXPECT_EQ(version(), "1");
    exec("INSERT INTO tags (name) VALUES ('t')");
    EXPECT_TRUE(catalog.getEntry(id));

    // A higher version than the program's own is left as it is.
    exec("UPDATE meta SET value = '2' WHERE key = 'schema_version'");
    EXPECT_EQ(version(), "2");
    // Only a damaged one is no number. It can't be renewed while it is open.
    exec("UPDATE meta SET value = 'abc' WHERE key = 'schema_version'");
    EXPECT_FALSE(Catalog(directory).isOpen());
}

TEST_F(CatalogTest, EveryChangeRenewsTheTimeOfTheRow) {
    const std::string entry = catalog.addEntry("/a");
    // The trigger has to go first, or it would replace the 5 with the current time. Version 0 then
    // makes the next opening create it again.
    exec("DROP TRIGGER entries_updated; UPDATE entries SET updated_at = 5; UPDATE meta SET value = '0'");
    openCatalogDatabase(directory + "/catalog.db");
    // Completing the database is no change of the row, so its time must not move.
    EXPECT_EQ(catalog.getEntry(entry)->updated_at, 5);
    // The entry has this rating already; writing the same value counts as a change too.
    catalog.setRating(entry, 0);
    EXPECT_GE(catalog.getEntry(entry)->updated_at, catalog.getEntry(entry)->created_at);
}

// Four threads use one catalog. They save the same 20 documents for a shared entry, and each also
// rates an entry of its own.
TEST_F(CatalogTest, ThreadsShareIt) {
    const std::string entry = catalog.addEntry("/a");
    ASSERT_TRUE(catalog.saveEditState(entry, editsRotatedBy(0)));
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([&, thread] {
            for (int i = 0; i < 20; ++i) {
                // All save the same documents at about the same time.
                EXPECT_TRUE(catalog.saveEditState(entry, editsRotatedBy(i)));
                // Any thread may have saved last, so any angle will do; -1 would mean that a
                // document was missing or not yet complete.
                EXPECT_GE(rotation(catalog.loadEditState(entry)), 0);
                const std::string own = catalog.getOrCreateEntryId("/" + std::to_string(thread));
                EXPECT_TRUE(catalog.setRating(own, i % 6));
                // No other thread writes to this entry, so the value just set has to come back.
                EXPECT_EQ(catalog.getEntry(own)->rating, i % 6) << "whoever else reads";
            }
        });
    // Joins the threads, so that the counts below are final.
    threads.clear();
    // The angles 0 to 19, whoever saved them; the one saved before the threads began is among
    // them.
    EXPECT_EQ(fileCount(editStates), 20);
    // The shared image and one for each of the four threads.
    EXPECT_EQ(catalog.stats().entryCount, 5);
}
