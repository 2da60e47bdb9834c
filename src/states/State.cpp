/*
 * Decides whether two records give the same look, and lists the kinds of film damage. Each
 * operator names the members that count; sameIn compares them in turn and stops at the first
 * difference. The overloads of `same` choose the test: plain ==, or a tolerance for ranged and
 * bounded values. A stage's own `build` and `enabled` flags are left out. Because of the
 * tolerances, equality isn't transitive.
 */
#include "states/State.h"

#include <algorithm>
#include <cmath>

namespace orvitone::states {

namespace {

template <class T>
bool same(const T& a, const T& b) {
    return a == b;
}

/// Equal as far as a user can tell: bounds and value within `tolerance`.
template <class Value>
bool sameWithin(const Value& a, const Value& b, float tolerance) {
    const auto near = [=](float x, float y) { return std::abs(x - y) <= tolerance; };
    return near(a.value, b.value) && near(a.min, b.min) && near(a.max, b.max);
}

bool same(const RangedValue& a, const RangedValue& b) {
    // A wide output range allows more difference: bounds of 0 to 100 give 0.005 with `hi` 1, but
    // 0.08 with `hi` 16. The larger absolute bound is the divisor, so reversed and negative bounds
    // work too.
    return sameWithin(a, b, a.hi / std::max(std::abs(a.min), std::abs(a.max)) / 2);
}

bool same(const BoundedValue& a, const BoundedValue& b) {
    // With the default maximum of 100 this is 0.005.
    return sameWithin(a, b, 0.5F / a.max);
}

// The overloads for ranged and bounded values must stand above this template. Declared below, the
// one for ranged values wouldn't be found here, and those would be compared exactly.
template <class Record, class... Members>
bool sameIn(const Record& a, const Record& b, Members... members) {
    return (same(a.*members, b.*members) && ...);
}

bool same(const PatchState& a, const PatchState& b) {
    using P = PatchState;
    return sameIn(a, b, &P::enabled, &P::id, &P::amount, &P::negative_balance, &P::size_balance, &P::opacity,
                  &P::scale, &P::chromaticity);
}

} // namespace

bool Grain::operator==(const Grain& other) const {
    return sameIn(*this, other, &Grain::canvas_size, &Grain::scale, &Grain::amount, &Grain::shadows,
                  &Grain::midtones, &Grain::highlights, &Grain::color, &Grain::resolution_factor,
                  &Grain::cluster_size, &Grain::rotation, &Grain::is_colored, &Grain::is_clustered,
                  &Grain::resolution_type, &Grain::type);
}

bool Halation::operator==(const Halation& other) const {
    using H = Halation;
    using E = Halation::Exposure;
    return sameIn(*this, other, &H::basic_size, &H::local_diffusion, &H::hue, &H::power, &H::smoothness,
                  &H::blue_compensation, &H::global_diffusion, &H::opacity) &&
           sameIn(exposure, other.exposure, &E::threshold, &E::low, &E::high);
}

bool Bloom::operator==(const Bloom& other) const {
    using E = EdgesMask;
    return sameIn(*this, other, &Bloom::basic_size, &Bloom::mask_view, &Bloom::lights_mask_level,
                  &Bloom::falloff, &Bloom::saturation, &Bloom::impact) &&
           sameIn(edges_mask, other.edges_mask, &E::edge_radius, &E::edge_width, &E::edge_strength,
                  &E::details_radius) &&
           sameIn(bloom, other.bloom, &Glow::thresholds, &Glow::diffusion_amount, &Glow::brightness_amplify,
                  &Glow::inverse_mask);
}

std::vector<PatchState> defaultDamageTypes() {
    const PatchState dust{.name = "Dust", .id = "dust"};
    PatchState scratches{.name = "Scratches", .id = "scratches"};
    scratches.amount.value = 2;
    scratches.size_balance.value = 25;
    // The output range changes along with the value: 20 maps to 0.2, where the 50 of dust maps to
    // 1.
    scratches.scale = {20, 0, 100, 0, 1};
    scratches.warp = false;
    scratches.rotation = false;
    return {dust, scratches, {.name = "Hairs", .id = "hairs"}};
}

bool FilmDamage::operator==(const FilmDamage& other) const {
    using D = FilmDamage;
    // Searches the whole list, so the order of the kinds doesn't matter.
    const auto isInOther = [&](const PatchState& type) {
        return std::ranges::any_of(other.damage_types, [&](const auto& each) { return same(type, each); });
    };
    return sameIn(*this, other, &D::period, &D::length, &D::period_jitter, &D::opacity, &D::chromaticity,
                  &D::total_amount) &&
           std::ranges::all_of(damage_types, isInOther);
}

bool Overscan::operator==(const Overscan& other) const {
    // Compares only the values, not their bounds as sameWithin does, and with one fixed tolerance
    // for these settings.
    const auto nearValue = [&](RangedValue Overscan::*member) {
        return std::abs((this->*member).value - (other.*member).value) <= 1e-5F;
    };
    using O = Overscan;
    return sameIn(*this, other, &O::id, &O::gate_shape_id, &O::static_gate, &O::perforation_mode,
                  &O::film_orientation, &O::flip) &&
           nearValue(&O::scale) && nearValue(&O::gate_defocus) && nearValue(&O::lens_zoom) &&
           nearValue(&O::offset_x) && nearValue(&O::offset_y) &&
           std::abs(exposure - other.exposure) <= 0.001F;
}

} // namespace orvitone::states
