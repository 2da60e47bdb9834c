#pragma once

#include "edit/EditSettings.h"

#include <optional>
#include <string>

/// The text under which the catalog keeps an image's edits. Equal edits give equal texts.
std::string serializeEditSettings(const EditSettings& settings);

/// Nothing for a text that isn't wholly readable; the log tells why.
std::optional<EditSettings> deserializeEditSettings(const std::string& text);
