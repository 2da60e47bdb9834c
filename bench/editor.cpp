/*
 * Measures the whole editor screen: a slider move until the picture is painted, zoom and pan, the
 * scopes, and a walk through a filmstrip. Editor sends made-up mouse events to the slider and
 * counts the pictures that the manager publishes; PaintWatch tells when a widget has painted and
 * how long the gaps were. All functions share one Editor, so the files, scopes and look that one
 * leaves behind hold for the next unless main changes them.
 */
#include "Bench.h"
#include "Photo.h"
#include "app/CommandKeys.h"
#include "app/StyleSheet.h"
#include "engine/OrvitoneProcessor.h"
#include "states/Profiles.h"
#include "support/Program.h"
#include "ui/editor/EditorImageView.h"
#include "ui/editor/EditorWorkspace.h"
#include "ui/editor/HistogramWidget.h"
#include "ui/tools/VignetteTool.h"

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QMouseEvent>
#include <QVBoxLayout>
#include <QWheelEvent>
#include <filesystem>

// The real screen, with a canvas of 1500 x 1000 pixels. It needs a display: xvfb-run will do.

using orvitone::State;

namespace {
constexpr QSize canvasSize(1500, 1000);

/// Notes when the widget was painted.
class PaintWatch : public QObject {
public:
    explicit PaintWatch(QWidget* widget)
        : m_widget(widget) {
        widget->installEventFilter(this);
    }
    int count = 0;
    double longestPauseMs = 0;
    // Has to come before longestPauseMs is read, as the first gap is counted from here. awaitPaint
    // needs only the count and works without it.
    void restart() {
        count = 0;
        longestPauseMs = 0;
        m_since.start();
    }
    void awaitPaint() {
        // Paints before the call don't count.
        for (const int before = count; count == before;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

private:
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::Paint)
            return false;
        // The filter takes itself off and delivers the event on its own, so that the lines below
        // run after the painting. If it stayed on, the event would come back here without end.
        m_widget->removeEventFilter(this);
        QCoreApplication::sendEvent(watched, event);
        m_widget->installEventFilter(this);
        ++count;
        // From the end of one paint to the end of the next, so the painting itself is part of the
        // gap.
        longestPauseMs = std::max(longestPauseMs, static_cast<double>(m_since.nsecsElapsed()) / 1e6);
        m_since.start();
        // The widget has had the event already; false would make it paint twice.
        return true;
    }

    QWidget* const m_widget;
    QElapsedTimer m_since;
};

class Editor {
public:
    Editor() {
        m_window.setStyleSheet(appStyleSheet());
        auto* const layout = new QVBoxLayout(&m_window);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(m_screen);
        UIStateService::instance().setReady();
        m_window.show();
        UIStateService::instance().switchToEditor();
        showScopes(false);
        m_subscriptions +=
            m_manager.gotViewportedRendered_DisplayICC.subscribe([this](int) { ++m_pictures; });
    }

    void open(const std::vector<std::string>& files) {
        // A session that is still open is ended first, without which the new files would be opened
        // beside it.
        if (!m_manager.contexts().empty())
            m_manager.finalizeEdit(false);
        UIStateService::instance().switchToEditor();
        m_manager.initiateEdit(files);
        fitCanvas();
        waitUntilIdle();
    }
    void showScopes(bool shown) {
        UIStateService::instance().change([=](UIState& ui) { ui.editor.panels.histogram = shown; });
        fitCanvas();
    }
    void fitCanvas() {
        QCoreApplication::processEvents();
        // The window grows by what the canvas lacks: with a canvas of 1400 x 900 in a window of
        // 1800 x 1200, it becomes 1900 x 1300. The events before this settle the layout, so that
        // the size of the canvas is the present one.
        m_window.resize(m_window.size() + canvasSize - canvas->size());
        QCoreApplication::processEvents();
    }
    void waitUntilIdle() {
        // The renderer must be idle at three looks in a row, 20 ms apart, since work may begin
        // only after some events. A busy look sets the count to -1, which the loop raises to 0, so
        // all three start over.
        for (int quietTurns = 0; quietTurns < 3; ++quietTurns) {
            wait(20);
            if (!m_manager.currentContext().renderer->isIdle())
                quietTurns = -1;
        }
    }
    static void wait(int ms) {
        const QDeadlineTimer end(ms);
        while (!end.hasExpired())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 5);
    }

    void setLook(const State& state) {
        m_manager.changeState([&](State& current) { current = state; }, false);
        waitUntilIdle();
    }
    /// Until the picture is painted.
    void moveVignetteSlider() {
        // Read before the slider moves, so that a picture which comes during the click isn't
        // missed.
        const int before = m_pictures;
        // Goes back and forth between two places, so each click changes the value.
        m_sliderPlace = m_sliderPlace == 60 ? 100 : 60;
        m_sliderTime += 1000; // else it were a double click
        sendToSlider(QEvent::MouseButtonPress);
        sendToSlider(QEvent::MouseButtonRelease);
        // First the new picture, then the next paint of the canvas; a paint before its arrival
        // would still show the old one.
        while (m_pictures == before)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        paints.awaitPaint();
    }
    const State& state() { return m_manager.currentEditSettings()->state; }

private:
    void sendToSlider(QEvent::Type type) {
        const QPointF place(m_sliderPlace, 5);
        QMouseEvent event(type, place, m_slider->mapToGlobal(place), Qt::LeftButton, Qt::LeftButton,
                          Qt::NoModifier);
        event.setTimestamp(m_sliderTime);
        QCoreApplication::sendEvent(m_slider, &event);
    }

    QWidget m_window;
    // The layout hands it to m_window, which deletes it.
    EditorWorkspace* const m_screen = new EditorWorkspace;
    EditManager& m_manager = EditManager::instance();
    Slider* const m_slider = m_screen->findChild<VignetteTool*>()->findChild<Slider*>();
    int m_sliderPlace = 60;
    quint64 m_sliderTime = 0;
    int m_pictures = 0;
    Subscriptions m_subscriptions;

public:
    // These two come last because canvas is looked up in m_screen, and paints needs canvas.
    EditorImageView* const canvas = m_screen->findChild<EditorImageView*>();
    PaintWatch paints{canvas};
};

// The vignette is on in both looks, as it is the vignette's slider that the measurements move.
State filmLook(bool grain) {
    State state = orvitone::makeDefaultState();
    state.film.enabled = state.print_options.enabled = true;
    state.grain_options.enabled = grain;
    state.vignette_options.enabled = true;
    return state;
}

void benchSlider(const Bench& bench, Editor& editor) {
    for (const bool grain : {false, true}) {
        editor.setLook(filmLook(grain));
        const std::string look = grain ? "film look with grain" : "film look";
        bench.run(
            look + ", slider to painted viewport", [&] { editor.moveVignetteSlider(); },
            [&] { editor.waitUntilIdle(); });
        // The same state on a picture as large as the canvas, but without the editor around it, to
        // show what share of the figure above is the film pass.
        OrvitoneProcessor processor(makePhoto({canvasSize.width(), canvasSize.height()}));
        // After a rest like the slider's, since processors wake up slowly.
        bench.run(
            look + ", of that the film pass", [&] { processor.filmProcess(editor.state()); },
            [] { Editor::wait(300); });
    }
    editor.setLook(filmLook(false));
    for (const bool scopes : {false, true}) {
        editor.showScopes(scopes);
        Editor::wait(3000);
        // As quickly as the pictures come.
        bench.run(
            scopes ? "slider in motion, with scopes" : "slider in motion",
            [&] {
                // The figure is for all 20 moves: 400 ms mean 20 ms a picture.
                for (int i = 0; i < 20; ++i)
                    editor.moveVignetteSlider();
            },
            [&] { editor.waitUntilIdle(); });
    }
}

// Calls step with a running number for two seconds, about every 8 ms, and lets the canvas paint as
// it can. Since a step comes at most some 125 times a second, more frames than that aren't to be
// expected from the steps.
template <class Step>
void benchMotion(const std::string& name, Editor& editor, Step step) {
    constexpr int durationMs = 2000;
    editor.waitUntilIdle();
    editor.paints.restart();
    const QDeadlineTimer end(durationMs);
    for (int i = 0; !end.hasExpired(); ++i) {
        step(i);
        Editor::wait(8);
    }
    // 120 paints in 2000 ms are 60 frames a second.
    print(name + ", frames a second", editor.paints.count * 1000.0 / durationMs);
    // Gaps are noted when a paint ends them, so the time after the last paint isn't included.
    print(name + ", longest pause", editor.paints.longestPauseMs);
}

void benchMotions(Editor& editor) {
    QWidget* const canvas = editor.canvas;
    const QPointF middle = QRectF(canvas->rect()).center();
    // The direction changes every 60 steps: 0 to 59 turn the wheel one way, 60 to 119 back, which
    // keeps the zoom within bounds.
    benchMotion("24 megapixels, zoom", editor, [&](int i) {
        QWheelEvent turn(middle, canvas->mapToGlobal(middle), {}, {0, i / 60 % 2 ? -30 : 30}, Qt::NoButton,
                         Qt::NoModifier, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(canvas, &turn);
    });
    // Sideways it goes 60 steps of 7 and then back, while the other direction moves on by 3 each
    // time.
    benchMotion("24 megapixels, pan", editor, [&](int i) {
        QWheelEvent turn(middle, canvas->mapToGlobal(middle), {i / 60 % 2 ? -7 : 7, 3}, {}, Qt::NoButton,
                         Qt::NoModifier, Qt::ScrollUpdate, false);
        QCoreApplication::sendEvent(canvas, &turn);
    });
}

void benchScopes(const Bench& bench, Editor& editor) {
    editor.showScopes(true);
    Editor::wait(3000);
    PaintWatch scopes(editor.canvas->window()->findChild<HistogramWidget*>());
    bench.run(
        "24 megapixels, slider to fresh scopes",
        [&] {
            editor.moveVignetteSlider();
            // The count starts once the canvas has painted, so this takes the first paint of the
            // scopes after that.
            scopes.awaitPaint();
        },
        [&] { editor.waitUntilIdle(); });
}

void benchFilmstrip(Editor& editor, const QTemporaryDir& folder, const std::string& photo) {
    std::vector<std::string> files;
    for (int i = 0; i < 50; ++i) {
        files.push_back(folder.filePath(QStringLiteral("strip %1.jpg").arg(i)).toStdString());
        std::filesystem::create_hard_link(photo, files.back());
    }
    editor.open(files);
    // The peak starts anew with the first image open, so whatever came before doesn't count.
    forgetMostMemory();
    // 49 steps lead from the first image to the last, with two seconds for each to load and
    // settle.
    for (int i = 1; i < 50; ++i) {
        CommandManager::instance().execute(ck::editor::tools::ArrowRight);
        Editor::wait(2000);
    }
    print("50 images of 24 megapixels, peak megabytes", memoryMegabytes("VmHWM"));
    editor.waitUntilIdle();
    Editor::wait(1000);
    print("50 images of 24 megapixels, megabytes at rest", memoryMegabytes("VmRSS"));
}
} // namespace

int main(int argc, char** argv) {
    const TestProgram program(argc, argv);

    // Sixteen bytes for each pixel, as four floats take: 24,000,000 in all.
    const Bench bench(std::size_t(canvasSize.width()) * std::size_t(canvasSize.height()) * 16);
    const QTemporaryDir folder;
    Editor editor;
    editor.open({writePhoto(folder, {1500, 1000})});
    benchSlider(bench, editor);
    const std::string large = writePhoto(folder, {6000, 4000});
    // benchSlider ends with the scopes shown, and the motions are to be measured without them.
    editor.showScopes(false);
    editor.open({large});
    editor.setLook(filmLook(false));
    benchMotions(editor);
    benchScopes(bench, editor);
    benchFilmstrip(editor, folder, large);
    EditManager::instance().finalizeEdit(false);
}
