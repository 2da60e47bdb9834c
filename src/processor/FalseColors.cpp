/*
 * Maps the picture to false colours and lays a legend over it, or marks clipped tones by a low and
 * a high limit. begin() fits the gradient and the scale to the whole picture, so that work() can
 * draw them in the right place in each part. Without a gradient work() is just the base class's
 * run.
 */
#include "processor/FalseColors.h"

#include "gpu/Resample.h"
#include "states/PictureTexture.h"

#include <algorithm>

namespace orvitone {

void FalseColorsKernel::begin(std::array<int, 2> picture) {
    FilmKernel::begin(picture);
    const bool hasLegend = state().output.false_colors.scale_enabled;
    m_gradient = hasLegend ? fit_legend("gradient") : nullptr;
    m_scale = hasLegend ? fit_legend("scale") : nullptr;
}

void FalseColorsKernel::work() {
    if (!m_gradient)
        return FilmKernel::work();
    // The greys of the gradient get their colours as the picture does.
    const TexturePointer colors = TextureHolder::Make(get_command_queue(), get_destination()->get_desc());
    // The destination serves as an intermediate here: the source with the gradient goes into it,
    // its false colours go to the scratch texture, and drawing the scale brings them back, so the
    // scale keeps its own colours.
    draw_legend(m_gradient, get_source());
    run(CommandEncoder::Size(colors), get_destination(), colors);
    draw_legend(m_scale, colors);
}

/// By which the legend fits into the picture.
static float legendScale(const std::array<int, 2>& picture) {
    return std::min(static_cast<float>(picture[0]) / art::legendWidth,
                    static_cast<float>(picture[1]) / art::legendFrameHeight);
}

TexturePointer FalseColorsKernel::fit_legend(std::string_view part) const {
    const CommandQueue queue = get_command_queue();
    const int width = place().picture[0];
    // A width of 1024 still takes class 0, and 4096 still takes class 1.
    const int sizeClass = width > 4096 ? 2 : width > 1024 ? 1 : 0;
    const TexturePointer legend = pictureTexture(queue, art::findLegend(part, sizeClass));
    const auto fit = [&](int length) {
        // At least 1, because a tiny picture would round a side down to 0.
        return std::max<std::size_t>(
            static_cast<std::size_t>(static_cast<float>(length) * legendScale(place().picture)), 1);
    };
    TextureDesc desc = legend->get_desc();
    desc.width = fit(art::legendWidth);
    desc.height = fit(art::legendHeight);
    const TexturePointer fitted = TextureHolder::Make(queue, desc);
    ResampleKernel(queue, legend, fitted, ORVT_Bicubic, get_wait_completed()).process();
    return fitted;
}

void FalseColorsKernel::draw_legend(const TexturePointer& legend, const TexturePointer& source) const {
    const auto& [width, height] = place().picture;
    // Centres the legend's frame and puts the legend at its bottom: a frame 600 high in 1000 rows
    // ends at 800, so a legend of 100 starts at 700. Subtracting place().first turns this into
    // coordinates of the part being drawn.
    const math::float2 offset = {
        (static_cast<float>(width) - static_cast<float>(legend->get_width())) / 2 - place().first.x,
        (static_cast<float>(height) + art::legendFrameHeight * legendScale(place().picture)) / 2 -
            static_cast<float>(legend->get_height()) - place().first.y};
    Function(get_command_queue(), "kernel_overlay_image", get_wait_completed())
        .run(CommandEncoder::Size(get_destination()), source, get_destination(), legend, 1.0f, false, false,
             offset);
}

void ClippingColorsKernel::setup(CommandEncoder& encoder) {
    encoder.add(state().output.clipping_colors.low, state().output.clipping_colors.high);
}

} // namespace orvitone
