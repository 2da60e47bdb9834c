/*
 * Asks the shared render service for presets and states and examines the picture its callback
 * receives. result() starts a render, waits for the background workers and only then reads what
 * the callback left. An empty picture means that the service answered without a rendering, while
 * an empty optional means that it never answered. Service, editor and UI state are shared objects,
 * so the tests undo what they set there.
 */
#include "engine/PresetRenderService.h"

#include "app/BackgroundWorkers.h"
#include "engine/EditManager.h"
#include "presets/PresetsManager.h"
#include "states/Profiles.h"
#include "support/Pictures.h"
#include "support/UIState.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;

namespace {
class PresetRenderServiceTest : public testing::Test {
protected:
    void SetUp() override { service.setSource(cv::Mat(60, 90, CV_8UC3, cv::Scalar(60, 120, 180))); }
    void TearDown() override { service.clearSource(); }

    /// What the render hands over; nothing if it calls nobody.
    template <class Render>
    std::optional<cv::Mat> result(Render render) {
        std::optional<cv::Mat> picture;
        render([&](const cv::Mat& image) { picture = image; });
        EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
        return picture;
    }
    cv::Mat preset(const std::string& id, QSize size) {
        // value() throws if the callback was never called, so silence fails the test instead of
        // passing for an empty picture.
        return result([&](const auto& done) { service.renderPreset(id, size, done); }).value();
    }

    PresetRenderService& service = PresetRenderService::instance();
};
} // namespace

TEST_F(PresetRenderServiceTest, ShowsPresetsOnTheSource) {
    PresetEntry entry;
    entry.category = PresetsManager::myPreset;
    entry.caption = "film look";
    entry.state = orvitone::makeDefaultState();
    entry.state.film.enabled = entry.state.print_options.enabled = true;
    ASSERT_TRUE(PresetsManager::instance().saveNewPreset(entry));

    const cv::Mat original = preset(PresetsManager::originalId, {30, 40});
    EXPECT_EQ(original.size(), cv::Size(30, 40));
    // The source is blue, green, red in bytes and the result red first in floats, so 180 becomes
    // 180/255, about 0.706, in channel 0.
    EXPECT_NEAR(original.at<cv::Vec4f>(5, 5)[0], 180 / 255.0, 0.001);
    // The test never sets the path itself: saving has to fill it in, and it then serves as the
    // preset's id.
    const cv::Mat film = preset(entry.path, {30, 40});
    EXPECT_EQ(film.size(), original.size());
    EXPECT_GT(cv::norm(film, original, cv::NORM_INF), 0.02);

    EditManager& editor = EditManager::instance();
    editor.initiateEdit({writePicture("locked.png", gradient({60, 60}, CV_8UC3))});
    editor.changeState(
        [](orvitone::State& state) {
            state.input.enabled = true;
            state.input.camera.exposure.compensation = 2;
        },
        true);
    writableUiState().editor.tools.sourceLocked = true;
    // The preset itself has no exposure change. With the source locked, the edited picture's
    // compensation of 2 must stay in force under it and brighten the result.
    EXPECT_GT(cv::mean(preset(entry.path, {30, 40}))[0], cv::mean(film)[0] + 0.05);
    writableUiState().editor.tools.sourceLocked = false;
    editor.finalizeEdit(false);

    EXPECT_TRUE(preset("no such preset", {30, 40}).empty());
    service.clearSource();
    EXPECT_TRUE(preset(PresetsManager::originalId, {30, 40}).empty());
}

TEST_F(PresetRenderServiceTest, IsReadyAgainAfterAFailure) {
    EXPECT_TRUE(service.isReady());
    const auto picture = result([&](const auto& done) {
        // The callback may run after this lambda has returned, so it takes its own copy of done. A
        // one-channel picture makes the render fail.
        service.renderState(cv::Mat(9, 9, CV_8UC1), {}, [&, done](const cv::Mat& image) {
            EXPECT_TRUE(service.canRender()); // whoever is told may ask for the next one
            done(image);
        });
    });
    EXPECT_TRUE(picture.value().empty());
    EXPECT_TRUE(service.isReady());
}
