#pragma once

#include "states/State.h"

#include <QSize>
#include <atomic>
#include <functional>
#include <map>
#include <opencv2/core.hpp>
#include <string>

/// Renders small pictures of film looks away from the editor's canvas. For the GUI thread; whoever wants a
/// picture asks first whether the service is ready, so that there is one render at a time.
class PresetRenderService {
public:
    /// Gets a float RGBA picture, or an empty one when there is none: on the render's thread, or at once.
    using RenderCallback = std::function<void(const cv::Mat&)>;

    static PresetRenderService& instance();

    bool canRender() const;
    bool isReady() const { return canRender() && !m_source.empty(); }

    /// What presets are shown on: BGR of 8 or 16 bits, or float RGBA.
    void setSource(const cv::Mat& image);
    void clearSource() { setSource({}); }

    /// Float RGBA. While the program ends, nobody is called back.
    void renderState(const cv::Mat& image, const orvitone::State& state, const RenderCallback& done);

    /// The preset on the middle of the source, with the parts that the user has locked in the editor.
    void renderPreset(const std::string& presetId, QSize size, const RenderCallback& done);

private:
    PresetRenderService() = default;
    const cv::Mat& resizedSource(QSize size);

    std::atomic<int> m_runningRenders = 0;
    cv::Mat m_source;
    std::map<std::pair<int, int>, cv::Mat> m_resized; ///< as float RGBA
};

/// Gives a preset's state the parts of the current one that the user has locked in the editor, and those that
/// belong to the image.
void keepLockedParts(orvitone::State& preset, const orvitone::State& current);
