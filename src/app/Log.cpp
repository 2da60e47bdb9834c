#include "app/Log.h"

#include "app/Files.h"
#include "app/Paths.h"

#include <QSysInfo>
#include <cstring>
#include <filesystem>
#include <iostream>
#include <unistd.h>

namespace {
constexpr std::uintmax_t maxKeptSize = 102'400;

void reportToStandardError(const char*, const char* message, const std::string& path,
                           const std::string& detail) {
    std::cerr << message << ' ' << path << ' ' << detail << std::endl;
}

void reportToLog(const char* level, const char* message, const std::string& path, const std::string& detail) {
    if (detail.empty())
        Logger::log(level, "[Filesystem]", message, path);
    else
        Logger::log(level, "[Filesystem]", message, path, detail);
}
} // namespace

Logger& Logger::instance() {
    static Logger logger;
    return logger;
}

Logger::Logger() {
    // Making the log's folder may fail, and can't be reported to a log that does not exist yet.
    setFileReport(reportToStandardError);
    const std::string path = logFilePath();
    setFileReport(reportToLog);

    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(path, missing);
    m_file.open(path, !missing && size > maxKeptSize ? std::ios::trunc : std::ios::app);
    if (!m_file.is_open())
        std::cerr << "Failed to open log file " << path << std::endl;
}

bool Logger::isWanted(const char* level) const {
    return isLoggingEnabled() && (debugEnabled || std::strcmp(level, "DEBUG") != 0) &&
           (devDebugEnabled || std::strcmp(level, "DEVDBG") != 0);
}

std::string Logger::timestamp() {
    return nowTimestampText() + " {" + std::to_string(gettid()) + "} ";
}

void Logger::writeLine(const std::string& line) {
    const std::lock_guard guard(m_lock);
    if (m_file.is_open())
        m_file << line << std::endl;
    std::cout << line << '\n';
}

void Logger::writeSessionBanner() {
    if (!isLoggingEnabled())
        return;
    const std::string separator(54, '=');
    logRaw(separator);
    log("INFO", "[App]", "Session start:", appDisplayName(), appVersionString());
    log("INFO", "[App]", "Build:", "Desktop", "| GPU backend:", "OpenCL");
    log("INFO", "[App]", "OS:", QSysInfo::prettyProductName().toStdString(),
        "| kernel:", QSysInfo::kernelVersion().toStdString(),
        "| arch:", QSysInfo::currentCpuArchitecture().toStdString());
    log("INFO", "[App]", "Qt runtime:", qVersion());
    logRaw(separator);
}
