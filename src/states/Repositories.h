#pragma once

#include "states/FilmArt.h"
#include "states/State.h"

#include <algorithm>
#include <array>
#include <string>
#include <vector>

namespace orvitone {

struct Extent {
    float width = 0;
    float height = 0;
};

/// A film gate: the frame of a film format with its pictures.
struct OverscanBundleDefinition {
    struct Shape {
        std::string id;
        std::string caption;
        std::vector<art::Picture> images; ///< variants of the same look
        int nominal_size;
    };

    std::string id;
    std::string caption;
    Extent image_size;
    int left; ///< edges of the frame window in the gate's image
    int right;
    int top;
    int bottom;
    bool left_perforation;
    bool right_perforation;
    float exposure_offset;                                 ///< stops
    std::array<std::vector<art::Picture>, 2> perforations; ///< for the perforation modes 0 and 1
    std::vector<Shape> shapes;

    Extent frame_size() const;
    std::array<float, 2> frame_centre() const; ///< in fractions of the image

    float fit_scale(Extent a, Extent b) const;
    float gate_scale(const states::Overscan& overscan, Extent a, Extent b) const;

    /// The whole pixels that the gate's image takes in the target.
    Extent fitted_size(const states::Overscan& overscan, Extent target) const;

    /// Null if there is none. Case doesn't matter: stored edits spell the same shape in two ways.
    const Shape* find_shape(std::string_view shapeId) const;
};

/// A kind of film damage with its pictures, in groups from small to large.
struct PatchDefinition {
    std::string id;
    states::PatchState state;
    std::vector<std::vector<art::Picture>> groups;
};

/// Built-in items in the order in which the user sees them.
template <class Item>
struct Repository {
    std::vector<Item> items;

    const Item* find(std::string_view id) const {
        const auto found = std::ranges::find(items, id, &Item::id);
        return found == items.end() ? nullptr : &*found;
    }
};

const Repository<OverscanBundleDefinition>& gateRepository();
const Repository<PatchDefinition>& patchRepository();

} // namespace orvitone
