/*
 * Converts pictures between colour profiles on several threads, and turns CMYK ink into BGR.
 * iccTransformParallel finds the pixel formats for the source's colour space and matrix type, gets
 * a Transform from a small shared cache and lets it convert bands of rows. The cache compares
 * profiles by pointer, so openInkProfile must hand out the same one again for the same bytes.
 * inkToBgr converts in two steps where there is a profile, and falls back to plain arithmetic
 * where there is none or a step fails.
 */
#include "imageio/IccTransform.h"

#include "app/Log.h"
#include "imageio/MatrixShaper.h"

#include <algorithm>
#include <array>
#include <deque>
#include <lcms2.h>

namespace {
/// As Little CMS takes them.
struct PixelFormats {
    cmsUInt32Number source, output;
    cmsUInt32Number flags = 0;
};

/// Converts one kind of pixels from one profile to another. May be used on several threads at once.
class Transform {
public:
    Transform(const IccProfile& source, const IccProfile& output, int imageType, PixelFormats formats)
        : m_source(source)
        , m_output(output)
        , m_imageType(imageType)
        , m_shaper(MatrixShaper::between(source, output)) {
        if (!m_shaper)
            m_general.reset(cmsCreateTransform(source.get(), formats.source, output.get(), formats.output,
                                               INTENT_PERCEPTUAL, formats.flags),
                            [](cmsHTRANSFORM transform) {
                                // A shared_ptr calls its own deleter for a null pointer too, which
                                // is what cmsCreateTransform returns when it fails.
                                if (transform)
                                    cmsDeleteTransform(transform);
                            });
    }

    bool isValid() const { return m_shaper || m_general; }
    // Compares handles, not contents. The pixel formats need no comparison because they follow
    // from the source and the image type.
    bool isFor(const IccProfile& source, const IccProfile& output, int imageType) const {
        return source == m_source && output == m_output && imageType == m_imageType;
    }

    // Little CMS gets the band as one run of pixels, so the rows must be continuous: 16 rows of
    // 400 columns are 6400 pixels.
    void convert(const cv::Mat& source, cv::Mat& output, const cv::Range& rows) const {
        if (m_shaper)
            m_shaper->convert(source, output, rows);
        else
            cmsDoTransform(m_general.get(), source.ptr(rows.start), output.ptr(rows.start),
                           static_cast<cmsUInt32Number>(rows.size()) * source.cols);
    }

private:
    // Owning both profiles keeps their addresses from being reused by others while isFor still
    // compares them.
    IccProfile m_source;
    IccProfile m_output;
    int m_imageType;
    std::optional<MatrixShaper> m_shaper;
    std::shared_ptr<void> m_general;
};

/// Making a transform takes longer than converting a thumbnail, so the last ones are kept.
std::shared_ptr<const Transform> findTransform(const IccProfile& source, const IccProfile& output,
                                               int imageType, PixelFormats formats) {
    constexpr size_t kept = 8;
    static std::mutex lock;
    static std::deque<std::shared_ptr<const Transform>> transforms;

    // Held while a transform is made, so that threads asking for the same one wait for it instead
    // of making it again.
    const std::lock_guard guard(lock);
    for (const auto& transform : transforms)
        if (transform->isFor(source, output, imageType))
            return transform;
    auto transform = std::make_shared<const Transform>(source, output, imageType, formats);
    if (!transform->isValid())
        return nullptr;
    // The one made first goes, however lately it was used; a thread still converting with it holds
    // its own reference.
    if (transforms.size() == kept)
        transforms.pop_front();
    return transforms.emplace_back(std::move(transform));
}

std::optional<PixelFormats> pixelFormatsOf(const IccProfile& source, int imageType) {
    struct Known {
        cmsColorSpaceSignature colors;
        int imageType;
        PixelFormats formats;
    };
    // Pictures fill a small part of Lab, so that the grid for quick conversion is too coarse for them.
    constexpr std::array known = {
        Known{cmsSigRgbData, CV_8UC3, {TYPE_BGR_8, TYPE_BGR_8}},
        Known{cmsSigRgbData, CV_16UC3, {TYPE_BGR_16, TYPE_BGR_16}},
        Known{cmsSigRgbData, CV_32FC4, {TYPE_RGBA_FLT, TYPE_RGBA_FLT, cmsFLAGS_COPY_ALPHA}},
        Known{cmsSigCmykData, CV_16UC4, {TYPE_CMYK_16, TYPE_BGR_16, cmsFLAGS_HIGHRESPRECALC}},
        Known{cmsSigLabData, CV_8UC3, {TYPE_Lab_8, TYPE_BGR_8, cmsFLAGS_NOOPTIMIZE}},
        Known{cmsSigLabData, CV_16UC3, {TYPE_Lab_16, TYPE_BGR_16, cmsFLAGS_NOOPTIMIZE}},
    };
    const cmsColorSpaceSignature colors = source ? cmsGetColorSpace(source.get()) : cmsSigRgbData;
    const auto found = std::ranges::find_if(
        known, [&](const Known& kind) { return kind.colors == colors && kind.imageType == imageType; });
    return found == known.end() ? std::nullopt : std::optional(found->formats);
}
} // namespace

bool iccTransformParallel(const cv::Mat& source, const IccProfile& sourceProfile, cv::Mat& output,
                          const IccProfile& outputProfile) {
    const auto fail = [](const char* message) {
        Logger::log(LogLevel::Error, LogCategory::ICC, "ICC transform (par):", message);
        return false;
    };
    if (sourceProfile == outputProfile) {
        output = source.clone();
        return true;
    }
    if (source.empty())
        return fail("Invalid image dimensions");
    if (!source.isContinuous())
        return fail("Non-contiguous memory");
    const auto formats = pixelFormatsOf(sourceProfile, source.type());
    if (!formats)
        return fail("Invalid image type");
    const auto transform = findTransform(sourceProfile, outputProfile, source.type(), *formats);
    if (!transform) {
        output.release();
        return fail("Failed to create color transform.");
    }
    // Keeps the buffer when size and type already fit, as when BGR is converted in place. Four
    // channels of 16-bit ink give CV_16UC3.
    output.create(source.size(),
                  formats->output == TYPE_RGBA_FLT ? CV_32FC4 : CV_MAKETYPE(source.depth(), 3));
    constexpr int minimalRows = 16;
    // At 400 rows this asks for 25 bands; below 16 rows the division gives 0 and one band is left.
    cv::parallel_for_(
        {0, source.rows}, [&](const cv::Range& rows) { transform->convert(source, output, rows); },
        std::max(1, source.rows / minimalRows));
    return true;
}

IccProfile openInkProfile(const std::string& bytes) {
    // Most pictures of a folder have the same one, and its transform takes longer than a thumbnail.
    static std::mutex lock;
    static std::string knownBytes;
    static IccProfile known;
    const std::lock_guard guard(lock);
    if (bytes != knownBytes) {
        known = openProfile(bytes.data(), bytes.size());
        if (known && cmsGetColorSpace(known.get()) != cmsSigCmykData)
            known = nullptr;
        // Remembered after a failure too, so that the same unusable bytes aren't parsed for each
        // picture.
        knownBytes = bytes;
    }
    return known;
}

cv::Mat inkToBgr(const cv::Mat& ink, const IccProfile& profile) {
    // Brings 8 bits to the 16 that the ink transform takes: 255 * 257 = 65535.
    const double depth = ink.depth() == CV_8U ? 257 : 1;
    cv::Mat bgr;
    if (profile) {
        // This space holds all inks. Where colours are cut off, the grid for quick conversion is far off.
        const IccProfile wide = IccProfileManager::instance().findProfile("ProPhoto RGB");
        cv::Mat deep;
        ink.convertTo(deep, CV_16U, depth);
        if (iccTransformParallel(deep, profile, bgr, wide) &&
            iccTransformParallel(bgr, wide, bgr, IccProfileManager::instance().defaultProfile())) {
            bgr.convertTo(bgr, ink.depth(), 1 / depth);
            return bgr;
        }
    }
    cv::Mat light, black;
    cv::bitwise_not(ink, light);
    bgr.create(ink.size(), CV_MAKETYPE(ink.depth(), 3));
    // What cyan, magenta and yellow leave over becomes red, green and blue, which BGR holds in
    // reverse.
    cv::mixChannels({light}, {bgr}, {0, 2, 1, 1, 2, 0});
    cv::extractChannel(light, black, 3);
    cv::merge(std::vector(3, black), black);
    // The factor is 1/255 for 8 bits and 1/65535 for 16. Cyan 55 and black 102 leave 200 and 153,
    // so red is 200 * 153 / 255 = 120.
    cv::multiply(bgr, black, bgr, depth / 65535);
    return bgr;
}
