/*
 * Softens a picture to what a film or a scan resolves and lays grain over it. begin() runs first:
 * it settles the softness, draws a random number and, for film grain, makes the noise of the
 * frame. work() then runs for a strip and reads those fields, so the strips of one picture share
 * their grain. A wide blur comes from a reduced copy that look() has filled before; narrower
 * softening works within the strip and its margin.
 */
#include "processor/Grain.h"

#include "gpu/FastBlur.h"
#include "processor/Random.h"

#include <cmath>

namespace orvitone {
namespace {

/// Of a frame along one side, however long the picture is.
constexpr float mostTexels = 16384;

/// How strongly grain shows in shadows, midtones and highlights.
math::float4 strengths(const states::Grain& grain, float amount) {
    // Shadows and highlights count double: at responses of 0.5 and an amount of 0.4 they get 0.4,
    // midtones 0.2.
    return {grain_response(grain.shadows) * amount * 2, grain_response(grain.midtones) * amount,
            grain_response(grain.highlights) * amount * 2};
}

/// The distance of two destination pixels in texels, if the first and the last lie on those of `texels`.
float stepOver(int texels, int pixels, float scale) {
    // 4000 texels at scale 2 over 1001 pixels give 4000 / 2 / 1000 = 2. A side of one pixel would
    // divide by zero.
    return pixels > 1 ? static_cast<float>(texels) / scale / static_cast<float>(pixels - 1) : 0;
}

} // namespace

// The side that needs more texels decides: a canvas of 4000 by 3000 for a whole picture of 2000 by
// 1000 gives max(2, 3) = 3. Both callers run GrainKernel::begin() before, as the size of the
// picture is read here.
float GrainKernel::canvasScale(math::float2 part) const {
    const states::Grain::Size& canvas = state().grain_options.canvas_size;
    return std::max(part.x * canvas.width / static_cast<float>(place().picture[0]),
                    part.y * canvas.height / static_cast<float>(place().picture[1]));
}

void GrainKernel::set_softness(float canvasScale, float factor) {
    const states::Grain& grain = state().grain_options;
    const float wanted =
        normalised_plus_min(grain.scale) * grain.resolution_factor.mapped() / canvasScale * factor;
    // fmax comes first because it answers a NaN with its other operand, so that the radius becomes
    // 0 and nothing is softened.
    m_radius = std::fmin(std::fmax(wanted, 0.0f), 256.0f); // whatever a file stored
    m_weights.clear();
    m_copy.reset();
    if (m_radius == 0)
        return;
    // The radius stays above 0 here; it is the filled weights that make blurs() false.
    if (grain.resolution_type == 0) {
        make_deresolution_weights(m_weights, m_radius);
        trim_weights(m_weights);
    } else if (const int scale = LineBlur(m_radius, LineBlur::Gaussian).scale; scale > 1) {
        m_copy.emplace(get_command_queue(), ReducedCopy::Sampled, place().picture,
                       1 / static_cast<float>(scale));
        // The blur runs on the copy, so its radius shrinks too: 40 at scale 4 becomes 10 in a copy
        // of a quarter the size.
        m_radius /= static_cast<float>(scale);
    }
}

Sight GrainKernel::sight() const {
    return m_copy ? Sight::Reduced : Sight::Strip;
}

int GrainKernel::margin() const {
    if (m_copy)
        return m_copy->margin();
    // Half of the weights reach to either side: 9 of them need 4 rows.
    if (!m_weights.empty())
        return static_cast<int>(m_weights.size() / 2);
    // Taps lie between two rows, and the blur looks a little further up.
    return blurs() ? static_cast<int>(LineBlur(m_radius, LineBlur::Gaussian).taps.back().offset) + 2 : 0;
}

std::size_t GrainKernel::memory(std::size_t strip) const {
    // Planes, and what a softening of the strip takes beside them.
    return m_copy ? strip + m_copy->memory(4) : m_radius > 0 ? 2 * strip : strip;
}

// Passed to ReducedCopy::result(), which needs the complete copy. The texture is blurred onto
// itself, then copied to a buffer, the form in which the result is kept for later strips.
PictureBuffer GrainKernel::blur(const PictureBuffer& copy) const {
    const CommandQueue queue = get_command_queue();
    const TexturePointer texture = TextureHolder::Make(
        queue, TextureDesc::scratch(copy.size[0], copy.size[1]), copy.memory->get_memory(), true);
    FastBlur(queue, m_radius, LineBlur::Gaussian, get_wait_completed()).process(texture, texture);
    const PictureBuffer blurred = PictureBuffer::make(queue, texture->get_width(), texture->get_height());
    if (const Error error = texture->copy_to_device(blurred.memory->get_memory()))
        throw std::runtime_error(error.message());
    return blurred;
}

Planes GrainKernel::softened() {
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();
    const CommandEncoder::Size size(get_destination());
    if (m_copy) {
        // The first strip makes the blur and later ones find it done; place() tells the kernel
        // where the strip lies in it.
        const PictureBuffer& blurred =
            m_copy->result([this](const PictureBuffer& copy) { return blur(copy); });
        Planes planes(queue, size.width, size.height, 4, wait);
        WideFunction(queue, "kernel_enlarge_to_planes", wait).run(size, blurred, place(), planes);
        return planes;
    }
    TexturePointer picture = get_source();
    if (blurs()) {
        // The destination serves as scratch: the planes are filled from it before the grain kernel
        // writes there.
        picture = get_destination();
        FastBlur(queue, m_radius, LineBlur::Gaussian, wait).process(get_source(), picture);
    }
    Planes planes(queue, size.width, size.height, 4, wait);
    WideFunction(queue, "kernel_texture_to_planes", wait).run(size, picture, planes);
    if (!m_weights.empty())
        planes.convolve(0, 3, m_weights);
    return planes;
}

float GrainKernel::colorfulness() const {
    const states::Grain& grain = state().grain_options;
    return grain.is_colored ? normalised_plus_min(grain.color) : 1;
}

void FilmGrainKernel::begin(std::array<int, 2> picture) {
    GrainKernel::begin(picture);
    const states::Grain& grain = state().grain_options;
    // A viewport of half the frame's width and height halves the texels that a pixel covers.
    const float perPixel = canvasScale(get_viewport() ? get_viewport()->size : math::float2{1, 1});
    const float amount = normalised_plus_min(grain.amount);
    // An amount of 0.5 gives 0.075 + 0.35 + 0.05 = 0.475, times 1.2 or 1.6. The last term keeps
    // the factor above 0 when the amount is 0.
    set_softness(perPixel, (grain.resolution_type == 1 ? 1.2f : 1.6f) *
                               (0.3f * amount * amount + 0.7f * amount + 0.05f));

    const auto texels = [&](int pixels) {
        // Clamped while still a float, since one beyond the range of int has no defined
        // conversion: 6000 pixels at 4 texels end at 16384.
        return static_cast<int>(
            std::fmin(std::fmax(static_cast<float>(pixels) * perPixel, 1.0f), mostTexels));
    };
    const std::array frame = {texels(picture[0]), texels(picture[1])};
    const float scale = grain.scale.mapped();
    const math::float2 step = {stepOver(frame[0], picture[0], scale), stepOver(frame[1], picture[1], scale)};

    // Each pixel takes the mean of a texel and its neighbours. For a small picture that is a part of them.
    const std::array needed = {picture[0] * 3, picture[1] * 3};
    // A picture of 1000 by 500 needs 3000 by 1500 places, fewer than a frame of 4000 by 2000. The
    // products are 64 bits wide because 60000 * 60000 overflows an int.
    const bool sparse = std::int64_t{needed[0]} * needed[1] < std::int64_t{frame[0]} * frame[1];
    m_places = sparse ? needed : frame;
    m_step = sparse ? math::float2{3, 3} : step;
    // In sparse noise pixel n has the places 3n to 3n + 2 to itself, and 3n + 1 is their middle.
    m_first = sparse ? 1 : 0;
    // Rounded up to a multiple of 16: 3000 places take a row of 3008.
    m_stride = (m_places[0] + 15) / 16 * 16;
    m_noise = MemoryHolder::Make(get_command_queue(), nullptr,
                                 sizeof(int) * static_cast<std::size_t>(m_stride) * m_places[1], DeviceOnly);
    m_generator.run(CommandEncoder::Size(m_places[0], m_places[1]), m_noise, m_stride, m_places, frame,
                    sparse ? step : math::float2{}, std::clamp(grain.scale.value, 0.5f, 1.4f),
                    grain.cluster_size, grain.rotation, randomFloat(0, 1));
}

void FilmGrainKernel::work() {
    const states::Grain& grain = state().grain_options;
    m_grain.run(CommandEncoder::Size(get_destination()), softened(), get_destination(), gate(), m_noise,
                m_stride, m_places, m_step, m_first, colorfulness(),
                strengths(grain, grain_response(grain.amount)), place());
}

void ScanGrainKernel::begin(std::array<int, 2> picture) {
    GrainKernel::begin(picture);
    set_softness(canvasScale({1, 1}), 1.87f * grain_response(state().grain_options.amount));
    // Drawn here and not in work(), so that it stays the same for the strips of a picture.
    m_timer = randomFloat(0, 1);
}

void ScanGrainKernel::work() {
    const states::Grain& grain = state().grain_options;
    const auto& [width, height] = place().picture;
    // 3840 by 2160 gives 2, so the scale follows the size of the picture; the side that is larger
    // against 1920 by 1080 decides.
    const float scale = std::max(static_cast<float>(width) / 1920, static_cast<float>(height) / 1080) *
                        normalised_plus_min(grain.scale) * 2.4f;
    m_grain.run(CommandEncoder::Size(get_destination()), softened(), get_destination(), scale, colorfulness(),
                m_timer, strengths(grain, grain_response(grain.amount) * 0.5f), place());
}

} // namespace orvitone
