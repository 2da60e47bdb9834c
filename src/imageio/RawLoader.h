#pragma once

#include "imageio/DecoderMemory.h"
#include "imageio/RawProcessor.h"
#include "imageio/UniLoader.h"

/// Camera RAW files. Half the size is much faster and ends in the same geometry, with each pixel doubled.
class UniLoader_LibRaw : public UniLoader {
public:
    UniLoader_LibRaw(std::string path, EditSettings* settings, bool halfSize, bool sixteenBit,
                     int decoderThreads)
        : UniLoader(std::move(path), settings)
        , m_decoder(decoderThreads)
        , m_halfSizeRequested(halfSize)
        , m_sixteenBit(sixteenBit)
        , m_decoderThreads(decoderThreads) {}

    void load() override;
    void process() override;
    bool isReduced() const override { return m_reduced; }
    std::shared_ptr<UniLoader> makeFullSizeLoader() const override;

private:
    bool succeeded(int code, const char* message);
    /// Null, with the reason, when there is too little.
    std::unique_ptr<DecoderMemory> takeMemory(cv::Size size, int type);
    orvitone::RawProcessingParams params() const;

    orvitone::RawProcessor m_decoder;
    const bool m_halfSizeRequested;
    const bool m_sixteenBit;
    const int m_decoderThreads;
    bool m_reduced = false;
    orvitone::SensorFrame m_sensor{};
};

/// The as-shot multipliers (red, green, blue, second green), changed by the user's warmth and tint, which go
/// from -100 to 100.
std::array<float, 4> customWhiteBalance(std::array<float, 4> asShot, float warmth, float tint);
