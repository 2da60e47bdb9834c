#include "imageio/RawLoader.h"

#include "app/Log.h"
#include "imageio/PixelConversions.h"

#include <opencv2/imgproc.hpp>

std::array<float, 4> customWhiteBalance(std::array<float, 4> asShot, float warmth, float tint) {
    const float warm = 0.5F * warmth / 100;
    const float green = 1 / (1 + 0.003333F * tint);
    const std::array factors = {1 + warm, green, 1 - warm, green};
    for (size_t i = 0; i < asShot.size(); ++i)
        asShot[i] *= factors[i];
    return asShot;
}

bool UniLoader_LibRaw::succeeded(int code, const char* message) {
    if (code == 0)
        return true;
    m_failed = true;
    Logger::log(LogLevel::Error, LogCategory::Renderer, message, m_path,
                orvitone::RawProcessor::getErrorString(code));
    return false;
}

void UniLoader_LibRaw::load() {
    if (succeeded(m_decoder.open(m_path), "Error opening RAW file:") &&
        succeeded(m_decoder.unpack(), "Error unpacking RAW file:"))
        m_reduced = m_halfSizeRequested && m_decoder.isHalfSizeSupported();
}

orvitone::RawProcessingParams UniLoader_LibRaw::params() const {
    const OrvRawSettings& settings = m_settings->orv_raw;
    orvitone::RawProcessingParams params;
    params.halfSize = m_reduced;
    params.useCameraWb = settings.white_balance == "camera";
    params.useAutoWb = settings.white_balance == "auto";
    params.outputBits = m_sixteenBit ? 16 : 8;
    params.gain = settings.gain.value;
    params.gainPreserveHighlights = settings.gain_preserve_hl.value;
    params.brightness = settings.brightness.value;
    params.autoBright = settings.auto_bright;
    if (params.useCameraWb || params.useAutoWb)
        return params;

    if (const auto asShot = m_decoder.getAsShotMultipliers()) {
        params.userMultipliers =
            customWhiteBalance(*asShot, settings.wb_warmth.value, settings.wb_tint.value);
    } else {
        Logger::log(LogLevel::Warning, LogCategory::Renderer,
                    "Custom WB: no as-shot multipliers, using camera WB:", m_path);
        params.useCameraWb = true;
    }
    return params;
}

void UniLoader_LibRaw::process() {
    m_image.release();
    m_failed = false;
    const orvitone::RawProcessingParams settings = params();
    if (!succeeded(m_decoder.process(settings), "Error processing RAW image:"))
        return;
    const auto developed = m_decoder.takeProcessedImage();
    if (!developed) {
        m_failed = true;
        Logger::log(LogLevel::Error, LogCategory::Renderer,
                    "Failed to retrieve processed RAW image:", m_path);
        return;
    }
    m_image = rawDataToMat(developed->data, developed->width, developed->height, developed->colors,
                           settings.outputBits);
    if (m_reduced)
        cv::resize(m_image, m_image, {}, 2, 2, cv::INTER_NEAREST);
    Logger::log(LogLevel::Debug, LogCategory::Renderer, "rawProcess done:", m_image.cols, "x", m_image.rows,
                "depth:", m_sixteenBit ? "16-bit" : "8-bit", m_reduced ? "(reduced)" : "(full)");
}

std::shared_ptr<UniLoader> UniLoader_LibRaw::makeFullSizeLoader() const {
    return std::make_shared<UniLoader_LibRaw>(m_path, m_settings, false, m_sixteenBit, m_decoderThreads);
}
