#include "Bench.h"
#include "Photo.h"
#include "engine/EditManager.h"
#include "engine/OrvitoneProcessor.h"
#include "engine/PresetRenderService.h"
#include "presets/CoreAssetsManager.h"
#include "processor/Film.h"
#include "program/ProgramHost.h"
#include "states/Profiles.h"

#include <QApplication>
#include <semaphore>

using orvitone::State;

namespace {
struct Look {
    const char* name;
    void (*add)(State&);
};
/// Each is added to the ones before.
constexpr Look looks[] = {
    {"exposure", [](State& state) { state.input.camera.exposure.compensation = 0.5F; }},
    {"film and print", [](State& state) { state.film.enabled = state.print_options.enabled = true; }},
    {"halation", [](State& state) { state.halation_options.enabled = true; }},
    {"grain", [](State& state) { state.grain_options.enabled = true; }},
};

/// The film chain alone, and what the engine adds to it for each new state.
void benchPasses(const Bench& bench, const cv::Mat& photo) {
    const auto queue = DeviceManager::instance().getCommandQueue();
    const auto desc =
        orvitone::TextureDesc::rgba(static_cast<size_t>(photo.cols), static_cast<size_t>(photo.rows));
    const auto source = orvitone::TextureHolder::Make(queue, desc, photo.data);
    const auto destination = orvitone::TextureHolder::Make(queue, desc);
    OrvitoneProcessor processor(photo);
    State state = orvitone::makeDefaultState();
    for (const Look& look : looks) {
        look.add(state);
        const std::string name = std::string("+ ") + look.name;
        bench.run((name + ", film chain").c_str(), [&] {
            orvitone::processor::Film(queue, state, source, destination).process();
            clFinish(queue);
        });
        bench.run((name + ", processor").c_str(), [&] { processor.filmProcess(state); });
    }
}

void benchPresetTile(const Bench& bench, const cv::Mat& photo) {
    State state = orvitone::makeDefaultState();
    for (const Look& look : looks)
        look.add(state);
    const cv::Mat tile = photo({0, 0, 240, 160}).clone();
    bench.run("preset tile of 240 x 160", [&] {
        std::binary_semaphore done(0);
        PresetRenderService::instance().renderState(tile, state, [&](const cv::Mat&) { done.release(); });
        done.acquire();
    });
}
/// An editor without widgets, which shows the whole picture in 1500 x 1000 pixels.
class Editor {
public:
    Editor() {
        m_subscriptions += m_manager.gotSource_JustCropped.subscribe([this](int) {
            const cv::Size size = renderer().sourceSize();
            renderer().setViewport({size, {{}, size}, {0, 0, 1, 1}, {1500, 1000}, 1500.0F / size.width});
        });
        const auto count = [this](Subject<int>& subject, int& counter) {
            m_subscriptions += subject.subscribe([&counter](int) { ++counter; });
        };
        count(m_manager.gotViewportedRendered_DisplayICC, m_viewports);
        count(m_manager.gotFullframeRenderedImage, m_fullframes);
    }

    void open(const std::string& path) { m_manager.initiateEdit({path}); }
    void close() {
        waitUntilIdle();
        m_manager.finalizeEdit(false);
    }
    void setState(const State& state) {
        m_manager.changeState([&](State& current) { current = state; }, true);
    }

    void awaitViewport() { await(m_viewports); }
    void awaitFullframe() { await(m_fullframes); }
    void waitUntilIdle() {
        while (!renderer().isIdle())
            QCoreApplication::processEvents();
    }

private:
    Renderer& renderer() { return *m_manager.currentContext().renderer; }
    static void await(const int& counter) {
        for (const int before = counter; counter == before;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    EditManager& m_manager = EditManager::instance();
    int m_viewports = 0;
    int m_fullframes = 0;
    Subscriptions m_subscriptions;
};

void benchEditor(const Bench& bench, const std::string& path) {
    Editor editor;
    editor.open(path);
    editor.waitUntilIdle();
    State state = orvitone::makeDefaultState();
    for (const Look& look : looks) {
        look.add(state);
        bench.run((std::string("+ ") + look.name + ", from the edit to the viewport").c_str(),
                  [&] {
                      editor.setState(state);
                      editor.awaitViewport();
                  },
                  [&] { editor.waitUntilIdle(); });
    }
    editor.close();
}

void benchOpening(const Bench& bench, const std::string& path) {
    Editor editor;
    const auto close = [&] { editor.close(); };
    bench.run(
        "24 megapixels, from the file to the viewport",
        [&] {
            editor.open(path);
            editor.awaitViewport();
        },
        close);
    bench.run(
        "24 megapixels, from the file to the full frame",
        [&] {
            editor.open(path);
            editor.awaitFullframe();
        },
        close);
}
} // namespace

int main(int argc, char** argv) {
    qputenv("XDG_DATA_HOME", USER_DATA);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    ProgramHost host;
    setHost(&host);
    const QApplication application(argc, argv);
    CoreAssetsManager::instance().reload();

    const cv::Mat photo = makePhoto({1500, 1000});
    const Bench bench(photo.total() * photo.elemSize());
    benchPasses(bench, photo);
    benchPresetTile(bench, photo);
    const QTemporaryDir folder;
    benchEditor(bench, writePhoto(folder, {1500, 1000}));
    benchOpening(bench, writePhoto(folder, {6000, 4000}));
}
