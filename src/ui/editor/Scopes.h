#pragma once

#include "gpu/Math.h"
#include "states/State.h"

#include <QImage>
#include <opencv2/core.hpp>

/// What the editor's scopes show; their order is that of their selection box.
enum class ScopeMode { Histogram, Waveform, Parade };

struct Scope {
    ScopeMode mode = ScopeMode::Histogram;
    /// A row of 256 levels for each of red, green, blue and luma.
    orvitone::Table2D histogram{4, 256};
    QImage image; ///< of the two other modes
};

/// Gives the picture the film look and measures the result; empty when that fails. For a thread of its own.
std::optional<Scope> makeScope(const cv::Mat& picture, const orvitone::State& state, ScopeMode mode);

/// Where the levels of each channel lie across the picture, which is float RGBA: the channels above each
/// other, or side by side.
QImage drawWaveform(const cv::Mat& picture, bool parade);
