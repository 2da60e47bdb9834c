#pragma once

#include "edit/EditSettings.h"

#include <functional>
#include <opencv2/core.hpp>
#include <string>

/// Decodes the whole file and, if its edits shall apply, crops it and gives it the film look: BGR, in the
/// default colour profile. Otherwise the edits only develop it. Throws std::runtime_error with the reason
/// when that fails; empty when `isWanted` has become false.
cv::Mat makeFinishedPicture(const std::string& path, const EditSettings& edits, bool applyEdits,
                            const std::function<bool()>& isWanted);
