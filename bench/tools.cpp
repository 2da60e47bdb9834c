/*
 * Times edits as the user makes them: changes of state without a tools column, steps of a held
 * slider, and panels switching between two contrary edits. One headless editor serves all the
 * parts, and the column comes into being only after the first, so that the rows without panels
 * really have none. The last part opens a raw file in the same editor and column. Waits for an
 * idle editor separate the parts, so that work left over from one does not count in the next.
 */
#include "Bench.h"
#include "HeadlessEditor.h"
#include "Photo.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "states/Profiles.h"
#include "support/Pictures.h"
#include "support/Program.h"
#include "ui/editor/ToolsPanel.h"
#include "ui/kit/SliderTextInput.h"
#include "ui/kit/Tool.h"

#include <QMouseEvent>

// The editor's column with all its panels open, and a picture of 1500 x 1000 pixels that nobody paints.

using orvitone::State;

namespace {
/// A slider of the column that the mouse holds.
class HeldSlider {
public:
    // Finds the slider by the name of its tool and the text of the first label in its input, then
    // presses the left button on it. If several match, the last one wins. The names must match a
    // slider in the column, since the events go straight to m_slider. The button stays down until
    // the destructor, so the object's scope is the length of the drag.
    HeldSlider(const ToolsPanel& column, const std::string& tool, const char* caption) {
        for (Tool* const each : column.findChildren<Tool*>())
            if (each->toolName() == tool)
                for (auto* const input : each->findChildren<SliderTextInput*>())
                    if (input->findChild<QLabel*>()->text() == QLatin1String(caption))
                        m_slider = input->findChild<Slider*>();
        send(QEvent::MouseButtonPress, 50);
    }
    ~HeldSlider() { send(QEvent::MouseButtonRelease, 50); }
    // A copy would send a second release for the one press.
    HeldSlider(const HeldSlider&) = delete;
    HeldSlider& operator=(const HeldSlider&) = delete;

    // Runs from 50 to 149 and starts over: step 1 goes to 51, step 99 to 149, step 100 back to 50.
    // Two steps in a row never share a position, so each is a real move.
    void step() { send(QEvent::MouseMove, 50 + ++m_steps % 100); }

private:
    void send(QEvent::Type type, int x) const {
        // sendEvent() delivers before it returns, so the event can live on the stack.
        QMouseEvent event(type, QPointF(x, 5), m_slider->mapToGlobal(QPointF(x, 5)), Qt::LeftButton,
                          Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(m_slider, &event);
    }

    Slider* m_slider = nullptr;
    int m_steps = 0;
};

State look(float vignette) {
    State state = orvitone::makeDefaultState();
    state.film.enabled = state.print_options.enabled = state.vignette_options.enabled = true;
    state.vignette_options.exposure.value = vignette;
    return state;
}

/// Both move every control of the column that can be moved.
std::array<EditSettings, 2> contraryEdits(const EditSettings& present) {
    std::array edits{present, present};
    edits[0].state = look(-1);
    State& other = edits[1].state;
    // back() needs at least one film in the group.
    other.film.profile.id =
        CoreAssetsManager::instance().profilesOfGroup(CoreAssetsManager::allFilms).back().id;
    other.film.iso_index = other.print_options.exposure = 1;
    other.print_options.enabled = other.vignette_options.enabled = false;
    other.bloom_options.enabled = other.halation_options.enabled = other.grain_options.enabled = true;
    for (auto& patch : other.film_damage.damage_types)
        patch.amount.value = patch.scale.value = 90;
    other.input.developer.contrast.value = other.input.wb.tint.value = 30;
    return edits;
}

void benchWithoutPanels(const Bench& bench, HeadlessEditor& editor) {
    float stops = -1;
    bench.run(
        "an edit without panels, to the picture",
        [&] {
            // Swaps between -0.5 and -1, so each edit differs from the one before. Both values are
            // exact in binary, which makes the comparison reliable.
            stops = stops == -1 ? -0.5F : -1;
            editor.manager.changeState([&](State& state) { state = look(stops); }, true);
            editor.awaitViewport();
        },
        [&] { editor.waitUntilIdle(); });
}

void benchPanels(const Bench& bench, HeadlessEditor& editor, const ToolsPanel& column) {
    {
        // The block ends the drag: the button is released before the panels are given other edits
        // below.
        HeldSlider slider(column, "Vignette Tool", "Exposure");
        bench.run(
            "a slider step, to the picture",
            [&] {
                slider.step();
                editor.awaitViewport();
            },
            [&] { editor.waitUntilIdle(); });
        constexpr int steps = 100;
        // One measured round holds 100 steps and the median is divided by 100, so a round of 250
        // ms gives 2.5 ms for a step.
        print("a slider step, GUI thread", medianMs([&] {
                                               for (int i = 0; i < steps; ++i) {
                                                   slider.step();
                                                   QCoreApplication::processEvents();
                                               }
                                           }) / steps);
    }
    editor.waitUntilIdle();
    const auto edits = contraryEdits(*editor.manager.currentEditSettings());
    int turn = 0;
    // Gives edits 1, 0, 1 and so on. The counter is shared by both measurements below, so the
    // panels never get the same edits twice running.
    const auto publish = [&] { editor.manager.subject_EditSettings.publish(edits[++turn % 2]); };
    // Here the events are handled in the second callable, apart from the publishing; the next line
    // has them inside the measured one, which adds the painting.
    print("all panels show other edits", medianMs(publish, [] { QCoreApplication::processEvents(); }));
    print("all panels show and paint other edits", medianMs([&] {
              publish();
              QCoreApplication::processEvents();
          }));
}

void benchRaw(const Bench& bench, HeadlessEditor& editor, const ToolsPanel& column, const std::string& path) {
    editor.close();
    editor.open(path);
    editor.waitUntilIdle();
    HeldSlider slider(column, "RawSettingsTool", "Pre-Gain");
    // The press in the constructor has already reached the slider, so the picture and the work
    // that follow it are waited for before the timing starts.
    editor.awaitViewport();
    editor.waitUntilIdle();
    bench.run(
        "RAW of 24 megapixels, a slider step to the picture",
        [&] {
            slider.step();
            editor.awaitViewport();
        },
        [&] { editor.waitUntilIdle(); });
}
} // namespace

int main(int argc, char** argv) {
    const TestProgram program(argc, argv);
    UIStateService::instance().setReady();

    // 1500 x 1000 pixels of 16 bytes, four floats each, make 24,000,000 bytes.
    const Bench bench(std::size_t(1500) * 1000 * 16);
    const QTemporaryDir folder;
    HeadlessEditor editor;
    editor.open(writePhoto(folder, {1500, 1000}));
    editor.waitUntilIdle();
    benchWithoutPanels(bench, editor);

    ToolsPanel column;
    column.setStyleSheet(appStyleSheet());
    column.resize(250, 1000);
    column.show();
    // Starts the column's part from a known state with the vignette on, since that is the tool
    // whose slider is held first.
    editor.manager.changeState([](State& state) { state = look(-1); }, false);
    editor.waitUntilIdle();
    benchPanels(bench, editor, column);
    const std::string raw = folder.filePath(QStringLiteral("photo.dng")).toStdString();
    writeFile(raw, dngFile({6000, 4000}));
    benchRaw(bench, editor, column, raw);
    editor.close();
}
