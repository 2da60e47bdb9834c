#pragma once

#include "edit/CropSettings.h"

#include <opencv2/core.hpp>

// Crop, rotation and perspective, from settings that hold for any resolution of the picture. Settings that
// make no sense and empty images throw std::invalid_argument. What stays as it was shares the source's
// pixels.

/// Rotation, then perspective, then the crop, which refers to the picture after the first two. Whether the
/// settings are enabled is the caller's affair.
cv::Mat applyAllTransforms(const cv::Mat& src, const CropSettings& settings, bool applyCrop);

/// Turns counter-clockwise by degrees; with `expand` the canvas grows to hold the whole picture.
cv::Mat rotateImage(const cv::Mat& src, double angle, bool expand, int interpolation);

/// The size of a picture that rotateImage has turned.
cv::Size rotatedSize(cv::Size size, double angle, bool expand);

/// How many quarter turns the angle comes closest to: 0 to 3.
int quarterTurns(double angle);

/// The size of a picture after the quarter turns alone.
cv::Size quarterTurnedSize(cv::Size size, double angle);

/// With a frame of the chosen proportion, if there is one, in a picture of this size: what is too much is cut
/// off at both sides.
CropSettings withChosenProportion(CropSettings settings, cv::Size source);

/// The settings for the picture after so many quarter turns clockwise: it keeps its crop and perspective.
CropSettings turnedClockwise(CropSettings settings, int turns = 1);

/// Stretches the quadrilateral between the four points to the full frame.
cv::Mat applyPerspective(const cv::Mat& src, const PerspectiveParams& perspective, int interpolation);

/// Turns and mirrors a picture that is stored in this orientation, as EXIF and TIFF number them from 1 to 8.
void turnUpright(cv::Mat& picture, int orientation);

cv::Rect computeCropRect(const CropParams& crop, cv::Size size);
