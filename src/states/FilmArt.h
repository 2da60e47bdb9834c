#pragma once

#include <array>
#include <string>
#include <string_view>

// The built-in film pictures: which there are, and what they show. tools/film_art draws them by these
// tables, and the repositories offer them.

namespace orvitone::art {

enum class Film { mm8, mm16, mm35, mm65 };

/// One frame of film from frame line to frame line, over the whole width of the film. The edges of the frame
/// window are in pixels; centred windows are centred to the pixel, as the framing of a picture needs it.
struct Gate {
    std::string_view id;
    std::string_view caption;
    Film film;
    int width;
    int height;
    int left;
    int right;
    int top;
    int bottom;
    bool perforatedLeft;
    bool perforatedRight;
};

inline constexpr Gate gates[] = {
    {"super_8mm_133", "Super 8mm 1.33:1", Film::mm8, 2791, 1482, 557, 2433, 36, 1446, true, false},
    {"standard_16mm_137", "Standard 16mm 1.37:1", Film::mm16, 2807, 1341, 501, 2306, 12, 1329, true, true},
    {"super_16mm_166", "Super 16mm 1.66:1", Film::mm16, 2807, 1341, 510, 2693, 13, 1328, true, false},
    {"ultra_16mm_185", "Ultra 16mm 1.85:1", Film::mm16, 2807, 1341, 383, 2424, 119, 1222, true, true},
    {"academy_super_35mm_137", "Super 35mm 1.37:1", Film::mm35, 2798, 1520, 403, 2395, 33, 1487, true, true},
    {"widescreen_35mm_185", "Widescreen 35mm 1.85:1", Film::mm35, 2798, 1520, 403, 2395, 222, 1298, true,
     true},
    {"ultra_panavision_65mm_276", "Ultra Panavision 65mm 2.76:1", Film::mm65, 2859, 1045, 275, 2584, 104, 941,
     true, true},
};

struct Shape {
    std::string_view id;
    std::string_view caption;
    std::string_view picture;
    int variants;
};

inline constexpr Shape shapes[] = {
    {"film_gate_neat_normal", "Neat Normal", "normal", 2},
    {"film_gate_neat_sharp", "Neat Sharp", "sharp", 2},
    {"film_gate_neat_rounded", "Neat Rounded", "rounded", 2},
    {"film_gate_empty", "OFF", "off", 1},
};

inline constexpr std::string_view perforationKinds[] = {"negative", "positive"};
inline constexpr int perforationVariants = 2;

/// Damage comes in groups of pictures, from small to large.
struct Damage {
    std::string_view id;
    std::array<int, 3> pictures;
};

inline constexpr Damage damages[] = {
    {"dust", {8, 8, 4}},
    {"scratches", {5, 4, 3}},
    {"hairs", {6, 5, 4}},
};

/// "gate", "super_8mm_133", 0: the name gate_super_8mm_133_0.
template <class... Parts>
std::string pictureName(std::string_view first, const Parts&... parts) {
    std::string name(first);
    const auto text = [](const auto& part) {
        if constexpr (std::is_integral_v<std::remove_cvref_t<decltype(part)>>)
            return std::to_string(part);
        else
            return std::string(part);
    };
    ((name += '_' + text(parts)), ...);
    return name;
}

/// The bytes of a PNG that is part of the program.
using Picture = std::string_view;

Picture findPicture(std::string_view name);

/// The legend of the false-colour view lies at the bottom of a frame, of which its pictures hold this strip
/// only.
inline constexpr int legendWidth = 3840;
inline constexpr int legendHeight = 256;
inline constexpr int legendFrameHeight = 2160;

/// The legend of the false-colour view, "gradient" or "scale", for views of size class 0 (small) to 2.
inline Picture findLegend(std::string_view part, int sizeClass) {
    return findPicture(pictureName("falsecolor", part, sizeClass == 0 ? "1k" : "4k"));
}

} // namespace orvitone::art
