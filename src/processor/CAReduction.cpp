#include "processor/CAReduction.h"

#include "gpu/Planes.h"
#include "gpu/kernels/fringes.h"

#include <cmath>

namespace orvitone {

void CAReductionKernel::process() {
    const states::CAReduction& reduction = state().input.ca_reduction;
    const float details = reduction.details.mapped();
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();
    const TextureDesc desc =
        reduced_source(reduction.basic_size / static_cast<float>(get_source()->get_height()));

    Planes planes(queue, desc.width, desc.height, ORVT_FringePlanes, wait);
    const auto run = [&](const char* kernel, const auto&... arguments) {
        WideFunction(queue, kernel, wait).run(planes.items(), arguments...);
    };
    run("kernel_fringe_planes", get_source(), planes);
    const int around = static_cast<int>(std::ceil(0.5f * details)) + 1;
    run("kernel_average_chroma", planes, ORVT_FringeChroma, ORVT_FringeRowChroma, around, std::array{1, 0});
    run("kernel_average_chroma", planes, ORVT_FringeRowChroma, ORVT_FringeChroma, around, std::array{0, 1});
    const float noise = 0.47f, light = details / 2;
    planes.blur(ORVT_FringeLuma, std::array{noise, light, light, light});
    planes.find_edges(ORVT_FringeEdges, ORVT_FringeLuma, 3, 4);
    planes.blur(ORVT_FringeEdges, std::array{1.0f, 1.0f, 1.0f});
    run("kernel_fringes", planes, reduction.amount.mapped(), details);
    planes.grow(ORVT_FringeColors, 3, 1);

    const PictureBuffer fringes = planes.make_picture();
    run("kernel_fringe_picture", planes, fringes);
    m_reduction.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(), fringes);
}

} // namespace orvitone
