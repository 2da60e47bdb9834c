/*
 * Measures the browser in a real window, over folders of hard links to a few large pictures:
 * opening, clicks, scrolling, memory, film looks, the preview and RAW files. Browser owns the
 * window and reads from the tiles' widgets how far the thumbnails are, while waitUntil keeps the
 * event loop running between two looks. The order in main matters: benchPreview takes its picture
 * from the folder that benchFilmLooks leaves open, and listNothing empties the view before the
 * folders of the loop and the RAW files are opened.
 */
#include "Bench.h"
#include "Photo.h"
#include "app/BackgroundWorkers.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "states/Profiles.h"
#include "support/Pictures.h"
#include "support/Program.h"
#include "ui/MainWindow.h"
#include "ui/browser/BrowserImageList.h"
#include "ui/browser/BrowserImagePreview.h"
#include "ui/browser/BrowserItem.h"
#include "ui/browser/BrowserWorkspace.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QScrollBar>
#include <QTimer>
#include <algorithm>
#include <filesystem>
#include <malloc.h>
#include <thread>

// What the user waits for in the browser, in milliseconds and megabytes. The window has 1920 x 1080 pixels
// and needs a display of that size: xvfb-run will do. The thumbnails are those of 24 megapixels.

namespace fs = std::filesystem;
using namespace std::chrono_literals;

namespace {
// Free heap pages go back to the system first, or memory that the allocator merely keeps would
// count as used.
double memoryInUse() {
    malloc_trim(0);
    return memoryMegabytes("VmRSS");
}

/// Of the GUI thread alone, whatever else the machine has to do.
template <class Work>
double workOf(Work work) {
    // The clock of the thread stands still while the thread sleeps or waits, so waiting for other
    // threads isn't counted. Two seconds and 500,000 nanoseconds become 2000.5.
    const auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    };
    const double start = now();
    work();
    return now() - start;
}

/// Notes for how long one event keeps all others waiting.
class Application : public QApplication {
public:
    using QApplication::QApplication;
    // Only grows, so whoever wants the pause of one stretch sets it anew first, as benchOpening
    // does.
    double longestPause = 0;

    bool notify(QObject* receiver, QEvent* event) override {
        // An event sent by the handler of another is already part of that one's time, so it passes
        // without being timed.
        if (m_inEvent)
            return QApplication::notify(receiver, event);
        m_inEvent = true;
        bool result = false;
        longestPause =
            std::max(longestPause, workOf([&] { result = QApplication::notify(receiver, event); }));
        m_inEvent = false;
        return result;
    }

private:
    bool m_inEvent = false;
};

// Has no time limit: a condition that never comes true keeps it here for good. The sleep leaves
// the processor to other threads, and makes times measured around this function exact to a
// millisecond or so, not better.
template <class Condition>
void waitUntil(Condition condition) {
    while (!condition()) {
        QCoreApplication::processEvents();
        std::this_thread::sleep_for(1ms);
    }
    QCoreApplication::processEvents(); // paints it
}

void wait(int ms) {
    QElapsedTimer timer;
    timer.start();
    waitUntil([&] { return timer.hasExpired(ms); });
}

class Browser {
public:
    Browser() {
        m_window.show();
        m_window.addScreen(new BrowserWorkspace, {workspace::browser, workspace::fullscreenPreview});
        m_window.initialize();
        m_window.setGeometry(0, 0, 1920, 1080);
        // The list belongs to the widgets of m_window, so it can be looked up only after the
        // screen was added, and the pointer lives no longer than the window.
        grid = m_window.findChild<BrowserImageList*>();
        wait(300);
    }

    // Doesn't wait for the listing. Callers do that with waitUntil, on the state of the model or
    // of the tiles.
    void choose(const std::string& folder) {
        UIStateService::instance().change([&](UIState& ui) { ui.browser.directory.current = folder; });
    }
    void listNothing() {
        choose(emptyFolder);
        waitUntil([&] { return model.isCurrent() && !model.isReading(); });
        // Work left over from the last folder would otherwise run into the next measurement.
        BackgroundWorkers::instance().waitUntilIdle(60s);
        wait(50);
    }
    /// How many are shown, of those in view.
    template <class Image>
    std::pair<int, int> pictures() const {
        // The first number is of tiles that have their picture, the second of tiles in view.
        std::pair<int, int> count;
        // The visible region is also empty for a widget that is scrolled out of its parent, not
        // just for a hidden one.
        const auto isInView = [](const QWidget* widget) { return !widget->visibleRegion().isEmpty(); };
        for (const BrowserItem* tile : grid->findChildren<BrowserItem*>())
            if (std::ranges::any_of(tile->findChildren<DeferredImage*>(), isInView)) {
                // Counted before the picture is looked for, so that a tile without such an image
                // yet still keeps the view from being complete.
                ++count.second;
                // Film looks are made when they are needed.
                const Image* const image = tile->findChild<Image*>();
                count.first += image && !image->currentMat().empty();
            }
        return count;
    }
    template <class Image>
    bool isComplete() const {
        // Without the test for more than none, a view with no tiles yet would pass as complete, as
        // 0 of 0. For the same reason this never comes true in an empty folder.
        const auto [shown, all] = pictures<Image>();
        return model.isCurrent() && !model.isReading() && all > 0 && shown == all;
    }
    QScrollBar* scrollBar() const { return grid->findChild<ScrollArea*>()->verticalScrollBar(); }

    const std::string emptyFolder = testDataDir() / "empty";
    BrowserFoldersModel& model = browserFoldersModel();
    BrowserImageList* grid;

private:
    MainWindow m_window;
};

// Links take hardly any space, however large the pictures are. They take turns: with three
// pictures, photo 4 is a link to the second. The name must be new, since create_hard_link throws
// if the file exists, and the pictures must lie on the same file system.
std::string makeFolder(const std::vector<std::string>& pictures, const std::string& name, int count) {
    const fs::path folder = testDataDir() / name;
    fs::create_directories(folder);
    for (int i = 0; i < count; ++i) {
        const fs::path picture = pictures[static_cast<std::size_t>(i) % pictures.size()];
        fs::create_hard_link(picture, folder / ("photo " + std::to_string(i) + picture.extension().string()));
    }
    return folder;
}

void benchOpening(Browser& browser, Application& application, const std::string& size,
                  const std::string& folder) {
    const auto untilFirst = [&] {
        waitUntil(
            [&] { return browser.model.isCurrent() && browser.pictures<DeferredImage_Loaded>().first > 0; });
    };
    const auto untilAll = [&] { waitUntil([&] { return browser.isComplete<DeferredImage_Loaded>(); }); };
    const double first = timeMs([&] {
        // This call doesn't come from an event, so notify wouldn't see it. Its work is the first
        // value of the longest pause, which the events that follow can only raise.
        application.longestPause = workOf([&] { browser.choose(folder); });
        untilFirst();
    });
    // Starts where the first measurement ended, so the sum of both is the time since the folder
    // was chosen.
    const double rest = timeMs(untilAll);
    print(size + "to the first thumbnail", first);
    print(size + "to all visible thumbnails", first + rest);
    print(size + "longest pause of the GUI thread", application.longestPause);
    browser.listNothing();
    print(size + "to all visible thumbnails, seen before", timeMs([&] {
              browser.choose(folder);
              untilAll();
          }));
}

void benchUse(Browser& browser, const std::string& size) {
    // Taken once for all clicks, which go to the first eight tiles in turn; there must be at least
    // that many.
    const auto tiles = browser.grid->findChildren<BrowserItem*>();
    std::vector<double> clicks, steps;
    for (int i = 0; i < 20; ++i)
        clicks.push_back(workOf([&] {
            QMouseEvent press(QEvent::MouseButtonPress, {100, 20}, {}, Qt::LeftButton, Qt::LeftButton,
                              Qt::NoModifier);
            // The handler runs within this call. What it posted, such as repaints, follows in
            // processEvents and counts as well.
            QCoreApplication::sendEvent(tiles[i % 8], &press);
            QCoreApplication::processEvents();
        }));
    std::ranges::sort(clicks);
    // Of 20 sorted values this takes the one at index 10, the upper of the middle two.
    print(size + "a click", clicks[clicks.size() / 2]);
    for (int i = 0; i < 300; ++i) {
        steps.push_back(workOf([&] {
            // The bar stops at its maximum by itself. Until then, 300 steps of 60 move the list by
            // 18,000.
            browser.scrollBar()->setValue(browser.scrollBar()->value() + 60);
            QCoreApplication::processEvents();
        }));
        // Between the steps and not timed, so that thumbnails can arrive as they do for a user.
        wait(8);
    }
    std::ranges::sort(steps);
    print(size + "a scroll step", steps[steps.size() / 2]);
    print(size + "the longest scroll step", steps.back());
    print(size + "select all", workOf([&] {
              browser.model.selectAll();
              QCoreApplication::processEvents();
          }));
    browser.model.clearSelection();
}

void benchMemory(Browser& browser, const std::string& size, const std::string& folder) {
    // Taken while the empty folder is shown, which main sees to. What earlier folders left in
    // memory is thus part of the base and not of the result.
    const double before = memoryInUse();
    browser.choose(folder);
    waitUntil([&] { return browser.isComplete<DeferredImage_Loaded>(); });
    // Goes on page by page once all tiles in view have their thumbnail. It ends because the bar
    // limits the last step to its maximum, which is read again each time.
    for (QScrollBar* const bar = browser.scrollBar(); bar->value() < bar->maximum();) {
        bar->setValue(bar->value() + bar->pageStep());
        waitUntil([&] { return browser.isComplete<DeferredImage_Loaded>(); });
    }
    print(size + "megabytes after scrolling through", memoryInUse() - before);
}

void benchFilmLooks(Browser& browser, const std::vector<std::string>& pictures) {
    const std::string folder = makeFolder(pictures, "edited", 40);
    EditSettings edits;
    edits.state = orvitone::makeDefaultState();
    edits.state.film.enabled = edits.state.print_options.enabled = true;
    // All pictures get the same settings before the folder is opened, so that the tiles find them
    // from the start.
    for (const auto& file : fs::directory_iterator(folder))
        catalogInstance().saveEditState(catalogInstance().getOrCreateEntryId(file.path()), edits);
    // Outside the timed part, so what this call does itself isn't in the figure.
    browser.choose(folder);
    print("40 edited thumbnails to their film look",
          timeMs([&] { waitUntil([&] { return browser.isComplete<DeferredImage_Rendered>(); }); }));
}

// Needs a folder with at least two visible items, since it selects the second.
void benchPreview(Browser& browser, const char* name) {
    browser.model.setSelection({browser.model.visibleItems[1]});
    // The timer has to run before the preview opens, as nothing else here closes it. Every
    // millisecond it looks for a modal window and closes it once its cursor is no longer the
    // waiting one, which lets the timed call return.
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [] {
        QWidget* const preview = QApplication::activeModalWidget();
        if (preview && preview->cursor().shape() != Qt::WaitCursor)
            preview->close();
    });
    timer.start(1);
    print(name, timeMs(showFullscreenPreview));
}

void benchRawFiles(Browser& browser) {
    const std::string raw = testDataDir() / "raw.dng";
    writeFile(raw, dngFile({6000, 4000}));
    const std::string folder = makeFolder({raw}, "raw", 40);
    browser.listNothing();
    // The peak is forgotten after the view was emptied, or it would still be that of the larger
    // folders before. With 400 megabytes before and a peak of 900, the figure is 500.
    forgetMostMemory();
    const double before = memoryInUse();
    browser.choose(folder);
    const double time =
        timeMs([&] { waitUntil([&] { return browser.isComplete<DeferredImage_Loaded>(); }); });
    print("40 RAW files to all visible thumbnails", time);
    print("40 RAW files, peak megabytes above", memoryMegabytes("VmHWM") - before);
}
} // namespace

int main(int argc, char** argv) {
    TestProgram<Application> program(argc, argv);

    std::vector<std::string> pictures;
    // The heights are 4000, 4001 and 4002, so that no two of the pictures are the same.
    for (int shift = 0; shift < 3; ++shift) {
        cv::Mat photo;
        rgba_float_to_bgr8(photo, makePhoto({6000, 4000 + shift}));
        pictures.push_back(testDataDir() / ("picture " + std::to_string(shift) + ".jpg"));
        cv::imwrite(pictures.back(), photo);
    }
    fs::create_directories(testDataDir() / "empty");
    Browser browser;
    for (const int count : {2'000, 10'000}) {
        const std::string size = std::to_string(count) + " photographs: ";
        const std::string folder = makeFolder(pictures, std::to_string(count), count);
        browser.listNothing();
        benchOpening(browser, program.application, size, folder);
        benchUse(browser, size);
        browser.listNothing();
        benchMemory(browser, size, folder);
    }
    benchFilmLooks(browser, pictures);
    benchPreview(browser, "Space to the picture with its film look");
    // The same preview again, now without edits, to tell what the film look adds.
    UIStateService::instance().change([](UIState& ui) { ui.browser.previewEdits = false; });
    benchPreview(browser, "Space to the plain picture");
    benchRawFiles(browser);
}
