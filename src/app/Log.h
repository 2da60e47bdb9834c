#pragma once

#include <atomic>
#include <fstream>
#include <mutex>
#include <sstream>
#include <string>

/// Whether the user has turned the log on.
bool isLoggingEnabled();

enum class LogLevel { Info, Warning, Debug, DevDebug, Error };

/// The area of the program that a line comes from.
enum class LogCategory {
    App,
    Batch,
    Benchmark,
    Browser,
    Catalog,
    Commander,
    CoreAssets,
    CoreTools,
    OrvProc,
    DeviceMan,
    Edit,
    Filesystem,
    ICC,
    ImageProc,
    Integrity,
    Meta,
    PresetMgr,
    Renderer,
    Sequencer,
    Settings,
    Stress,
    Thumbnail,
    Tools,
    Undo,
    Window,
};

/// The program's one log: a file in the user's data folder, echoed to standard output. A line holds its
/// level, its category, a message and its values. Errors are always written, all else once the user has
/// turned the log on. Any thread may write.
class Logger {
public:
    static Logger& instance();

    template <class... Values>
    static void log(LogLevel level, LogCategory category, const char* message, const Values&... values) {
        Logger& logger = instance();
        if (logger.isWanted(level))
            logger.write(nameOf(level), nameOf(category), message, values...);
    }
    /// A line without level and category.
    static void logRaw(const std::string& text);

    void writeSessionBanner();

    std::atomic<bool> debugEnabled = false;
    std::atomic<bool> devDebugEnabled = false;

    Logger(const Logger&) = delete;
    Logger& operator=(const Logger&) = delete;

private:
    Logger();

    bool isWanted(LogLevel level) const;
    static const char* nameOf(LogLevel level);
    static const char* nameOf(LogCategory category);
    void writeLine(const std::string& line);

    template <class... Values>
    void write(const Values&... values) {
        std::ostringstream line;
        line << timestamp();
        ((line << values << ' '), ...);
        writeLine(line.str());
    }
    static std::string timestamp();

    std::ofstream m_file;
    std::mutex m_lock;
};
