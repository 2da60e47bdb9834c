/*
 * Tests how AppRuntime starts up, reports processing errors and tells the user what is missing.
 * The fixture itself is the Host: each callback notes its call in one list, and the tests compare
 * that list with the expected order. Reports of errors reach the Host through the event loop, so a
 * test must call processEvents before it looks for them. Stopwatch is tested here as well.
 */
#include "app/AppRuntime.h"

#include "app/CommandKeys.h"
#include "app/Host.h"
#include "app/Stopwatch.h"
#include "app/UIStateService.h"
#include "support/LogCapture.h"

#include <QCoreApplication>
#include <gmock/gmock.h>
#include <thread>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {
// device and profiles are the Host's answers; a test changes them to play a missing GPU or missing
// films.
class AppRuntimeTest : public testing::Test, protected Host {
protected:
    void SetUp() override {
        setHost(this);
        UIStateService::instance().setMainWindow(&window);
    }
    void TearDown() override {
        // The runtime is shared by all tests of the process, so its flags are cleared for the next
        // one.
        setHost(nullptr);
        runtime.clearHoldFlag();
        runtime.setQuietErrors(false);
        runtime.clearProfilePromptFlag();
    }

    void reloadFilmProfiles() override { calls.emplace_back("profiles"); }
    void configureUndo(const UndoSettings&) override { calls.emplace_back("settings"); }
    bool hasSelectedDevice() override { return device; }
    bool hasFilmProfiles() override { return profiles; }
    void showErrorMessage(const std::string& text) override { calls.push_back(text); }
    bool askFilmProfilesUpdate() override {
        calls.emplace_back("ask");
        return true;
    }
    void execute(const std::string& key) override { calls.push_back(key); }

    AppRuntime& runtime = AppRuntime::instance();
    std::vector<std::string> calls;
    QWidget window;
    bool device = true;
    bool profiles = true;
};
} // namespace

TEST_F(AppRuntimeTest, InitializesInOrderAndStampsTheVersion) {
    // Set first, to show that initialize takes it back.
    runtime.setShuttingDown();
    runtime.initialize();
    EXPECT_THAT(calls, ElementsAre("settings", "profiles"));
    EXPECT_FALSE(runtime.isShuttingDown());
    EXPECT_THAT(readFile(lifecycleFilePath()), HasSubstr("\"version number\": \"1.1.0\""));
}

TEST_F(AppRuntimeTest, OnlyTheFirstErrorIsReportedUntilNewWork) {
    {
        // Two workers fail at about the same time, and the closing brace joins both. One "error"
        // in the list then proves that the second was dropped.
        std::jthread first([] { logProcessingErrorQuiet("error"); });
        std::jthread second([] { logProcessingErrorQuiet("error"); });
    }
    // Nothing is shown yet, but processing is already on hold.
    EXPECT_THAT(calls, IsEmpty());
    EXPECT_FALSE(runtime.canProcess());
    QCoreApplication::processEvents();
    EXPECT_THAT(calls, ElementsAre("error"));

    // True because there was a hold to clear. After it, the next error is reported again.
    EXPECT_TRUE(runtime.clearHoldFlag());
    EXPECT_TRUE(runtime.canProcess());
    logProcessingErrorQuiet("next");
    QCoreApplication::processEvents();
    EXPECT_THAT(calls, ElementsAre("error", "next"));
}

TEST_F(AppRuntimeTest, ErrorsWithoutAWindowOrInQuietGoToTheLog) {
    const LogCapture log;
    runtime.setQuietErrors(true);
    logProcessingErrorQuiet("in quiet");
    runtime.setQuietErrors(false);
    // Clears any hold left by the first error, so that the second is judged on its own.
    runtime.clearHoldFlag();
    UIStateService::instance().setMainWindow(nullptr);
    logProcessingErrorQuiet("no window");
    QCoreApplication::processEvents();
    EXPECT_THAT(calls, IsEmpty());
    for (const char* text : {"in quiet", "no window"})
        EXPECT_THAT(log.text(),
                    HasSubstr(std::string("*ERROR* [Integrity] Processing error (quiet): ") + text));
}

TEST_F(AppRuntimeTest, TellsOnceWhatIsMissing) {
    profiles = false;
    // The Host agrees to the update, so the command follows the question. The second call adds
    // nothing.
    EXPECT_FALSE(showNoGpuDeviceMessage());
    EXPECT_FALSE(showNoGpuDeviceMessage());
    EXPECT_THAT(calls, ElementsAre("ask", ck::global::ShowUpdateProfiles));
    device = false;
    EXPECT_FALSE(showNoGpuDeviceMessage());
    EXPECT_FALSE(showNoGpuDeviceMessage());
    // Two entries from the question and one message about the device; the repeated call adds no
    // fourth.
    EXPECT_EQ(calls.size(), 3U);
    EXPECT_THAT(calls.back(), HasSubstr("No GPU device selected."));
    device = profiles = true;
    EXPECT_TRUE(showNoGpuDeviceMessage());
}

TEST(Stopwatch, PrintsOnceUnlessQuiet) {
    testing::internal::CaptureStdout();
    {
        Stopwatch loud("label");
        loud.stop();
        // Prints nothing when it is destroyed, and neither does the stopped one a second time. The
        // pattern must match the whole output, so an extra line would fail.
        const Stopwatch quiet("quiet", true);
    }
    EXPECT_THAT(testing::internal::GetCapturedStdout(),
                testing::MatchesRegex("\\[Stopwatch\\] label: [0-9]+ m(icro|illi)s\n"));
}
