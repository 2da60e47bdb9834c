/*
 * Builds the film gates and damage kinds from the built-in art, and computes how large a gate's
 * image lies over a target picture. Each repository is made on the first call and then stays
 * constant, so pointers into it remain valid. Sizes come from a chain: fitted_size asks
 * gate_scale, which takes its upper end from fit_scale.
 */
#include "states/Repositories.h"

#include <cmath>
#include <strings.h>

namespace orvitone {

Extent OverscanBundleDefinition::frame_size() const {
    return {float(right - left), float(bottom - top)};
}

std::array<float, 2> OverscanBundleDefinition::frame_centre() const {
    return {float(left + right) / 2 / image_size.width, float(top + bottom) / 2 / image_size.height};
}

// At scale 1 the image b is as wide as a. The result is the scale at which the frame window covers
// a in both directions, raised further if the window lies off centre. For a of 1000 x 800, b of
// 2000 x 1600 and a centred frame of 1600 x 1200, the ratio is 0.5 and the result max(1.25, 1.33).
// A centre at 0.54 multiplies that by 1.2.
float OverscanBundleDefinition::fit_scale(Extent a, Extent b) const {
    const float ratio = a.width / b.width;
    const Extent frame = frame_size();
    const auto [x, y] = frame_centre();
    const auto offCentre = [](float centre) { return std::sqrt(std::abs(centre - 0.5F)) + 1; };
    return std::max(a.width / (ratio * frame.width), a.height / (ratio * frame.height)) *
           std::max(offCentre(x), offCentre(y));
}

float OverscanBundleDefinition::gate_scale(const states::Overscan& overscan, Extent a, Extent b) const {
    states::RangedValue scale = overscan.scale;
    // The output range depends on the target, so it replaces the stored one in a copy: `min` gives
    // 1, `max` the fitting scale.
    scale.lo = 1;
    scale.hi = fit_scale(a, b);
    return scale.mapped();
}

Extent OverscanBundleDefinition::fitted_size(const states::Overscan& overscan, Extent target) const {
    const float scale = gate_scale(overscan, target, image_size);
    // The height follows the image's own aspect, not the target's: a target 1000 wide, an image of
    // 2000 x 1500 and scale 1.25 give 1250 x 937.
    return {std::floor(scale * target.width),
            std::floor(target.width / image_size.width * image_size.height * scale)};
}

const OverscanBundleDefinition::Shape* OverscanBundleDefinition::find_shape(std::string_view shapeId) const {
    const auto found = std::ranges::find_if(shapes, [&](const Shape& shape) {
        // Without the size test, an id that merely begins with shapeId would match.
        return shape.id.size() == shapeId.size() &&
               strncasecmp(shape.id.data(), shapeId.data(), shapeId.size()) == 0;
    });
    return found == shapes.end() ? nullptr : &*found;
}

namespace {

template <class... Parts>
std::vector<art::Picture> variants(int count, const Parts&... name) {
    std::vector<art::Picture> pictures;
    for (int i = 0; i < count; ++i)
        pictures.push_back(art::findPicture(art::pictureName(name..., i)));
    return pictures;
}

OverscanBundleDefinition makeGate(const art::Gate& gate) {
    std::vector<OverscanBundleDefinition::Shape> shapes;
    for (const auto& [id, caption, picture, count] : art::shapes)
        shapes.push_back(
            {std::string(id), std::string(caption), variants(count, "gate", gate.id, picture), gate.height});
    const auto perforations = [&](int kind) {
        return variants(art::perforationVariants, "perf", gate.id, art::perforationKinds[kind]);
    };
    return {.id = "film_gates_" + std::string(gate.id),
            .caption = std::string(gate.caption),
            .image_size = {float(gate.width), float(gate.height)},
            .left = gate.left,
            .right = gate.right,
            .top = gate.top,
            .bottom = gate.bottom,
            .left_perforation = gate.perforatedLeft,
            .right_perforation = gate.perforatedRight,
            .exposure_offset = 0,
            .perforations = {perforations(0), perforations(1)},
            .shapes = std::move(shapes)};
}

PatchDefinition makePatch(const states::PatchState& state) {
    // A new kind in defaultDamageTypes needs its entry in art::damages too, as this lookup has no
    // fallback.
    const auto damage = std::ranges::find(art::damages, state.id, &art::Damage::id);
    PatchDefinition patch{state.id, state, {}};
    for (std::size_t group = 0; group < damage->pictures.size(); ++group)
        patch.groups.push_back(variants(damage->pictures[group], damage->id, group));
    return patch;
}

template <class Item, class Source>
Repository<Item> build(const Source& source,
                       Item (*make)(const typename std::ranges::range_value_t<Source>&)) {
    Repository<Item> repository;
    for (const auto& each : source)
        repository.items.push_back(make(each));
    return repository;
}

} // namespace

const Repository<OverscanBundleDefinition>& gateRepository() {
    static const auto repository = build(art::gates, makeGate);
    return repository;
}

const Repository<PatchDefinition>& patchRepository() {
    static const auto repository = build(states::defaultDamageTypes(), makePatch);
    return repository;
}

} // namespace orvitone
