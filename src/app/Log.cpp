/*
 * Turns messages into lines with a time stamp and a thread number, and writes them to the log file
 * and to standard output under one lock. The logger is made at its first use. While its
 * constructor looks for the log's path, reports about files go to standard error; after that they
 * come back here as log lines.
 */
#include "app/Log.h"

#include "app/Files.h"
#include "app/Paths.h"

#include <QString>
#include <QSysInfo>
#include <array>
#include <filesystem>
#include <iostream>
#include <unistd.h>

namespace {
constexpr std::uintmax_t maxKeptSize = 102'400;

void reportToStandardError(LogLevel, const char* message, const std::string& path,
                           const std::string& detail) {
    std::cerr << message << ' ' << path << ' ' << detail << std::endl;
}

// Each value is followed by a blank, so an empty detail is left out rather than written as one
// more blank.
void reportToLog(LogLevel level, const char* message, const std::string& path, const std::string& detail) {
    if (detail.empty())
        Logger::log(level, LogCategory::Filesystem, message, path);
    else
        Logger::log(level, LogCategory::Filesystem, message, path, detail);
}
} // namespace

Logger& Logger::instance() {
    // Never destroyed: threads that the program's end no longer waits for may still report errors.
    static Logger& logger = *new Logger;
    return logger;
}

Logger::Logger() {
    // Making the log's folder may fail, and can't be reported to a log that does not exist yet.
    setFileReport(reportToStandardError);
    const std::string path = logFilePath();
    // A report to the log before this constructor returns would enter instance() while its static
    // is still being made. The steps below therefore use the standard library, not the functions
    // of Files.h.
    setFileReport(reportToLog);

    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(path, missing);
    // A file of more than 102,400 bytes is emptied, a smaller one continued. An unknown size also
    // means appending, which creates a file that does not exist yet.
    m_file.open(path, !missing && size > maxKeptSize ? std::ios::trunc : std::ios::app);
    if (!m_file.is_open())
        std::cerr << "Failed to open log file " << path << std::endl;
}

bool Logger::isWanted(LogLevel level) const {
    if (level == LogLevel::Error)
        return true;
    // Each flag opens its own level only: debugEnabled does not let DevDebug through.
    return isLoggingEnabled() && (debugEnabled || level != LogLevel::Debug) &&
           (devDebugEnabled || level != LogLevel::DevDebug);
}

const char* Logger::nameOf(LogLevel level) {
    // The level's value is the index, so the order must be that of LogLevel: DevDebug is 3 and
    // gives "DEVDBG".
    constexpr std::array names = {"INFO", "WARNING", "DEBUG", "DEVDBG", "*ERROR*"};
    return names.at(static_cast<std::size_t>(level));
}

const char* Logger::nameOf(LogCategory category) {
    constexpr std::array names = {
        "[App]",       "[Batch]",       "[Benchmark]",  "[Browser]",    "[Catalog]",
        "[Commander]", "[Core Assets]", "[Core Tools]", "[Orv Proc]",   "[Device Man]",
        "[Edit]",      "[Filesystem]",  "[ICC]",        "[Image Proc]", "[Integrity]",
        "[Meta]",      "[Preset Mgr]",  "[Renderer]",   "[Sequencer]",  "[Settings]",
        "[Stress]",    "[Thumbnail]",   "[Tools]",      "[Undo]",       "[Window]"};
    // Notices a missing name, but not two in the wrong order, and only while Window stays the last
    // category.
    static_assert(names.size() == static_cast<std::size_t>(LogCategory::Window) + 1);
    return names.at(static_cast<std::size_t>(category));
}

void Logger::logRaw(const std::string& text) {
    if (isLoggingEnabled())
        instance().write(text);
}

std::string Logger::timestamp() {
    return nowTimestampText() + " {" + std::to_string(gettid()) + "} ";
}

void Logger::writeLine(const std::string& line) {
    const std::lock_guard guard(m_lock);
    // std::endl flushes each line, so that it is not left in the stream's buffer if the program
    // crashes.
    if (m_file.is_open())
        m_file << line << std::endl;
    std::cout << line << '\n';
}

void Logger::writeSessionBanner() {
    if (!isLoggingEnabled())
        return;
    const std::string separator(54, '=');
    logRaw(separator);
    log(LogLevel::Info, LogCategory::App, "Session start:", appDisplayName(), appVersionString());
    log(LogLevel::Info, LogCategory::App, "Build:", "Desktop", "| GPU backend:", "OpenCL");
    log(LogLevel::Info, LogCategory::App, "OS:", QSysInfo::prettyProductName().toStdString(),
        "| kernel:", QSysInfo::kernelVersion().toStdString(),
        "| arch:", QSysInfo::currentCpuArchitecture().toStdString());
    log(LogLevel::Info, LogCategory::App, "Qt runtime:", qVersion());
    logRaw(separator);
}
