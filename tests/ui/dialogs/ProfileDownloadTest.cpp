/*
 * Checks that the profile helper installs its files and has the host reload them, and that a
 * missing helper is reported both in a dialog and in the log.
 */
#include "ui/dialogs/ProfileDownload.h"

#include "app/Host.h"
#include "app/UIStateService.h"
#include "film/ProfileStorage.h"
#include "support/LogCapture.h"
#include "support/UserActions.h"

#include <QLabel>

TEST(ProfileDownload, InstallsProfilesAndReloadsTheirCatalogue) {
    struct : Host {
        void reloadFilmProfiles() override { ++reloads; }
        int reloads = 0;
    } counter;
    setHost(&counter);
    QWidget window;
    UIStateService::instance().setMainWindow(&window);

    showProfileDownloadHelper();
    // The reload doesn't happen within the call; it needs a turn of the event loop, which qWait(0)
    // gives it.
    EXPECT_EQ(counter.reloads, 0);
    QTest::qWait(0);
    EXPECT_EQ(counter.reloads, 1);
    EXPECT_EQ(orvitone::platform::film::ProfileStorage(orvitone::platform::filmProfiles).list().size(), 16u);
    // The counter lives on the stack, so the host must not point to it after the test.
    setHost(nullptr);
}

TEST(ProfileDownload, TellsWhenTheHelperIsMissing) {
    const LogCapture log;
    QString shown;
    // Prepared first, because the message blocks checkHelperExists() until it is closed.
    whenOpened([&](QWidget& dialog) {
        for (const auto* label : dialog.findChildren<QLabel*>())
            shown += label->text();
        dialog.close();
    });
    EXPECT_FALSE(checkHelperExists("/missing/helper", QStringLiteral("Helper")));
    EXPECT_EQ(shown, QStringLiteral("Helper was not found at the expected location.\n\n"
                                    "Please reinstall the Orvitone Desktop."));
    EXPECT_NE(log.text().find("Helper bundle not found: Helper at /missing/helper"), std::string::npos);
}
