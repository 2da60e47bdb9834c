/*
 * Prints through a colour cube that is baked from the state when first needed and kept until
 * update drops it. While the opacity is zero, work passes the picture on without baking.
 */
#include "processor/FilmPrint.h"

#include <algorithm>
#include <cmath>

namespace orvitone {

void FilmPrintKernel::update(const State& state) {
    FilmKernel::update(state);
    m_lut.reset();
}

void FilmPrintKernel::work() {
    if (opacity() == 0)
        return pass();
    if (!m_lut)
        m_lut = bake();
    FilmKernel::work();
}

void FilmPrintKernel::setup(CommandEncoder& encoder) {
    // Relies on work having filled the cube.
    encoder.add(*m_lut, opacity());
}

/// None while all controls are neutral, full as soon as one of them leaves its place.
float FilmPrintKernel::opacity() const {
    const states::Print& print = state().print_options;
    if (print.print_film_emulation)
        return 1;
    const float change = std::abs(print.exposure / 3) + std::abs(print.tonal_contrast.mapped()) +
                         std::abs(print.color_density.mapped());
    // Rises steeply from 0 without a jump: an exposure of 0.003 alone is a change of 0.001 and
    // gives log(1.5), about 0.41; full opacity comes at about 0.0034. Print density and model
    // don't count here.
    return std::min(std::log(500 * change + 1), 1.0f);
}

Lut3D FilmPrintKernel::bake() const {
    const states::Print& print = state().print_options;
    const TexturePointer cube = make_texture(65, 65, 65);
    Function(get_command_queue(), "kernel_film_print_lut", get_wait_completed())
        .run(CommandEncoder::Size(cube), cube, print.exposure, print.print_film_emulation,
             print.tonal_contrast.mapped(), print.print_density, print.color_density.mapped(),
             print.print_model == ORVT_ContrastPrintModel);
    return Lut3D(cube);
}

} // namespace orvitone
