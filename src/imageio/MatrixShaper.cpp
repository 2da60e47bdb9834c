#include "imageio/MatrixShaper.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <lcms2.h>

namespace {
// A float's exponent and the first bits of its fraction are the index into the table, the other bits the
// place between two entries.
constexpr int stepBits = 7;
constexpr int placeBits = 23 - stepBits;
constexpr float tableStart = 0x1p-24f;
constexpr uint32_t startBits = std::bit_cast<uint32_t>(tableStart);
constexpr size_t tableSteps = (std::bit_cast<uint32_t>(1.0f) - startBits) >> placeBits;

constexpr std::array curveTags = {cmsSigRedTRCTag, cmsSigGreenTRCTag, cmsSigBlueTRCTag};
constexpr std::array colorantTags = {cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag};

cv::Matx33d toXyz(cmsHPROFILE profile) {
    cv::Matx33d matrix;
    for (int i = 0; i < 3; ++i) {
        const auto& colorant = *static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, colorantTags[i]));
        matrix(0, i) = colorant.X;
        matrix(1, i) = colorant.Y;
        matrix(2, i) = colorant.Z;
    }
    return matrix;
}

template <class MakeCurve>
std::vector<TabulatedCurve> curvesOf(cmsHPROFILE profile, MakeCurve make) {
    std::vector<TabulatedCurve> curves;
    for (const cmsTagSignature tag : curveTags)
        curves.emplace_back(make(static_cast<const cmsToneCurve*>(cmsReadTag(profile, tag))));
    return curves;
}

/// Colours from a little below black to a little above white.
cv::Mat4f sampleColors() {
    constexpr std::array levels = {-0.05f, 0.0f, 0.001f, 0.02f, 0.2f, 0.5f, 0.8f, 1.0f, 1.1f};
    cv::Mat4f colors;
    for (const float red : levels)
        for (const float green : levels)
            for (const float blue : levels)
                colors.push_back(cv::Vec4f(red, green, blue, 1));
    return colors;
}
} // namespace

TabulatedCurve::TabulatedCurve(void* toneCurve)
    : m_curve(toneCurve, [](void* curve) { cmsFreeToneCurve(static_cast<cmsToneCurve*>(curve)); })
    , m_black(evaluate(0))
    , m_table(tableSteps + 2) {
    for (uint32_t i = 0; i < m_table.size(); ++i)
        m_table[i] = evaluate(std::bit_cast<float>(startBits + (i << placeBits)));
}

float TabulatedCurve::evaluate(float x) const {
    return cmsEvalToneCurveFloat(static_cast<const cmsToneCurve*>(m_curve.get()), x);
}

inline float TabulatedCurve::operator()(float x) const {
    if (!(x >= 0 && x <= 1))
        return evaluate(x);
    if (x < tableStart)
        return m_black + x / tableStart * (m_table[0] - m_black);
    const uint32_t bits = std::bit_cast<uint32_t>(x) - startBits;
    const float* step = &m_table[bits >> placeBits];
    const float place = static_cast<float>(bits & ((1u << placeBits) - 1)) * (1.0f / (1u << placeBits));
    return step[0] + place * (step[1] - step[0]);
}

MatrixShaper::MatrixShaper(Curves linearise, const cv::Matx33d& matrix, Curves encode)
    : m_linearise(std::move(linearise))
    , m_matrix(matrix)
    , m_encode(std::move(encode)) {}

std::optional<MatrixShaper> MatrixShaper::between(const IccProfile& source, const IccProfile& output) {
    for (const IccProfile& profile : {source, output})
        if (!profile || cmsGetColorSpace(profile.get()) != cmsSigRgbData || !cmsIsMatrixShaper(profile.get()))
            return {};
    const cv::Matx33d fromXyz = toXyz(output.get()).inv();
    const MatrixShaper shaper(curvesOf(source.get(), cmsDupToneCurve), fromXyz * toXyz(source.get()),
                              curvesOf(output.get(), cmsReverseToneCurve));

    // A profile may hold tables too, or ask for black point compensation: Little CMS knows all the rules.
    const std::unique_ptr<void, decltype(&cmsDeleteTransform)> reference(
        cmsCreateTransform(source.get(), TYPE_RGBA_FLT, output.get(), TYPE_RGBA_FLT, INTENT_PERCEPTUAL,
                           cmsFLAGS_COPY_ALPHA),
        cmsDeleteTransform);
    if (!reference)
        return {};
    const cv::Mat colors = sampleColors();
    cv::Mat expected(colors.size(), colors.type());
    cv::Mat own(colors.size(), colors.type());
    cmsDoTransform(reference.get(), colors.data, expected.data, static_cast<cmsUInt32Number>(colors.total()));
    shaper.convert(colors, own, cv::Range(0, colors.rows));
    constexpr double tolerance = 1e-4;
    return cv::norm(expected, own, cv::NORM_INF) <= tolerance ? std::optional(shaper) : std::nullopt;
}

inline cv::Vec3f MatrixShaper::toLinear(float red, float green, float blue) const {
    return m_matrix * cv::Vec3f(m_linearise[0](red), m_linearise[1](green), m_linearise[2](blue));
}

template <class Sample>
void MatrixShaper::convertBgr(const Sample* source, Sample* output, size_t pixels) const {
    constexpr float white = std::numeric_limits<Sample>::max();
    const Sample* const end = source + 3 * pixels;
    for (; source != end; source += 3, output += 3) {
        const cv::Vec3f linear = toLinear(source[2] / white, source[1] / white, source[0] / white);
        for (int i = 0; i < 3; ++i)
            output[2 - i] = cv::saturate_cast<Sample>(white * m_encode[i](std::clamp(linear[i], 0.0f, 1.0f)));
    }
}

void MatrixShaper::convertRgba(const float* source, float* output, size_t pixels) const {
    const float* const end = source + 4 * pixels;
    for (; source != end; source += 4, output += 4) {
        const cv::Vec3f linear = toLinear(source[0], source[1], source[2]);
        const float alpha = source[3];
        for (int i = 0; i < 3; ++i)
            output[i] = m_encode[i](linear[i]);
        output[3] = alpha;
    }
}

void MatrixShaper::convert(const cv::Mat& source, cv::Mat& output, const cv::Range& rows) const {
    const size_t pixels = static_cast<size_t>(rows.size()) * source.cols;
    switch (source.depth()) {
    case CV_8U:
        return convertBgr(source.ptr<uint8_t>(rows.start), output.ptr<uint8_t>(rows.start), pixels);
    case CV_16U:
        return convertBgr(source.ptr<uint16_t>(rows.start), output.ptr<uint16_t>(rows.start), pixels);
    default:
        return convertRgba(source.ptr<float>(rows.start), output.ptr<float>(rows.start), pixels);
    }
}
