/*
 * Measures the time until preset and variant pictures are present in real widgets, driving the Qt
 * event loop by hand because main never calls exec(). The preset list counts from the moment the
 * UI state asks for a refresh, the variants screen from just before it is shown. Both repeat four
 * times in one process and clear away the previous round's widgets in between.
 */
#include "Bench.h"
#include "Photo.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "engine/EditManager.h"
#include "support/Program.h"
#include "ui/presets/PresetList.h"
#include "ui/presets/VariantsWorkspace.h"
#include "ui/thumbnails/DeferredImage.h"

#include <QElapsedTimer>
#include <QVBoxLayout>

// How long a photographer waits for pictures in all films. It needs a display: xvfb-run will do. The first
// run of each line compiles what the CPU runtime keeps.

namespace {
/// Waits until so many of the list's first pictures are there.
void awaitPictures(const BaseListView& list, int count) {
    // The children are looked up again at each check, since widgets can come and go while events
    // run. The size test comes first because begin() + count must not pass the end.
    // WaitForMoreEvents sleeps until something happens, so the loop does not spin.
    const auto present = [&] {
        const auto pictures = list.findChildren<DeferredImage*>();
        return pictures.size() >= count &&
               std::all_of(pictures.begin(), pictures.begin() + count,
                           [](auto* each) { return !each->currentMat().empty(); });
    };
    while (!present())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

double msSince(const QElapsedTimer& start) {
    return static_cast<double>(start.nsecsElapsed()) / 1e6;
}

void benchList(const std::string& photo) {
    QWidget window;
    window.setStyleSheet(appStyleSheet());
    auto* const list = new PresetList;
    auto* const layout = new QVBoxLayout(&window);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(list);
    window.resize(250, 10 * 156); // twenty of them
    window.show();

    QElapsedTimer settled;
    // A state with presetsRefresh set starts the clock, and a further one starts it again, so the
    // time counts from the latest request. The clock's validity also tells the loop below that a
    // request has come.
    const Subscription following = UIStateService::instance().stateSubject.subscribe([&](const UIState& ui) {
        if (ui.editor.presetsRefresh)
            settled.start();
    });
    UIStateService::instance().switchToEditor();
    for (int run = 0; run < 4; ++run) {
        // Has to come before the edit starts; a clock still valid from the last round would end
        // the wait at once.
        settled.invalidate();
        EditManager::instance().initiateEdit({photo});
        while (!settled.isValid())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        awaitPictures(*list, 20);
        print("20 presets on the settled image", msSince(settled));
        EditManager::instance().finalizeEdit(false);
        UIStateService::instance().publish();
        // Objects given to deleteLater() are not removed by processEvents() calls made outside a
        // running event loop, so they are removed here. Old pictures left in the list would be
        // found by the next round's wait and end it too early.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

void benchVariants(const std::string& photo) {
    // Set before the screen is built, so the path is there whenever the screen first reads it.
    browserFoldersModel().variantsImagePath = photo;
    VariantsWorkspace screen;
    screen.setStyleSheet(appStyleSheet());
    screen.resize(1850, 1350); // six of them
    for (int run = 0; run < 4; ++run) {
        QElapsedTimer entered;
        entered.start();
        screen.show();
        awaitPictures(*screen.findChild<BaseListView*>(), 6);
        print("6 variants of 24 megapixels", msSince(entered));
        screen.hide();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}
} // namespace

int main(int argc, char** argv) {
    const TestProgram program(argc, argv);
    UIStateService::instance().setReady();
    UIStateService::instance().change([](UIState& ui) {
        ui.editor.selection.presetCategory = "branded_presets";
        ui.editor.selection.presetSorting = "name_ascending";
    });

    const QTemporaryDir folder;
    benchList(writePhoto(folder, {1500, 1000}));
    benchVariants(writePhoto(folder, {6000, 4000}));
}
