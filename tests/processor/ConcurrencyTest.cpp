/*
 * Renders several looks on several threads at once and compares each result with one rendered
 * beforehand on a single thread. Every thread has its own lent queue and its own picture, so a
 * result that mixes in another thread's data differs from the expected one. This works only with
 * looks that render the same each time.
 */
#include "processor/Film.h"

#include <gmock/gmock.h>
#include <thread>

using namespace orvitone;

namespace {

constexpr std::size_t width = 150;
constexpr std::size_t height = 100;
using Pixels = std::vector<float>;

TexturePointer makeTexture(CommandQueue queue, const Pixels& pixels) {
    return TextureHolder::Make(queue, TextureDesc::rgba(width, height), pixels.data());
}

/// A picture of its own for each thread.
Pixels picture(int thread) {
    // Filling with 1 sets alpha; the loop then overwrites the three colours. Threads 0 to 2 each
    // have one channel at 0.7, while thread 3 matches no channel and gets a grey ramp from 0 to
    // just under 0.5.
    Pixels pixels(width * height * 4, 1);
    for (std::size_t i = 0; i < pixels.size(); i += 4)
        for (int channel = 0; channel < 3; ++channel)
            pixels[i + channel] = channel == thread ? 0.7f : float(i % width) / (2 * width);
    return pixels;
}

/// Without grain and fresh damage, which look different each time.
std::vector<State> makeLooks() {
    State plain;
    plain.grain_options.enabled = false;
    std::vector looks(6, plain);
    looks[1].film.enabled = looks[1].print_options.enabled = false;
    looks[2].expand.whites.value = 60;
    looks[3].overscan.enabled = true;
    looks[3].overscan.id = "film_gates_super_8mm_133";
    looks[4].overscan.enabled = true;
    looks[4].overscan.exposure = 1;
    looks[5].film_damage.enabled = looks[5].film_damage.freeze = true;
    looks[5].halation_options.enabled = looks[5].bloom_options.enabled = true;
    return looks;
}

/// The middle of the frame, where no variant of a gate differs from another one.
Pixels render(CommandQueue queue, const State& state, const Pixels& source) {
    const TexturePointer destination = makeTexture(queue, source);
    processor::Film(queue, state, makeTexture(queue, source), destination).process();
    Pixels result;
    destination->get_contents(result);
    Pixels middle;
    // Takes rows 25 to 74 and, of the 600 floats in a row, those from 150 to 449. The cut falls
    // inside a texel, which does not matter as long as both sides are cut alike.
    for (std::size_t y = height / 4; y < height * 3 / 4; ++y) {
        const auto row = result.begin() + y * width * 4;
        middle.insert(middle.end(), row + width, row + width * 3);
    }
    return middle;
}

} // namespace

// Repeated 25 times these are 1000 renders.
TEST(Film, RendersOnManyThreadsWithoutMixingThem) {
    constexpr int threads = 4;
    constexpr int rendersEach = 10;
    const auto lentQueue = [] { return LentQueue(gpu_device_cache::instance().get_default_command_queue()); };
    const std::vector<State> looks = makeLooks();
    std::vector<std::vector<Pixels>> expected(threads);
    const LentQueue queue = lentQueue();
    for (int thread = 0; thread < threads; ++thread)
        for (const State& look : looks)
            expected[thread].push_back(render(queue, look, picture(thread)));

    std::atomic wrong = 0;
    {
        // The jthreads join when this vector goes out of scope, so all renders are done before
        // wrong is read.
        std::vector<std::jthread> running;
        for (int thread = 0; thread < threads; ++thread)
            running.emplace_back([&, thread] {
                const LentQueue own = lentQueue();
                for (int i = 0; i < rendersEach; ++i) {
                    // The offset gives the threads different looks in the same round: in round 0,
                    // threads 0 to 3 render looks 0 to 3. Ten rounds take each thread through all
                    // six.
                    const std::size_t look = (i + thread) % looks.size();
                    wrong += render(own, looks[look], picture(thread)) != expected[thread][look];
                }
            });
    }
    EXPECT_EQ(wrong, 0);
}
