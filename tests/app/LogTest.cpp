/*
 * Tests the log by the text that reaches its file: the form of a line, which levels are written,
 * and whether lines from several threads stay whole. LogCapture switches logging on for its
 * lifetime and gives the text written since.
 */
#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <thread>

using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

TEST(Log, LineHasTimeThreadAndValues) {
    const LogCapture log;
    Logger::log(LogLevel::Info, LogCategory::OrvProc, "size:", 7, "x", std::string("ü"),
                std::int64_t(5'000'000'000));
    // Each value is followed by a space, the last one too.
    EXPECT_THAT(log.text(), ContainsRegex("^[0-9]{4}-[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2}:[0-9]{2}\\.[0-9]{3} "
                                          "\\{[0-9]+\\} INFO \\[Orv Proc\\] size: 7 x ü 5000000000 \n$"));
}

TEST(Log, SwitchesDecideWhatIsWritten) {
    // Logged before the capture starts: errors are written even then, warnings aren't.
    Logger::log(LogLevel::Error, LogCategory::App, "an error while off");
    Logger::log(LogLevel::Warning, LogCategory::App, "a warning while off");
    EXPECT_THAT(readFile(logFilePath()), HasSubstr("an error while off"));
    const LogCapture log;
    Logger::log(LogLevel::Debug, LogCategory::App, "no debug");
    Logger::instance().debugEnabled = true;
    Logger::log(LogLevel::Debug, LogCategory::App, "wanted debug");
    // Stays out although debugEnabled is on.
    Logger::log(LogLevel::DevDebug, LogCategory::App, "developer");
    Logger::instance().debugEnabled = false;
    EXPECT_THAT(log.text(), HasSubstr("wanted debug"));
    // Reads the whole file, since the first warning came before the capture.
    for (const char* unwanted : {"a warning while off", "no debug", "developer"})
        EXPECT_THAT(readFile(logFilePath()), Not(HasSubstr(unwanted)));
}

TEST(Log, ThreadsWriteWholeLines) {
    const LogCapture log;
    constexpr int lines = 200;
    const std::string word(300, 'w');
    {
        // The scope joins the threads before the log is read.
        std::vector<std::jthread> threads;
        for (int i = 0; i < 4; ++i)
            threads.emplace_back([&] {
                for (int line = 0; line < lines; ++line)
                    Logger::log(LogLevel::Info, LogCategory::App, word.c_str());
            });
    }
    std::istringstream text(log.text());
    int whole = 0;
    for (std::string line; std::getline(text, line); ++whole)
        ASSERT_TRUE(line.ends_with("} INFO [App] " + word + " ")) << line;
    // 4 threads with 200 lines each give 800.
    EXPECT_EQ(whole, 4 * lines);
}
