/*
 * Exercises the service that tells subscribers about the shared UI state. Tests change the state
 * directly or through the service and record what arrives: how often, with which values, and
 * whether one-time notices are cleared after a delivery. Service and state are shared by the whole
 * process, so the fixture resets the state before and after each test.
 */
#include "app/UIStateService.h"

#include "support/UIState.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
class UIStateServiceTest : public testing::Test {
protected:
    void SetUp() override {
        service.setReady();
        writableUiState() = {};
    }
    void TearDown() override { writableUiState() = {}; }

    UIStateService& service = UIStateService::instance();
};
} // namespace

TEST_F(UIStateServiceTest, NoticesReachEverySubscriberOnce) {
    std::vector<int> seen;
    // Publishes from within a delivery. The check of viewReset keeps it from doing so endlessly.
    const auto nested = service.stateSubject.subscribe([&](const UIState& state) {
        if (state.editor.presetsRefresh && !state.editor.viewReset) {
            writableUiState().editor.viewReset = true;
            service.publish();
        }
    });
    const auto later = service.stateSubject.subscribe([&](const UIState& state) {
        // Puts both notices into one number: 1 for presetsRefresh, 2 for viewReset.
        seen.push_back(state.editor.presetsRefresh + 2 * state.editor.viewReset);
    });
    writableUiState().editor.presetsRefresh = true;
    service.publish();
    service.publish();
    // The first publish and the one nested in it both show 1 + 2 = 3. The notices are cleared
    // after that, so the last publish shows 0.
    EXPECT_THAT(seen, ElementsAre(3, 3, 0));
}

TEST_F(UIStateServiceTest, AFollowedPartIsShownAtOnceAndWhenItChanges) {
    std::vector<int> seen;
    {
        const auto following = service.follow([](const UIState& ui) { return ui.editor.crop.grid; },
                                              [&](int grid) { seen.push_back(grid); });
        // Another part changes, so the follower isn't called.
        service.change([](UIState& ui) { ui.editor.showOriginal = true; });
        // Unlike change(), store() tells nobody: the 3 arrives with the publish below.
        service.store([](UIState& ui) { ui.editor.crop.grid = 3; });
        EXPECT_THAT(seen, ElementsAre(0));
        service.publish();
    }
    // The follower ended with its scope and doesn't see the 9.
    service.change([](UIState& ui) { ui.editor.crop.grid = 9; });
    EXPECT_THAT(seen, ElementsAre(0, 3));
}

TEST_F(UIStateServiceTest, SwitchToEditorIsOneDelivery) {
    writableUiState().editor.selection.presetId = "preset";
    writableUiState().editor.selection.snapshotId = "snapshot";
    std::vector<std::string> seen;
    const auto subscription = service.stateSubject.subscribe([&](const UIState& state) {
        seen.push_back(state.workspace + state.editor.selection.presetId + state.editor.selection.snapshotId);
    });
    service.switchToEditor();
    // One entry, which already has the new workspace and both ids empty: subscribers must not see
    // a half-made switch.
    EXPECT_THAT(seen, ElementsAre("Editor Workspace"));
    EXPECT_TRUE(service.isEditorWorkspace());
}

TEST_F(UIStateServiceTest, SettingTheSameCropModeDoesNothing) {
    int deliveries = 0;
    const auto subscription = service.stateSubject.subscribe([&](const UIState&) { ++deliveries; });
    service.setEditorFlag(false, true);
    EXPECT_EQ(deliveries, 0);
    service.setEditorFlag(true, false);
    // A publish clears notices, so one that still stands has not been delivered yet.
    EXPECT_TRUE(uiState().editor.viewReset);
    service.setEditorFlag(false, true);
    EXPECT_EQ(deliveries, 1);
}

TEST_F(UIStateServiceTest, KnowsTheScreenOfTheMainWindowWhileItLives) {
    {
        QWidget window;
        service.setMainWindow(&window);
        EXPECT_EQ(service.mainWindowScreenName(), "");
        // Until the window has been shown and the state published, the screen has no name and the
        // ratio is 2.
        EXPECT_EQ(service.devicePixelRatio(), 2.0F);
        window.show();
        service.publish();
        EXPECT_NE(service.mainWindowScreenName(), "");
        EXPECT_EQ(service.devicePixelRatio(), 1.0F);
    }
    // The window was destroyed with its scope, and the service must not keep a pointer to it.
    EXPECT_EQ(service.mainWindow(), nullptr);
}
