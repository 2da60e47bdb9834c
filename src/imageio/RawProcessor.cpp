#include "imageio/RawProcessor.h"

#include "app/Files.h"

#include <QtEndian>
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstring>
#include <omp.h>

namespace orvitone {

namespace {
/// Reads the samples of an uncompressed DNG file that lie in tiles, which LibRaw takes for rows.
class TileReader {
public:
    explicit TileReader(LibRaw& raw)
        : m_layout(raw.get_internal_data_pointer()->unpacker_data)
        , m_file(*raw.get_internal_data_pointer()->internal_data.input)
        , m_rowSize(bytesOf(raw.imgdata.sizes.raw_width))
        , m_tileRowSize(bytesOf(m_layout.tile_width))
        , m_height(raw.imgdata.sizes.raw_height) {}

    /// Empty for a damaged file.
    std::vector<char> readRows() const {
        const size_t fileSize = static_cast<size_t>(m_file.size());
        const size_t tileHeight = m_layout.tile_length;
        if (m_tileRowSize == 0 || tileHeight == 0 || m_height == 0 || m_tileRowSize > fileSize / tileHeight ||
            m_rowSize > fileSize / m_height)
            return {};
        std::vector<char> rows(m_rowSize * m_height), tile(m_tileRowSize * tileHeight);
        size_t index = 0;
        for (size_t y = 0; y < m_height; y += tileHeight)
            for (size_t x = 0; x < m_rowSize; x += m_tileRowSize) {
                if (!read(placeOfTile(index++), tile.data(), tile.size()))
                    return {};
                const size_t size = std::min(m_tileRowSize, m_rowSize - x);
                for (size_t row = 0; row < std::min(tileHeight, m_height - y); ++row)
                    std::copy_n(&tile[row * m_tileRowSize], size, &rows[(y + row) * m_rowSize + x]);
            }
        return rows;
    }

private:
    size_t bytesOf(size_t pixels) const {
        return (pixels * m_layout.tiff_samples * m_layout.tiff_bps + 7) / 8;
    }

    bool read(int64_t place, void* to, size_t size) const {
        return m_file.seek(place, SEEK_SET) == 0 && m_file.read(to, 1, size) == static_cast<int>(size);
    }

    /// LibRaw knows where a single one lies, else where the list of all lies.
    int64_t placeOfTile(size_t index) const {
        if (m_tileRowSize >= m_rowSize && m_layout.tile_length >= m_height)
            return m_layout.data_offset;
        std::array<uchar, 4> place{};
        constexpr short littleEndian = 0x4949;
        if (!read(m_layout.data_offset + static_cast<int64_t>(index * place.size()), place.data(),
                  place.size()))
            return -1;
        return m_layout.order == littleEndian ? qFromLittleEndian<quint32>(place.data())
                                              : qFromBigEndian<quint32>(place.data());
    }

    const unpacker_data_t& m_layout;
    LibRaw_abstract_datastream& m_file;
    const size_t m_rowSize, m_tileRowSize; ///< in bytes
    const size_t m_height;
};
} // namespace

RawProcessor::RawProcessor(int threads)
    : m_raw(LIBRAW_OPIONS_NO_MEMERR_CALLBACK | LIBRAW_OPIONS_NO_DATAERR_CALLBACK)
    , m_threads(threads) {}

int RawProcessor::open(const std::string& path) {
    m_raw.recycle();
    // Read piece by piece: as a whole it would need as much memory as the picture.
    const RegularFile file(path);
    return file.isOpen() ? m_raw.open_file(file.path().c_str()) : LIBRAW_IO_ERROR;
}

int RawProcessor::prepareUncompressed() {
    libraw_internal_data_t& data = *m_raw.get_internal_data_pointer();
    constexpr unsigned none = 1;
    if (!data.internal_data.input || m_raw.imgdata.idata.dng_version == 0 ||
        data.unpacker_data.tiff_compress != none)
        return LIBRAW_SUCCESS;
    // LibRaw would take its samples for integers.
    if (m_raw.is_floating_point())
        return LIBRAW_FILE_UNSUPPORTED;
    if (data.unpacker_data.tile_length == INT_MAX)
        return LIBRAW_SUCCESS;
    m_rows = TileReader(m_raw).readRows();
    if (m_rows.empty())
        return LIBRAW_DATA_ERROR;
    m_raw.recycle_datastream();
    data.internal_data.input = new LibRaw_buffer_datastream(m_rows.data(), m_rows.size());
    data.internal_data.input_internal = 1; // LibRaw deletes it
    data.unpacker_data.data_offset = 0;
    return LIBRAW_SUCCESS;
}

int RawProcessor::unpack() {
    const bool isFloatingPoint = m_raw.is_floating_point(); // LibRaw forgets it when it fails
    int code = prepareUncompressed();
    if (code == LIBRAW_SUCCESS)
        code = m_raw.unpack();
    // Not every LibRaw has what unpacks such files.
    if (code == LIBRAW_DATA_ERROR && isFloatingPoint)
        code = LIBRAW_FILE_UNSUPPORTED;
    // What follows needs only the sensor's values.
    m_raw.recycle_datastream();
    m_rows = {};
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
