#pragma once

#include "imageio/IccProfiles.h"

#include <opencv2/core.hpp>

/// Converts on all processor cores. Takes CV_8UC3 and CV_16UC3 in BGR order and CV_32FC4 in RGBA order, with
/// continuous rows, and keeps the alpha. The output may be the source. False, with a line in the log, when it
/// fails; then the output is empty or untouched.
/// Ink of 16 bits and Lab colours of 8 or 16 bits, as the ICC has them, become BGR.
bool iccTransformParallel(const cv::Mat& source, const IccProfile& sourceProfile, cv::Mat& output,
                          const IccProfile& outputProfile);

/// A picture's own CMYK profile; null when it has none.
IccProfile openInkProfile(const std::string& bytes);

/// Amounts of ink in BGR of the default profile: by their own profile, or without one as programs commonly
/// guess them. Takes CV_8UC4 and CV_16UC4.
cv::Mat inkToBgr(const cv::Mat& ink, const IccProfile& profile);
