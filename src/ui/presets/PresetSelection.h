#pragma once

#include <string>

/// Applies a preset to the open image and shows it as the chosen one. An empty id chooses none, and leaves
/// the image as it is.
void choosePreset(const std::string& id);
