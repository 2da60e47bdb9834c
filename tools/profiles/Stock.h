#pragma once

#include <array>
#include <vector>

/// Red, green and blue: linear light, densities or slopes.
using Rgb = std::array<double, 3>;

/// What each color takes over from the two others; greys pass unchanged.
struct Crossing {
    double redFromGreen, redFromBlue, greenFromRed, greenFromBlue, blueFromRed, blueFromGreen;
};

enum class Process { Negative, Reversal };

/// A film stock with the paper it is printed on, or a print medium. Densities and exposures are log10.
struct Stock {
    const char* id;
    const char* caption;
    const char* tags;
    Process process;

    /// How a black-and-white emulsion sees the colors; all zero for color stocks.
    Rgb weights;
    Crossing sensitivity;
    /// How strongly the layers push each other apart in development.
    Crossing coupling;
    /// The light that each dye absorbs outside its own color.
    Crossing dyes;

    /// The toe counts from the grey card; reversal stocks have none.
    struct {
        Rgb slope;
        double toe, toeSoftness;
    } curve;

    struct {
        double slope, maxDensity, whiteSoftness, blackSoftness;
    } paper;

    /// Linear values at which grey card, white and black print, with the density offsets of grey and white.
    /// The tone multiplies the densities of a silver image.
    struct {
        double grey;
        Rgb greyTint;
        double white;
        Rgb whiteTint, black, tone;
    } print;

    /// Stops of exposure, stops of them that remain after printing, and the shift from red to blue.
    struct {
        double exposure, remaining, cast;
    } push;
};

extern const std::vector<Stock> filmStocks;
extern const std::vector<Stock> printStocks;
