/*
 * Converts RGB pixels from one matrix profile to another in three steps: source curves to linear
 * light, a 3x3 matrix, then the reversed curves of the output. `between` builds the tables, then
 * runs a set of sample colours through both its own way and Little CMS, and returns a shaper only
 * if they agree. `convert` turns each row into floats, where 1 is white, and works on four pixels
 * at a time. BGR pixels take the clamped lookup. RGBA floats may lie outside 0..1, and there the
 * curve itself is evaluated.
 */
#include "imageio/MatrixShaper.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <lcms2.h>

namespace {
// A float's exponent and the first bits of its fraction are the index into the table, the other bits the
// place between two entries.
constexpr int stepBits = 7;
// Leaves 16 bits for the place, so that each doubling of the input has 128 entries.
constexpr int placeBits = 23 - stepBits;
constexpr float tableStart = 0x1p-40f;
constexpr float tableEnd = 1.0078f; ///< less than one step above 1
// Bit patterns of positive floats rise with their values, so that subtracting this one gives a
// distance along the table.
constexpr uint32_t startBits = std::bit_cast<uint32_t>(tableStart);
// 40 doublings of 128 entries make 5120, the index that belongs to 1.0.
constexpr size_t tableSteps = (std::bit_cast<uint32_t>(1.0f) - startBits) >> placeBits;

constexpr std::array curveTags = {cmsSigRedTRCTag, cmsSigGreenTRCTag, cmsSigBlueTRCTag};
constexpr std::array colorantTags = {cmsSigRedColorantTag, cmsSigGreenColorantTag, cmsSigBlueColorantTag};

/// What makes up a matrix profile. Little CMS owns the curves.
struct MatrixProfile {
    cv::Matx33d toXyz;
    std::array<const cmsToneCurve*, 3> curves{};
};

/// Nothing for other profiles, and for damaged ones.
std::optional<MatrixProfile> readMatrixProfile(cmsHPROFILE profile) {
    if (!profile || cmsGetColorSpace(profile) != cmsSigRgbData || !cmsIsMatrixShaper(profile))
        return {};
    MatrixProfile parts;
    for (int i = 0; i < 3; ++i) {
        // Both tags belong to the profile, which must stay open while the pointers are in use.
        const auto* colorant = static_cast<const cmsCIEXYZ*>(cmsReadTag(profile, colorantTags[i]));
        parts.curves[i] = static_cast<const cmsToneCurve*>(cmsReadTag(profile, curveTags[i]));
        if (!colorant || !parts.curves[i])
            return {};
        // Each colorant is a column, so that the matrix times linear red, green and blue gives
        // XYZ.
        parts.toXyz(0, i) = colorant->X;
        parts.toXyz(1, i) = colorant->Y;
        parts.toXyz(2, i) = colorant->Z;
    }
    return parts;
}

// A curve that `make` can't produce is left out, so callers must check for three tables. Each
// table owns the curve made for it, not the profile's.
template <class MakeCurve>
std::vector<TabulatedCurve> tabulate(const std::array<const cmsToneCurve*, 3>& curves, MakeCurve make) {
    std::vector<TabulatedCurve> tables;
    for (const cmsToneCurve* curve : curves)
        if (cmsToneCurve* made = make(curve))
            tables.emplace_back(made);
    return tables;
}

/// Colours from a little below black to a little above white.
cv::Mat4f sampleColors() {
    // All combinations make 729 colours, one to a row. The levels below 0 and above 1 put the path
    // for outside values to the test too.
    constexpr std::array levels = {-0.05f, 0.0f, 0.001f, 0.02f, 0.2f, 0.5f, 0.8f, 1.0f, 1.1f};
    cv::Mat4f colors;
    for (const float red : levels)
        for (const float green : levels)
            for (const float blue : levels)
                colors.push_back(cv::Vec4f(red, green, blue, 1));
    return colors;
}
} // namespace

// Two entries more than steps: an input just above 1 falls into step 5120, and interpolating there
// reads entry 5121 as well.
TabulatedCurve::TabulatedCurve(void* toneCurve)
    : m_curve(toneCurve, [](void* curve) { cmsFreeToneCurve(static_cast<cmsToneCurve*>(curve)); })
    , m_table(tableSteps + 2) {
    // Entry 0 is set apart, to the value at 0 instead of at tableStart. Inputs up to tableStart
    // are clamped to it, so black comes out exact.
    for (uint32_t i = 1; i < m_table.size(); ++i)
        m_table[i] = evaluate(std::bit_cast<float>(startBits + (i << placeBits)));
    m_table[0] = evaluate(0);
}

float TabulatedCurve::evaluate(float x) const {
    return cmsEvalToneCurveFloat(static_cast<const cmsToneCurve*>(m_curve.get()), x);
}

inline cv::v_float32x4 TabulatedCurve::evaluateClamped(const cv::v_float32x4& x) const {
    // Keeps the index within the table; without it, v_lut would read outside of m_table.
    const cv::v_float32x4 inside =
        cv::v_min(cv::v_max(x, cv::v_setall_f32(tableStart)), cv::v_setall_f32(tableEnd));
    // For 0.75 the step is 39 * 128 + 64 = 5056: 0.5 lies 39 doublings above tableStart, and 0.75
    // is halfway to the next. The low 16 bits are 0, so the entry is taken as it is.
    const cv::v_int32x4 bits = cv::v_reinterpret_as_s32(inside) - cv::v_setall_s32(startBits);
    const cv::v_int32x4 step = bits >> placeBits;
    const cv::v_float32x4 place = cv::v_cvt_f32(bits & cv::v_setall_s32((1 << placeBits) - 1)) *
                                  cv::v_setall_f32(1.0f / (1 << placeBits));
    const cv::v_float32x4 from = cv::v_lut(m_table.data(), step);
    return from + place * (cv::v_lut(m_table.data() + 1, step) - from);
}

inline cv::v_float32x4 TabulatedCurve::evaluateFully(const cv::v_float32x4& x) const {
    // Black and white may come out of a matrix a little outside of 0..1, which needs no further care.
    constexpr float nearBlack = -1e-7f;
    const cv::v_float32x4 clamped = evaluateClamped(x);
    // The common case: one check for four values, and no call into Little CMS.
    if (cv::v_check_all((x >= cv::v_setall_f32(nearBlack)) & (x <= cv::v_setall_f32(tableEnd))))
        return clamped;
    std::array<float, 4> arguments;
    std::array<float, 4> values;
    cv::v_store(arguments.data(), x);
    cv::v_store(values.data(), clamped);
    // Only the outliers are evaluated singly. The negated condition also holds for NaN, which
    // fails every comparison.
    for (size_t i = 0; i < 4; ++i)
        if (!(arguments[i] >= nearBlack && arguments[i] <= tableEnd))
            values[i] = evaluate(arguments[i]);
    return cv::v_load(values.data());
}

MatrixShaper::MatrixShaper(Curves linearise, const cv::Matx33d& matrix, Curves encode)
    : m_linearise(std::move(linearise))
    , m_matrix(matrix)
    , m_encode(std::move(encode)) {}

std::optional<MatrixShaper> MatrixShaper::between(const IccProfile& source, const IccProfile& output) {
    const auto from = readMatrixProfile(source.get());
    const auto to = readMatrixProfile(output.get());
    if (!from || !to)
        return {};
    Curves linearise = tabulate(from->curves, cmsDupToneCurve);
    Curves encode = tabulate(to->curves, cmsReverseToneCurve);
    if (linearise.size() < 3 || encode.size() < 3)
        return {};
    // To XYZ with the source's colorants, then back with the inverse of the output's. The product
    // is made in double and only then stored as float.
    const MatrixShaper shaper(std::move(linearise), to->toXyz.inv() * from->toXyz, std::move(encode));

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
    // The largest difference of any channel counts; 1e-4 is about 6.5 steps of 16 bits. checkRange
    // turns down NaN and infinity, which a norm needn't reveal.
    const bool isExact = cv::checkRange(own) && cv::norm(expected, own, cv::NORM_INF) <= tolerance;
    return isExact ? std::optional(shaper) : std::nullopt;
}

template <auto evaluate>
inline void MatrixShaper::convertColors(Colors& colors) const {
    Colors linear;
    for (int i = 0; i < 3; ++i)
        linear[i] = (m_linearise[i].*evaluate)(colors[i]);
    for (int i = 0; i < 3; ++i)
        colors[i] = (m_encode[i].*evaluate)(linear[0] * cv::v_setall_f32(m_matrix(i, 0)) +
                                            linear[1] * cv::v_setall_f32(m_matrix(i, 1)) +
                                            linear[2] * cv::v_setall_f32(m_matrix(i, 2)));
}

inline void MatrixShaper::convertBgr(float* pixels) const {
    Colors colors;
    // Loaded in reverse, so that colors[0] is red, as the curves and the matrix expect.
    cv::v_load_deinterleave(pixels, colors[2], colors[1], colors[0]);
    convertColors<&TabulatedCurve::evaluateClamped>(colors);
    cv::v_store_interleave(pixels, colors[2], colors[1], colors[0]);
}

inline void MatrixShaper::convertRgba(float* pixels) const {
    Colors colors;
    cv::v_float32x4 alpha;
    cv::v_load_deinterleave(pixels, colors[0], colors[1], colors[2], alpha);
    convertColors<&TabulatedCurve::evaluateFully>(colors);
    cv::v_store_interleave(pixels, colors[0], colors[1], colors[2], alpha);
}

void MatrixShaper::convert(const cv::Mat& source, cv::Mat& output, const cv::Range& rows) const {
    const int samples = source.cols * source.channels();
    const int group = 4 * source.channels();
    // Used for reading and writing alike, so source and output must have the same depth.
    const double white = source.depth() == CV_8U ? 255 : source.depth() == CV_16U ? 65535 : 1;
    // Rounded up to whole groups: 10 BGR pixels are 30 samples in a buffer of 36. The rest is
    // converted along with the row but never copied out. Each call has its own buffer, so bands
    // can run in parallel.
    cv::Mat1f buffer(1, (samples + group - 1) / group * group, 0.0f);
    cv::Mat row = buffer.colRange(0, samples);
    for (int y = rows.start; y < rows.end; ++y) {
        // `row` already has the right size and type, so convertTo writes into the buffer instead
        // of allocating.
        source.row(y).reshape(1).convertTo(row, CV_32F, 1 / white);
        for (float* pixels = buffer[0]; pixels != buffer[0] + buffer.cols; pixels += group)
            source.channels() == 3 ? convertBgr(pixels) : convertRgba(pixels);
        // A header on the output's own memory, which must be allocated beforehand. convertTo
        // rounds and saturates for integer depths.
        cv::Mat converted = output.row(y).reshape(1);
        row.convertTo(converted, output.depth(), white);
    }
}
