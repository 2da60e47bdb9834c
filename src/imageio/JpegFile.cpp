#include "imageio/JpegFile.h"

#include "app/Log.h"
#include "app/MetadataLock.h"
#include "imageio/DecoderMemory.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageTransforms.h"

#include <QScopeGuard>
#include <array>
#include <csetjmp>
#include <cstdio>
#include <opencv2/imgproc.hpp>

// They need what stands above.
#include <jpeglib.h>
// Its codes need the ones of the library's header.
#include <jerror.h>

namespace {
constexpr uchar startOfFrame = 0xC0, startOfScan = 0xDA, firstRestart = 0xD0;
constexpr size_t markerSize = 2;

/// What the library tells of one file.
struct Report : jpeg_error_mgr {
    std::jmp_buf leave;
    std::array<char, JMSG_LENGTH_MAX> reason{};
    std::string_view file{}; ///< when it is read
    bool isDamaged = false;
    bool lacksEnd = false; ///< the library has made up an end mark
};

Report& reportOf(j_common_ptr jpeg) {
    return *static_cast<Report*>(jpeg->err);
}

void leave(j_common_ptr jpeg) {
    Report& report = reportOf(jpeg);
    report.format_message(jpeg, report.reason.data());
    std::longjmp(report.leave, 1);
}

/// Whether the bytes that the library has just skipped are pixels that the picture has no room for. Cameras
/// may leave some bytes there, or fill up with equal ones. What lies in the header is no pixels, nor is what
/// phones put behind a panorama in place of its end mark.
bool hasSkippedPixels(j_common_ptr jpeg) {
    const auto& decoder = *reinterpret_cast<j_decompress_ptr>(jpeg);
    const bool isWithin = decoder.input_scan_number > 0 && decoder.output_scanline < decoder.output_height;
    const bool isAtEnd = jpeg->err->msg_parm.i[1] == JPEG_EOI;
    if (reportOf(jpeg).lacksEnd || (!isWithin && !isAtEnd))
        return false;
    constexpr size_t mostOfCameras = 256; // half a sector of a disk
    const std::string_view file = reportOf(jpeg).file;
    const auto count = static_cast<size_t>(jpeg->err->msg_parm.i[0]);
    const size_t end = file.size() - decoder.src->bytes_in_buffer;
    return count > mostOfCameras && count < end &&
           file.substr(end - count, count).find_first_not_of(file[end - 1]) != std::string_view::npos;
}

/// Other warnings are of no harm, such as a missing end behind a whole picture.
void noteDamage(j_common_ptr jpeg, int /*level*/) {
    const int code = jpeg->err->msg_code;
    reportOf(jpeg).lacksEnd |= code == JWRN_JPEG_EOF;
    reportOf(jpeg).isDamaged |= code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE ||
                                code == JWRN_MUST_RESYNC ||
                                (code == JWRN_EXTRANEOUS_DATA && hasSkippedPixels(jpeg));
}

/// Each scan of a file may take as long as a whole picture. Encoders make some ten.
void limitScans(j_common_ptr jpeg) {
    constexpr int most = 200;
    if (reinterpret_cast<j_decompress_ptr>(jpeg)->input_scan_number > most)
        leave(jpeg);
}

void listen(Report& report) {
    jpeg_std_error(&report);
    report.error_exit = leave;
    report.emit_message = noteDamage;
}

/// False when the library gives up. It leaves the steps by a jump, so that they can't hold anything that
/// needs a destructor.
template <class Steps>
bool run(Report& report, Steps steps) {
    if (setjmp(report.leave))
        return false;
    steps();
    return true;
}

/// As EXIF numbers it. Other blocks of its kind may stand before it.
int orientationOf(jpeg_saved_marker_ptr block) {
    using namespace std::string_view_literals;
    constexpr auto name = "Exif\0\0"sv;
    while (block &&
           !std::string_view(reinterpret_cast<char*>(block->data), block->data_length).starts_with(name))
        block = block->next;
    if (!block)
        return 1;
    try {
        const auto lock = lockMetadataLibrary(); // the block may hold XMP
        Exiv2::ExifData exif;
        Exiv2::ExifParser::decode(exif, block->data + name.size(),
                                  block->data_length - static_cast<uint32_t>(name.size()));
        const auto found = exif.findKey(Exiv2::ExifKey("Exif.Image.Orientation"));
        const long orientation = found != exif.end() && found->count() > 0 ? found->toLong() : 1;
        return orientation >= 1 && orientation <= 8 ? static_cast<int>(orientation) : 1;
    } catch (const std::exception&) {
        return 1;
    }
}

/// For files that need all scans before the first row is known, the decoder keeps the whole picture in a form
/// of its own.
uint64_t bytesBetweenScans(jpeg_decompress_struct& jpeg) {
    uint64_t blocks = 0;
    if (jpeg_has_multiple_scans(&jpeg))
        for (int i = 0; i < jpeg.num_components; ++i)
            blocks += uint64_t{jpeg.comp_info[i].width_in_blocks} * jpeg.comp_info[i].height_in_blocks;
    return blocks * sizeof(JBLOCK);
}

void readHeader(jpeg_decompress_struct& jpeg, std::string_view file, int reduction) {
    jpeg_mem_src(&jpeg, reinterpret_cast<const uchar*>(file.data()), file.size());
    jpeg_save_markers(&jpeg, JPEG_APP0 + 1, 0xFFFF);
    jpeg_read_header(&jpeg, TRUE);
    jpeg.out_color_space = jpeg.num_components == 4 ? JCS_CMYK : JCS_EXT_BGR;
    jpeg.scale_num = 1;
    jpeg.scale_denom = static_cast<unsigned>(reduction);
    jpeg_calc_output_dimensions(&jpeg);
}

void readRows(jpeg_decompress_struct& jpeg, cv::Mat& picture) {
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = picture.ptr(static_cast<int>(jpeg.output_scanline));
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
}

/// Such files hold the colours inverted.
cv::Mat cmykToBgr(const cv::Mat& cmyk, const QByteArray& file) {
    const IccProfile profile = openInkProfile(readIccProfile(file));
    cv::Mat bgr(cmyk.size(), CV_8UC3), ink;
    // What lies between takes more memory than the picture.
    constexpr int stripRows = 256;
    for (int y = 0; y < cmyk.rows; y += stripRows) {
        const cv::Range rows(y, std::min(y + stripRows, cmyk.rows));
        cv::bitwise_not(cmyk.rowRange(rows), ink);
        inkToBgr(ink, profile).copyTo(bgr.rowRange(rows));
    }
    return bgr;
}

void encodeStrip(const cv::Mat& strip, int quality, bool sharpColors, int blocks,
                 const Resolution& resolution, std::vector<uchar>& file) {
    Report report;
    listen(report);
    jpeg_compress_struct jpeg{};
    jpeg.err = &report;
    uchar* bytes = nullptr;
    unsigned long size = 0;
    const auto end = qScopeGuard([&] { jpeg_destroy_compress(&jpeg); });
    const bool done = run(report, [&] {
        jpeg_create_compress(&jpeg);
        jpeg_mem_dest(&jpeg, &bytes, &size);
        jpeg.image_width = static_cast<JDIMENSION>(strip.cols);
        jpeg.image_height = static_cast<JDIMENSION>(strip.rows);
        jpeg.input_components = 3;
        jpeg.in_color_space = JCS_EXT_BGR;
        jpeg_set_defaults(&jpeg);
        jpeg_set_quality(&jpeg, quality, TRUE);
        if (sharpColors)
            jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1;
        jpeg.restart_interval = static_cast<unsigned>(blocks);
        if (resolution.x > 0) {
            jpeg.density_unit = static_cast<UINT8>(resolution.unit - 1);
            jpeg.X_density = static_cast<UINT16>(resolution.x);
            jpeg.Y_density = static_cast<UINT16>(resolution.y);
        }
        jpeg_start_compress(&jpeg, TRUE);
        while (jpeg.next_scanline < jpeg.image_height) {
            auto* row = const_cast<JSAMPROW>(strip.ptr(static_cast<int>(jpeg.next_scanline)));
            jpeg_write_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_compress(&jpeg);
    });
    if (!done)
        throw std::runtime_error(report.reason.data());
    // Only now: before, the library replaces its buffer without telling.
    const auto release = qScopeGuard([&] { std::free(bytes); });
    file.assign(bytes, bytes + size);
}

/// Where the header's segment of this kind begins.
size_t findSegment(const std::vector<uchar>& file, uchar kind) {
    size_t at = markerSize;
    while (file.at(at + 1) != kind)
        at += markerSize + file.at(at + 2) * 256U + file.at(at + 3);
    return at;
}

/// One file of strips that were encoded by themselves. A decoder starts anew at the marks between them.
std::vector<uchar> join(const std::vector<std::vector<uchar>>& strips, int height,
                        const ImageMetadata* metadata) {
    const std::vector<uchar>& first = strips.front();
    const size_t frame = findSegment(first, startOfFrame), scan = findSegment(first, startOfScan);
    const auto pixels = static_cast<ptrdiff_t>(scan + markerSize + first[scan + 3]);
    std::vector<uchar> file(first.begin(), first.begin() + pixels);
    file[frame + 5] = static_cast<uchar>(height / 256);
    file[frame + 6] = static_cast<uchar>(height % 256);
    // Before the pixels, which would be copied several times. A picture without its metadata is better than
    // none.
    if (metadata && !writeImageMetadata(file, *metadata))
        Logger::log(LogLevel::Error, LogCategory::ImageProc, "The metadata can't be written");

    size_t size = file.size();
    for (const auto& strip : strips)
        size += strip.size();
    file.reserve(size);
    for (size_t i = 0; i < strips.size(); ++i) {
        if (i > 0)
            file.back() = static_cast<uchar>(firstRestart + (i - 1) % 8); // instead of the end
        file.insert(file.end(), strips[i].begin() + pixels, strips[i].end());
    }
    return file;
}
} // namespace

bool isJpeg(const QByteArray& file) {
    return file.startsWith("\xFF\xD8\xFF");
}

cv::Mat decodeJpeg(const QByteArray& file, int reduction, bool* isDamaged) {
    Report report;
    listen(report);
    report.file = {file.constData(), static_cast<size_t>(file.size())};
    jpeg_progress_mgr progress{};
    progress.progress_monitor = limitScans;
    jpeg_decompress_struct jpeg{};
    jpeg.err = &report;
    const auto end = qScopeGuard([&] { jpeg_destroy_decompress(&jpeg); });
    if (!run(report, [&] {
            jpeg_create_decompress(&jpeg);
            jpeg.progress = &progress;
            readHeader(jpeg, report.file, reduction);
        }))
        return {};

    const uint64_t betweenScans = bytesBetweenScans(jpeg);
    constexpr uint64_t mostPixels = 1 << 30;
    // Between scans the picture isn't reduced yet.
    if ((betweenScans > 0 ? uint64_t{jpeg.image_width} * jpeg.image_height
                          : uint64_t{jpeg.output_width} * jpeg.output_height) > mostPixels)
        return {};
    const cv::Size size(static_cast<int>(jpeg.output_width), static_cast<int>(jpeg.output_height));
    const int type = CV_8UC(jpeg.out_color_components);
    const DecoderMemory memory(size, type, betweenScans);
    cv::Mat picture(size, type);
    if (!run(report, [&] { readRows(jpeg, picture); }))
        return {};
    const int orientation = orientationOf(jpeg.marker_list);
    // Only now the library tells of pixels that are left over.
    run(report, [&] { jpeg_finish_decompress(&jpeg); });
    if (isDamaged)
        *isDamaged = report.isDamaged;
    if (picture.channels() == 4)
        picture = cmykToBgr(picture, file);
    turnUpright(picture, orientation);
    return picture;
}

std::vector<uchar> encodeJpeg(const cv::Mat& picture, int quality, const ImageMetadata* metadata) {
    CV_Assert(picture.type() == CV_8UC3 && !picture.empty());
    if (std::max(picture.cols, picture.rows) > JPEG_MAX_DIMENSION)
        throw std::runtime_error("the picture is too long for a JPEG file");
    const bool sharpColors = quality >= 90;
    const int blockSide = sharpColors ? 8 : 16;
    const int blocksInRow = (picture.cols + blockSide - 1) / blockSide;
    // As the file format counts them, and enough for all processors.
    constexpr int mostBlocks = 65535, mostRows = 16;
    const int rows = std::clamp(mostBlocks / blocksInRow, 1, mostRows);
    const int height = rows * blockSide;

    const Resolution resolution = metadata ? resolutionOf(*metadata) : Resolution();
    std::vector<std::vector<uchar>> strips(static_cast<size_t>((picture.rows + height - 1) / height));
    cv::parallel_for_({0, static_cast<int>(strips.size())}, [&](const cv::Range& range) {
        for (int i = range.start; i < range.end; ++i)
            encodeStrip(picture.rowRange(i * height, std::min((i + 1) * height, picture.rows)), quality,
                        sharpColors, rows * blocksInRow, resolution, strips[static_cast<size_t>(i)]);
    });
    return join(strips, picture.rows, metadata);
}
