#include "app/UIStateService.h"

#include "app/Host.h"
#include "app/SettingsStore.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
class UIStateServiceTest : public testing::Test {
protected:
    void SetUp() override {
        service.setReady();
        uiState() = {};
    }
    void TearDown() override { uiState() = {}; }

    UIStateService& service = UIStateService::instance();
};
} // namespace

TEST_F(UIStateServiceTest, NoticesReachEverySubscriberOnce) {
    std::vector<int> seen;
    const auto nested = service.stateSubject.subscribe([&](const UIState& state) {
        if (state.editor.presetsRefresh && !state.projectChosen) {
            uiState().projectChosen = true;
            service.publish();
        }
    });
    const auto later = service.stateSubject.subscribe(
        [&](const UIState& state) { seen.push_back(state.editor.presetsRefresh + 2 * state.projectChosen); });
    uiState().editor.presetsRefresh = true;
    service.publish();
    service.publish();
    EXPECT_THAT(seen, ElementsAre(3, 3, 0));
}

TEST_F(UIStateServiceTest, SwitchToEditorIsOneDelivery) {
    uiState().editor.selection.presetId = "preset";
    uiState().editor.selection.snapshotId = "snapshot";
    std::vector<std::string> seen;
    const auto subscription = service.stateSubject.subscribe([&](const UIState& state) {
        seen.push_back(state.workspace + state.editor.selection.presetId + state.editor.selection.snapshotId);
    });
    service.switchToEditor();
    EXPECT_THAT(seen, ElementsAre("Editor Workspace"));
    EXPECT_TRUE(service.isEditorWorkspace());
}

TEST_F(UIStateServiceTest, SettingTheSameCropModeDoesNothing) {
    int deliveries = 0;
    const auto subscription = service.stateSubject.subscribe([&](const UIState&) { ++deliveries; });
    service.setEditorFlag(false, true);
    EXPECT_EQ(deliveries, 0);
    service.setEditorFlag(true, false);
    EXPECT_TRUE(uiState().editor.viewReset);
    service.setEditorFlag(false, true);
    EXPECT_EQ(deliveries, 1);
}

TEST_F(UIStateServiceTest, AHiddenPanelKeepsItsMode) {
    uiState().browser.panels.function.clear();
    uiState().browser.panels.lastFunction = functionPage::projects;
    EXPECT_TRUE(service.isProjectsMode());
    EXPECT_FALSE(service.isProjectsFunctionPanel());
    EXPECT_FALSE(service.isFoldersMode());
}

TEST_F(UIStateServiceTest, KnowsTheScreenOfTheMainWindowWhileItLives) {
    {
        QWidget window;
        service.setMainWindow(&window);
        EXPECT_EQ(service.mainWindowScreenName(), "");
        EXPECT_EQ(service.devicePixelRatio(), 2.0F);
        window.show();
        service.publish();
        EXPECT_NE(service.mainWindowScreenName(), "");
        EXPECT_EQ(service.devicePixelRatio(), 1.0F);
    }
    EXPECT_EQ(service.mainWindow(), nullptr);
}
