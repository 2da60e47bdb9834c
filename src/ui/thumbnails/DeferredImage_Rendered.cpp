/*
 * Shows pictures that the preset render service has given a film look. One class renders its own
 * source with a given state, the other renders a preset by its id. Both wait in the queue until
 * the service can take the work, and get the result through renderCallback.
 */
#include "ui/thumbnails/DeferredImage_Rendered.h"

#include "app/Log.h"
#include "imageio/PixelConversions.h"
#include "ui/thumbnails/DeferredImageQueue.h"

#include <opencv2/imgproc.hpp>

namespace {
/// False when no thread could start.
template <class Render>
bool tryToRender(Render render) {
    // A thread that can't start counts as work not begun, so the widget keeps its place in the
    // queue and tries again.
    try {
        render();
        return true;
    } catch (const std::system_error& error) {
        Logger::log(LogLevel::Warning, LogCategory::Thumbnail, "No thread for a film look:", error.what());
        return false;
    }
}
} // namespace

void DeferredImage_Rendered::setSource(const cv::Mat& image) {
    if (!image.empty())
        m_source = image;
}

void DeferredImage_Rendered::scheduleRender() {
    if (!m_state || m_source.empty())
        return;
    // Each call starts the 200 ms anew, so a quick series of changes ends in one render.
    m_earliestStart.setRemainingTime(200);
    waitForTurn();
}

void DeferredImage_Rendered::setRendered(const cv::Mat& image) {
    // Must come first, or a render still on its way could replace this picture.
    dropWork();
    setImage(image);
}

void DeferredImage_Rendered::reset() {
    m_state.reset();
    m_source.release();
    setRendered({});
}

bool DeferredImage_Rendered::startWork() {
    PresetRenderService& service = PresetRenderService::instance();
    const QSize wanted = deviceSize(size());
    if (!m_earliestStart.hasExpired() || wanted.isEmpty() || !service.canRender())
        return false;
    cv::Mat source = m_source;
    // The resize writes to a new buffer, so m_source keeps its full resolution for later renders
    // at other sizes.
    if (const cv::Size target(wanted.width(), wanted.height()); source.size() != target)
        cv::resize(source, source, target, 0, 0, cv::INTER_AREA);
    mat_to_rgba_float(source, source);
    return tryToRender([&] { service.renderState(source, *m_state, renderCallback()); });
}

DeferredImage_Rendered_Preset::DeferredImage_Rendered_Preset(const std::string& presetId,
                                                             const Config& config, QWidget* parent)
    : DeferredImage(config, parent)
    , m_presetId(presetId) {
    requestRender();
}

void DeferredImage_Rendered_Preset::requestRender() {
    // A status means that no picture is on show. Otherwise the old one stays until the new render
    // arrives.
    if (!status().isEmpty())
        setImage({}); // and no longer tells of an error
    waitForTurn();
}

void DeferredImage_Rendered_Preset::clear() {
    dropWork();
    setImage({}, ErrorStatus::LoadFailed);
}

bool DeferredImage_Rendered_Preset::startWork() {
    PresetRenderService& service = PresetRenderService::instance();
    return service.isReady() &&
           tryToRender([&] { service.renderPreset(m_presetId, deviceSize(size()), renderCallback()); });
}
