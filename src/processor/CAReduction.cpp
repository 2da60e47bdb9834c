/*
 * Finds colour fringes on a reduced copy of the picture and then takes them out at the
 * destination's size. begin() prepares the copy, and work() passes find_fringes() to it and gives
 * the resulting fringe picture to the reduction kernel. Within find_fringes() the steps hand on
 * their results through shared planes, so each depends on the ones before it.
 */
#include "processor/CAReduction.h"

#include "gpu/Planes.h"
#include "gpu/kernels/fringes.h"

#include <cmath>

namespace orvitone {

void CAReductionKernel::begin(std::array<int, 2> picture) {
    FilmKernel::begin(picture);
    m_copy.emplace(get_command_queue(), ReducedCopy::Sampled, picture,
                   state().input.ca_reduction.basic_size / static_cast<float>(picture[1]));
}

std::size_t CAReductionKernel::memory(std::size_t) const {
    // Needs m_copy, so begin() has to come first.
    return m_copy->memory(ORVT_FringePlanes);
}

void CAReductionKernel::work() {
    const PictureBuffer& fringes =
        m_copy->result([this](const PictureBuffer& copy) { return find_fringes(copy); });
    m_reduction.run(CommandEncoder::Size(get_destination()), get_source(), get_destination(), fringes,
                    place());
}

PictureBuffer CAReductionKernel::find_fringes(const PictureBuffer& copy) const {
    const states::CAReduction& reduction = state().input.ca_reduction;
    const float details = reduction.details.mapped();
    const CommandQueue queue = get_command_queue();
    const bool wait = get_wait_completed();

    Planes planes(queue, copy, ORVT_FringePlanes, wait);
    const auto run = [&](const char* kernel, const auto&... arguments) {
        WideFunction(queue, kernel, wait).run(planes.items(), arguments...);
    };
    run("kernel_fringe_planes", copy, planes);
    // Half of details rounded up, plus one: details of 3 give 2 + 1 = 3.
    const int around = static_cast<int>(std::ceil(0.5f * details)) + 1;
    // Averages along the rows into a second plane, then down the columns back into the first; two
    // passes of one dimension cost less than a full square.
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
    return fringes;
}

} // namespace orvitone
