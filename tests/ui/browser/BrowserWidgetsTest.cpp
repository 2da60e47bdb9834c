/*
 * Checks the browser's smaller widgets one at a time, with real folders in the test data directory
 * and a folder model and UI state that the tests share. The folder widgets follow one pattern:
 * fill the state, build the widget, publish or rescan, then act with clicks or commands and read
 * back labels, rows or the state. Folders are read in the background, so rows and texts are polled
 * until they match. The viewer and the trash dialog need neither folders nor state.
 */
#include "app/CommandKeys.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"
#include "imageio/ImageInfoCache.h"
#include "support/Listing.h"
#include "support/TestData.h"
#include "support/UIState.h"
#include "ui/browser/BrowserStatusBar.h"
#include "ui/browser/ConfirmTrashDialog.h"
#include "ui/browser/DirTreeView.h"
#include "ui/browser/FavDirListView.h"
#include "ui/browser/FolderListTool.h"
#include "ui/browser/ImageViewer.h"

#include <QCheckBox>
#include <QPainter>
#include <QTest>
#include <gmock/gmock.h>
#include <map>

namespace fs = std::filesystem;

namespace {
void writeSparse(const std::string& path, std::size_t size) {
    writeFile(path, "");
    fs::resize_file(path, size);
}

/// From top to bottom.
std::vector<std::string> rowsOf(const DirTreeView& tree, const std::string& below) {
    // Keyed by height, so the map brings the rows into their order on screen whatever order
    // findChildren returns.
    std::map<int, std::string> rows;
    for (const DirTreeEntry* entry : tree.findChildren<DirTreeEntry*>())
        if (!entry->isHidden() && entry->key().starts_with(below + "/"))
            rows.emplace(entry->y(), entry->key().substr(below.size() + 1));
    std::vector<std::string> names;
    for (const auto& [y, name] : rows)
        names.push_back(name);
    return names;
}

/// The folders are read in the background.
void expectRows(const DirTreeView& tree, const std::string& below, const std::vector<std::string>& expected) {
    EXPECT_TRUE(QTest::qWaitFor([&] { return rowsOf(tree, below) == expected; }, 60'000));
    EXPECT_EQ(rowsOf(tree, below), expected);
}

DirTreeEntry* rowOf(const DirTreeView& tree, const std::string& path) {
    // Null without a visible row, and the callers use the result unchecked, so wait with
    // expectRows first.
    for (DirTreeEntry* entry : tree.findChildren<DirTreeEntry*>())
        if (!entry->isHidden() && entry->key() == path)
            return entry;
    return nullptr;
}
} // namespace

TEST(BrowserStatusBar, TellsWhatIsListedAndSelected) {
    BrowserFoldersModel& model = browserFoldersModel(); // proposes a folder when it is made
    const std::string folder = testDataDir() / "status";
    fs::create_directories(folder);
    UIStateService::instance().setReady();
    writableUiState().workspace = workspace::browser;
    writableUiState().browser = {};
    writableUiState().browser.directory.current = folder;
    BrowserStatusBar bar;
    const auto expectText = [&](const std::string& expected) {
        const auto text = [&] { return bar.findChild<QLabel*>()->text().toStdString(); };
        UIStateService::instance().publish();
        EXPECT_TRUE(QTest::qWaitFor([&] { return text() == expected; }, 10'000)) << text();
    };
    listAnew(model);
    expectText("No items");

    // QString::arg would take %2 for a placeholder; the name has to come through unchanged.
    const std::string odd = folder + "/IMG%2.jpg";
    // Just under 7.6 MiB, which rounding would turn into 8: sizes are cut to whole megabytes.
    writeSparse(odd, 7'969'177);
    listAnew(model);
    expectText("1 items total (7 MB)");
    model.setSelection({odd});
    expectText("IMG%2.jpg (7 MB)");
    ExifSummary exif;
    exif.iso = 200;
    exif.exposureTime = "1/125";
    exif.fNumber = "f/2.8";
    // Stored before it is announced, so that a listener to the signal finds the exposure data.
    thumbnailCache().put(odd, {{}, exif});
    model.pictureLoaded.publish(odd);
    expectText("IMG%2.jpg (7 MB)  ISO200  1/125  f/2.8");

    // 700 KiB more make 8.28 MiB, shown as 8: the bytes are added first and cut afterwards, since
    // 7 and 0 would give 7.
    writeSparse(folder + "/small.jpg", 700 << 10);
    listAnew(model);
    model.selectAll();
    expectText("2 items (8 MB), 2 selected (8 MB)");
    model.clearSelection();

    CommandManager::instance().execute(ck::browser::view::HideStatusBar);
    QTest::qWait(1);
    EXPECT_TRUE(bar.isHidden());
}

TEST(DirTreeView, FollowsTheUserAndTheDisk) {
    BrowserFoldersModel& model = browserFoldersModel(); // proposes a folder when it is made
    const std::string base = testDataDir() / "tree";
    for (const char* name : {"b/deep/er", "a", "C", ".hidden"})
        fs::create_directories(base + "/" + name);
    writableUiState().browser.directory.current = base;
    writableUiState().browser.directory.hiddenFolders = false;
    UIStateService::instance().setReady();
    DirTreeView tree;
    tree.resize(250, 400);
    tree.show();
    // Case doesn't count in the order, or C would come first, and .hidden is left out.
    expectRows(tree, base, {"a", "b", "C"});

    // A click chooses, the opener opens.
    QTest::mouseClick(rowOf(tree, base + "/b"), Qt::LeftButton, {}, {200, 12});
    EXPECT_EQ(uiState().browser.directory.current, base + "/b");
    expectRows(tree, base, {"a", "b", "C"});
    QTest::mouseDClick(rowOf(tree, base + "/b"), Qt::LeftButton, {}, {200, 12});
    expectRows(tree, base, {"a", "b", "b/deep", "C"});

    // What is chosen elsewhere is revealed; new folders appear, vanished ones are no trouble.
    UIStateService::instance().change(
        [&](UIState& ui) { ui.browser.directory.current = base + "/b/deep/er"; });
    // b/deep was closed until now; it opens because the chosen folder lies in it.
    expectRows(tree, base, {"a", "b", "b/deep", "b/deep/er", "C"});
    EXPECT_TRUE(rowOf(tree, base + "/b/deep/er")->isSelected());
    fs::create_directories(base + "/b/new");
    fs::remove(base + "/a");
    // The row outlives its folder until the next rescan; a click on it must leave the current
    // folder alone.
    QTest::mouseClick(rowOf(tree, base + "/a"), Qt::LeftButton, {}, {200, 12});
    EXPECT_EQ(uiState().browser.directory.current, base + "/b/deep/er");
    writableUiState().browser.directory.hiddenFolders = true;
    model.requestRescan(true);
    expectRows(tree, base, {".hidden", "b", "b/deep", "b/deep/er", "b/new", "C"});

    // What comes above the rows in view doesn't push them away.
    tree.resize(250, 76);
    // Measured in the tree's own coordinates, so scrolling counts too. A new row above moves this
    // one down in the list, and only an equal shift of the scroll position keeps the height.
    const auto height = [&] { return rowOf(tree, base + "/b/deep/er")->mapTo(&tree, QPoint()).y(); };
    const int before = height();
    fs::create_directories(base + "/.above");
    model.requestRescan(false);
    EXPECT_TRUE(QTest::qWaitFor([&] { return tree.findIndex(base + "/.above") >= 0; }, 60'000));
    EXPECT_EQ(height(), before);
}

TEST(FavDirListView, ShowsAndChoosesFavourites) {
    const std::string folder = testDataDir() / "favourite";
    fs::create_directories(folder);
    writableUiState().workspace = workspace::browser;
    writableUiState().browser.directory.foldersMode = foldersMode::all;
    writableUiState().browser.directory.favorites = {"/"};
    writableUiState().browser.directory.current = folder;
    UIStateService::instance().setReady();
    UIStateService::instance().publish();
    FolderListTool tool(StylingCode::Single);
    FavDirListView list;
    list.show();
    auto* const button = tool.findChild<IconButton*>(QStringLiteral("FavoriteFolderButton"));
    button->click();
    QTest::qWait(1);
    EXPECT_TRUE(button->isChecked());
    // Just one favourite is stored; the second row, which is selected, is the current folder.
    ASSERT_EQ(list.count(), 2);
    EXPECT_EQ(list.selectedIndex(), 1);
    QTest::mouseClick(list.findItem("/"), Qt::LeftButton);
    EXPECT_EQ(uiState().browser.directory.current, "/");
    EXPECT_TRUE(button->isChecked());
}

TEST(ImageViewer, FitsAndZoomsAboutAPoint) {
    // Left half red, right half blue.
    QImage picture(200, 100, QImage::Format_RGB32);
    picture.fill(Qt::red);
    QPainter(&picture).fillRect(100, 0, 100, 100, Qt::blue);
    ImageViewer viewer;
    viewer.resize(400, 400);
    viewer.setImage({picture});
    const auto colorAt = [&](int x, int y) { return viewer.grab().toImage().pixelColor(x, y); };
    // 200 x 100 pixels fit at double size, 400 x 200, from y = 100 to 300, so y = 90 is
    // background.
    EXPECT_EQ(colorAt(10, 110), Qt::red);
    EXPECT_EQ(colorAt(390, 290), Qt::blue);
    EXPECT_NE(colorAt(10, 90), Qt::red);

    QTest::mouseDClick(&viewer, Qt::LeftButton, {}, {100, 200});
    // The double click goes to full size and keeps the picture point under the mouse: x = 50 stays
    // at 100 in the view, so the picture starts at 50 and its colours meet at 150.
    EXPECT_EQ(colorAt(145, 200), Qt::red);
    EXPECT_EQ(colorAt(155, 200), Qt::blue);
    QTest::mouseDClick(&viewer, Qt::LeftButton, {}, {100, 200});
    EXPECT_EQ(colorAt(195, 200), Qt::red);

    // The pointer is over x = 75 of the picture, in the red half. The blue starts 25 pixels
    // further on, so red at 395 needs an enlargement of at least 9.8.
    for (int i = 0; i < 30; ++i) {
        QWheelEvent forward({150, 200}, {150, 200}, {}, {0, 120}, Qt::NoButton, Qt::NoModifier,
                            Qt::NoScrollPhase, false);
        QApplication::sendEvent(&viewer, &forward);
    }
    EXPECT_EQ(colorAt(395, 395), Qt::red);
    QTest::mousePress(&viewer, Qt::LeftButton, {}, {390, 200});
    for (int step = 0; step < 3; ++step) {
        QTest::mouseMove(&viewer, {10, 200});
        QTest::mouseMove(&viewer, {390, 200});
    }
    QTest::mouseMove(&viewer, {10, 200});
    QTest::mouseRelease(&viewer, Qt::LeftButton, {}, {10, 200});
    viewer.resize(500, 400);
    viewer.setImage({picture});
    // A new picture is fitted anew, whatever zoom and position the last one had: 2.5 times, with
    // the colours meeting at 250.
    EXPECT_EQ(colorAt(240, 200), Qt::red);
    EXPECT_EQ(colorAt(260, 200), Qt::blue);
}

TEST(ConfirmTrashDialog, RemembersWhetherProjectsAreMeant) {
    EXPECT_FALSE(ConfirmTrashDialog(QStringLiteral("?"), false).findChild<QCheckBox*>());
    ConfirmTrashDialog dialog(QStringLiteral("?"), true);
    // Projects are spared unless the box is ticked, and without projects there is no box at all.
    EXPECT_FALSE(dialog.removeFromProjects);
    dialog.findChild<QCheckBox*>()->click();
    EXPECT_TRUE(dialog.removeFromProjects);
}
