#pragma once

#include "profiles/Emulsion.h"

#include <string>

// Look-up tables as 16-bit PNG: the cube's blue levels are tiles of red by green. The samplers read entry i
// of n at (i + 0.5) / n, so that is the color it is baked for; the outermost entries stand for full black and
// white.

/// The film kernel compresses the range before the look-up and stretches it afterwards; the table undoes
/// both.
std::string bakeFilm(const Emulsion& film);

/// Maps a finished picture to the same picture on another medium.
std::string bakePrint(const Emulsion& medium);

/// How a camera's white-balanced colors become working colors.
struct Camera {
    const char* id;
    const char* caption;
    bool logarithmic;
    std::array<Rgb, 3> matrix;
};
extern const std::vector<Camera> cameras;

std::string bakeCamera(const Camera& camera);
