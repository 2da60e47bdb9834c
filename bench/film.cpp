/*
 * Times the film chain on noise at two picture sizes, stage by stage and as a whole. At each size
 * the first whole picture is timed once on its own, before anything else has run at that size. The
 * stages then work in place on one shared texture, so a stage gets what the one before it left
 * there, and their order is part of the measurement. The last rows run complete chains from the
 * untouched source.
 */
#include "processor/Film.h"
#include "Bench.h"
#include "processor/Bloom.h"
#include "processor/CAReduction.h"
#include "processor/ColorHead.h"
#include "processor/FilmCompression.h"
#include "processor/FilmDamage.h"
#include "processor/FilmExpand.h"
#include "processor/FilmPrint.h"
#include "processor/FilmProfile.h"
#include "processor/FilmSaturation.h"
#include "processor/GateWeave.h"
#include "processor/Grain.h"
#include "processor/Halation.h"
#include "processor/HalationBloomMixer.h"
#include "processor/Overscan.h"
#include "processor/SourceBoost.h"
#include "processor/Vignette.h"
#include "processor/WhiteBalance.h"
#include "profiles/Install.h"
#include "states/Profiles.h"

#include <QCoreApplication>
#include <QTemporaryDir>

using namespace orvitone;

namespace {
/// The look that a new user sees, with profiles.
State defaultLook() {
    // Takes the first film profile in the storage, so at least one must be there:
    // installProfiles() has to run before this.
    State state;
    state.setFilmProfile(filmProfileStorage().list().at(0), filmProfileStorage());
    return state;
}

/// Every stage works.
State wholeLook() {
    State state = defaultLook();
    OutputMedia media;
    // The print profile storage must not be empty either. The row made from its first profile goes
    // into the media list before setPrintMedia(), which is handed only the id of an entry.
    addPrintProfileRow(media, *printProfileStorage().get(printProfileStorage().list().at(0)));
    setOutputMediaList(media);
    state.setPrintMedia(media.front().id);
    state.input.enabled = state.input.developer.enabled = true;
    state.input.ca_reduction.enabled = true;
    state.film_compression.enabled = true;
    state.halation_options.enabled = state.bloom_options.enabled = true;
    state.vignette_options.enabled = state.overscan.enabled = true;
    state.print_options.exposure = 0.5f;
    state.print_options.color_head.enabled = true;
    state.film_damage.enabled = true;
    state.gate_weave.build = state.gate_weave.enabled = true;
    return state;
}

void benchSize(CommandQueue queue, std::size_t width, std::size_t height) {
    const std::string size = std::to_string(width) + " x " + std::to_string(height) + " ";
    const TextureDesc desc = TextureDesc::rgba(width, height);
    const std::vector<float> pixels = makeNoise(desc.length());
    const auto source = TextureHolder::Make(queue, desc, pixels.data());
    const auto picture = TextureHolder::Make(queue, desc);
    const State whole = wholeLook();
    const Bench bench(desc.length());
    bench.runOnce(size + "first whole picture", [&] {
        processor::Film(queue, whole, source, picture).process();
        clFinish(queue);
    });
    // Film has just written to the texture; this puts the source pixels back.
    PassKernel(queue, source, picture).process();

    const auto run = [&](const std::string& what, auto work) {
        bench.run(size + what, [&] {
            work();
            clFinish(queue);
        });
    };
    // The kernel is a temporary of the calling line and lives until that call ends, so it is built
    // once and only process() is timed, over and over. The template parameter keeps the stage's
    // own type. Since input and output are the same texture, the repeats also feed on their own
    // results.
    const auto stage = [&]<class Stage>(const char* what, Stage&& kernel) {
        run(what, [&] { kernel.process(picture, picture); });
    };
    run("copy", [&] { PassKernel(queue, source, picture).process(); });
    stage("source boost", SourceBoost(queue, whole));
    stage("colour fringes", CAReductionKernel(queue, whole));
    stage("white balance", WBKernel(queue, whole));
    stage("film compression", FilmCompression(queue, whole));
    stage("halation", HalationKernel(queue, whole));
    stage("bloom", FilmBloomKernel(queue, whole));
    stage("halation and bloom", HalationBloomMixer(queue, whole));
    stage("vignette", VignetteKernel(queue, whole));
    stage("film gate", OverscanKernel(queue, whole));
    stage("film grain", FilmGrainKernel(queue, whole));
    stage("scan grain", ScanGrainKernel(queue, whole));
    stage("film print", FilmPrintKernel(queue, whole));
    stage("normalise", FilmNormalizeKernel(queue, whole));
    stage("film profile", FilmProfileKernel(queue, whole));
    stage("print profile", FilmPrintProfileKernel(queue, whole));
    stage("levels", FilmExpandKernel(queue, whole));
    stage("colour head", ColorHeadKernel(queue, whole));
    stage("film damage", FilmDamageKernel(queue, whole));
    stage("saturation", FilmSaturationKernel(queue, whole));
    stage("gate weave", GateWeaveKernel(queue, whole));

    // Unlike a stage row, this builds a new Film in each round, so the cost of setting up the
    // chain is included.
    const auto film = [&](const char* what, const State& state) {
        run(what, [&] { processor::Film(queue, state, source, picture).process(); });
    };
    State look = defaultLook();
    film("default look", look);
    // Only the grain differs from the row above, so the difference between the two is what grain
    // costs in the default look.
    look.grain_options.enabled = false;
    film("default look without grain", look);
    film("everything", whole);
}
} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    const QTemporaryDir data;
    // On Linux, Qt's standard paths follow this variable. It is set before the profiles are
    // installed and points to a folder that vanishes at the end of main.
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    installProfiles();
    const LentQueue queue(gpu_device_cache::instance().get_default_command_queue());
    benchSize(queue, 1500, 1000);
    benchSize(queue, 6000, 4000);

    // The high-water mark covers the whole process, so it is read last, when both sizes have run.
    print("peak megabytes", memoryMegabytes("VmHWM"));
}
