/*
 * Holds iccTransformParallel against a plain Little CMS transform with its optimisations switched
 * off, on random pixels in the three accepted layouts: BGR of 8 or 16 bits and RGBA floats.
 * Further tests use a worked colour, a profile whose table contradicts its matrix, input that must
 * be refused and a damaged profile. Built-in profiles come from the shared IccProfileManager
 * instance.
 */
#include "imageio/IccTransform.h"

#include "app/Paths.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gtest/gtest.h>
#include <lcms2.h>

namespace {
IccProfile builtin(const char* description) {
    return IccProfileManager::instance().findProfile(description);
}

/// Holds a matrix and curves, and a table that says something else: grey, as bright as the green sample.
IccProfile tableProfile() {
    cmsHPROFILE profile = cmsCreate_sRGBProfile();
    // The table gives Lab values, while the sRGB profile it is added to connects through XYZ.
    cmsSetPCS(profile, cmsSigLabData);
    cmsStage* table = cmsStageAllocCLut16bit(nullptr, 9, 3, 3, nullptr);
    const auto greyOfGreen = [](const cmsUInt16Number* rgb, cmsUInt16Number* lab, void*) {
        lab[0] = rgb[1];
        // 0x8080 is the zero of a and b in 16-bit Lab, so each result is neutral and only the
        // green sample sets its lightness.
        lab[1] = lab[2] = 0x8080;
        return 1;
    };
    // Calls the function for each of the 9 × 9 × 9 nodes; a return value of 0 would stop it.
    cmsStageSampleCLut16bit(table, greyOfGreen, nullptr, 0);
    cmsPipeline* pipeline = cmsPipelineAlloc(nullptr, 3, 3);
    cmsPipelineInsertStage(pipeline, cmsAT_END, table);
    cmsWriteTag(profile, cmsSigAToB0Tag, pipeline);
    // The pipeline owns the stage once it is inserted and frees it here. cmsWriteTag has stored a
    // copy, so the profile stays whole.
    cmsPipelineFree(pipeline);
    return {profile, cmsCloseProfile};
}

/// What Little CMS makes of the picture without any short cut, in the same layout.
cv::Mat slowly(const cv::Mat& picture, const IccProfile& from, const IccProfile& to) {
    const cmsUInt32Number format = picture.depth() == CV_8U    ? TYPE_BGR_8
                                   : picture.depth() == CV_16U ? TYPE_BGR_16
                                                               : TYPE_RGBA_FLT;
    // A clone, not just a buffer of that size: the transform doesn't write the alpha of float
    // pixels, so it has to be there already.
    cv::Mat output = picture.clone();
    cmsHTRANSFORM transform =
        cmsCreateTransform(from.get(), format, to.get(), format, INTENT_PERCEPTUAL, cmsFLAGS_NOOPTIMIZE);
    // Converts all pixels as one run, so the picture must have no gaps between its rows.
    cmsDoTransform(transform, picture.data, output.data, static_cast<cmsUInt32Number>(picture.total()));
    cmsDeleteTransform(transform);
    return output;
}

cv::Mat randomColors(int type) {
    cv::Mat colors(67, 45, type);
    // The upper bound is exclusive: 256 lets 255 occur. The fixed seed gives the same colours on
    // each run.
    const double white = colors.depth() == CV_8U ? 256 : colors.depth() == CV_16U ? 65536 : 1;
    cv::RNG(7).fill(colors, cv::RNG::UNIFORM, 0, white);
    return colors;
}
} // namespace

TEST(IccTransform, EveryLayoutIsAsExactAsItsSamples) {
    // The tolerance is in units of the samples: one level of 255, eight of 65535, or 0.0001 where
    // white is 1.
    const std::pair<int, double> layouts[] = {{CV_8UC3, 1}, {CV_16UC3, 8}, {CV_32FC4, 1e-4}};
    const std::pair<const char*, const char*> ways[] = {{"Adobe RGB (1998)", "sRGB IEC61966-2.1"},
                                                        {"ProPhoto RGB", "sRGB IEC61966-2.1"},
                                                        {"sRGB IEC61966-2.1", "Beta RGB"},
                                                        {"sRGB IEC61966-2.1", "Display P3"}};
    for (const auto& [type, tolerance] : layouts)
        for (const auto& [from, to] : ways) {
            SCOPED_TRACE(testing::Message() << cv::typeToString(type) << " " << from << " to " << to);
            const cv::Mat colors = randomColors(type);
            cv::Mat converted;
            ASSERT_TRUE(iccTransformParallel(colors, builtin(from), converted, builtin(to)));
            EXPECT_LE(difference(converted, slowly(colors, builtin(from), builtin(to))), tolerance);
        }
}

TEST(IccTransform, AgreesWithThePublishedMatrices) {
    // Samples are in BGR order, so this is red 200, green 100, blue 50. In linear light red is
    // about 0.586 and green 0.128; 1.398 × 0.586 − 0.398 × 0.128 gives about 0.77, which the sRGB
    // curve turns into 227. Green takes nothing from the other two and stays at 100.
    const cv::Mat adobe(1, 1, CV_8UC3, cv::Scalar(50, 100, 200));
    cv::Mat srgb;
    ASSERT_TRUE(iccTransformParallel(adobe, builtin("Adobe RGB (1998)"), srgb, builtin("sRGB IEC61966-2.1")));
    EXPECT_EQ(srgb.at<cv::Vec3b>(0), cv::Vec3b(42, 100, 227));
}

TEST(IccTransform, TablesOfAProfileGoBeforeItsMatrixAndAlphaStays) {
    const IccProfile table = tableProfile();
    const cv::Mat colors = randomColors(CV_32FC4);
    cv::Mat output;
    ASSERT_TRUE(iccTransformParallel(colors, table, output, builtin("sRGB IEC61966-2.1")));
    std::vector<cv::Mat> channels;
    cv::split(output, channels);
    // Red and blue agree only if the table was used; the matrix would have kept the random colours
    // apart.
    EXPECT_LE(difference(channels[0], channels[2]), 1e-3);
    cv::Mat alpha;
    cv::extractChannel(colors, alpha, 3);
    // Alpha must be copied bit for bit, hence no tolerance.
    EXPECT_EQ(difference(channels[3], alpha), 0);
}

TEST(IccTransform, RefusesWhatItCannotConvert) {
    const IccProfile srgb = builtin("sRGB IEC61966-2.1");
    const IccProfile adobe = builtin("Adobe RGB (1998)");
    const cv::Mat picture = randomColors(CV_8UC3);
    const cv::Mat part = picture(cv::Rect(3, 3, 20, 20));
    cv::Mat output;
    EXPECT_FALSE(iccTransformParallel(cv::Mat(), srgb, output, adobe));
    // The rows of a cut-out are not contiguous in memory, which the conversion refuses. Between
    // equal profiles the same cut-out is accepted further down, since it is only copied.
    EXPECT_FALSE(iccTransformParallel(part, srgb, output, adobe));
    EXPECT_FALSE(iccTransformParallel(cv::Mat(4, 4, CV_8UC4), srgb, output, adobe));
    EXPECT_FALSE(iccTransformParallel(picture, srgb, output, nullptr));
    // A refused call leaves the output untouched.
    EXPECT_TRUE(output.empty());

    ASSERT_TRUE(iccTransformParallel(part, srgb, output, srgb));
    EXPECT_EQ(difference(output, part), 0);
    // The result has pixels of its own, so changing it can't alter the source.
    EXPECT_NE(output.data, part.data);
}

TEST(IccTransform, SurvivesAProfileWithADamagedColorant) {
    std::string bytes = readFile(iccResourcePath("AdobeRGB1998.icc"));
    const size_t entry = bytes.find("rXYZ");
    ASSERT_NE(entry, std::string::npos);
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(bytes[entry + i]); };
    // An entry of the tag table holds a signature, an offset and a size, four big-endian bytes
    // each. Bytes 6 and 7 are the low half of the offset, enough in so small a file. Overwriting
    // the type at that place makes the red colorant unreadable.
    bytes.replace(byte(6) * 256U + byte(7), 4, "none");
    const IccProfile damaged(cmsOpenProfileFromMem(bytes.data(), static_cast<cmsUInt32Number>(bytes.size())),
                             cmsCloseProfile);
    // The profile still opens, because tags are read only when needed; the failure has to be
    // caught during the conversion.
    ASSERT_TRUE(damaged);
    cv::Mat output;
    EXPECT_FALSE(iccTransformParallel(randomColors(CV_8UC3), damaged, output, builtin("sRGB IEC61966-2.1")));
}
