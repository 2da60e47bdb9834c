#pragma once

#include <QImage>
#include <opencv2/core.hpp>

// Between the layouts of decoders, files (BGR of 8 or 16 bits), the film pipeline (float RGBA, 0..1) and
// widgets. Every result owns its pixels.

/// Interleaved samples in RGB order, or grey, of 8 or 16 bits, without gaps between rows.
cv::Mat rawDataToMat(const void* data, int width, int height, int channels, int bitDepth);

void mat_to_rgba_float(cv::Mat& dst, const cv::Mat& src);
void rgba_float_to_bgr8(cv::Mat& dst, const cv::Mat& src);
void rgba_float_to_bgr16(cv::Mat& dst, const cv::Mat& src);

/// For painting on the main window's screen; null for a type that no image has.
QImage mat_to_qimage(const cv::Mat& mat);
