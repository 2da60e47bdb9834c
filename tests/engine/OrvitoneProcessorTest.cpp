/*
 * Renders small generated pictures and compares the pixels that come out with the source or with
 * another rendering. A picture goes into a processor, filmProcess() applies a state to it,
 * outputImage() hands over the result, and distance() reduces two results to their largest
 * difference. The texture limit and the quiet-error switch outlive a processor, so tests that
 * change them have to put them back.
 */
#include "engine/OrvitoneProcessor.h"

#include "app/AppRuntime.h"
#include "imageio/PixelConversions.h"
#include "states/Profiles.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>

using orvitone::State;

namespace {
cv::Mat picture(cv::Size size) {
    cv::Mat result(size, CV_32FC4);
    // The position holds the row, then the column: in a 120 by 80 picture the pixel at x 60, y 20
    // gets 0.5 and 0.25. forEach may run in parallel, so each call writes its own pixel only.
    result.forEach<cv::Vec4f>([&](cv::Vec4f& pixel, const int* at) {
        pixel = {static_cast<float>(at[1]) / size.width, static_cast<float>(at[0]) / size.height, 0.3f, 1};
    });
    return result;
}

/// Every pixel depends on itself alone.
State filmLook() {
    State state = orvitone::makeDefaultState();
    state.film.enabled = true;
    state.print_options.enabled = true;
    return state;
}

cv::Mat render(const cv::Mat& image, const State& state) {
    OrvitoneProcessor processor(image);
    processor.filmProcess(state);
    return processor.outputImage();
}

/// While it lives, the device seems to hold no more than small textures.
struct SmallTextures {
    SmallTextures() { setMaxTexSize(50); }
    ~SmallTextures() { setMaxTexSize(0); }
};

double distance(const cv::Mat& a, const cv::Mat& b) {
    return cv::norm(a, b, cv::NORM_INF);
}
} // namespace

TEST(OrvitoneProcessor, GivesOnePictureOneLookAfterAnother) {
    const cv::Mat source = picture({120, 80});
    OrvitoneProcessor processor(source);
    processor.filmProcess(orvitone::makeDefaultState());
    // Copying a cv::Mat shares its pixels, so a second pass that wrote into the same buffer would
    // change this one too.
    const cv::Mat plain = processor.outputImage();
    EXPECT_LT(distance(plain, source), 1e-5);

    processor.filmProcess(filmLook());
    EXPECT_GT(distance(processor.outputImage(), source), 0.05);
    EXPECT_LT(distance(plain, source), 1e-5) << "an earlier result keeps its pixels";

    processor.computeHistogram();
    EXPECT_EQ(processor.histogram().get_row(3).size(), 256u);
}

TEST(OrvitoneProcessor, TakesAndGivesThePixelsOfFiles) {
    for (const int depth : {CV_8U, CV_16U}) {
        const auto toBgr = [&](const cv::Mat& floats) {
            cv::Mat bgr;
            depth == CV_8U ? rgba_float_to_bgr8(bgr, floats) : rgba_float_to_bgr16(bgr, floats);
            return bgr;
        };
        const cv::Mat source = toBgr(picture({121, 80}));
        cv::Mat floats;
        mat_to_rgba_float(floats, source);
        // The measure is the same source taken through floats and rounded only at the end.
        const cv::Mat expected = toBgr(render(floats, filmLook()));

        OrvitoneProcessor processor(source);
        processor.filmProcess(filmLook(), depth);
        EXPECT_EQ(distance(processor.outputImage(), expected), 0);
        // With a limit of 50 the 121 by 80 picture can't go through in one piece. As filmLook()
        // needs no neighbouring pixels, the parts must join without any difference.
        const SmallTextures textures;
        OrvitoneProcessor inParts(source);
        inParts.filmProcess(filmLook(), depth);
        EXPECT_EQ(distance(inParts.outputImage(), expected), 0);
    }
}

TEST(OrvitoneProcessor, AViewportKeepsEffectsInTheirPlace) {
    const cv::Mat source = picture({240, 160});
    const cv::Rect area(120, 0, 120, 80);
    State state = orvitone::makeDefaultState();
    state.vignette_options.enabled = true;

    OrvitoneProcessor processor(source(area));
    // The area begins at 120/240 = 0.5 and 0/160 = 0 and covers 120/240 = 0.5 by 80/160 = 0.5 of
    // the whole, which is what places the vignette.
    processor.filmProcess(state, {{0.5f, 0}, {0.5f, 0.5f}, {240, 160}, {120, 80}});
    const cv::Mat whole = render(source, state);
    EXPECT_GT(distance(whole, source), 0.05);
    EXPECT_LT(distance(processor.outputImage(), whole(area)), 0.01);
}

TEST(OrvitoneProcessor, FindsTheLargestTexture) {
    EXPECT_GE(probeMaxTexSize(), 1024);
}

TEST(OrvitoneProcessor, AFailedPassIsReportedOnceAndLeavesNoPicture) {
    const LogCapture log;
    AppRuntime::instance().setQuietErrors(true);
    OrvitoneProcessor processor(picture({60, 60}));
    processor.filmProcess(filmLook());
    EXPECT_FALSE(processor.outputImage().empty());

    logProcessingErrorQuiet("failed");
    processor.filmProcess(filmLook());
    EXPECT_TRUE(processor.outputImage().empty());
    const std::string text = log.text(), report = "Processing error";
    EXPECT_NE(text.find(report), std::string::npos);
    // Searching from both ends finds the same place only if the report occurs once. Both searches
    // would also agree on npos, hence the check before.
    EXPECT_EQ(text.find(report), text.rfind(report)) << text;
    EXPECT_TRUE(AppRuntime::instance().clearHoldFlag());
    AppRuntime::instance().setQuietErrors(false);
    processor.filmProcess(filmLook());
    EXPECT_FALSE(processor.outputImage().empty());
}
