/*
 * Clicks through the pages of the settings dialog and checks that each change reaches the stored
 * settings, the logger or the UI state. These are shared by the whole program, so the tests read
 * them directly after a click and the fixture resets the settings and the debug flag of the logger
 * afterwards.
 */
#include "ui/dialogs/SettingsDialog.h"

#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "engine/DeviceManager.h"
#include "support/TestData.h"
#include "support/UIState.h"
#include "ui/kit/Controls.h"

#include <QCheckBox>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
class SettingsDialogTest : public testing::Test {
protected:
    void TearDown() override {
        SettingsStore::instance().settings = {};
        // The logger keeps a flag of its own, which resetting the settings doesn't clear.
        Logger::instance().debugEnabled = false;
    }

    /// The button with this text, on the page that is shown.
    static QAbstractButton& button(const QDialog& dialog, const QString& text) {
        for (auto* candidate : dialog.findChildren<QAbstractButton*>())
            if (candidate->text() == text && candidate->isVisible())
                return *candidate;
        throw std::runtime_error("There is no " + text.toStdString());
    }
};
} // namespace

TEST_F(SettingsDialogTest, TheDebugLogNeedsTheLog) {
    SystemSettings& system = SettingsStore::instance().settings.system;
    SettingsDialog dialog(nullptr, SettingsPage::Maintenance);
    dialog.show();
    QAbstractButton& log = button(dialog, QStringLiteral("Enable Orvitone Log"));
    QAbstractButton& debug = button(dialog, QStringLiteral("Enable Detailed Debug Log"));
    // Detailed logging can't be chosen while the log itself is off.
    EXPECT_FALSE(debug.isEnabled());

    log.click();
    debug.click();
    EXPECT_TRUE(system.enableLog && system.enableDebugLog && Logger::instance().debugEnabled);
    // The click writes the settings file at once, without waiting for the dialog to close.
    EXPECT_THAT(readFile(settingsFilePath()), testing::HasSubstr("\"enable debug log\": true"));

    // Switching the log off takes the detailed log with it: in the settings, in the logger and on
    // its button.
    log.click();
    EXPECT_FALSE(system.enableLog || system.enableDebugLog || Logger::instance().debugEnabled);
    EXPECT_FALSE(debug.isEnabled() || debug.isChecked());
}

TEST_F(SettingsDialogTest, TellsWhatTheListsMustDo) {
    // Comes before the subscription, so that only what the clicks publish is recorded.
    UIStateService::instance().setReady();
    std::vector<bool> rebuilds;
    const Subscription subscription =
        UIStateService::instance().stateSubject.subscribe([&](const UIState& state) {
            rebuilds.push_back(state.editor.presetListRebuild && state.editor.snapshotListRebuild);
        });
    SettingsDialog dialog(nullptr, SettingsPage::Interface);
    dialog.show();
    for (const char* name : {"Show Tooltips", "Large Thumbnails", "Show Last Edits in Films list",
                             "Show Original in Films list"})
        button(dialog, QString::fromLatin1(name)).click();
    // Four clicks publish three states, and only the first of these asks both lists to rebuild.
    EXPECT_THAT(rebuilds, ElementsAre(true, false, false));
    const UIState& ui = uiState();
    EXPECT_TRUE(ui.editor.tools.largeThumbnails);
    // These three are on by default, so one click each switches them off.
    EXPECT_FALSE(ui.settings.tooltips || ui.settings.lastEditsInList || ui.settings.originalInList);
}

TEST_F(SettingsDialogTest, ShowsTheChosenDevice) {
    // The dialog shows the device id from the settings, so a device has to be selected before it
    // is built.
    ASSERT_TRUE(DeviceManager::instance().selectAutomatically());
    SettingsDialog dialog(nullptr, SettingsPage::Processing);
    dialog.show();
    const auto* const devices = dialog.findChild<ComboBox*>();
    EXPECT_EQ(devices->currentText().toStdString(), SettingsStore::instance().settings.system.deviceId);
}

TEST_F(SettingsDialogTest, StaysAwayFromTheFullscreenPreview) {
    writableUiState().workspace = workspace::fullscreenPreview;
    showPreferences(); // returns, since there is nobody to close it
    // Put back by hand, since TearDown() doesn't touch the UI state.
    writableUiState().workspace = workspace::browser;
}
