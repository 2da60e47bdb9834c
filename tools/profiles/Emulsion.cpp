/*
 * Models a film stock and the print made from it, from linear light to linear light. develop turns
 * light into film densities, print turns these into light reflected by the paper, and operator()
 * chains both and scales the result to the stock's white and black. print depends on the printer
 * lights and the grey card densities that balancePrinter sets, so the constructor balances before
 * it prints.
 */
#include "profiles/Emulsion.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string>

namespace {
constexpr double greyCard = 0.18;
// Keeps the logarithm in develop finite: no light at all gives log10(0.0025 / 0.1825), about
// -1.86.
constexpr double flare = 0.0025;

/// Zero below, the identity above, with a bend of the given width around 0.
double softplus(double x, double width) {
    const double t = x / width;
    // Beyond 40 the two forms agree to double precision, and exp can't overflow. At x = 0 the
    // result is 0.69 times the width.
    return t > 40 ? x : width * std::log1p(std::exp(t));
}

// Works on differences between channels, so equal channels pass unchanged whatever the
// coefficients are.
Rgb cross(const Crossing& m, const Rgb& c, double sign = 1) {
    const auto [r, g, b] = c;
    return {r + sign * (m.redFromGreen * (g - r) + m.redFromBlue * (b - r)),
            g + sign * (m.greenFromRed * (r - g) + m.greenFromBlue * (b - g)),
            b + sign * (m.blueFromRed * (r - b) + m.blueFromGreen * (g - b))};
}
} // namespace

Emulsion::Emulsion(const Stock& stock, int exposure)
    : m_stock(stock) {
    // Paper white and printer lights depend on each other. Soft stocks have not quite settled after these
    // rounds, and their look is judged as it stands then.
    const Rgb white = develop({1, 1, 1});
    // Only the printing is repeated; the developed white depends on neither value.
    for (int round = 0; round < 20; ++round) {
        balancePrinter(0, 0);
        m_paperWhite = print(white);
    }
    if (*std::min_element(m_paperWhite.begin(), m_paperWhite.end()) < 0.2)
        throw std::logic_error(std::string(stock.id) + " is too soft to print both grey card and white");

    if (exposure != 0) {
        // Weights other than zero mark a black and white stock, which must not take on a color
        // cast.
        const bool mono = stock.weights != Rgb{};
        // Changes what develop returns, so the printer is balanced again afterwards. The paper
        // white stays that of the normal exposure.
        m_stops = exposure * stock.push.exposure;
        balancePrinter(exposure * stock.push.remaining, mono ? 0 : exposure * stock.push.cast);
    }
}

Rgb Emulsion::operator()(const Rgb& light) const {
    Rgb color = print(develop(light));
    for (size_t i = 0; i < 3; ++i) {
        double x =
            color[i] * m_stock.print.white * std::pow(10, -m_stock.print.whiteTint[i]) / m_paperWhite[i];
        // Lifts 0 to the stock's black and leaves 1 in place.
        x = x * (1 - m_stock.print.black[i]) + m_stock.print.black[i];
        // Levels off at 0.958: an x of 1 becomes about 0.955.
        color[i] = x - softplus(x - 0.958, 0.021); // a soft ceiling, so that nothing clips
    }
    return color;
}

Rgb Emulsion::develop(Rgb light) const {
    for (double& x : light)
        x = std::max(x, 0.0);
    // Black and white film sees one weighted sum, the same in all three channels.
    if (const Rgb& w = m_stock.weights; w != Rgb{})
        light.fill(light[0] * w[0] + light[1] * w[1] + light[2] * w[2]);
    else
        light = cross(m_stock.sensitivity, light);

    const auto& curve = m_stock.curve;
    Rgb density;
    for (size_t i = 0; i < 3; ++i) {
        // In powers of ten relative to the grey card, which gives 0 without a push; a stop adds
        // log10(2). The second max is needed because crossing can turn a channel negative.
        const double exposure =
            std::log10((std::max(light[i], 0.0) + flare) / (greyCard + flare)) + m_stops * 0.30103;
        density[i] = curve.slope[i] * (m_stock.process == Process::Reversal
                                           ? exposure
                                           : softplus(exposure - curve.toe, curve.toeSoftness) -
                                                 softplus(exposure - 1.55, 0.30));
    }
    // Subtracts the crossing, whereas the sensitivity above adds it.
    return cross(m_stock.coupling, density, -1);
}

double Emulsion::paperDensity(double exposure) const {
    // Runs from 0 up to maxDensity: far past the second bend the two terms differ by maxDensity /
    // slope, which the slope multiplies back.
    const auto& paper = m_stock.paper;
    return paper.slope * (softplus(exposure, paper.whiteSoftness) -
                          softplus(exposure - paper.maxDensity / paper.slope, paper.blackSoftness));
}

Rgb Emulsion::print(const Rgb& density) const {
    Rgb color;
    // A film density above the grey card's takes light from the paper and prints brighter; the
    // grey card itself receives exactly the printer light.
    for (size_t i = 0; i < 3; ++i)
        color[i] = paperDensity(m_printerLights[i] - (density[i] - m_greyCard[i]));
    color = cross(m_stock.dyes, color);
    for (size_t i = 0; i < 3; ++i)
        color[i] = std::pow(10, -color[i] * m_stock.print.tone[i]);
    return color;
}

void Emulsion::balancePrinter(double remainingStops, double cast) {
    // Developed anew each time, since m_stops may have changed.
    m_greyCard = develop({greyCard, greyCard, greyCard});
    const Rgb casts{-cast, 0, cast};
    for (size_t i = 0; i < 3; ++i) {
        // The density that grey should get on paper, before dyes and tone. One remaining stop
        // doubles the target and so lowers the density by 0.30.
        const double wanted = -std::log10(m_stock.print.grey * std::exp2(remainingStops) * m_paperWhite[i]) +
                              m_stock.print.greyTint[i] + casts[i];
        double low = -3, high = 4;
        // Bisection, which relies on paperDensity rising with exposure. 50 halvings shrink the
        // range of 7 to below 1e-14; a density out of reach ends at one of the bounds.
        for (int step = 0; step < 50; ++step) {
            const double middle = (low + high) / 2;
            (paperDensity(middle) < wanted ? low : high) = middle;
        }
        m_printerLights[i] = (low + high) / 2;
    }
}
