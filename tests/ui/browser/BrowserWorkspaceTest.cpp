/*
 * Drives the program's real window as a user would: picture files are put into a folder for the
 * test, clicks and keys go to tiles and dialogs, and the outcome is read from the folder model,
 * the catalogue and grabbed pixels. The fixture sets the state first, then creates the folder and
 * activates the window; a test adds its files before it has the folder listed. Window, model and
 * editor are shared by the tests, so the destructor clears the selection and waits for the
 * workers. Loading runs in the background, hence the many polls through soon().
 */
#include "ui/browser/BrowserWorkspace.h"

#include "app/BackgroundWorkers.h"
#include "app/CommandKeys.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "states/Profiles.h"
#include "support/Pictures.h"
#include "support/ProgramWindow.h"
#include "support/TestData.h"
#include "support/UIState.h"
#include "support/UserActions.h"
#include "ui/browser/BrowserImageList.h"
#include "ui/browser/BrowserImagePreview.h"
#include "ui/browser/BrowserItem.h"
#include "ui/browser/DirTreeView.h"
#include "ui/browser/ImageViewer.h"
#include "ui/thumbnails/ThumbnailRatingWidget.h"

#include <QCheckBox>
#include <QComboBox>
#include <QScrollBar>
#include <gmock/gmock.h>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {
/// Waits as long as work on a busy machine may take.
template <class Condition>
bool soon(Condition condition) {
    return QTest::qWaitFor(condition, 60'000);
}

bool isNear(const QColor& a, const QColor& b, int tolerance = 12) {
    return std::abs(a.red() - b.red()) <= tolerance && std::abs(a.green() - b.green()) <= tolerance &&
           std::abs(a.blue() - b.blue()) <= tolerance;
}

class BrowserWorkspaceTest : public testing::Test {
protected:
    BrowserWorkspaceTest() {
        writableUiState().browser = {};
        writableUiState().browser.directory.foldersMode = foldersMode::all;
        writableUiState().browser.sorting.mode = sortingMode::nameAscending;
        // The parent folder is current at first, so photos can be filled before it is chosen and
        // listed.
        writableUiState().browser.directory.current = base;
        std::filesystem::create_directories(folder);
        showActive(window);
        UIStateService::instance().switchToBrowser();
    }
    ~BrowserWorkspaceTest() override {
        model.clearSelection();
        // Otherwise jobs of this test could still run during the next one, on the same shared
        // objects.
        EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
    }

    std::string add(const std::string& name, const QColor& color) const {
        // OpenCV keeps its channels as blue, green, red.
        const cv::Scalar bgr(color.blue(), color.green(), color.red());
        const std::string path = folder + "/" + name;
        // The finished file takes its place in one step and replaces one of the same name, which
        // APictureThatChangedOnDiskIsShownAnew relies on.
        std::filesystem::rename(writePicture(name, cv::Mat(400, 600, CV_8UC3, bgr)), path);
        return path;
    }
    void chooseFolder() {
        auto* const tree = window.findChild<DirTreeView*>();
        // A failed ASSERT leaves this function only; the test itself goes on.
        ASSERT_TRUE(soon([&] { return tree->findItem(folder); }));
        QTest::mouseClick(tree->findItem(folder), Qt::LeftButton, {}, {100, 12});
        ASSERT_TRUE(soon([&] { return model.isCurrent() && !model.isReading(); }));
    }
    /// Null while it isn't in view.
    BrowserItem* tile(const std::string& key) const { return static_cast<BrowserItem*>(grid.findItem(key)); }
    /// What the user sees in the middle of a tile's picture.
    QColor colorOf(const std::string& key) const {
        // No tile gives an invalid colour, which has 0 in each channel and is near none of the
        // colours waited for.
        BrowserItem* const item = tile(key);
        return item ? item->grab().toImage().pixelColor(100, 100) : QColor();
    }
    bool shows(const std::string& key, const QColor& color) {
        return soon([&] { return isNear(colorOf(key), color); });
    }
    void click(const std::string& key, ModifierSet held = {}) {
        // Modifiers are taken from the command manager and not from the mouse event. They are
        // reset at once, or later clicks would still count as held with Shift or Ctrl. The tile
        // has to be in view, since tile() is null otherwise.
        CommandManager::instance().setPressedModifiers(held);
        QTest::mouseClick(tile(key), Qt::LeftButton, {}, {100, 20});
        CommandManager::instance().setPressedModifiers({});
    }
    // Keys go to an open modal dialog such as the fullscreen preview, else to the window. The
    // short wait lets events that the key has queued run before the caller looks.
    void press(int key, Qt::KeyboardModifiers modifiers = {}) {
        QWidget* const target =
            QApplication::activeModalWidget() ? QApplication::activeModalWidget() : &window;
        QTest::keyClick(target, static_cast<Qt::Key>(key), modifiers);
        QTest::qWait(1);
    }
    int ratingOf(const std::string& path) const { return catalogInstance().ratings({path})[0]; }
    template <class Widget>
    Widget* child(const QString& text) const {
        for (Widget* widget : window.findChildren<Widget*>())
            if (widget->isVisible() && widget->text().startsWith(text))
                return widget;
        return nullptr;
    }

    // Named after the running test, which keeps the files of the tests apart. It stands before
    // folder, because members are initialised in this order.
    const std::string base = testDataDir() / testing::UnitTest::GetInstance()->current_test_info()->name();
    const std::string folder = base + "/photos";
    BrowserFoldersModel& model = browserFoldersModel();
    EditManager& editor = EditManager::instance();
    MainWindow& window = programWindow();
    BrowserImageList& grid = *window.findChild<BrowserImageList*>();
};
} // namespace

TEST_F(BrowserWorkspaceTest, LeadsFromTheFolderToFinishedPictures) {
    const std::string red = add("red.jpg", QColor(180, 60, 60));
    const std::string green = add("green.jpg", QColor(60, 180, 60));
    const std::string blue = add("blue.jpg", QColor(60, 60, 180));
    const std::string raw = folder + "/raw.dng";
    writeFile(raw, dngFile({900, 600}));
    chooseFolder();
    EXPECT_THAT(model.visibleItems, ElementsAre(blue, green, raw, red));
    EXPECT_TRUE(shows(red, QColor(180, 60, 60)));
    EXPECT_TRUE(shows(green, QColor(60, 180, 60)));
    EXPECT_LT(tile(blue)->x(), tile(red)->x());

    // Sort and filter.
    auto* const sorting = window.findChild<QComboBox*>();
    sorting->setCurrentIndex(1);
    // setCurrentIndex() doesn't emit activated(), which stands for a choice by the user, so the
    // signal is sent by hand.
    Q_EMIT sorting->activated(1);
    EXPECT_THAT(model.visibleItems, ElementsAre(red, raw, green, blue));
    EXPECT_GT(tile(blue)->x(), tile(red)->x());
    auto* const rawBox = child<QCheckBox>(QStringLiteral("Raw (1)"));
    ASSERT_TRUE(rawBox);
    rawBox->click();
    EXPECT_THAT(model.visibleItems, ElementsAre(red, green, blue));
    // The count is that of the folder: it stays 1 although the filter has just removed the RAW
    // file.
    EXPECT_EQ(rawBox->text(), QStringLiteral("Raw (1)"));
    rawBox->click();

    // Select with mouse and keys.
    click(red);
    click(green, HotkeyModifier::Shift);
    // Shift takes the range in the order shown, from red over raw to green; Ctrl then takes raw
    // out of it.
    EXPECT_THAT(model.selection, ElementsAre(red, raw, green));
    click(raw, HotkeyModifier::Ctrl);
    EXPECT_THAT(model.selection, ElementsAre(red, green));
    press(Qt::Key_Right);
    // The neighbour of red, not that of green, which would be blue.
    EXPECT_THAT(model.selection, ElementsAre(raw));
    press(Qt::Key_Left);
    EXPECT_THAT(model.selection, ElementsAre(red));

    // A star rates the picture that it belongs to.
    QTest::mouseClick(tile(green)->findChild<ThumbnailRatingWidget*>(), Qt::LeftButton, {}, {41, 5});
    EXPECT_TRUE(soon([&] { return ratingOf(green) == 4; }));
    // Red is the selected picture here, so a rating of the selection would show up on it.
    EXPECT_EQ(ratingOf(red), 0);
    EXPECT_EQ(model.stats.ratingCounts[4], 1);

    // Step through the fullscreen preview, and rate there.
    whenOpened([&](QWidget& preview) {
        auto* const viewer = preview.findChild<ImageViewer*>();
        const auto sees = [&](const QColor& color) {
            return soon(
                [&] { return isNear(viewer->grab().toImage().pixelColor(viewer->rect().center()), color); });
        };
        EXPECT_TRUE(sees(QColor(180, 60, 60)));
        EXPECT_EQ(uiState().workspace, workspace::fullscreenPreview);
        press(Qt::Key_Left);
        // Red is the first in this order, so there is nothing before it to step to.
        EXPECT_THAT(model.selection, ElementsAre(red));
        press(Qt::Key_Down);
        EXPECT_THAT(model.selection, ElementsAre(raw));
        EXPECT_TRUE(soon([&] { return preview.cursor().shape() != Qt::WaitCursor; }));
        press(Qt::Key_Right);
        EXPECT_TRUE(sees(QColor(60, 180, 60)));
        press(Qt::Key_3, Qt::ControlModifier);
        auto* const stars = preview.findChild<ThumbnailRatingWidget*>();
        // childAt() returns the topmost child at the point, so the stars would lose to a viewer
        // lying above them.
        EXPECT_EQ(preview.childAt(stars->mapTo(&preview, QPoint(5, 5))), stars) << "above the picture";
        press(Qt::Key_Space);
    });
    // Opens the preview and sets off the steps above, which must be registered by then. They leave
    // it with a second Space, and the selection stays on the last picture seen.
    press(Qt::Key_Space);
    EXPECT_TRUE(soon([&] { return UIStateService::instance().isBrowserWorkspace(); }));
    EXPECT_THAT(model.selection, ElementsAre(green));
    EXPECT_EQ(ratingOf(green), 3);
    showActive(window);

    // Edit a photograph and a RAW file, save them and come back.
    for (const std::string& path : {green, raw}) {
        // Taken before editing. Plain green has a lightness of (180 + 60) / 2 = 120, so the edited
        // tile must fall below about 100.
        const QColor before = colorOf(path);
        click(path);
        press(Qt::Key_Return);
        ASSERT_TRUE(soon([&] { return editor.hasActiveRenderer(); }));
        EXPECT_EQ(editor.currentContext().path, path);
        EXPECT_TRUE(soon([&] { return editor.currentContext().renderer->isIdle(); }));
        EditSettings edits = editor.currentContext().settings;
        edits.state = orvitone::makeDefaultState();
        edits.state.input.enabled = edits.state.film.enabled = edits.state.print_options.enabled = true;
        edits.state.input.camera.exposure.compensation = -2;
        editor.setEditSettings(edits, true, false);
        CommandManager::instance().execute(ck::editor::CloseEditor_Apply);
        EXPECT_TRUE(soon([&] { return UIStateService::instance().isBrowserWorkspace(); }));
        EXPECT_TRUE(soon([&] { return colorOf(path).lightness() < before.lightness() - 20; }));
    }

    // Without edits the pictures look as before.
    UIStateService::instance().change([](UIState& ui) { ui.browser.previewEdits = false; });
    // The edits are kept apart from the picture: without their preview the first colour is back.
    EXPECT_TRUE(shows(green, QColor(60, 180, 60)));
}

TEST_F(BrowserWorkspaceTest, BrokenFilesAndFoldersDoNoHarm) {
    const std::string good = add("good.png", QColor(180, 60, 60));
    for (const char* name : {"empty.jpg", "text.png", "text.cr2", "text.tif"})
        writeFile(folder + "/" + name, name[0] == 'e' ? "" : "no picture");
    // Half a PNG file still starts with a valid header, unlike the plain text files, and fails
    // only while its data is read.
    std::string cut = readFile(good);
    cut.resize(cut.size() / 2);
    writeFile(folder + "/cut.png", cut);
    chooseFolder();
    // The good picture, four files without a picture and the cut one: broken files are listed too.
    EXPECT_THAT(model.visibleItems, SizeIs(6));
    EXPECT_TRUE(shows(good, QColor(180, 60, 60)));
    EXPECT_TRUE(soon([&] {
        return std::ranges::any_of(grid.findChildren<DeferredImage*>(), [](const DeferredImage* picture) {
            return picture->isVisible() && picture->status() == QStringLiteral("Error loading");
        });
    }));

    std::filesystem::remove(good);
    click(good);
    whenOpened([&](QWidget& preview) {
        EXPECT_TRUE(soon([&] {
            for (const QLabel* label : preview.findChildren<QLabel*>())
                if (label->isVisible() &&
                    label->text() ==
                        QStringLiteral("Unable to show image. Reason: Failed to load image file."))
                    return true;
            return false;
        }));
        press(Qt::Key_Escape);
    });
    press(Qt::Key_Space);
    EXPECT_TRUE(soon([&] { return UIStateService::instance().isBrowserWorkspace(); }));

    std::filesystem::remove_all(folder);
    model.requestRescan(false);
    EXPECT_TRUE(soon([&] { return model.visibleItems.empty(); }));
    EXPECT_TRUE(child<QLabel>(QStringLiteral("No items to display")));
    // The click above had selected the good picture; the selection must go with the items.
    EXPECT_THAT(model.selection, IsEmpty());
}

TEST_F(BrowserWorkspaceTest, WhatIsSelectedElsewhereComesIntoView) {
    // Two digits in each name keep the order by name equal to the order by number, so 10.png comes
    // first and 59.png last. Empty files do, as only positions are checked.
    for (int i = 10; i < 60; ++i)
        writeFile(folder + "/" + std::to_string(i) + ".png", "");
    const std::string last = folder + "/59.png";
    UIStateService::instance().store([&](UIState& ui) { ui.browser.directory.current = folder; });
    // Set right after the folder was changed, when the list may still be unread: the scrolling has
    // to wait for it.
    model.setSelection({last});
    EXPECT_TRUE(soon([&] { return tile(last) && !tile(last)->visibleRegion().isEmpty(); }));
    model.setSelection({folder + "/10.png"});
    EXPECT_FALSE(tile(folder + "/10.png")->visibleRegion().isEmpty());
    model.selectAll();
    // Selecting all must not scroll away from where the user is.
    EXPECT_FALSE(tile(folder + "/10.png")->visibleRegion().isEmpty());
}

TEST_F(BrowserWorkspaceTest, APictureThatChangedOnDiskIsShownAnew) {
    const std::string path = add("a.png", QColor(180, 60, 60));
    chooseFolder();
    ASSERT_TRUE(shows(path, QColor(180, 60, 60)));
    add("a.png", QColor(60, 60, 180));
    // An hour ahead, so that the time differs even where file times are coarse.
    std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() + 1h);
    CommandManager::instance().execute(ck::browser::grid::RefreshBrowserImages);
    EXPECT_TRUE(shows(path, QColor(60, 60, 180)));
}

TEST_F(BrowserWorkspaceTest, ThePictureThatGetsTheNameOfADeletedOneIsShown) {
    const std::string deleted = add("1.png", QColor(180, 60, 60));
    const std::string kept = add("2.png", QColor(60, 60, 180));
    ASSERT_EQ(std::filesystem::file_size(deleted), std::filesystem::file_size(kept));
    // Same size and same time, and after the renaming the same path: none of these three can tell
    // the new picture from the deleted one.
    std::filesystem::last_write_time(kept, std::filesystem::last_write_time(deleted));
    chooseFolder();
    ASSERT_TRUE(shows(deleted, QColor(180, 60, 60)));
    std::filesystem::remove(deleted);
    std::filesystem::rename(kept, deleted);
    CommandManager::instance().execute(ck::browser::grid::RefreshBrowserImages);
    EXPECT_TRUE(shows(deleted, QColor(60, 60, 180)));
}

TEST_F(BrowserWorkspaceTest, AProjectStaysListedWhileItsPanelIsHidden) {
    const std::string path = add("a.png", QColor(180, 60, 60));
    const std::string project = catalogInstance().createProject("Holiday");
    const auto slots =
        catalogInstance().addToProject(project, {catalogInstance().getOrCreateEntryId(path)}, false);
    press(Qt::Key_W);
    QLabel* const row = child<QLabel>(QStringLiteral("Holiday"));
    ASSERT_TRUE(row);
    QTest::mouseClick(row->parentWidget(), Qt::LeftButton);
    ASSERT_TRUE(soon([&] { return model.visibleItems == slots; }));
    ASSERT_TRUE(shows(slots[0], QColor(180, 60, 60)));

    press(Qt::Key_F);
    EXPECT_FALSE(row->isVisible());
    EXPECT_THAT(model.visibleItems, ElementsAre(slots[0]));
    click(slots[0]);
    press(Qt::Key_4, Qt::ControlModifier);
    EXPECT_TRUE(soon([&] { return ratingOf(path) == 4; }));
    // The rating belongs to the picture's own path. An entry under the project's key would mean
    // that the key had been taken for a file.
    EXPECT_FALSE(catalogInstance().findEntryByPath(slots[0]));
    press(Qt::Key_F);
    EXPECT_TRUE(row->isVisible());
    press(Qt::Key_Q);
    EXPECT_TRUE(soon([&] { return !model.listsProject(); }));
}

TEST_F(BrowserWorkspaceTest, NothingIsLeftBehindInAHurry) {
    EditSettings edits;
    edits.state = orvitone::makeDefaultState();
    edits.state.film.enabled = true;
    const std::string other = base + "/other";
    std::filesystem::create_directories(other);
    for (int i = 0; i < 120; ++i) {
        const std::string path = add("a" + std::to_string(i) + ".jpg", QColor(180, i, 60));
        if (i % 4 == 0)
            catalogInstance().saveEditState(catalogInstance().getOrCreateEntryId(path), edits);
        std::filesystem::create_hard_link(path, other + "/b" + std::to_string(i) + ".jpg");
    }
    QScrollBar* const bar = grid.findChild<ScrollArea*>()->verticalScrollBar();
    for (int round = 0; round < 4; ++round) {
        UIStateService::instance().change(
            [&](UIState& ui) { ui.browser.directory.current = round % 2 == 0 ? folder : other; });
        // A second screen is closed while its pictures load.
        auto* const second = new BrowserWorkspace;
        second->resize(1000, 700);
        second->show();
        for (int step = 0; step < 12; ++step) {
            bar->setValue(step * 37 % 12 * bar->maximum() / 12);
            QTest::qWait(10);
        }
        // Comes some 120 ms after show(); whatever finishes loading later must not touch the
        // deleted widgets.
        delete second;
        model.requestRescan(round % 3 == 0);
    }
    EXPECT_TRUE(soon([&] { return model.isCurrent() && !model.isReading(); }));
    bar->setValue(0);
    // The last round, 3, is odd and leaves the other folder open. b0 shares its content with a0,
    // which has saved edits, but has a path of its own and so keeps its plain colour.
    EXPECT_TRUE(shows(other + "/b0.jpg", QColor(180, 0, 60)));
}
