#pragma once

#include <functional>
#include <string>

/// How the undo history keeps its steps.
struct UndoSettings {
    int saveIntervalMs = 1000;
    int maxHistorySize = 100;
    bool enabled = true;
};

/// What the application core asks of the folders above it, which it must not include. The program installs
/// the real one at start-up; without it everything is absent: no GPU, no profiles, no windows.
class Host {
public:
    virtual ~Host() = default;

    virtual void reloadFilmProfiles() {}
    virtual bool hasFilmProfiles() { return false; }

    virtual bool hasSelectedDevice() { return false; }
    virtual void selectAutomatically() {}
    virtual void setDevice(const std::string& /*deviceId*/) {}
    virtual int probeMaxTexSize() { return 0; }

    virtual void configureUndo(const UndoSettings&) {}
    virtual void execute(const std::string& /*commandKey*/) {}

    /// The given sort mode or category if the preset store lists it, else the store's default.
    virtual std::string listedPresetSorting(const std::string& wanted) { return wanted; }
    virtual std::string listedPresetCategory(const std::string& wanted) { return wanted; }

    /// Runs the work on another thread, and asks the user to wait until it is done.
    virtual void waitForGpuCache(const std::function<void()>& work) { work(); }
    virtual void showErrorMessage(const std::string& /*text*/) {}
    virtual bool askFilmProfilesUpdate() { return false; }
    virtual void showToast(const std::string& /*text*/, int /*durationMs*/) {}
};

Host& host();

/// Null takes the installed one away again.
void setHost(Host* host);
