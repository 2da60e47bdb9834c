#pragma once

#include <string>

/// From now on this process, and whatever it starts, can change files only below the folder. False where the
/// system can't promise that.
bool keepFilesOutside(const std::string& folder);
