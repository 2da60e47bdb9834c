#pragma once

#include <array>
#include <libraw/libraw.h>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace orvitone {

struct RawProcessingParams {
    bool halfSize = false;
    bool useCameraWb = true;
    bool useAutoWb = false;
    int outputBits = 8;               ///< or 16
    float gain = 0;                   ///< in stops, before highlights are clipped
    float gainPreserveHighlights = 0; ///< in percent
    float brightness = 1;
    bool autoBright = true;
    std::array<float, 4> userMultipliers{}; ///< red, green, blue, second green; all 0: none
};

/// The picture as it lies on the sensor, and how it is turned when it is developed: LibRaw's mirror bits.
struct SensorFrame {
    int width, height, flip;

    bool isTransposed() const { return (flip & 4) != 0; }
};

/// Develops one camera RAW file to sRGB. After open and unpack it may be processed any number of times. The
/// codes are 0 on success.
class RawProcessor {
public:
    /// 0 threads: as many as the machine runs at once.
    explicit RawProcessor(int threads);

    int open(const std::string& path);
    int unpack();

    bool isHalfSizeSupported() const;
    /// Holds until the picture is developed.
    SensorFrame getSensorFrame() const;

    /// In the order of the user's multipliers; nothing when the file names none.
    std::optional<std::array<float, 4>> getAsShotMultipliers() const;

    int process(const RawProcessingParams& params);

    struct FreeImage {
        void operator()(libraw_processed_image_t* image) const { LibRaw::dcraw_clear_mem(image); }
    };
    using Image = std::unique_ptr<libraw_processed_image_t, FreeImage>;

    /// Hands the developed picture over: interleaved RGB, or grey from a camera without colours. Null on
    /// failure.
    Image takeProcessedImage();

    static std::string getErrorString(int code);

private:
    int prepareUncompressed();

    std::vector<char> m_rows; ///< samples that LibRaw reads in place of the file
    LibRaw m_raw;
    int m_threads;
};

} // namespace orvitone
