#include "processor/FalseColors.h"

#include "gpu/Resample.h"
#include "states/PictureTexture.h"

#include <algorithm>

namespace orvitone {

void FalseColorsKernel::work() {
    if (!state().output.false_colors.scale_enabled)
        return FilmKernel::work();
    // The greys of the gradient get their colours as the picture does.
    draw_legend("gradient", get_source());
    run(CommandEncoder::Size(get_destination()), get_destination(), get_destination());
    draw_legend("scale", get_destination());
}

void FalseColorsKernel::draw_legend(std::string_view part, const TexturePointer& source) const {
    const CommandQueue queue = get_command_queue();
    const CommandEncoder::Size size(get_destination());
    const int sizeClass = size.width > 4096 ? 2 : size.width > 1024 ? 1 : 0;
    const TexturePointer legend = pictureTexture(queue, art::findLegend(part, sizeClass));

    const float width = static_cast<float>(size.width), height = static_cast<float>(size.height);
    const float scale = std::min(width / art::legendWidth, height / art::legendFrameHeight);
    const auto fit = [scale](int length) {
        return std::max<std::size_t>(static_cast<std::size_t>(static_cast<float>(length) * scale), 1);
    };
    TextureDesc desc = legend->get_desc();
    desc.width = fit(art::legendWidth);
    desc.height = fit(art::legendHeight);
    const TexturePointer fitted = TextureHolder::Make(queue, desc);
    ResampleKernel(queue, legend, fitted, ORVT_Bicubic, get_wait_completed()).process();

    const math::float2 offset = {(width - static_cast<float>(desc.width)) / 2,
                                 (height + art::legendFrameHeight * scale) / 2 -
                                     static_cast<float>(desc.height)};
    Function(queue, "kernel_overlay_image", get_wait_completed())
        .run(size, source, get_destination(), fitted, 1.0f, false, false, offset);
}

void ClippingColorsKernel::setup(CommandEncoder& encoder) {
    encoder.add(state().output.clipping_colors.low, state().output.clipping_colors.high);
}

} // namespace orvitone
