#pragma once

#include "states/State.h"

#include <string>

/// A film preset: a named processing state, kept in a file of its own.
struct PresetEntry {
    orvitone::State state;
    std::string caption;
    std::string creator;
    std::string time; ///< when it was saved, in seconds since 1970
    // Not in the file:
    std::string path;     ///< also the preset's id; PresetsManager's fixed entries have others
    std::string category; ///< where it comes from, one of PresetsManager's
};

/// Fills the entry from a file, or leaves it as it was and returns false. References to profiles that the
/// file lacks are found by their captions.
bool loadPresetEntry(PresetEntry& entry, const std::string& path);

/// Replaces the file, or leaves it as it was and returns false.
bool writePresetEntry(const PresetEntry& entry, const std::string& path);
