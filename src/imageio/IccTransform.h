#pragma once

#include "imageio/IccProfiles.h"

#include <opencv2/core.hpp>

/// Converts on all processor cores. Takes CV_8UC3 and CV_16UC3 in BGR order and CV_32FC4 in RGBA order, with
/// continuous rows, and keeps the alpha. The output may be the source. False, with a line in the log, when it
/// fails; then the output is empty or untouched.
bool iccTransformParallel(const cv::Mat& source, const IccProfile& sourceProfile, cv::Mat& output,
                          const IccProfile& outputProfile);
