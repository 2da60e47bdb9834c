#pragma once

#include "gpu/Error.h"
#include "states/State.h"

#include <expected>
#include <string>

namespace orvitone {

/// The document of a film preset.
struct Preset {
    struct Profile {
        std::string caption;
    };

    std::string caption;
    std::string creator;
    std::string time;
    std::string image;
    Profile film;
    Profile print;
    State state;

    static std::expected<Preset, Error> open(const std::string& path);

    /// Replaces the file, or leaves it as it was.
    Error save(const std::string& path) const;
};

} // namespace orvitone
