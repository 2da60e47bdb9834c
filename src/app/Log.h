#pragma once

#include <atomic>
#include <fstream>
#include <mutex>
#include <sstream>
#include <string>

/// Whether the user has turned the log on.
bool isLoggingEnabled();

/// The program's one log: a file in the user's data folder, echoed to standard output. A line names its level
/// ("INFO", "WARNING", "DEBUG", "DEVDBG", "*ERROR*"), its category (such as "[Catalog]"), a message and its
/// values. Any thread may write.
class Logger {
public:
    static Logger& instance();

    template <class... Values>
    static void log(const char* level, const char* category, const char* message, const Values&... values) {
        instance().write(level, category, message, values...);
    }
    static void logRaw(const std::string& text) { instance().write(text.c_str()); }

    void writeSessionBanner();

    std::atomic<bool> debugEnabled = false;
    std::atomic<bool> devDebugEnabled = false;

    Logger(const Logger&) = delete;
    Logger& operator=(const Logger&) = delete;

private:
    Logger();

    bool isWanted(const char* level) const;
    void writeLine(const std::string& line);

    template <class... Values>
    void write(const char* level, const Values&... values) {
        if (!isWanted(level))
            return;
        std::ostringstream line;
        line << timestamp() << level << ' ';
        ((line << values << ' '), ...);
        writeLine(line.str());
    }
    static std::string timestamp();

    std::ofstream m_file;
    std::mutex m_lock;
};
