/*
 * Develops RAW files in two stages. load opens and unpacks the file and sets m_reduced and
 * m_sensor, which process needs, so it must come first. process turns the edit settings into
 * decoder parameters, develops, and copies the result into m_image as BGR. Each stage holds a
 * DecoderMemory while the decoder works, and a failure sets m_failed and ends the stage.
 */
#include "imageio/RawLoader.h"

#include "app/Log.h"
#include "imageio/PixelConversions.h"

#include <opencv2/imgproc.hpp>

namespace {
cv::Size sizeOf(orvitone::SensorFrame sensor) {
    return {sensor.width, sensor.height};
}

/// Half of an odd length is rounded up, so that the doubled picture has a row or column too many, where the
/// sensor ends.
void cutToFullSize(cv::Mat& doubled, orvitone::SensorFrame sensor) {
    constexpr int mirrored = 1, upsideDown = 2;
    // A sensor 4001 wide gives a half of 2001 and a doubled picture of 4002. The surplus column is
    // the last one, or the first if the picture is mirrored; then the cut starts at 1.
    cv::Point start((sensor.flip & mirrored) ? 1 : 0, (sensor.flip & upsideDown) ? 1 : 0);
    cv::Size size = sizeOf(sensor);
    // The picture is already turned, while the sensor's sides and flips are not, so both are
    // swapped to match.
    if (sensor.isTransposed()) {
        std::swap(start.x, start.y);
        std::swap(size.width, size.height);
    }
    // Cuts only a side that is exactly one too long; any other size is left alone.
    cv::Rect frame({}, doubled.size());
    if (frame.width == size.width + 1)
        frame = {start.x, frame.y, size.width, frame.height};
    if (frame.height == size.height + 1)
        frame = {frame.x, start.y, frame.width, size.height};
    if (frame.size() != doubled.size())
        doubled = doubled(frame).clone();
}
} // namespace

std::array<float, 4> customWhiteBalance(std::array<float, 4> asShot, float warmth, float tint) {
    // A warmth of 100 gives factors of 1.5 and 0.5 for the first and third multipliers; a tint of
    // 100 gives about 0.75 for the second and fourth. At 0 nothing changes. The tint must stay
    // above about -300, where the divisor reaches 0.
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
    const std::string reason = orvitone::RawProcessor::getErrorString(code);
    // What fails after the first step fails because of it.
    if (m_reason.empty())
        m_reason = reason;
    Logger::log(LogLevel::Error, LogCategory::Renderer, message, m_path, reason);
    return false;
}

// Null means that the failure and its reason are already recorded, so callers just return.
std::unique_ptr<DecoderMemory> UniLoader_LibRaw::takeMemory(cv::Size size, int type) {
    try {
        return std::make_unique<DecoderMemory>(size, type);
    } catch (const TooLittleMemory& error) {
        m_failed = true;
        m_reason = error.what();
        return nullptr;
    }
}

void UniLoader_LibRaw::load() {
    if (!succeeded(m_decoder.open(m_path), "Error opening RAW file:"))
        return;
    // Held in a variable to last through unpack, until load returns.
    const auto memory = takeMemory(sizeOf(m_decoder.getSensorFrame()), CV_16UC1);
    if (!memory || !succeeded(m_decoder.unpack(), "Error unpacking RAW file:"))
        return;
    // Set only after success. Half size takes both the request and a decoder that supports it for
    // this file.
    m_reduced = m_halfSizeRequested && m_decoder.isHalfSizeSupported();
    m_sensor = m_decoder.getSensorFrame();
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
    // Any value but "camera" and "auto" goes on as custom: the as-shot multipliers, shifted by
    // warmth and tint.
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
    // Frees the old picture before the new one needs room, and leaves none behind if developing
    // fails.
    m_image.release();
    m_failed = false;
    const orvitone::RawProcessingParams settings = params();
    // LibRaw works with four samples a pixel.
    const int reducedType = m_sixteenBit ? CV_16UC3 : CV_8UC3;
    // The full size even when reduced, since the half picture is doubled at the end.
    const auto memory = takeMemory(sizeOf(m_sensor), m_reduced ? reducedType : CV_16UC4);
    if (!memory || !succeeded(m_decoder.process(settings), "Error processing RAW image:"))
        return;
    const auto developed = m_decoder.takeProcessedImage();
    if (!developed) {
        m_failed = true;
        Logger::log(LogLevel::Error, LogCategory::Renderer,
                    "Failed to retrieve processed RAW image:", m_path);
        return;
    }
    // Copies the pixels, so that `developed` can go. The bit depth must be the one the decoder was
    // given.
    m_image = rawDataToMat(developed->data, developed->width, developed->height, developed->colors,
                           settings.outputBits);
    if (m_reduced) {
        // Repeats each pixel as a block of 2 x 2, so that positions match those of the full-size
        // picture, though the detail is half.
        cv::resize(m_image, m_image, {}, 2, 2, cv::INTER_NEAREST);
        cutToFullSize(m_image, m_sensor);
    }
    Logger::log(LogLevel::Debug, LogCategory::Renderer, "rawProcess done:", m_image.cols, "x", m_image.rows,
                "depth:", m_sixteenBit ? "16-bit" : "8-bit", m_reduced ? "(reduced)" : "(full)");
}

std::shared_ptr<UniLoader> UniLoader_LibRaw::makeFullSizeLoader() const {
    return std::make_shared<UniLoader_LibRaw>(m_path, m_settings, false, m_sixteenBit, m_decoderThreads);
}
