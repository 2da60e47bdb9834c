#include "imageio/RawProcessor.h"

#include "app/Files.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <omp.h>

namespace orvitone {

RawProcessor::RawProcessor(int threads)
    : m_raw(LIBRAW_OPIONS_NO_MEMERR_CALLBACK | LIBRAW_OPIONS_NO_DATAERR_CALLBACK)
    , m_threads(threads) {}

int RawProcessor::open(const std::string& path) {
    m_raw.recycle();
    // Read piece by piece: as a whole it would need as much memory as the picture.
    const RegularFile file(path);
    return file.isOpen() ? m_raw.open_file(file.path().c_str()) : LIBRAW_IO_ERROR;
}

int RawProcessor::unpack() {
    const int code = m_raw.unpack();
    // What follows needs only the sensor's values.
    m_raw.recycle_datastream();
    if (code != 0 || m_raw.error_count() == 0)
        return code;
    // LibRaw goes on with damaged data and leaves the rest of the picture black.
    m_raw.recycle();
    return LIBRAW_DATA_ERROR;
}

bool RawProcessor::isHalfSizeSupported() const {
    return m_raw.imgdata.idata.filters != 0;
}

SensorFrame RawProcessor::getSensorFrame() const {
    const libraw_image_sizes_t& sizes = m_raw.imgdata.sizes;
    return {sizes.width, sizes.height, sizes.flip};
}

std::optional<std::array<float, 4>> RawProcessor::getAsShotMultipliers() const {
    std::array<float, 4> multipliers;
    std::ranges::copy(m_raw.imgdata.color.cam_mul, multipliers.begin());
    if (std::any_of(multipliers.begin(), multipliers.begin() + 3, [](float value) { return !(value > 0); }))
        return {};
    // Most cameras name one green for both.
    if (!(multipliers[3] > 0))
        multipliers[3] = multipliers[1];
    return multipliers;
}

int RawProcessor::process(const RawProcessingParams& params) {
    libraw_output_params_t& settings = m_raw.imgdata.params;
    settings.half_size = params.halfSize;
    settings.use_camera_wb = params.useCameraWb;
    settings.use_auto_wb = params.useAutoWb;
    settings.output_bps = params.outputBits;
    settings.output_color = 1; // sRGB, whose curve follows
    settings.gamm[0] = 1 / 2.4;
    settings.gamm[1] = 12.92;
    settings.bright = params.brightness;
    settings.no_auto_bright = !params.autoBright;
    settings.exp_correc = params.gain != 0;
    settings.exp_shift = std::exp2(params.gain);
    settings.exp_preser = params.gainPreserveHighlights / 100;
    std::ranges::copy(params.userMultipliers, settings.user_mul);

    omp_set_num_threads(m_threads > 0 ? m_threads : omp_get_num_procs());
    return m_raw.dcraw_process();
}

RawProcessor::Image RawProcessor::takeProcessedImage() {
    // Without a developed picture LibRaw would deliver one without size.
    if (!m_raw.imgdata.image)
        return {};
    Image image(m_raw.dcraw_make_mem_image());
    m_raw.free_image();
    // Damaged files may claim two colours.
    return image && (image->colors == 1 || image->colors == 3) ? std::move(image) : nullptr;
}

std::string RawProcessor::getErrorString(int code) {
    return code > 0 ? std::strerror(code) : LibRaw::strerror(code);
}

} // namespace orvitone
