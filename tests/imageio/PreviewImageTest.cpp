/*
 * Loads previews from written files and checks size, profile and the flags for failure. The box is
 * either fitted or covered, and cropResizeCoverCrop is also tested directly against a plain resize
 * and crop. For raw files the brightness shows which edit settings were used: those passed in, or
 * saved ones found through a callback.
 */
#include "imageio/PreviewImage.h"

#include "support/Pictures.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <opencv2/imgproc.hpp>

using testing::Pair;

TEST(PreviewImage, FitsOrCoversTheBox) {
    const std::string path = writePicture("wide.jpg", gradient({600, 400}, CV_8UC3));
    const PreviewImage fitted = loadPreviewImage(path, 80, 80, false, nullptr);
    // The width limits: 400 * 80 / 600 = 53.3, rounded to 53. The dimensions still report the
    // file's own size.
    EXPECT_EQ(fitted.image.size(), cv::Size(80, 53));
    EXPECT_THAT(fitted.dimensions, Pair(600, 400));
    EXPECT_EQ(fitted.profile, "sRGB IEC61966-2.1");
    EXPECT_FALSE(fitted.failed);
    EXPECT_EQ(loadPreviewImage(path, 80, 80, true, nullptr).image.size(), cv::Size(80, 80));

    const std::string strip = writePicture("strip.png", gradient({2000, 2}, CV_8UC3));
    // 2 * 200 / 2000 = 0.2 would round to no row at all, so a side is kept at 1 or more.
    EXPECT_EQ(loadPreviewImage(strip, 200, 200, false, nullptr).image.size(), cv::Size(200, 1));
}

TEST(PreviewImage, TellsMissingFromDamaged) {
    const PreviewImage missing = loadPreviewImage(testDataDir() / "missing.jpg", 80, 80, false, nullptr);
    EXPECT_TRUE(missing.missing);
    EXPECT_TRUE(missing.failed);
    for (const std::string& bytes :
         {std::string("text"), pngThatClaims(70000, 70000), jpegThatClaims(65000, 65000)}) {
        // The suffix stays the same for the text, the PNG and the JPEG. The file exists each time,
        // so it must be reported as failed but not missing, and the huge claimed sizes must not
        // lead to an allocation that ends the test.
        const std::filesystem::path path = testDataDir() / "damaged.png";
        writeFile(path, bytes);
        const PreviewImage damaged = loadPreviewImage(path, 80, 80, false, nullptr);
        EXPECT_FALSE(damaged.missing);
        EXPECT_TRUE(damaged.failed);
        EXPECT_TRUE(damaged.image.empty());
    }
}

TEST(PreviewImage, RawFilesUseTheirSettings) {
    const std::filesystem::path path = testDataDir() / "saved.dng";
    writeFile(path, dngFile({96, 64}));
    const auto load = [&](const EditSettings* settings) {
        // The mean of the green channel serves as the measure of brightness.
        return cv::mean(loadPreviewImage(path, 48, 48, false, settings).image)[1];
    };
    const double plain = load(nullptr);
    EditSettings dark;
    dark.orv_raw.brightness.value = 0.25F;
    EXPECT_LT(load(&dark), plain - 10);

    // Without settings of its own, a load asks this callback for the saved ones. It must then give
    // exactly the result of passing the same brightness directly.
    setSavedEditSettings([](const std::string& file) -> std::optional<EditSettings> {
        EditSettings saved;
        saved.orv_raw.brightness.value = 0.25F;
        return file.ends_with("saved.dng") ? std::optional(saved) : std::nullopt;
    });
    EXPECT_EQ(load(nullptr), load(&dark));
    // The callback is shared by the whole program, so it is removed again lest later tests get
    // these settings.
    setSavedEditSettings(nullptr);
}

TEST(PreviewImage, CoverCropTakesTheMiddle) {
    const cv::Mat picture = gradient({600, 400}, CV_8UC3);
    cv::Mat scaled;
    cv::resize(picture, scaled, {120, 80}, 0, 0, cv::INTER_AREA);
    // Covering 80 x 80 takes a scaled size of 120 x 80, and (120 - 80) / 2 = 20 columns are cut on
    // each side.
    EXPECT_EQ(difference(cropResizeCoverCrop(picture, 80, 80), scaled({20, 0, 80, 80})), 0);

    const cv::Mat small = gradient({10, 5}, CV_8UC3);
    // Enlarging uses Lanczos where shrinking uses area averaging. The 10 x 5 picture becomes 60 x
    // 30, with 15 columns cut on each side.
    cv::resize(small, scaled, {60, 30}, 0, 0, cv::INTER_LANCZOS4);
    EXPECT_EQ(difference(cropResizeCoverCrop(small, 30, 30), scaled({15, 0, 30, 30})), 0);

    // Scaled whole to a height of 400, this single row would be 24,000,000 pixels wide, so the
    // result can't be cut from such an intermediate picture.
    EXPECT_EQ(cropResizeCoverCrop(cv::Mat(1, 60000, CV_8UC3, {1, 2, 3}), 400, 400).size(),
              cv::Size(400, 400));
    EXPECT_THROW(cropResizeCoverCrop({}, 0, 0), std::invalid_argument);
    EXPECT_THROW(cropResizeCoverCrop(small, 0, 100), std::invalid_argument);
}
