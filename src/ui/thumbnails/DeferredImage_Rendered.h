#pragma once

#include "engine/PresetRenderService.h"
#include "ui/thumbnails/DeferredImage.h"

#include <QDeadlineTimer>
#include <optional>

/// Shows a picture with a film look.
class DeferredImage_Rendered : public DeferredImage {
    Q_OBJECT

public:
    using DeferredImage::DeferredImage;

    // Both change nothing before `scheduleRender`.
    void setState(const orvitone::State& state) { m_state = state; }
    /// BGR of 8 or 16 bits. An empty picture leaves the one before.
    void setSource(const cv::Mat& image);
    /// Waits a moment for further changes.
    void scheduleRender();
    /// Shows what was rendered before.
    void setRendered(const cv::Mat& image);
    void reset();

protected:
    bool startWork() override;

private:
    std::optional<orvitone::State> m_state;
    cv::Mat m_source;
    QDeadlineTimer m_earliestStart;
};

/// Shows a preset on the picture that the render service has for them.
class DeferredImage_Rendered_Preset : public DeferredImage {
    Q_OBJECT

public:
    DeferredImage_Rendered_Preset(const std::string& presetId, const Config& config,
                                  QWidget* parent = nullptr);

    /// After the picture or the preset has changed.
    void requestRender();
    /// There is no picture to show it on.
    void clear();

protected:
    bool startWork() override;

private:
    const std::string m_presetId;
};
