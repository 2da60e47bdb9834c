#include "imageio/IccTransform.h"
#include "imageio/PreviewImage.h"
#include "imageio/UniLoader.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gtest/gtest.h>

namespace {
using Patches = std::array<cv::Vec3d, 4>; ///< red, green and blue of sRGB
const Patches colors = {{{200, 60, 50}, {60, 150, 70}, {40, 80, 190}, {230, 220, 160}}};
const Patches greys = {{{30, 30, 30}, {90, 90, 90}, {160, 160, 160}, {250, 250, 250}}};

Patches patchesOf(const cv::Mat& picture, const std::string& profile) {
    const IccProfileManager& profiles = IccProfileManager::instance();
    const IccProfile own = profiles.findProfile(profile), working = profiles.defaultProfile();
    cv::Mat srgb;
    if (!iccTransformParallel(picture, own ? own : working, srgb, working))
        return {};
    srgb.convertTo(srgb, CV_64F, srgb.depth() == CV_8U ? 1 : 1 / 257.0);
    Patches found;
    for (int i = 0; i < 4; ++i) {
        const auto bgr = srgb.at<cv::Vec3d>(srgb.rows / 4, (2 * i + 1) * srgb.cols / 8);
        found[static_cast<size_t>(i)] = {bgr[2], bgr[1], bgr[0]};
    }
    return found;
}

/// As a small preview, with 8 bits, and with 16 bits where the file has them.
std::array<Patches, 3> readInAllWays(const std::string& path) {
    EditSettings settings;
    settings.orv_raw.auto_bright = false;
    const PreviewImage preview = loadPreviewImage(path, 64, 64, false, &settings);
    std::array found = {patchesOf(preview.image, preview.profile), Patches(), Patches()};
    for (const bool sixteenBit : {false, true}) {
        const auto loader = makeUniLoader(path, &settings, false, sixteenBit, 1);
        loader->load();
        loader->process();
        found[sixteenBit ? 2 : 1] = patchesOf(loader->image(), settings.source.icc_profile);
    }
    return found;
}
} // namespace

// Each file shows the four colours or greys above side by side, from left to right. They were written with
// the Python Imaging Library, or byte by byte as the TIFF and DNG formats ask, with colours computed by
// formula; jpgicc and tificc of Little CMS find the same ones.
TEST(KnownColors, AreThoseOfTheFile) {
    struct Case {
        const char* file;
        const Patches& expected = colors;
        double tolerance = 1.5;
    };
    const Case cases[] = {
        {"adobe-rgb.jpg"},
        {"adobe-rgb-big.tif"},
        {"damaged-profile.png"}, // which counts as none
        {"grey-profile-on-colors.jpg"},
        {"grey-gamma.jpg", greys},
        {"grey-dot-gain.png", greys},
        {"grey16-dot-gain.tif", greys},
        {"grey8-lightness.tif", greys},
        {"ink.jpg"},
        {"ink8.tif"},
        {"ink16.tif"},
        {"lab8.tif", colors, 3},
        {"lab8-icc.tif", colors, 3},
        {"lab16.tif"},
        {"lab16-icc.tif"},
        {"reduced-page-first.tif"},
        {"reduced-page-around.tif"},
        {"tiles.dng", colors, 2.5},
    };
    for (const Case& known : cases)
        for (const Patches& found : readInAllWays(testFile(std::string("imageio/colors/") + known.file)))
            for (size_t i = 0; i < found.size(); ++i)
                EXPECT_LE(cv::norm(found[i] - known.expected[i], cv::NORM_INF), known.tolerance)
                    << known.file << " " << found[i] << " instead of " << known.expected[i];
}
