/*
 * Tests the list of images in the browser: what a folder or project shows, how it is filtered,
 * sorted, selected and counted, and when it is read again. A test sets the UI state and then has
 * the model list; files are read by background workers, and their results arrive through the event
 * loop of the test's thread. Until then the model keeps the listing it had. The last tests cover
 * volumes, first-start favorites and the watching of folders for changes.
 */
#include "catalog/BrowserFoldersModel.h"

#include "app/BackgroundWorkers.h"
#include "app/UIStateService.h"
#include "catalog/FsWatchService.h"
#include "support/Listing.h"
#include "support/LogCapture.h"
#include "support/UIState.h"

#include <QTest>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::UnorderedElementsAre;

namespace {
// Lies outside the fixture so that a test can alter the volumes after the model was made; the
// model asks for them through a function that copies this list.
BrowserFoldersModel::Volumes mounted;

// The UI state is shared by the whole process, so the constructor puts in place what a model reads
// from it. This has to happen before makeModel() is called.
class BrowserFoldersModelTest : public testing::Test {
protected:
    BrowserFoldersModelTest() {
        mounted = {{"System", "/"}, {"Card", "/media/card"}};
        writableUiState().browser = {};
        writableUiState().workspace = workspace::browser;
        writableUiState().browser.directory.current = folder;
        writableUiState().browser.directory.favorites = {folder};
        UIStateService::instance().setReady();
        fs::create_directories(folder);
    }

    // Nobody reads on when the catalog is gone.
    ~BrowserFoldersModelTest() override { EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s)); }

    // Writes a file of the given size in bytes. A file enters the catalog only if it gets a
    // rating; with 0 the catalog isn't told of it.
    std::string add(const std::string& name, std::size_t size = 0, int rating = 0) {
        const std::string path = folder + "/" + name;
        writeFile(path, std::string(size, 'x'));
        if (rating > 0)
            catalog.setRating(catalog.addEntry(path), rating);
        return path;
    }

    // Changes the state alone; the model lists the project when it is next asked to.
    void show(const std::string& projectId) {
        writableUiState().browser.panels.function = functionPage::projects;
        writableUiState().browser.projects.selectedId = projectId;
    }

    /// The names of the files shown, in order.
    std::vector<std::string> shown(BrowserFoldersModel& model, const char* sorting = nullptr) {
        if (sorting)
            writableUiState().browser.sorting.mode = sorting;
        listAnew(model);
        std::vector<std::string> names;
        for (const std::string& item : model.visibleItems) {
            const std::string path = model.pathForItem(item);
            // In a folder an item is a path, in a project it is a slot that pathForItem() turns
            // into one. If no path is found, the item itself appears in the result, so a failure
            // shows what it was.
            names.push_back(fileNameOf(path.empty() ? item : path));
        }
        return names;
    }

    BrowserFoldersModel makeModel() {
        return BrowserFoldersModel(catalog, [] { return mounted; });
    }

    // Each test has a folder of its own, named after it. The order of these members matters, as
    // the folder and the catalog are built from the base.
    const std::string base = testDataDir() / testing::UnitTest::GetInstance()->current_test_info()->name();
    const std::string folder = base + "/images";
    Catalog catalog{base + "/catalog"};
};
} // namespace

TEST_F(BrowserFoldersModelTest, ListsImagesOfTheWantedKinds) {
    // The ending decides, in either case of letters. Other endings, none at all and hidden files
    // don't count.
    for (const char* name : {"c.CR2", "a.JPG", "b.jpeg", "d.txt", "e", ".hidden.jpg"})
        add(name);
    fs::create_directory(folder + "/f.jpg");
    // The link has an image's name and leads to a regular file, so it is listed, although its
    // target ends in .txt. The device, the folder and the name that is no UTF-8 are not.
    fs::create_symlink(folder + "/d.txt", folder + "/link.png");
    fs::create_symlink("/dev/zero", folder + "/device.png");
    add("g\xFC.jpg");
    BrowserFoldersModel model = makeModel();
    EXPECT_THAT(shown(model), ElementsAre("a.JPG", "b.jpeg", "c.CR2", "link.png"));

    writableUiState().browser.filter.showRaw = false;
    EXPECT_THAT(shown(model), ElementsAre("a.JPG", "b.jpeg", "link.png"));
    writableUiState().browser.filter.showRaster = false;
    EXPECT_THAT(shown(model), IsEmpty());
    // The figures describe the folder, not the filter: 3 raster images and 1 raw one make 4, while
    // nothing is shown.
    EXPECT_EQ(model.stats.totalCount, 4);
    EXPECT_EQ(model.stats.leftOutCount, 1);
    EXPECT_EQ(model.stats.rasterCount, 3);
    EXPECT_EQ(model.stats.rawCount, 1);
}

TEST_F(BrowserFoldersModelTest, FiltersByRating) {
    add("a.jpg");
    add("b.jpg", 0, 1);
    add("c.jpg", 0, 2);
    add("d.jpg", 0, 5);
    BrowserFoldersModel model = makeModel();
    // The position is the rating, from 0 to 5, so this lets 1 and 2 through.
    writableUiState().browser.filter.ratingFilter = {false, true, true, false, false, false};
    EXPECT_THAT(shown(model), ElementsAre("b.jpg", "c.jpg"));
    // One image each with 0, 1, 2 and 5 stars, counted whether shown or not.
    EXPECT_THAT(model.stats.ratingCounts, ElementsAre(1, 1, 1, 0, 0, 1));
    // With no rating chosen the filter is off, and all four images appear.
    writableUiState().browser.filter.ratingFilter = {};
    EXPECT_THAT(shown(model), SizeIs(4));
}

TEST_F(BrowserFoldersModelTest, SortsFoldersAndProjectsAlike) {
    const std::vector<std::string> paths = {add("b.jpg", 0, 3), add("A.jpg", 0, 5), add("c.jpg")};
    const auto now = fs::last_write_time(paths[0]);
    // A becomes an hour older than b, and c an hour younger. Times set by hand leave no room for
    // ties.
    fs::last_write_time(paths[1], now - std::chrono::hours(1));
    fs::last_write_time(paths[2], now + std::chrono::hours(1));
    BrowserFoldersModel model = makeModel();

    const std::string project = catalog.createProject("p");
    std::vector<std::string> entries;
    for (const std::string& path : paths)
        entries.push_back(catalog.addEntry(path));
    catalog.addToProject(project, entries, false);

    for (const bool inProject : {false, true}) {
        if (inProject)
            show(project);
        EXPECT_THAT(shown(model, sortingMode::nameAscending), ElementsAre("A.jpg", "b.jpg", "c.jpg"));
        EXPECT_THAT(shown(model, sortingMode::nameDescending), ElementsAre("c.jpg", "b.jpg", "A.jpg"));
        // Ascending by time begins with the newest file, c, and ends with the oldest, A.
        EXPECT_THAT(shown(model, sortingMode::timeAscending), ElementsAre("c.jpg", "b.jpg", "A.jpg"));
        EXPECT_THAT(shown(model, sortingMode::timeDescending), ElementsAre("A.jpg", "b.jpg", "c.jpg"));
        EXPECT_THAT(shown(model, sortingMode::ratingAscending), ElementsAre("c.jpg", "b.jpg", "A.jpg"));
        EXPECT_THAT(shown(model, sortingMode::ratingDescending), ElementsAre("A.jpg", "b.jpg", "c.jpg"));
    }
    // The project is still shown here. A mode that isn't known leaves its images in the order they
    // were added.
    EXPECT_THAT(shown(model, "unknown"), ElementsAre("b.jpg", "A.jpg", "c.jpg"));
}

TEST_F(BrowserFoldersModelTest, KnowsTheImagesOfAProjectByTheirSlots) {
    const std::string small = add("small.jpg", 700 * 1024);
    const std::string large = add("large.CR2", 3500 * 1024);
    const std::string project = catalog.createProject("p");
    const auto slots =
        catalog.addToProject(project, {catalog.addEntry(small), catalog.addEntry(large)}, false);
    show(project);
    BrowserFoldersModel model = makeModel();
    listAnew(model);
    // A project's items are slots, not paths, which is why a path finds nothing two lines below.
    EXPECT_THAT(model.visibleItems, UnorderedElementsAre(slots[0], slots[1]));
    EXPECT_EQ(model.pathForItem(slots[1]), large);
    EXPECT_EQ(model.pathForItem(large), "");

    model.selectAll();
    EXPECT_TRUE(model.isSelected(slots[0]));
    // 700 + 3500 = 4200 KB are 4.1 MB, given as 4.
    EXPECT_EQ(model.stats.selectedMegabytes, 4);

    writableUiState().browser.filter.showRaw = false;
    // The rows follow the filter at once, while the visible items wait for sortedListing(). That
    // call also drops the hidden raw image from the selection.
    EXPECT_THAT(model.filteredProjectRows(project), SizeIs(1));
    EXPECT_THAT(model.visibleItems, SizeIs(2));
    model.sortedListing();
    EXPECT_THAT(model.selection, ElementsAre(slots[0]));
    EXPECT_FALSE(model.isSelected(slots[1]));
    EXPECT_EQ(model.stats.selectedCount, 1);
    // The total still includes the image that the filter hides.
    EXPECT_EQ(model.stats.totalMegabytes, 4);
}

TEST_F(BrowserFoldersModelTest, AHiddenPanelKeepsWhatIsListed) {
    const std::string path = add("a.jpg");
    const std::string project = catalog.createProject("p");
    const auto slots = catalog.addToProject(project, {catalog.addEntry(path)}, false);
    writableUiState().browser.projects.selectedId = project;
    // However the last session ended, the next one begins with a folder.
    writableUiState().browser.panels.lastFunction = functionPage::projects;
    std::string& page = writableUiState().browser.panels.function;
    page.clear();
    BrowserFoldersModel model = makeModel();

    // An empty page means that the panel is hidden. The first step lists the folder, as nothing
    // was listed before; the later ones keep the project or folder of the step before them.
    const std::pair<const char*, bool> steps[] = {
        {"", false}, {functionPage::projects, true}, {"", true}, {functionPage::folders, false}, {"", false}};
    for (const auto& [shownPage, inProject] : steps) {
        page = shownPage;
        listAnew(model);
        EXPECT_EQ(model.listsProject(), inProject);
        EXPECT_THAT(model.visibleItems, ElementsAre(inProject ? slots[0] : path));
    }
}

TEST_F(BrowserFoldersModelTest, SelectsAndCounts) {
    const std::string a = add("a.jpg", 700 * 1024);
    const std::string b = add("b.jpg", 700 * 1024);
    const std::string c = add("c.jpg", 3500 * 1024, 4);
    BrowserFoldersModel model = makeModel();
    listAnew(model);
    int published = 0;
    int counted = 0;
    Subscriptions subscriptions;
    // Subscribed after the first listing, so the counts begin with the changes below.
    subscriptions += UIStateService::instance().stateSubject.subscribe([&](const UIState&) { ++published; });
    subscriptions += model.statsChanged.subscribe([&](int) { ++counted; });

    // The second path isn't listed. It counts as selected but adds no size: 3500 KB are 3.4 MB,
    // given as 3, and all three files have 4900 KB, given as 4.
    model.setSelection({c, "/gone.jpg"});
    EXPECT_EQ(model.stats.totalCount, 3);
    EXPECT_EQ(model.stats.totalMegabytes, 4);
    EXPECT_EQ(model.stats.selectedCount, 2);
    EXPECT_EQ(model.stats.selectedMegabytes, 3);
    model.invertSelection();
    // Inverting works on the listed images, so the path that isn't there disappears. Left are 1400
    // KB, given as 1 MB.
    EXPECT_THAT(model.selection, ElementsAre(a, b));
    EXPECT_EQ(model.stats.selectedMegabytes, 1);
    model.selectAll();
    model.invertSelection();
    EXPECT_THAT(model.selection, IsEmpty());
    // Four changes of the selection, each told once by both subjects.
    EXPECT_EQ(published, 4);
    EXPECT_EQ(counted, 4);

    // Figures of a folder that is gone would mislead.
    const LogCapture log;
    writableUiState().browser.directory.current = folder + "/gone";
    listAnew(model);
    EXPECT_THAT(log.text(), HasSubstr("WARNING [Browser] Directory does not exist: " + folder + "/gone"));
    EXPECT_EQ(model.stats.totalCount, 0);
    EXPECT_EQ(counted, 5);
}

TEST_F(BrowserFoldersModelTest, EverybodyHearsWhenTheFilterHidesWhatIsSelected) {
    // Null until the model exists, as this subscriber may be called before that.
    const BrowserFoldersModel* listed = nullptr;
    std::size_t selected = 0;
    // Joins before the model and so hears of a change first, when the hidden image is still
    // selected. It can see the smaller selection only if the model tells everybody again.
    const auto earlier = UIStateService::instance().stateSubject.subscribe([&](const UIState&) {
        if (listed)
            selected = listed->selection.size();
    });
    const std::string path = add("a.jpg");
    BrowserFoldersModel model = makeModel();
    listed = &model;
    listAnew(model);
    model.setSelection({path});
    EXPECT_EQ(selected, 1);
    UIStateService::instance().change([](UIState& ui) { ui.browser.filter.showRaster = false; });
    EXPECT_EQ(selected, 0);
}

TEST_F(BrowserFoldersModelTest, ReadsInTheBackgroundAndTellsItOnce) {
    const std::string a = add("a.jpg");
    const std::string other = base + "/other";
    fs::create_directories(other);
    writeFile(other + "/b.jpg", "");
    writeFile(other + "/c.jpg", "");
    BrowserFoldersModel model = makeModel();
    listAnew(model);
    std::vector<std::size_t> published;
    const Subscription subscription = UIStateService::instance().stateSubject.subscribe(
        [&](const UIState&) { published.push_back(model.visibleItems.size()); });

    // What is revealed is selected before its folder is listed.
    writableUiState().browser.directory.current = other;
    model.setSelection({other + "/c.jpg"});
    // Starts reading the other folder and returns at once: the old listing stays, while the new
    // selection is already kept.
    model.sortedListing();
    EXPECT_FALSE(model.isCurrent());
    EXPECT_THAT(model.visibleItems, ElementsAre(a));
    EXPECT_THAT(model.selection, ElementsAre(other + "/c.jpg"));
    // Keys pressed meanwhile don't mean the images before.
    model.selectAll();
    model.invertSelection();
    EXPECT_THAT(model.usableSelection(), IsEmpty());
    // Waiting runs the event loop, through which the finished listing arrives.
    ASSERT_TRUE(QTest::qWaitFor([&] { return model.isCurrent(); }));
    // The selection was published with the one old image, the new listing with its two. Selecting
    // all and inverting in between did nothing.
    EXPECT_THAT(published, ElementsAre(1, 2));
    EXPECT_THAT(model.usableSelection(), ElementsAre(other + "/c.jpg"));

    // Of two requests the newest counts.
    writableUiState().browser.directory.current = folder;
    model.refreshListing();
    writableUiState().browser.directory.current = other;
    listAnew(model);
    // Gives a late result of the first request time to arrive, which must neither replace the
    // listing nor be published.
    QTest::qWait(20);
    EXPECT_THAT(published, ElementsAre(1, 2)) << "nothing is new";
}

TEST_F(BrowserFoldersModelTest, ARatingNeedsNoReading) {
    const std::string a = add("a.jpg", 0, 2);
    const std::string b = add("b.jpg", 0, 3);
    BrowserFoldersModel model = makeModel();
    EXPECT_THAT(shown(model, sortingMode::ratingAscending), ElementsAre("a.jpg", "b.jpg"));
    // Changes the catalog behind the model's back; notifyRatingChanged() then has to bring the new
    // value into the listing.
    catalog.setRating(catalog.addEntry(a), 5);
    model.notifyRatingChanged(a);
    model.updateStats();
    EXPECT_EQ(model.findItem(a)->rating, 5);
    // The 2 has become a 5, so one image has 3 stars and one has 5.
    EXPECT_THAT(model.stats.ratingCounts, ElementsAre(0, 0, 0, 1, 0, 1));
    UIStateService::instance().publish();
    EXPECT_FALSE(model.isReading());
    // Publishing sorts anew: b with 3 now comes before a with 5, and no reading was started for
    // it.
    EXPECT_THAT(model.visibleItems, ElementsAre(b, a));
}

TEST_F(BrowserFoldersModelTest, ARatingWhileImagesAreReadIsNotLost) {
    const std::string path = add("a.jpg");
    BrowserFoldersModel model = makeModel();
    listAnew(model);
    model.refreshListing();
    ASSERT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s)); // with the rating before
    // The workers are done, but their result still waits for the event loop to run below. It holds
    // the old rating and must not overwrite the 3.
    catalog.setRating(catalog.addEntry(path), 3);
    model.notifyRatingChanged(path);
    EXPECT_TRUE(QTest::qWaitFor([&] { return !model.isReading(); }, 60'000));
    EXPECT_EQ(model.findItem(path)->rating, 3);
}

TEST_F(BrowserFoldersModelTest, FollowsTheVolumes) {
    BrowserFoldersModel model = makeModel();
    EXPECT_EQ(model.volumeName("/media/card"), "Card");
    // A path that is no root of a volume gets a general name.
    EXPECT_EQ(model.volumeName("/media"), "Volume");
    mounted[1].first = "Renamed";
    // The result tells whether the roots changed. A new name alone gives false but is taken over;
    // the card's removal below gives true.
    EXPECT_FALSE(model.refreshVolumes());
    EXPECT_EQ(model.volumeName("/media/card"), "Renamed");
    mounted.pop_back();
    EXPECT_TRUE(model.refreshVolumes());
    EXPECT_THAT(model.volumeRoots, ElementsAre("/"));
}

TEST_F(BrowserFoldersModelTest, ProposesFavoritesOnlyOnceAtTheFirstStart) {
    SettingsStore& store = SettingsStore::instance();
    const bool loaded = store.settingsLoaded;
    auto& directory = writableUiState().browser.directory;
    for (const bool firstStart : {false, true}) {
        // Settings that could not be loaded are the sign of a first start.
        store.settingsLoaded = !firstStart;
        directory = {};
        makeModel();
        EXPECT_THAT(directory.favorites, SizeIs(firstStart ? 5 : 0));
        // The second favorite is the folder for pictures, the fourth the home folder, which serves
        // if the former doesn't exist. On a later start both are empty here, and so is the current
        // folder.
        const auto pictures = firstStart ? directory.favorites[1] : "";
        const auto home = firstStart ? directory.favorites[3] : "";
        EXPECT_EQ(directory.current, isDirectory(pictures) ? pictures : home);
        EXPECT_EQ(directory.foldersMode, foldersMode::all);
    }
    // The store is shared with other tests.
    store.settingsLoaded = loaded;
}

TEST_F(BrowserFoldersModelTest, LooksAgainAtImagesUntilTheyStandStill) {
    const std::string path = add("a.jpg");
    BrowserFoldersModel model = makeModel();
    listAnew(model);
    // One look: it tells whether there are images changed so lately that they may still be
    // written, waits for the workers and lets their result arrive.
    const auto look = [&] {
        const bool young = model.lookAtYoungImages();
        EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
        QCoreApplication::processEvents();
        return young;
    };
    const auto listed = model.findItem(path)->changed;
    // The time differs at each look from what was seen before, so the file counts as growing and
    // isn't read yet.
    for (const auto written : {listed + 1s, listed + 2s}) {
        fs::last_write_time(path, written);
        EXPECT_TRUE(look());
        EXPECT_FALSE(model.isReading()) << "it is still growing";
    }
    // This look finds the same time as the last one. The file stands still and is read again,
    // which brings listed + 2s into the listing.
    look();
    EXPECT_TRUE(QTest::qWaitFor([&] { return model.findItem(path)->changed == listed + 2s; }, 60'000));

    // An hour old is no longer young, so there is nothing to look at.
    fs::last_write_time(path, listed - 1h);
    listAnew(model);
    EXPECT_FALSE(look());
}

TEST_F(BrowserFoldersModelTest, ChangesOnDiskAskForARescan) {
    fs::create_directories(base + "/open");
    BrowserFoldersModel model = makeModel();
    // Refers to the model and is declared after it, so it is destroyed first.
    FsWatchService service(model, nullptr);
    int rescans = 0;
    const Subscription subscription = model.rescanRequested.subscribe([&](int) { ++rescans; });

    // A burst counts once.
    add("a.jpg");
    QTest::qWait(50);
    add("b.jpg");
    EXPECT_TRUE(QTest::qWaitFor([&] { return rescans > 0; }));
    // Leaves time for a second rescan, which the next line would notice.
    QTest::qWait(50);
    EXPECT_EQ(rescans, 1);

    // Nothing comes or goes here.
    std::ofstream(folder + "/a.jpg") << "overwritten";
    EXPECT_TRUE(QTest::qWaitFor([&] { return rescans == 2; }));

    // The editor isn't disturbed.
    service.setExtraPaths({base + "/open", base + "/missing", ""});
    writableUiState().workspace = workspace::editor;
    writeFile(base + "/open/c.jpg", "");
    // A rescan that must not come can't be waited for, so a fixed time has to pass.
    QTest::qWait(700);
    EXPECT_EQ(rescans, 2);
    // Publishing doesn't release the rescan as long as the editor is shown.
    UIStateService::instance().publish();
    EXPECT_EQ(rescans, 2);
    writableUiState().workspace = workspace::browser;
    // Back in the browser, the first publish makes up for the change seen meanwhile. The second
    // finds nothing left to do, so the count is 3 and not 4.
    UIStateService::instance().publish();
    UIStateService::instance().publish();
    EXPECT_EQ(rescans, 3);
}
