/*
 * Develops small DNG files through RawProcessor and checks error codes and channel means instead
 * of exact pixels. A file passes through open, unpack and process before takeProcessedImage hands
 * over the result. The settings test compares variants with one neutral picture; the others make a
 * step fail and check that no later step pretends to have worked.
 */
#include "imageio/RawProcessor.h"

#include "support/Pictures.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

using orvitone::RawProcessingParams;
using orvitone::RawProcessor;

namespace {
std::string writeDng(const std::string& bytes) {
    const std::filesystem::path path = testDataDir() / "シーン.dng";
    writeFile(path, bytes);
    return path;
}

/// The mean of each channel, red first.
cv::Scalar develop(const RawProcessingParams& params) {
    RawProcessor raw(1);
    EXPECT_EQ(raw.open(writeDng(dngFile({96, 64}))), 0);
    EXPECT_EQ(raw.unpack(), 0);
    EXPECT_EQ(raw.process(params), 0);
    const RawProcessor::Image image = raw.takeProcessedImage();
    // Returns zeros when the picture is missing or has the wrong format, so the comparisons
    // against a brighter value fail instead of reading foreign memory.
    if (!image || image->colors != 3 || image->bits != params.outputBits)
        return {};
    const int type = image->bits == 16 ? CV_16UC3 : CV_8UC3;
    // The Mat only wraps the pixels, so the image must stay alive until the mean is computed.
    return cv::mean(cv::Mat(image->height, image->width, type, image->data));
}
} // namespace

TEST(RawProcessor, APipeIsNoFile) {
    const std::filesystem::path pipe = testDataDir() / "pipe.nef";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // Whoever reads it waits for ever, which shall end the test.
    alarm(60);
    EXPECT_EQ(RawProcessor(1).open(pipe), LIBRAW_IO_ERROR);
    // Cancels the pending signal, which would otherwise kill a later test of this process.
    alarm(0);
}

TEST(RawProcessor, EverySettingChangesThePicture) {
    const RawProcessingParams plain = {.autoBright = false};
    const cv::Scalar neutral = develop(plain);
    // Changes one member of the plain settings per call, so a difference comes from that member
    // alone.
    const auto with = [&](auto member, auto value) {
        RawProcessingParams params = plain;
        params.*member = value;
        return develop(params);
    };
    using Params = RawProcessingParams;
    // Dividing by 257 brings 16 bits to the scale of 8: 65535 / 257 = 255.
    EXPECT_NEAR(with(&Params::outputBits, 16)[1] / 257, neutral[1], 1);
    EXPECT_GT(with(&Params::gain, 1.F)[1], neutral[1] + 5);
    EXPECT_GT(with(&Params::brightness, 2.F)[1], neutral[1] + 5);
    EXPECT_NE(with(&Params::autoBright, true), neutral);

    const std::array<float, 4> warm = {3, 1, 0.75F, 1};
    RawProcessingParams params = plain;
    params.useCameraWb = false;
    params.userMultipliers = warm;
    const cv::Scalar warmed = develop(params);
    EXPECT_GT(warmed[0] - warmed[2], neutral[0] - neutral[2] + 10);
    // Camera white balance stays off from above, so with the multipliers cleared the automatic
    // balance is what makes the difference.
    params.userMultipliers = {};
    params.useAutoWb = true;
    EXPECT_GT(cv::norm(develop(params) - neutral), 1);

    params = plain;
    params.gain = 2;
    const double clipped = develop(params)[1];
    params.gainPreserveHighlights = 100;
    EXPECT_LT(develop(params)[1], clipped - 1);
}

TEST(RawProcessor, DamagedFilesEndInAClearError) {
    const std::string whole = dngFile({96, 64});
    RawProcessor raw(1);
    EXPECT_NE(raw.open(testDataDir() / "missing.dng"), 0);
    EXPECT_NE(raw.process({}), 0);
    EXPECT_FALSE(raw.takeProcessedImage());

    // The beginning of the file survives the cut, so open succeeds and the damage shows up in
    // unpack.
    ASSERT_EQ(raw.open(writeDng(whole.substr(0, whole.size() - 4000))), 0);
    const int code = raw.unpack();
    EXPECT_NE(code, 0);
    EXPECT_NE(RawProcessor::getErrorString(code), "");
    EXPECT_NE(raw.process({}), 0);
}

TEST(RawProcessor, FloatingPointSamplesAreRefusedRatherThanMisread) {
    std::string file = dngFile({96, 64});
    const auto change = [&](const std::string& field, const std::string& changed) {
        const size_t place = file.find(field);
        ASSERT_NE(place, std::string::npos);
        // Overwrites in place with the same number of bytes, so offsets stored in the file stay
        // valid.
        file.replace(place, changed.size(), changed);
    };
    const auto expectRefusal = [&] {
        RawProcessor raw(1);
        ASSERT_EQ(raw.open(writeDng(file)), 0);
        EXPECT_EQ(raw.unpack(), LIBRAW_FILE_UNSUPPORTED);
        EXPECT_FALSE(raw.takeProcessedImage());
    };
    // The lengths are given because the strings contain zero bytes, at which a plain literal would
    // end.
    const std::string planarConfiguration("\x1C\x01\x03\x00\x01\x00\x00\x00\x01", 9),
        sampleFormat("\x53\x01\x03\x00\x01\x00\x00\x00\x03", 9);
    change(planarConfiguration, sampleFormat);
    expectRefusal();
    // Builds on the file as already changed, so the samples are now both floating point and
    // deflated.
    const std::string uncompressed("\x03\x01\x03\x00\x01\x00\x00\x00\x01", 9),
        deflated("\x03\x01\x03\x00\x01\x00\x00\x00\x08", 9);
    change(uncompressed, deflated);
    expectRefusal();
}
