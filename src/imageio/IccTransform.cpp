#include "imageio/IccTransform.h"

#include "app/Log.h"
#include "imageio/MatrixShaper.h"

#include <deque>
#include <lcms2.h>

namespace {
/// Converts one kind of pixels from one profile to another. May be used on several threads at once.
class Transform {
public:
    Transform(const IccProfile& source, const IccProfile& output, int imageType, cmsUInt32Number pixelFormat)
        : m_source(source)
        , m_output(output)
        , m_imageType(imageType)
        , m_shaper(MatrixShaper::between(source, output)) {
        if (!m_shaper)
            m_general.reset(cmsCreateTransform(source.get(), pixelFormat, output.get(), pixelFormat,
                                               INTENT_PERCEPTUAL, cmsFLAGS_COPY_ALPHA),
                            [](cmsHTRANSFORM transform) {
                                if (transform)
                                    cmsDeleteTransform(transform);
                            });
    }

    bool isValid() const { return m_shaper || m_general; }
    bool isFor(const IccProfile& source, const IccProfile& output, int imageType) const {
        return source == m_source && output == m_output && imageType == m_imageType;
    }

    void convert(const cv::Mat& source, cv::Mat& output, const cv::Range& rows) const {
        if (m_shaper)
            m_shaper->convert(source, output, rows);
        else
            cmsDoTransform(m_general.get(), source.ptr(rows.start), output.ptr(rows.start),
                           static_cast<cmsUInt32Number>(rows.size()) * source.cols);
    }

private:
    IccProfile m_source;
    IccProfile m_output;
    int m_imageType;
    std::optional<MatrixShaper> m_shaper;
    std::shared_ptr<void> m_general;
};

/// Making a transform takes longer than converting a thumbnail, so the last ones are kept.
std::shared_ptr<const Transform> findTransform(const IccProfile& source, const IccProfile& output,
                                               int imageType, cmsUInt32Number pixelFormat) {
    constexpr size_t kept = 8;
    static std::mutex lock;
    static std::deque<std::shared_ptr<const Transform>> transforms;

    const std::lock_guard guard(lock);
    for (const auto& transform : transforms)
        if (transform->isFor(source, output, imageType))
            return transform;
    auto transform = std::make_shared<const Transform>(source, output, imageType, pixelFormat);
    if (!transform->isValid())
        return nullptr;
    if (transforms.size() == kept)
        transforms.pop_front();
    return transforms.emplace_back(std::move(transform));
}

std::optional<cmsUInt32Number> pixelFormatOf(int imageType) {
    switch (imageType) {
    case CV_8UC3:
        return TYPE_BGR_8;
    case CV_16UC3:
        return TYPE_BGR_16;
    case CV_32FC4:
        return TYPE_RGBA_FLT;
    default:
        return {};
    }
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
    const auto pixelFormat = pixelFormatOf(source.type());
    if (!pixelFormat)
        return fail("Invalid image type");
    const auto transform = findTransform(sourceProfile, outputProfile, source.type(), *pixelFormat);
    if (!transform) {
        output.release();
        return fail("Failed to create color transform.");
    }
    output.create(source.size(), source.type());
    constexpr int minimalRows = 16;
    cv::parallel_for_(
        {0, source.rows}, [&](const cv::Range& rows) { transform->convert(source, output, rows); },
        std::max(1, source.rows / minimalRows));
    return true;
}
