#pragma once

#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "support/TestData.h"

#include <string>

/// Turns the log on while it lives and tells what was written since.
class LogCapture {
public:
    LogCapture() { SettingsStore::instance().settings.system.enableLog = true; }
    ~LogCapture() { SettingsStore::instance().settings.system.enableLog = false; }
    LogCapture(const LogCapture&) = delete;
    LogCapture& operator=(const LogCapture&) = delete;

    std::string text() const { return readFile(logFilePath()).substr(m_start); }

private:
    size_t m_start = readFile(logFilePath()).size();
};
