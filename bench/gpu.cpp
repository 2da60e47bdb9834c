/*
 * Times single GPU operations at two picture sizes: moving pixels to and from a texture, then
 * kernels from a plain copy to a blend. The kernels read one noise texture and write another, so
 * each round gets the same input. The copy row shows the least a pass costs, against which the
 * others can be read.
 */
#include "Bench.h"
#include "gpu/BlendKernel.h"
#include "gpu/ChannelBlur.h"
#include "gpu/Resample.h"
#include "gpu/StreamTransform.h"

using namespace orvitone;

namespace {
// Only the pointer to the entries is handed over, so the vector has to outlive the use of the
// returned space; benchSize keeps it until its last row is done.
StreamSpace spaceWithTable(const std::vector<float>& entries, unsigned size) {
    StreamSpace space;
    space.transform_lut = {0, {1, size, 4}, {}};
    space.forward_lut = entries.data();
    return space;
}

void benchSize(CommandQueue queue, std::size_t width, std::size_t height) {
    const TextureDesc desc = TextureDesc::rgba(width, height);
    std::vector<float> pixels = makeNoise(desc.length());
    const auto source = TextureHolder::Make(queue, desc, pixels.data());
    const auto destination = TextureHolder::Make(queue, desc);
    const std::vector<float> lut = makeNoise(TextureDesc::rgba(33, 33, 33).length());

    const Bench bench(desc.length());
    const auto run = [&](const char* what, auto work) {
        const std::string size = std::to_string(width) + " x " + std::to_string(height) + " ";
        bench.run(size + what, [&] {
            work();
            clFinish(queue);
        });
    };
    // The temporary kernel lives until the calling line ends, so it is built once, outside the
    // timing, and its process() is what repeats.
    const auto runKernel = [&](const char* what, Kernel&& kernel) {
        run(what, [&] { kernel.process(source, destination); });
    };

    run("upload", [&] { TextureHolder::Make(queue, desc, pixels.data()); });
    run("read back", [&] { source->get_contents(pixels); });
    runKernel("copy", PassKernel(queue));
    runKernel("bilinear resample", ResampleKernel(queue, {}, {}));
    runKernel("Gaussian of radius 5", GaussianBlur(queue, {5, 5, 5, 0}));
    runKernel("Gaussian of radius 40", GaussianBlur(queue, {40, 40, 40, 0}));
    runKernel("3-D look-up", StreamTransform(queue, {}, {}, spaceWithTable(lut, 33), ORVT_Forward));
    runKernel("blend", BlendKernel(queue, source, {}, 0.5f, ORVT_Normal));
}
} // namespace

int main() {
    const LentQueue queue(gpu_device_cache::instance().get_default_command_queue());
    benchSize(queue, 6000, 4000);
    benchSize(queue, 1500, 1000);
}
