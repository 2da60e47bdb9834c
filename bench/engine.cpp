/*
 * Times the engine at three depths: the film chain called directly beside the processor, one
 * preset tile through its service, and a headless editor from an edit or a file to the picture.
 * The looks pile up in one State, so the cost of a single stage is the difference between
 * neighbouring rows of the same kind. Photos stay in memory for the first two depths and go
 * through a file for the editor.
 */
#include "Bench.h"
#include "HeadlessEditor.h"
#include "Photo.h"
#include "engine/OrvitoneProcessor.h"
#include "engine/PresetRenderService.h"
#include "processor/Film.h"
#include "states/Profiles.h"
#include "support/Program.h"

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
        bench.run(name + ", film chain", [&] {
            // Building the Film object is part of the measured work. clFinish then waits for the
            // queue to run dry; without it the row would time little more than handing over the
            // commands.
            orvitone::processor::Film(queue, state, source, destination).process();
            clFinish(queue);
        });
        bench.run(name + ", processor", [&] { processor.filmProcess(state); });
    }
}

void benchPresetTile(const Bench& bench, const cv::Mat& photo) {
    State state = orvitone::makeDefaultState();
    for (const Look& look : looks)
        look.add(state);
    // clone() gives the tile one unbroken block of pixels; the bare region would keep the row
    // stride of the 1500-pixel-wide photo.
    const cv::Mat tile = photo({0, 0, 240, 160}).clone();
    bench.run("preset tile of 240 x 160", [&] {
        // The picture arrives through a callback, so the semaphore turns the request into a
        // blocking call. Waiting here also keeps the captured semaphore alive until the callback
        // has come.
        std::binary_semaphore done(0);
        PresetRenderService::instance().renderState(tile, state, [&](const cv::Mat&) { done.release(); });
        done.acquire();
    });
}

void benchEditor(const Bench& bench, const std::string& path) {
    HeadlessEditor editor;
    editor.open(path);
    // Lets the work of opening end first, so that it does not run into the first row.
    editor.waitUntilIdle();
    State state = orvitone::makeDefaultState();
    for (const Look& look : looks) {
        look.add(state);
        bench.run(
            std::string("+ ") + look.name + ", from the edit to the viewport",
            [&] {
                editor.setState(state);
                editor.awaitViewport();
            },
            [&] { editor.waitUntilIdle(); });
    }
    editor.close();
}

void benchOpening(const Bench& bench, const std::string& path) {
    HeadlessEditor editor;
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
    // Qt chooses its platform plugin when the application object is built, so this has to be set
    // before one exists.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const TestProgram program(argc, argv);

    const cv::Mat photo = makePhoto({1500, 1000});
    const Bench bench(photo.total() * photo.elemSize());
    benchPasses(bench, photo);
    benchPresetTile(bench, photo);
    const QTemporaryDir folder;
    benchEditor(bench, writePhoto(folder, {1500, 1000}));
    benchOpening(bench, writePhoto(folder, {6000, 4000}));
}
