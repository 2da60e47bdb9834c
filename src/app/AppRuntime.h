#pragma once

#include <atomic>
#include <string>

/// Start-up, and the guards that everything which uses the GPU asks before and after its work. Any thread may
/// ask.
class AppRuntime {
public:
    static AppRuntime& instance();

    /// Reads the settings and makes what comes with the program ready, before the main window exists.
    void initialize();
    /// Chooses the GPU device and learns what it can do.
    void probeGpu();

    /// Whether film processing may start: there is a device, there are profiles, and no error since the last
    /// edit.
    bool canProcess() const;
    bool hasGpuDevice() const;
    bool hasFilmProfiles() const;

    /// New work lifts the latch that the first processing error sets. Returns what it was.
    bool clearHoldFlag() { return m_errorLatch.exchange(false); }
    /// While set, processing errors only go to the log.
    bool setQuietErrors(bool quiet) { return m_quietErrors.exchange(quiet); }
    /// The question about the film profiles may be asked again.
    bool clearProfilePromptFlag() { return m_profilePromptShown.exchange(false); }

    bool isShuttingDown() const { return m_shuttingDown.load(std::memory_order_relaxed); }
    void setShuttingDown() { m_shuttingDown.store(true, std::memory_order_relaxed); }

private:
    friend bool showNoGpuDeviceMessage();
    friend void logProcessingErrorQuiet(const std::string& text);

    std::atomic<bool> m_errorLatch = false;
    std::atomic<bool> m_quietErrors = false;
    std::atomic<bool> m_profilePromptShown = false;
    std::atomic<bool> m_noGpuMessageShown = false;
    std::atomic<bool> m_shuttingDown = false;
};

/// Like AppRuntime::canProcess, but tells the user, once, what is missing. On the GUI thread.
bool showNoGpuDeviceMessage();

/// Reports the first processing error since the last edit, from any thread.
void logProcessingErrorQuiet(const std::string& text);
