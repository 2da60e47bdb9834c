/*
 * Turns TIFF bytes into an upright BGR picture, or reads just size, colour kind, profile and
 * orientation from memory or disk. Both ways build a Picture, which opens the libtiff handle,
 * moves it to the wanted directory and gathers the shared tags. TiffReader then decodes that
 * directory, block by block for sample layouts it knows and through libtiff's RGBA conversion for
 * the rest. Orientation is applied last, to the finished pixels. A handle opened on memory points
 * at a FileView, which must outlive it.
 */
#include "imageio/TiffFile.h"

#include "app/Files.h"
#include "app/Log.h"
#include "imageio/BigTiff.h"
#include "imageio/DecoderMemory.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageTransforms.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdint>
#include <cstring>
#include <lcms2.h>
#include <limits>
#include <memory>
#include <opencv2/imgproc.hpp>
#include <tiffio.h>

using namespace std::string_view_literals;

namespace {
// What libtiff's callbacks get as their file. It refers to the bytes without owning them, and the
// position may lie behind their end.
struct FileView {
    const QByteArray& bytes;
    toff_t position = 0;
};

FileView& viewOf(thandle_t handle) {
    return *static_cast<FileView*>(handle);
}

tmsize_t readView(thandle_t handle, void* to, tmsize_t wanted) {
    FileView& file = viewOf(handle);
    const auto end = static_cast<toff_t>(file.bytes.size());
    // The inner minimum keeps the unsigned subtraction from wrapping when the position is behind
    // the end. With 100 bytes, position 90 and 64 wanted, this gives 10; at position 120 it gives
    // 0.
    const auto size = static_cast<size_t>(
        std::min(end - std::min(file.position, end), static_cast<toff_t>(std::max<tmsize_t>(wanted, 0))));
    if (size > 0)
        std::memcpy(to, file.bytes.constData() + file.position, size);
    file.position += size;
    return static_cast<tmsize_t>(size);
}

toff_t seekView(thandle_t handle, toff_t offset, int whence) {
    FileView& file = viewOf(handle);
    // The offset is unsigned, so a step backwards arrives as a huge number, and the wrapping
    // addition still lands in the right place. Positions behind the end are accepted here, as
    // readView then delivers nothing.
    const toff_t from = whence == SEEK_CUR   ? file.position
                        : whence == SEEK_END ? static_cast<toff_t>(file.bytes.size())
                                             : 0;
    return file.position = from + offset;
}

// Returning 1 tells libtiff that the whole file is in memory, so it may read there without calling
// readView. The array keeps ownership, which is why the unmap callback does nothing.
int mapView(thandle_t handle, void** base, toff_t* size) {
    const QByteArray& bytes = viewOf(handle).bytes;
    *base = const_cast<char*>(bytes.constData());
    *size = static_cast<toff_t>(bytes.size());
    return 1;
}

// Returning 1 marks the message as handled, so libtiff doesn't pass it on to its global handlers.
// Messages longer than 511 characters are cut.
[[gnu::format(printf, 4, 0)]] int logFault(TIFF*, void*, const char* /*module*/, const char* format,
                                           va_list values) {
    std::array<char, 512> text{};
    std::vsnprintf(text.data(), text.size(), format, values);
    Logger::log(LogLevel::Debug, LogCategory::ImageProc, "TIFF:", text.data());
    return 1;
}

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

// libtiff copies the handlers while it opens a file, so the options may be freed as soon as the
// open call returns.
auto loggingOptions() {
    std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                             TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), logFault, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), logFault, nullptr);
    return options;
}

Tiff openTiff(FileView& file) {
    const auto writeNothing = [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; };
    return {TIFFClientOpenExt(
                "TIFF", "r", &file, readView, writeNothing, seekView, [](thandle_t) { return 0; },
                [](thandle_t handle) { return static_cast<toff_t>(viewOf(handle).bytes.size()); }, mapView,
                [](thandle_t, void*, toff_t) {}, loggingOptions().get()),
            TIFFClose};
}

Tiff openTiff(const RegularFile& file) {
    // Not mapped to memory, where a bad block would end the program.
    return {file.isOpen() ? TIFFOpenExt(file.path().c_str(), "rm", loggingOptions().get()) : nullptr,
            TIFFClose};
}

// libtiff writes through an untyped pointer, so Value must have exactly the width it uses for the
// tag: uint32_t for the image width, uint16_t for the bits per sample. A tag that is missing and
// has no default gives 0.
template <class Value>
Value fieldOf(TIFF* tiff, uint32_t tag) {
    Value value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

bool isLab(int photometric) {
    return photometric == PHOTOMETRIC_CIELAB || photometric == PHOTOMETRIC_ICCLAB;
}

/// Goes to the first picture that is no reduced copy. Some files begin with one, and have the whole picture
/// behind it or within its page.
void findWholePicture(TIFF* tiff) {
    const auto isReduced = [&] {
        return (fieldOf<uint32_t>(tiff, TIFFTAG_SUBFILETYPE) & FILETYPE_REDUCEDIMAGE) != 0;
    };
    uint16_t count = 0;
    const uint64_t* places = nullptr;
    std::vector<uint64_t> within;
    // The list belongs to libtiff and goes away when another directory is read, so it is copied
    // before the search moves on.
    if (isReduced() && TIFFGetField(tiff, TIFFTAG_SUBIFD, &count, &places))
        within.assign(places, places + count);
    // Pages that follow come first. When they run out, the directories within the first page are
    // tried in turn, and any_of stops with the handle standing on the one that fits.
    while (isReduced())
        if (!TIFFReadDirectory(tiff)) {
            const bool isFound = std::ranges::any_of(
                within, [&](uint64_t place) { return TIFFSetSubDirectory(tiff, place) && !isReduced(); });
            // A file with nothing but reduced copies still yields its first page.
            if (!isFound)
                TIFFSetDirectory(tiff, 0);
            return;
        }
}

/// The file's whole picture. Its page may leave out what the first one tells.
struct Picture {
    explicit Picture(Tiff file)
        : tiff(std::move(file)) {
        if (!tiff)
            return;
        // Read before and after the move: the first page's values stay unless the chosen directory
        // has its own.
        readSharedTags();
        findWholePicture(tiff.get());
        readSharedTags();
    }

    Tiff tiff; ///< null when the file can't be read
    uint16_t orientation = ORIENTATION_TOPLEFT;
    std::string profile;

private:
    // Uses the plain getter, which leaves the variable alone when the tag is missing. The
    // defaulted one would replace the first page's orientation with 1.
    void readSharedTags() {
        TIFFGetField(tiff.get(), TIFFTAG_ORIENTATION, &orientation);
        uint32_t size = 0;
        const char* bytes = nullptr;
        if (TIFFGetField(tiff.get(), TIFFTAG_ICCPROFILE, &size, &bytes))
            profile.assign(bytes, size);
    }
};

/// Samples of other sizes than whole bytes, which follow each other without gaps, widened to 8 or 16 bits.
template <class Sample>
void unpackBits(const uchar* packed, int bits, cv::Mat& row) {
    // With 12 bits, the bytes AB CD EF give 0xABC and 0xDEF: two bytes are taken in, the upper 12
    // bits used, and the 4 left over wait for the next byte. Scaling turns 0xABC into 2748 * 65535
    // / 4095 = 43978, so the largest value becomes full white. For up to 16 bits the product fits
    // into 32.
    const uint32_t largest = (1U << bits) - 1;
    uint32_t held = 0;
    int heldBits = 0;
    auto* samples = row.ptr<Sample>();
    for (int i = 0; i < row.cols * row.channels(); ++i) {
        for (; heldBits < bits; heldBits += 8)
            held = held << 8 | *packed++;
        heldBits -= bits;
        const uint32_t value = held >> heldBits & largest;
        samples[i] = static_cast<Sample>(value * std::numeric_limits<Sample>::max() / largest);
    }
}

// Decodes the directory on which the handle stands. Tags are read at construction and again while
// decoding, so the handle must not move to another directory in between. It is borrowed and has to
// outlive the reader.
class TiffReader {
public:
    TiffReader(TIFF* tiff, const std::string& profile)
        : m_tiff(tiff)
        , m_size(static_cast<int>(fieldOf<uint32_t>(tiff, TIFFTAG_IMAGEWIDTH)),
                 static_cast<int>(fieldOf<uint32_t>(tiff, TIFFTAG_IMAGELENGTH)))
        , m_bits(fieldOf<uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE))
        , m_format(fieldOf<uint16_t>(tiff, TIFFTAG_SAMPLEFORMAT))
        , m_samples(fieldOf<uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL))
        , m_photometric(fieldOf<uint16_t>(tiff, TIFFTAG_PHOTOMETRIC))
        , m_separate(fieldOf<uint16_t>(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE) {
        uint16_t count = 0;
        const uint16_t* kinds = nullptr;
        // The first extra sample decides, as it is the one that toBgr takes for alpha.
        if (TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) && count > 0)
            m_premultiplied = kinds[0] == EXTRASAMPLE_ASSOCALPHA;
        // Lab values are absolute, so they get a plain Lab profile in place of the file's own.
        if (isLab(m_photometric))
            m_profile.reset(cmsCreateLab2Profile(nullptr), cmsCloseProfile);
        else if (m_photometric == PHOTOMETRIC_SEPARATED)
            m_profile = openInkProfile(profile);
    }

    cv::Mat read(bool sixteenBit) const {
        constexpr int64_t mostPixels = 1 << 30;
        // Widths from 2^31 up turn negative in the cast and end here too. The product is made in
        // 64 bits, as 100000 by 100000 would overflow an int.
        if (m_size.width <= 0 || m_size.height <= 0 || int64_t{m_size.width} * m_size.height > mostPixels)
            return {};
        const int colors = colorSamples();
        if (colors == 0 || m_samples < colors || m_samples > CV_CN_MAX || !isKnownSample())
            return readByLibrary();
        // Integers of 32 bits and floats of 32 or 64 come out in 8 bits even when sixteen are
        // asked for; half floats can keep 16.
        return readBlocks(sixteenBit && m_bits > 8 && m_bits <= 16 ? CV_16U : CV_8U);
    }

private:
    /// Those that give the colour, without alpha; 0 for the kinds that libtiff turns to RGB.
    int colorSamples() const {
        switch (m_photometric) {
        case PHOTOMETRIC_MINISWHITE:
        case PHOTOMETRIC_MINISBLACK:
            return 1;
        case PHOTOMETRIC_RGB:
            return 3;
        case PHOTOMETRIC_SEPARATED:
            return fieldOf<uint16_t>(m_tiff, TIFFTAG_INKSET) == INKSET_CMYK ? 4 : 0;
        case PHOTOMETRIC_CIELAB:
        case PHOTOMETRIC_ICCLAB:
            // widen stretches floats from 0 to 1 over the whole range, which doesn't suit Lab,
            // where lightness goes to 100.
            return isFloat() ? 0 : 3;
        default:
            return 0;
        }
    }

    bool isFloat() const { return m_format == SAMPLEFORMAT_IEEEFP; }
    bool isKnownSample() const {
        if (isFloat())
            return m_bits == 16 || m_bits == 32 || m_bits == 64;
        return m_format == SAMPLEFORMAT_UINT && ((m_bits >= 1 && m_bits <= 16) || m_bits == 32);
    }

    // The way for what readBlocks can't take. The result has 8 bits a sample whatever was asked
    // for, and the final 1 makes libtiff stop at the first error, so a damaged file gives nothing
    // instead of half a picture.
    cv::Mat readByLibrary() const {
        const DecoderMemory memory(m_size, CV_8UC4);
        cv::Mat rgba(m_size, CV_8UC4), bgr;
        // As they are stored: the library would mirror pictures, but not turn them.
        if (!TIFFReadRGBAImageOriented(m_tiff, static_cast<uint32_t>(rgba.cols),
                                       static_cast<uint32_t>(rgba.rows), rgba.ptr<uint32_t>(),
                                       fieldOf<uint16_t>(m_tiff, TIFFTAG_ORIENTATION), 1))
            return {};
        cv::cvtColor(rgba, bgr, cv::COLOR_RGBA2BGR);
        return bgr;
    }

    /// Strip by strip or tile by tile, so that a file that claims too much ends before it has taken the
    /// memory.
    cv::Mat readBlocks(int depth) const {
        const bool tiled = TIFFIsTiled(m_tiff);
        // A strip is treated as a block as wide as the picture. Files may state 2^32 - 1 rows for
        // a single strip, so the minimum comes before the cast, which would otherwise make it -1.
        const cv::Size whole(
            m_size.width, static_cast<int>(std::min<uint32_t>(fieldOf<uint32_t>(m_tiff, TIFFTAG_ROWSPERSTRIP),
                                                              static_cast<uint32_t>(m_size.height))));
        const cv::Size block = tiled
                                   ? cv::Size(static_cast<int>(fieldOf<uint32_t>(m_tiff, TIFFTAG_TILEWIDTH)),
                                              static_cast<int>(fieldOf<uint32_t>(m_tiff, TIFFTAG_TILELENGTH)))
                                   : whole;
        const tmsize_t bytes = tiled ? TIFFTileSize(m_tiff) : TIFFStripSize(m_tiff);
        // A block without width or height would keep the loops below from ever advancing.
        if (block.width <= 0 || block.height <= 0 || bytes <= 0)
            return {};
        const DecoderMemory memory(m_size, CV_MAKETYPE(depth, 3), static_cast<uint64_t>(bytes));
        const auto buffer = std::make_unique_for_overwrite<uchar[]>(static_cast<size_t>(bytes));

        cv::Mat picture(m_size, CV_MAKETYPE(depth, 3));
        for (int y = 0; y < m_size.height; y += block.height)
            for (int x = 0; x < m_size.width; x += block.width) {
                // Blocks at the right and bottom edges are trimmed. In a picture 1000 wide with
                // tiles of 256, the last one starts at 768 and keeps 232 columns, while its rows
                // in the buffer remain 256 long.
                const cv::Rect place = cv::Rect({x, y}, block) & cv::Rect({}, m_size);
                cv::Mat samples;
                if (!readSamples(place, tiled ? block.width : m_size.width, buffer.get(), bytes, samples))
                    return {};
                cv::Mat target = picture(place);
                const cv::Mat bgr = toBgr(samples);
                // The target already has the right size and type, so this writes straight into the
                // picture. 65535 / 257 is 255, which brings 16 bits down to 8.
                bgr.convertTo(target, depth, bgr.depth() == depth ? 1 : 1 / 257.0);
            }
        return picture;
    }

    /// The samples of one strip or tile, 8 or 16 bits each. They may lie in the buffer.
    bool readSamples(cv::Rect place, int rowLength, uchar* buffer, tmsize_t bytes, cv::Mat& samples) const {
        const auto readPlane = [&](int plane) {
            const auto x = static_cast<uint32_t>(place.x), y = static_cast<uint32_t>(place.y);
            const auto sample = static_cast<uint16_t>(plane);
            return TIFFIsTiled(m_tiff)
                       ? TIFFReadEncodedTile(m_tiff, TIFFComputeTile(m_tiff, x, y, 0, sample), buffer, bytes)
                       : TIFFReadEncodedStrip(m_tiff, TIFFComputeStrip(m_tiff, y, sample), buffer, bytes);
        };
        if (!m_separate) {
            if (readPlane(0) < 0)
                return false;
            // For 8 and 16 bits this is a view into the buffer, valid until the next block is
            // read. readBlocks converts it before that.
            samples = widen(buffer, place.size(), rowLength, m_samples);
            return true;
        }
        // Each plane is stored apart and decoded into the same buffer, so its values must be
        // copied out before the next one overwrites them. The first plane tells the depth for the
        // joined samples.
        for (int plane = 0; plane < m_samples; ++plane) {
            if (readPlane(plane) < 0)
                return false;
            const cv::Mat values = widen(buffer, place.size(), rowLength, 1);
            if (samples.empty())
                samples.create(place.size(), CV_MAKETYPE(values.depth(), m_samples));
            cv::insertChannel(values, samples, plane);
        }
        return true;
    }

    cv::Mat widen(uchar* packed, cv::Size size, int rowLength, int channels) const {
        // Rows are padded to whole bytes: 5 pixels of 3 samples with 1 bit make 15 bits, so 2
        // bytes. The length is the stored one, which can exceed the visible width.
        const size_t rowBytes =
            (static_cast<size_t>(rowLength) * static_cast<size_t>(channels) * m_bits + 7) / 8;
        const auto view = [&](int depth) {
            return cv::Mat(size, CV_MAKETYPE(depth, channels), packed, rowBytes);
        };
        cv::Mat wide;
        if (isFloat()) {
            // CV_16S merely carries the bits, since convertFp16 takes that type for half floats.
            cv::Mat floats = view(m_bits == 64 ? CV_64F : m_bits == 32 ? CV_32F : CV_16S);
            if (m_bits == 16)
                cv::convertFp16(floats, floats);
            // 1.0 becomes 65535. Values above it or below 0 are clipped, not wrapped.
            floats.convertTo(wide, CV_16U, 65535);
            return wide;
        }
        if (m_bits == 8 || m_bits == 16)
            return view(m_bits == 8 ? CV_8U : CV_16U);
        if (m_bits == 32) {
            // The upper halves of all samples.
            const cv::Mat halves(size.height, size.width * channels, CV_16UC2, packed, rowBytes);
            // On a little-endian machine 0x12345678 lies as 0x5678, 0x1234, so the second half is
            // the one to keep.
            cv::extractChannel(halves, wide, Q_BYTE_ORDER == Q_LITTLE_ENDIAN ? 1 : 0);
            return wide.reshape(channels);
        }
        wide.create(size, CV_MAKETYPE(m_bits < 8 ? CV_8U : CV_16U, channels));
        // Every row starts on a fresh byte, so bits left over from the row before must not be
        // carried on.
        for (int y = 0; y < size.height; ++y) {
            cv::Mat row = wide.row(y);
            const uchar* start = packed + static_cast<size_t>(y) * rowBytes;
            m_bits < 8 ? unpackBits<uint8_t>(start, m_bits, row) : unpackBits<uint16_t>(start, m_bits, row);
        }
        return wide;
    }

    cv::Mat toBgr(const cv::Mat& samples) const {
        const int count = colorSamples();
        cv::Mat colors = samples, bgr;
        if (m_samples > count) {
            std::vector<cv::Mat> channels;
            cv::split(samples, channels);
            const cv::Mat alpha = channels[static_cast<size_t>(count)];
            channels.resize(static_cast<size_t>(count));
            // Undoes the multiplication by alpha: 40 stored with alpha 120 becomes 40 * 255 / 120
            // = 85. Where alpha is 0, OpenCV's integer division gives 0.
            if (m_premultiplied)
                for (cv::Mat& channel : channels)
                    cv::divide(channel, alpha, channel, samples.depth() == CV_8U ? 255 : 65535);
            cv::merge(channels, colors);
        }
        // Inverting all bits is right because widen has already stretched the samples over the
        // full range of their depth.
        if (m_photometric == PHOTOMETRIC_MINISWHITE)
            cv::bitwise_not(colors, colors);
        if (isLab(m_photometric))
            return labToBgr(colors);
        if (count == 4)
            return inkToBgr(colors, m_profile);
        cv::cvtColor(colors, bgr, count == 1 ? cv::COLOR_GRAY2BGR : cv::COLOR_RGB2BGR);
        return bgr;
    }

    cv::Mat labToBgr(const cv::Mat& lab) const {
        // A copy, because the samples may still be a view into the read buffer and are changed
        // below.
        cv::Mat icc = lab.clone(), bgr;
        const bool isDeep = lab.depth() == CV_16U, isSigned = m_photometric == PHOTOMETRIC_CIELAB;
        const int middle = isDeep ? 0x8000 : 0x80;
        // Signed a and b become values offset by the middle when their top bit flips: in 8 bits, 0
        // turns into 128 and -1 (0xFF) into 127. Lightness is unsigned and stays.
        if (isSigned)
            cv::bitwise_xor(icc, cv::Scalar(0, middle, middle), icc);
        // In 16 bits, one step of 8 bits is 0x100 here and 0x101 for the ICC.
        constexpr double growth = 0x101 / 256.0;
        // This takes the neutral 0x8000 to 0x8080, and the ICC kind's full lightness from 0xFF00
        // to 0xFFFF. In the signed kind lightness already ends at 0xFFFF, so its factor is 1.
        if (isDeep)
            cv::multiply(icc, cv::Scalar(isSigned ? 1 : growth, growth, growth), icc);
        iccTransformParallel(icc, m_profile, bgr, IccProfileManager::instance().defaultProfile());
        return bgr;
    }

    TIFF* const m_tiff;
    const cv::Size m_size;
    const int m_bits;
    const int m_format;
    const int m_samples;
    const int m_photometric;
    const bool m_separate;
    bool m_premultiplied = false;
    IccProfile m_profile; ///< of ink and Lab colours
};

// Without a handle the header stays at its defaults, whose empty size tells callers of the
// failure. Lab pictures name no profile, since TiffReader doesn't use the file's for them.
TiffHeader headerOf(const Picture& picture) {
    TIFF* const tiff = picture.tiff.get();
    if (!tiff)
        return {};
    const int photometric = fieldOf<uint16_t>(tiff, TIFFTAG_PHOTOMETRIC);
    return {{static_cast<int>(fieldOf<uint32_t>(tiff, TIFFTAG_IMAGEWIDTH)),
             static_cast<int>(fieldOf<uint32_t>(tiff, TIFFTAG_IMAGELENGTH))},
            photometric == PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_MINISWHITE,
            isLab(photometric) ? "" : picture.profile,
            picture.orientation};
}
} // namespace

bool isTiff(const QByteArray& file) {
    const std::string_view bytes(file.data(), static_cast<size_t>(file.size()));
    // The sv suffix keeps the zero byte within the marks; as plain C strings they would end before
    // it and match too much.
    return bytes.starts_with("II*\0"sv) || bytes.starts_with("MM\0*"sv) || isBigTiff(bytes);
}

TiffHeader readTiffHeader(const QByteArray& file) {
    FileView view{file};
    return headerOf(Picture(openTiff(view)));
}

TiffHeader readTiffHeaderAt(const std::string& path) {
    return headerOf(Picture(openTiff(RegularFile(path))));
}

cv::Mat decodeTiff(const QByteArray& file, bool sixteenBit) {
    // Declared before the picture, so that it is destroyed after the handle that points to it.
    FileView view{file};
    const Picture picture(openTiff(view));
    if (!picture.tiff)
        return {};
    cv::Mat pixels = TiffReader(picture.tiff.get(), picture.profile).read(sixteenBit);
    if (!pixels.empty())
        turnUpright(pixels, picture.orientation);
    return pixels;
}
