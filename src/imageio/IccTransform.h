#pragma once

#include "imageio/IccProfiles.h"

#include <opencv2/core.hpp>

// Both take CV_8UC3 and CV_16UC3 in BGR order and CV_32FC4 in RGBA order, with continuous rows, and keep the
// alpha. They report failures in the log and by false.

/// On all processor cores; when it fails the output is empty or untouched.
bool iccTransformParallel(const cv::Mat& source, const IccProfile& sourceProfile, cv::Mat& output,
                          const IccProfile& outputProfile);

/// On the calling thread alone.
bool iccTransformLinear(const cv::Mat& source, const IccProfile& sourceProfile, cv::Mat& output,
                        const IccProfile& outputProfile);
