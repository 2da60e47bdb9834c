/*
 * Converts a ProfileDescriptor to and from JSON; reading throws when a member is missing.
 */
#pragma once

#include "film/ProfileStorage.h"

#include <nlohmann/json.hpp>

namespace orvitone::platform {
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE(ProfileDescriptor, id, caption, tags, local_path, revision)
}
