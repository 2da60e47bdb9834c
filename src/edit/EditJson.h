/*
 * Converts an image's edits to and from their stored form with cereal, one function per record
 * serving both directions. Each gets the version stored with its record when loading, and the one
 * registered above when saving. Fields added later are read only from a version that has them;
 * otherwise they keep what the record held before. A new field therefore needs a higher registered
 * version and a matching condition. The notices and the change level are left out, being of use
 * only while the program runs.
 */
#pragma once

#include "edit/EditSettings.h"
#include "states/StateJson.h"

#include <cereal/types/chrono.hpp>

// The stored form of an image's edits; see StateJson.h.

// clang-format off
CEREAL_CLASS_VERSION(EditSettings, 2)
CEREAL_CLASS_VERSION(AppleRawSettings, 2)
CEREAL_CLASS_VERSION(ToneSettings, 1)
CEREAL_CLASS_VERSION(OrvRawSettings, 3)
CEREAL_CLASS_VERSION(SourceSettings, 2)
CEREAL_CLASS_VERSION(CropSettings, 3)
CEREAL_CLASS_VERSION(CropParams, 1)
CEREAL_CLASS_VERSION(PerspectiveParams, 2)
// clang-format on

#define MEMBER(name) cereal::make_nvp(#name, record.name)
/// Of these ranged values only the value is saved.
#define VALUE(name) cereal::make_nvp(#name, record.name.value)

template <class Archive>
void serialize(Archive& archive, ToneSettings& record, std::uint32_t) {
    archive(VALUE(exposure), VALUE(contrast), VALUE(shadows), VALUE(highlights));
}

template <class Archive>
void serialize(Archive& archive, AppleRawSettings& record, std::uint32_t version) {
    archive(MEMBER(white_balance), MEMBER(tone));
    if (version >= 2)
        archive(MEMBER(ci_temperature), MEMBER(ci_tint), MEMBER(ci_exposure), MEMBER(ci_shadow_bias),
                MEMBER(ci_boost), MEMBER(ci_contrast), MEMBER(ci_local_tone_map), MEMBER(ci_sharpness));
}

template <class Archive>
void serialize(Archive& archive, OrvRawSettings& record, std::uint32_t version) {
    archive(MEMBER(white_balance), VALUE(gain), VALUE(gain_preserve_hl), MEMBER(tone));
    if (version >= 2)
        archive(MEMBER(auto_bright), VALUE(brightness));
    // Only loading gets here, as saving uses version 3. Version 1 had neither pair of values, so
    // warmth and tint keep their defaults in a fresh record.
    if (version == 2) {
        // A colour temperature and a tint, which don't translate into today's warmth and tint.
        float dropped = 0;
        archive(cereal::make_nvp("wb_temperature", dropped), cereal::make_nvp("wb_tint", dropped));
        record.wb_warmth.value = record.wb_tint.value = 0;
    }
    if (version >= 3)
        archive(VALUE(wb_warmth), VALUE(wb_tint));
}

template <class Archive>
void serialize(Archive& archive, SourceSettings& record, std::uint32_t version) {
    archive(MEMBER(icc_profile));
    // A fresh record read from version 1 keeps from_file false, so its profile counts as chosen by
    // the user.
    if (version >= 2)
        archive(MEMBER(icc_hash), MEMBER(from_file));
}

template <class Archive>
void serialize(Archive& archive, CropParams& record, std::uint32_t) {
    archive(MEMBER(x), MEMBER(y), MEMBER(w), MEMBER(h));
}

template <class Archive>
void serialize(Archive& archive, PerspectiveParams& record, std::uint32_t) {
    // The points (0, 0) and (1, 0) are stored as the flat list 0, 0, 1, 0. When loading, the list
    // starts empty and is filled by the archive.
    std::vector<double> points; // x and y in turn
    if constexpr (!Archive::is_loading::value)
        for (const auto& [x, y] : record.points)
            points.insert(points.end(), {x, y});
    archive(MEMBER(enabled), cereal::make_nvp("points", points));
    if constexpr (Archive::is_loading::value) {
        // The record may already hold points, which would otherwise stay in front of the loaded
        // ones.
        record.points.clear();
        // Counting by the second number of each pair keeps the index in range: five numbers give
        // two points and the last is dropped, an empty list gives none.
        for (std::size_t i = 1; i < points.size(); i += 2)
            record.points.emplace_back(points[i - 1], points[i]);
    }
}

template <class Archive>
void serialize(Archive& archive, CropSettings& record, std::uint32_t version) {
    archive(MEMBER(enabled), MEMBER(rotation), MEMBER(expand), MEMBER(crop), MEMBER(proportion_x),
            MEMBER(proportion_y));
    if (version >= 3)
        archive(MEMBER(perspective));
}

template <class Archive>
void serialize(Archive& archive, EditSettings& record, std::uint32_t version) {
    archive(MEMBER(time_created), MEMBER(state), MEMBER(apple_raw), MEMBER(orv_raw), MEMBER(source),
            MEMBER(crop));
    // For version 1 a fresh record keeps "none", that is, no RAW decoder chosen.
    if (version >= 2)
        archive(MEMBER(raw_mode));
}

#undef VALUE
#undef MEMBER
