#pragma once

#include "engine/DeviceManager.h"
#include "gpu/Math.h"
#include "gpu/PictureRows.h"
#include "gpu/ViewPortHolder.h"
#include "states/State.h"

#include <opencv2/core.hpp>

/// The side of the largest square texture that the device can hold two of; 0 when that is unknown. Found
/// out once, at start-up.
int probeMaxTexSize();
/// What the probe shall have found; 0 lets it run again. For tests.
void setMaxTexSize(int size);

/// Gives one picture the film look on the GPU, for one state after the other. A pass returns when the GPU is
/// done; when it fails, the user is told once and there is no output image. For one thread at a time, and
/// never the GUI thread: the constructor waits for a command queue.
class OrvitoneProcessor {
public:
    /// The picture is float RGBA, or BGR of 8 or 16 bits; its pixels are shared. Without a queue it borrows
    /// one of the chosen device.
    explicit OrvitoneProcessor(const cv::Mat& image, orvitone::CommandQueue queue = nullptr);

    /// False when it got no queue: then no pass makes anything.
    bool hasQueue() const { return m_queue != nullptr; }

    /// The whole picture. The depth is that of the output image: CV_32F gives float RGBA, CV_8U and CV_16U
    /// give BGR.
    void filmProcess(const orvitone::State& state, int depth = CV_32F);
    /// The picture is a part of a larger one: the viewport tells which.
    void filmProcess(const orvitone::State& state, const orvitone::ViewPortHolder& viewport,
                     int depth = CV_32F);
    /// Counts the colours of the last pass, which gave floats.
    void computeHistogram();

    /// Why there is no picture, for the user; empty when nothing has failed.
    const std::string& failure() const { return m_failure; }
    /// Tells the user of a film or print profile that the last pass had to do without; mostly empty.
    const std::string& profileFault() const { return m_profileFault; }
    /// What the last pass made, in the picture's size, or empty. Later passes leave its pixels alone.
    const cv::Mat& outputImage() const { return m_output; }
    /// A row of 256 levels for each of red, green, blue and luma.
    const orvitone::Table2D& histogram() const { return m_histogram; }

private:
    void fail(const char* text, const std::string& what, const std::string& reason);
    void process(const orvitone::State& state, std::shared_ptr<const orvitone::ViewPortHolder> viewport,
                 const char* pass, int depth);

    cv::Mat m_image;
    cv::Mat m_output;
    std::string m_failure;
    std::string m_profileFault;
    DeviceManager::Queue m_ownQueue;
    orvitone::CommandQueue m_queue;
    orvitone::Table2D m_histogram{4, 256};
};
