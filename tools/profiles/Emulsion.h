#pragma once

#include "profiles/Stock.h"

/// A stock exposed, developed and printed: maps linear sRGB light to the linear sRGB of the finished print.
class Emulsion {
public:
    /// `exposure` is -1 for under-exposed, 0 for normal, 1 for over-exposed.
    Emulsion(const Stock& stock, int exposure);

    Rgb operator()(const Rgb& light) const;

private:
    /// Density that the light leaves in each layer.
    Rgb develop(Rgb light) const;
    double paperDensity(double exposure) const;
    Rgb print(const Rgb& density) const;
    /// Solves the printer lights so that the grey card prints as the stock wants it.
    void balancePrinter(double remainingStops, double cast);

    Stock m_stock;
    double m_stops = 0;
    Rgb m_greyCard{};
    Rgb m_printerLights{};
    Rgb m_paperWhite{1, 1, 1};
};
