#pragma once

#include <string>

/// What the commands of film presets do. The answer is whether there was something to do and all of it was
/// done; what fails is told to the user.
namespace actions {
bool createPresetFromEdits();
bool importPreset();
bool toggleFavoritePreset();

// Without an id they take the chosen preset.
bool exportPreset(const std::string& id);
bool deletePreset(const std::string& id);

bool renamePreset(const std::string& id);
/// Gives it the look of the open image.
bool rewritePreset(const std::string& id);
} // namespace actions
