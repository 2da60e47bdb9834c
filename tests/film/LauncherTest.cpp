/*
 * Starts real programs and checks the exit code, the arguments and the errors that come back.
 * Path, arguments and callback are set first; run() then returns after the callback was called,
 * whether or not the program started.
 */
#include "film/Launcher.h"

#include "support/TestData.h"

#include <gmock/gmock.h>

using namespace orvitone;
using platform::Launcher;

TEST(Launcher, WaitsForTheProgramAndPassesArgumentsWhole) {
    const std::string output = testDataDir() / "output";
    Launcher launcher;
    ASSERT_FALSE(launcher.setPath("/bin/sh"));
    // The shell takes the first argument after the script as $0, here the output file, and prints
    // the others with a bar after each, so an argument split at its space would show.
    launcher.setArguments({"-c", "printf '%s|' \"$@\" > \"$0\"; exit 3", output, "Orvitone Desktop", "-p"});
    int process = 0, status = -2;
    launcher.setCallback([&](int id, int code) {
        process = id;
        status = code;
    });
    // An exit code of 3 isn't an error of the launcher; only the callback learns of it.
    EXPECT_FALSE(launcher.run());
    EXPECT_GT(process, 0);
    EXPECT_EQ(status, 3);
    EXPECT_EQ(readFile(output), "Orvitone Desktop|-p|");
}

TEST(Launcher, ReportsWhatCannotStart) {
    EXPECT_EQ(Launcher().setPath(testDataDir() / "missing").code(), ErrorCode::notFound);

    const std::string text = testDataDir() / "text";
    writeFile(text, "no program");
    Launcher launcher;
    // The file exists, which is enough for setPath(); that it can't be run shows only in run().
    ASSERT_FALSE(launcher.setPath(text));
    launcher.setArguments({"a b"});
    int process = 0, status = 0;
    launcher.setCallback([&](int id, int code) {
        process = id;
        status = code;
    });
    const Error error = launcher.run();
    EXPECT_EQ(error.code(), ErrorCode::systemCallFailed);
    EXPECT_EQ(error.message(), "CreateProcess failed for \"" + text + "\" \"a b\"");
    EXPECT_EQ(process, -1);
    EXPECT_EQ(status, -1);
}
