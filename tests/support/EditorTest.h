/*
 * Drives the real editor window as a user would and compares what its canvas shows. One window
 * serves all tests of a program, so the fixture resets the interface state and undo settings
 * before each test, and afterwards ends the edit and waits for background work. Tests make photos,
 * open them, act through commands, wheel or mouse, and then take a picture with painted(), which
 * first waits for rendering to settle.
 */
#pragma once

#include "app/BackgroundWorkers.h"
#include "app/StyleSheet.h"
#include "catalog/Catalog.h"
#include "commands/definitions/Commands.h"
#include "support/AwaitPictures.h"
#include "support/Pictures.h"
#include "support/UIState.h"
#include "support/UserActions.h"
#include "ui/editor/EditorImageView.h"
#include "ui/editor/EditorWorkspace.h"
#include "ui/editor/FilmStrip.h"

#include <QVBoxLayout>
#include <gmock/gmock.h>

/// How much two pictures differ, 0 to 255; the canvas may show the same one in another resolution.
inline double difference(const QImage& a, const QImage& b) {
    // Pictures of different sizes count as entirely different, since their pixels cannot be
    // paired.
    if (a.size() != b.size())
        return 255;
    double sum = 0;
    for (int y = 0; y < a.height(); ++y)
        for (int x = 0; x < a.width(); ++x) {
            const QRgb p = a.pixel(x, y);
            const QRgb q = b.pixel(x, y);
            sum +=
                std::abs(qRed(p) - qRed(q)) + std::abs(qGreen(p) - qGreen(q)) + std::abs(qBlue(p) - qBlue(q));
        }
    // The mean over three channels and all pixels. Two empty pictures give 0 / 0, which is NaN and
    // thus never looks alike.
    return sum / 3 / a.width() / a.height();
}
// Differences must stay below this mean to count as the same picture, which leaves room for
// resampling.
inline constexpr double same = 1.5;

MATCHER_P(LooksLike, expected, "") {
    return difference(arg, expected) < same;
}

/// The editor's screen in a window of its own.
struct EditorWindow : QWidget {
    EditorWindow() {
        // The style sheet is loaded before it is applied, and the interface is declared ready only
        // once the commands and the workspace exist.
        loadQss();
        setStyleSheet(appStyleSheet());
        commands::addAllCommandsTo(CommandManager::instance());
        auto* const layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(new EditorWorkspace);
        resize(1200, 700);
        UIStateService::instance().setReady();
    }
};

/// A user at the editor's screen, which all tests of a program share.
class EditorTest : public testing::Test {
protected:
    EditorTest() {
        // The members are initialised before this body, so the shared window already exists when
        // the state is reset.
        writableUiState() = {};
        UndoHistory::instance().configure({.saveIntervalMs = 0});
        showActive(window);
    }
    ~EditorTest() override {
        if (!manager.contexts().empty())
            manager.finalizeEdit(false);
        // Work still running would otherwise reach into the next test.
        EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(std::chrono::seconds(60)));
        UndoHistory::instance().configure({});
    }

    static std::vector<std::string> makePhotos(int count) {
        std::vector<std::string> files;
        for (int i = 0; i < count; ++i) {
            cv::Mat photo = gradient({600, 400}, CV_8UC3);
            // Makes the photos distinguishable: photo 1 is flipped on both axes (-1), photo 2
            // upside down (0) and photo 3 sideways (1). From photo 4 on they look like photo 3.
            if (i > 0)
                cv::flip(photo, photo, i - 2);
            files.push_back(writePicture("photo " + std::to_string(i) + ".png", photo));
            // An earlier run may have left edits for the same path in the catalog.
            catalogInstance().clearEditState(catalogInstance().getOrCreateEntryId(files.back()));
        }
        return files;
    }
    void open(const std::vector<std::string>& files) {
        UIStateService::instance().switchToEditor();
        manager.initiateEdit(files);
        settle();
    }
    void settle() {
        QTest::qWait(60); // a click on the filmstrip takes a moment
        awaitPictures();
    }
    /// What the canvas shows when nothing more is to come.
    QImage painted() {
        settle();
        return canvas.grab().toImage();
    }
    void run(const std::string& command) {
        CommandManager::instance().execute(command);
        // Lets the event loop run once, so that queued consequences of the command are handled.
        QTest::qWait(1);
    }
    void setExposure(float stops) {
        manager.changeState(
            [stops](orvitone::State& state) {
                state.input.enabled = true;
                state.input.camera.exposure.compensation = stops;
            },
            true);
    }
    void turnWheel(int notches, QPoint place) {
        // A notch is 120 units of angle, so two notches send 240; negative counts turn the other
        // way.
        QWheelEvent event(place, canvas.mapToGlobal(place), {}, {0, 120 * notches}, Qt::NoButton,
                          Qt::NoModifier, Qt::NoScrollPhase, false);
        QApplication::sendEvent(&canvas, &event);
        QTest::qWait(600);
    }
    void drag(QPoint from, QPoint to) {
        QTest::mousePress(&canvas, Qt::LeftButton, {}, from);
        QTest::mouseMove(&canvas, to);
        QTest::mouseRelease(&canvas, Qt::LeftButton, {}, to);
    }

    // Created by the first test, when the application exists, and never deleted. It must stand
    // before the canvas and the strip, which are looked up in it, as members are initialised in
    // the order of declaration.
    EditorWindow& window = [] -> EditorWindow& {
        static auto* const shared = new EditorWindow;
        return *shared;
    }();
    EditorImageView& canvas = *window.findChild<EditorImageView*>();
    FilmStrip& strip = *window.findChild<FilmStrip*>();
    EditManager& manager = EditManager::instance();
};
