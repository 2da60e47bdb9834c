#pragma once

#include "imageio/IccProfiles.h"

#include <array>
#include <opencv2/core.hpp>
#include <opencv2/core/hal/intrin.hpp>
#include <optional>

/// A tone curve for quick evaluation: tabulated with a constant relative step, so that shadows are as exact
/// as highlights.
class TabulatedCurve {
public:
    /// Takes a cmsToneCurve over.
    explicit TabulatedCurve(void* toneCurve);

    cv::v_float32x4 evaluateFully(const cv::v_float32x4& x) const;

    /// For samples that end within 0..1: takes what lies outside for black or white.
    cv::v_float32x4 evaluateClamped(const cv::v_float32x4& x) const;

private:
    float evaluate(float x) const;

    std::shared_ptr<void> m_curve;
    std::vector<float> m_table;
};

/// The way from one RGB profile to another when both consist of a matrix and curves only, as those of all
/// working spaces and most displays do. Much faster than the general transform of Little CMS for
/// floating-point pixels, and much closer for 16-bit ones, which Little CMS interpolates on a coarse grid.
class MatrixShaper {
public:
    /// Nothing when the result would differ from that of Little CMS.
    static std::optional<MatrixShaper> between(const IccProfile& source, const IccProfile& output);

    /// Both images are CV_8UC3 or CV_16UC3 in BGR order or CV_32FC4 in RGBA order, and continuous.
    void convert(const cv::Mat& source, cv::Mat& output, const cv::Range& rows) const;

private:
    using Curves = std::vector<TabulatedCurve>;

    MatrixShaper(Curves linearise, const cv::Matx33d& matrix, Curves encode);

    using Colors = std::array<cv::v_float32x4, 3>;
    template <auto evaluate>
    void convertColors(Colors& colors) const;
    // Four pixels in place.
    void convertBgr(float* pixels) const;
    void convertRgba(float* pixels) const;

    Curves m_linearise;
    cv::Matx33f m_matrix;
    Curves m_encode;
};
