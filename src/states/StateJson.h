/*
 * Maps the processing state to JSON and back through cereal, with one template a record for both
 * directions. State calls its stages, and they call their values. Saving passes the current class
 * version, so every test for a newer member holds then; a document of an older version skips the
 * member, which keeps what the record had before. cereal writes a type's version only with its
 * first occurrence in a document and reuses it for later ones, so moving a member can also move
 * the place where a version is expected.
 */
#pragma once

#include "app/Hash.h"
#include "app/JsonDocument.h"
#include "states/State.h"

#include <cereal/types/string.hpp>
#include <cereal/types/vector.hpp>
#include <cmath>

// The stored form of the processing state. Stored edits outlive every version of the program, and their text
// is hashed: keys, order and versions never change, new members go behind a test of the version.

// clang-format off
CEREAL_CLASS_VERSION(orvitone::State, 7)
CEREAL_CLASS_VERSION(orvitone::states::Input, 8)
CEREAL_CLASS_VERSION(orvitone::states::Camera, 2)
CEREAL_CLASS_VERSION(orvitone::states::Camera::Exposure, 0)
CEREAL_CLASS_VERSION(orvitone::states::CAReduction, 1)
CEREAL_CLASS_VERSION(orvitone::states::WhiteBalance, 1)
CEREAL_CLASS_VERSION(orvitone::states::Developer, 2)
CEREAL_CLASS_VERSION(orvitone::states::FilmProfile, 3)
CEREAL_CLASS_VERSION(orvitone::states::Expand, 2)
CEREAL_CLASS_VERSION(orvitone::states::Cut, 1)
CEREAL_CLASS_VERSION(orvitone::states::Print, 5)
CEREAL_CLASS_VERSION(orvitone::states::ColorHead, 2)
CEREAL_CLASS_VERSION(orvitone::states::ColorHead::Blending, 0)
CEREAL_CLASS_VERSION(orvitone::states::SplitToning, 2)
CEREAL_CLASS_VERSION(orvitone::states::Grain, 5)
CEREAL_CLASS_VERSION(orvitone::states::Bloom, 2)
CEREAL_CLASS_VERSION(orvitone::states::Halation, 3)
CEREAL_CLASS_VERSION(orvitone::states::Vignette, 2)
CEREAL_CLASS_VERSION(orvitone::states::FilmBreath, 2)
CEREAL_CLASS_VERSION(orvitone::states::TimeCurve, 0)
CEREAL_CLASS_VERSION(orvitone::states::GateWeave, 2)
CEREAL_CLASS_VERSION(orvitone::states::Output, 4)
CEREAL_CLASS_VERSION(orvitone::states::FalseColors, 3)
CEREAL_CLASS_VERSION(orvitone::states::ClippingColors, 1)
CEREAL_CLASS_VERSION(orvitone::states::Export, 4)
CEREAL_CLASS_VERSION(orvitone::states::FilmCompression, 1)
CEREAL_CLASS_VERSION(orvitone::states::FilmDamage, 4)
CEREAL_CLASS_VERSION(orvitone::states::PatchState, 2)
CEREAL_CLASS_VERSION(orvitone::states::Overscan, 2)
// clang-format on

#define MEMBER(name) cereal::make_nvp(#name, record.name)

namespace orvitone::states {

// Values and groups without a version of their own.

template <class Archive>
void serialize(Archive& archive, RangedValue& record) {
    // Kept for the case that the document's limits aren't finite. Both limits then go back, even
    // if only one was bad, so that they still belong together; the value stays as it was read.
    const RangedValue present = record;
    archive(MEMBER(value), MEMBER(min), MEMBER(max));
    // Without limits the kernels can't use the value.
    if (!std::isfinite(record.min) || !std::isfinite(record.max)) {
        record.min = present.min;
        record.max = present.max;
    }
}

template <class Archive>
void serialize(Archive& archive, BoundedValue& record) {
    // Without a version parameter, cereal writes no version for this type. Adding one would change
    // the stored text.
    archive(MEMBER(value), MEMBER(min), MEMBER(max));
}

template <class Archive>
void serialize(Archive& archive, Clipping& record) {
    archive(MEMBER(low), MEMBER(high));
}

template <class Archive>
void serialize(Archive& archive, MaskView& record) {
    archive(MEMBER(mode), MEMBER(level));
}

/// Two values without names.
template <class T>
struct Pair {
    // Refers to the record's own array, so loading a Pair fills the record directly.
    std::array<T, 2>& values;
};

template <class Archive, class T>
void serialize(Archive& archive, Pair<T>& record) {
    // Unnamed values get cereal's own keys, value0 and value1, so the pair is stored as an object.
    archive(record.values[0], record.values[1]);
}

/// Reads a member that documents may lack, or hold in another form.
template <class Archive, class T>
bool readOptional(Archive& archive, const char* name, T& value) {
    // cereal throws when it can't find the name; the value then keeps what it had, and the caller
    // learns it from the result.
    try {
        archive(cereal::make_nvp(name, value));
        return true;
    } catch (const cereal::Exception&) {
        archive.setNextName(nullptr); // else the archive would look for it again
        return false;
    }
}

template <class Archive>
void serialize(Archive& archive, CLutFile& record) {
    archive(MEMBER(id), MEMBER(is_exist), MEMBER(normalize), MEMBER(id_hash));
    if constexpr (Archive::is_loading::value) {
        // Each path is tried on its own, so a document may hold one and lack another.
        readOptional(archive, "local_path", record.local_path);
        readOptional(archive, "cache_dir_path", record.cache_dir_path);
        readOptional(archive, "storage_dir_path", record.storage_dir_path);
    } else {
        // The three hashes are computed from the paths at each save. Loading ignores them.
        archive(MEMBER(local_path), MEMBER(cache_dir_path), MEMBER(storage_dir_path),
                cereal::make_nvp("path_hash", fnv1a64(record.local_path)),
                cereal::make_nvp("cache_dir_hash", fnv1a64(record.cache_dir_path)),
                cereal::make_nvp("storage_dir_hash", fnv1a64(record.storage_dir_path)));
    }
}

// The stages.

template <class Archive>
void serialize(Archive& archive, Cut& record, std::uint32_t) {
    // The unnamed parameter must stay: it makes cereal store and expect a version for this type,
    // in a whole state with `blacks` of Expand, the first Cut.
    archive(MEMBER(value), MEMBER(min), MEMBER(max));
}

template <class Archive>
void serialize(Archive& archive, Camera::Exposure& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(compensation), MEMBER(min), MEMBER(max), MEMBER(delim));
}

template <class Archive>
void serialize(Archive& archive, Camera& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(profile), MEMBER(exposure));
}

template <class Archive>
void serialize(Archive& archive, CAReduction& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(basic_size), MEMBER(amount), MEMBER(details));
}

template <class Archive>
void serialize(Archive& archive, WhiteBalance& record, std::uint32_t) {
    archive(MEMBER(temperature), MEMBER(tint));
}

template <class Archive>
void serialize(Archive& archive, Developer& record, std::uint32_t version) {
    // Documents below version 2 hold the build flag under `include`. Saving passes version 2 and
    // so doesn't write it.
    if (version < 2)
        archive(cereal::make_nvp("include", record.build));
    archive(MEMBER(enabled), MEMBER(contrast), MEMBER(midtone_point), MEMBER(color_contrast),
            MEMBER(color_boost));
}

template <class Archive>
void serialize(Archive& archive, Input& record, std::uint32_t version) {
    // Kernels share the packed record of the space, so no reference can point to its members.
    auto type = record.space.type;
    // Locals carry the values in both directions: filled from the record here for saving, and
    // copied back below after loading.
    bool expandable = record.space.expandable;
    bool plainFunction = record.space.transform_func.is_identity;
    bool plainLut = record.space.transform_lut.is_identity;
    // A dotted name is one flat key, such as `space.id`, not a nested object.
    archive(MEMBER(enabled), cereal::make_nvp("space.type", type), MEMBER(space.id), MEMBER(space.name),
            cereal::make_nvp("space.expandable", expandable),
            cereal::make_nvp("space.transform_func.is_identity", plainFunction),
            cereal::make_nvp("space.transform_lut.is_identity", plainLut));
    if constexpr (Archive::is_loading::value) {
        record.space.type = type;
        record.space.expandable = expandable;
        record.space.transform_func.is_identity = plainFunction;
        record.space.transform_lut.is_identity = plainLut;
    }
    archive(MEMBER(camera), MEMBER(ca_reduction));
    // A version 3 document, for example, brings white balance and precision but leaves
    // `space_active` and `developer` as the record had them.
    if (version >= 2)
        archive(MEMBER(wb));
    if (version >= 3)
        archive(MEMBER(precision_half));
    if (version >= 4)
        archive(MEMBER(space_active));
    if (version >= 8)
        archive(MEMBER(developer));
}

template <class Archive>
void serialize(Archive& archive, FilmProfile& record, std::uint32_t version) {
    archive(MEMBER(enabled), MEMBER(iso_index), MEMBER(compression_impact), MEMBER(compression_enabled),
            MEMBER(profile));
    // Film and print medium share this type, so in a whole state the version stored with `film`
    // decides for both.
    if (version >= 2)
        archive(MEMBER(compensate_paper));
}

template <class Archive>
void serialize(Archive& archive, Expand& record, std::uint32_t) {
    // Both members of `value` lie beside the others as `value.mode` and `value.impact`; the group
    // has no object of its own.
    archive(MEMBER(enabled), MEMBER(auto_enabled), MEMBER(blacks), MEMBER(whites), MEMBER(value.mode),
            MEMBER(value.impact), MEMBER(clipping));
}

template <class Archive>
void serialize(Archive& archive, ColorHead::Blending& record, std::uint32_t) {
    archive(MEMBER(mode), MEMBER(opacity));
}

template <class Archive>
void serialize(Archive& archive, ColorHead& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(yellow), MEMBER(magenta), MEMBER(cyan), MEMBER(preserve_exposure),
            MEMBER(blending), MEMBER(preserve_density), MEMBER(colors_gang));
}

template <class Archive>
void serialize(Archive& archive, SplitToning& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(shadows), MEMBER(midtones), MEMBER(highlights));
}

template <class Archive>
void serialize(Archive& archive, Print& record, std::uint32_t version) {
    // cereal stores the enum `print_model` as its number, 100 or 200, so the enumerators' values
    // belong to the format.
    archive(MEMBER(enabled), MEMBER(print_density), MEMBER(exposure), MEMBER(tonal_contrast),
            MEMBER(color_density), MEMBER(saturation), MEMBER(print_film_emulation), MEMBER(print_model),
            MEMBER(color_head));
    if (version >= 2)
        archive(MEMBER(cineon_print_space));
    // A document below version 3 names no medium, so the record keeps the one it had.
    if (version >= 3)
        archive(MEMBER(print_media));
    if (version >= 4)
        archive(MEMBER(toning));
}

template <class Archive>
void serialize(Archive& archive, Grain::Size& record) {
    archive(MEMBER(width), MEMBER(height));
}

/// Takes only the value from a document: the record's own range holds.
template <class Archive>
void serializeValue(Archive& archive, const char* name, RangedValue& value) {
    // A document with value 10, min 0 and max 100 changes only the value of Grain's `scale` to 10;
    // its range stays 1 to 48. The limits are still parsed, and saving writes all three numbers.
    RangedValue read = value;
    archive(cereal::make_nvp(name, read));
    if constexpr (Archive::is_loading::value)
        value.value = read.value;
}

template <class Archive>
void serialize(Archive& archive, Grain& record, std::uint32_t version) {
    // Must come first: it brings back the declared ranges, which serializeValue then keeps, and
    // gives defaults to members that an older document lacks.
    if constexpr (Archive::is_loading::value)
        record = {};
    serializeValue(archive, "scale", record.scale);
    archive(MEMBER(enabled), MEMBER(canvas_size), MEMBER(amount), MEMBER(shadows), MEMBER(midtones),
            MEMBER(highlights), MEMBER(color), MEMBER(cluster_size), MEMBER(rotation), MEMBER(is_colored),
            MEMBER(is_clustered));
    if (version >= 2) {
        // The bounds of this setting are reversed, 100 to 0, and stay so whatever limits the
        // document holds.
        serializeValue(archive, "resolution_factor", record.resolution_factor);
        archive(MEMBER(resolution_type));
    }
    if (version >= 3)
        archive(MEMBER(type));
}

template <class Archive>
void serialize(Archive& archive, Bloom::EdgesMask& record) {
    archive(MEMBER(edge_radius), MEMBER(edge_width), MEMBER(edge_strength), MEMBER(details_radius));
}

template <class Archive>
void serialize(Archive& archive, Bloom::Thresholds& record) {
    archive(MEMBER(upper_value), MEMBER(min), MEMBER(max));
}

template <class Archive>
void serialize(Archive& archive, Bloom::InverseMask& record) {
    archive(MEMBER(edge_radius));
}

template <class Archive>
void serialize(Archive& archive, Bloom::Glow& record) {
    archive(MEMBER(thresholds), MEMBER(diffusion_amount), MEMBER(brightness_amplify), MEMBER(inverse_mask));
}

template <class Archive>
void serialize(Archive& archive, Bloom& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(mask_view), MEMBER(basic_size), MEMBER(lights_mask_level),
            MEMBER(edges_mask), MEMBER(bloom), MEMBER(falloff), MEMBER(saturation), MEMBER(impact));
}

template <class Archive>
void serialize(Archive& archive, Halation::Exposure& record) {
    archive(MEMBER(threshold), MEMBER(low), MEMBER(high));
}

template <class Archive>
void serialize(Archive& archive, Halation& record, std::uint32_t version) {
    archive(MEMBER(enabled), MEMBER(basic_size), MEMBER(mask_view), MEMBER(exposure), MEMBER(local_diffusion),
            MEMBER(hue), MEMBER(power), MEMBER(blue_compensation), MEMBER(global_diffusion), MEMBER(opacity));
    // Stands last, apart from its place in the record, because documents of version 1 don't have
    // it.
    if (version >= 2)
        archive(MEMBER(smoothness));
}

template <class Archive>
void serialize(Archive& archive, Position& record) {
    // The wrapper refers to `coord`, so what is read lands in the record without copying back.
    Pair<float> coord{record.coord};
    archive(cereal::make_nvp("coord", coord), MEMBER(in_progress));
}

template <class Archive>
void serialize(Archive& archive, Vignette& record, std::uint32_t) {
    Pair<RangedValue> gradient{record.gradient};
    archive(MEMBER(enabled), MEMBER(mask_view), cereal::make_nvp("gradient", gradient), MEMBER(exposure),
            MEMBER(position), MEMBER(ratio), MEMBER(opacity));
}

template <class Archive>
void serialize(Archive& archive, TimeCurve& record, std::uint32_t) {
    archive(MEMBER(impact));
}

template <class Archive>
void serialize(Archive& archive, FilmBreath& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(period), MEMBER(length), MEMBER(exposure), MEMBER(contrast),
            MEMBER(color), MEMBER(impact));
}

template <class Archive>
void serialize(Archive& archive, GateWeave& record, std::uint32_t) {
    // In a whole state the curves here carry no version, because FilmBreath, which comes earlier,
    // has already stored it for their type.
    archive(MEMBER(enabled), MEMBER(auto_zoom), MEMBER(period), MEMBER(length), MEMBER(scale),
            MEMBER(translate_x), MEMBER(translate_y), MEMBER(angle), MEMBER(translate_curve_x),
            MEMBER(translate_curve_y), MEMBER(rotate), MEMBER(impact));
}

template <class Archive>
void serialize(Archive& archive, FalseColors& record, std::uint32_t version) {
    archive(MEMBER(enabled));
    if (version >= 2)
        archive(MEMBER(scale_enabled));
}

template <class Archive>
void serialize(Archive& archive, ClippingColors& record, std::uint32_t) {
    archive(MEMBER(enabled));
}

template <class Archive>
void serialize(Archive& archive, Output& record, std::uint32_t version) {
    archive(MEMBER(false_colors), MEMBER(opacity));
    if (version >= 2)
        archive(MEMBER(space_active));
    if (version >= 3)
        archive(MEMBER(clipping_colors));
}

template <class Archive>
void serialize(Archive& archive, Export& record, std::uint32_t version) {
    archive(MEMBER(options.resolution), MEMBER(enabled.grain), MEMBER(enabled.bloom),
            MEMBER(enabled.halation), MEMBER(enabled.vignette), MEMBER(enabled.auto_expand),
            MEMBER(enabled.film_breath), MEMBER(enabled.gate_weave), MEMBER(enabled.camera_profile));
    // A document below version 3 leaves these switches as they were, which in a fresh record means
    // on, so the stages take part in an export.
    if (version >= 3)
        archive(MEMBER(enabled.film_damage), MEMBER(enabled.film_compression), MEMBER(enabled.developer));
    if (version >= 4)
        archive(MEMBER(enabled.overscan));
}

template <class Archive>
void serialize(Archive& archive, FilmCompression& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(impact), MEMBER(white_point), MEMBER(range), MEMBER(color_density));
}

template <class Archive>
void serialize(Archive& archive, PatchState& record, std::uint32_t) {
    archive(MEMBER(enabled), MEMBER(id), MEMBER(name));
    if constexpr (Archive::is_loading::value)
        // What documents leave out is fixed by the kind of damage.
        for (PatchState kind : defaultDamageTypes())
            if (kind.id == record.id) {
                // The kind is about to replace the whole record, so what has been read so far
                // moves into it first.
                kind.enabled = record.enabled;
                kind.name = record.name;
                // Restores what the document lacks, such as the output range of `scale`, which is
                // 0 to 1 for scratches but 0 to 2 for dust, and the warp and rotation flags. The
                // vector reuses its elements by position, so an entry could otherwise keep those
                // of another kind. An unknown id leaves the record as it is.
                record = std::move(kind);
                break;
            }
    // Must follow the replacement, which would otherwise overwrite these values with the kind's
    // defaults.
    archive(MEMBER(amount), MEMBER(opacity), MEMBER(scale), MEMBER(size_balance), MEMBER(negative_balance),
            MEMBER(chromaticity));
}

template <class Archive>
void serialize(Archive& archive, FilmDamage& record, std::uint32_t version) {
    archive(MEMBER(enabled), MEMBER(opacity), MEMBER(chromaticity), MEMBER(total_amount), MEMBER(period),
            MEMBER(length));
    // Saving puts the key here, which fixes its place in the text. Loading reads it at the end,
    // since documents may lack it.
    if constexpr (!Archive::is_loading::value)
        archive(MEMBER(period_jitter));
    archive(MEMBER(damage_types));
    if (version >= 2)
        archive(MEMBER(amount_jitter));
    if (version >= 3)
        archive(MEMBER(freeze));
    // Below version 4 a fresh record keeps seed 0, which keepSeedOf can replace with the one from
    // before.
    if (version >= 4)
        archive(MEMBER(seed));
    // A document without the key gets false, although a new record starts with true.
    if constexpr (Archive::is_loading::value)
        if (!readOptional(archive, "period_jitter", record.period_jitter))
            record.period_jitter = false;
}

template <class Archive>
void serialize(Archive& archive, Overscan& record, std::uint32_t version) {
    archive(MEMBER(enabled), MEMBER(id), MEMBER(gate_shape_id), MEMBER(scale), MEMBER(gate_defocus),
            MEMBER(exposure), MEMBER(static_gate), MEMBER(perforation_mode), MEMBER(flip));
    // A version 1 document leaves these as they were; in a fresh record that means offsets of 0
    // and a film that isn't turned.
    if (version >= 2)
        archive(MEMBER(lens_zoom), MEMBER(offset_x), MEMBER(offset_y), MEMBER(film_orientation));
}

} // namespace orvitone::states

namespace orvitone {

template <class Archive>
void serialize(Archive& archive, State& record, std::uint32_t version) {
    archive(MEMBER(enabled), MEMBER(input), MEMBER(film), MEMBER(expand), MEMBER(print_options),
            MEMBER(grain_options), MEMBER(bloom_options), MEMBER(halation_options), MEMBER(vignette_options),
            MEMBER(film_breath), MEMBER(gate_weave), MEMBER(output), MEMBER(export_options));
    // A version 3 document brings film compression but neither film damage nor overscan, which
    // then keep the record's values.
    if (version >= 2)
        archive(MEMBER(film_compression));
    if (version >= 6)
        archive(MEMBER(film_damage));
    if (version >= 7)
        archive(MEMBER(overscan));
}

} // namespace orvitone

#undef MEMBER
