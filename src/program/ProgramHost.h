/*
 * Declares the host through which the core reaches devices, film profiles, undo, commands, presets
 * and messages without knowing the classes behind them.
 */
#pragma once

#include "app/Host.h"

/// Answers the application core, and the menus, with the program's own services.
class ProgramHost final : public Host {
public:
    ProgramHost();

    void reloadFilmProfiles() override;
    bool hasFilmProfiles() override;

    bool hasSelectedDevice() override;
    void selectAutomatically() override;
    void setDevice(const std::string& deviceId) override;
    int probeMaxTexSize() override;

    void configureUndo(const UndoSettings& settings) override;
    void execute(const std::string& commandKey) override;

    std::string listedPresetSorting(const std::string& wanted) override;
    std::string listedPresetCategory(const std::string& wanted) override;

    // Returns only when the work is done, but handles events meanwhile, so other calls may come in
    // between. Needs the GUI thread, as it shows a dialog.
    void waitForGpuCache(const std::function<void()>& work) override;
    void showErrorMessage(const std::string& text) override;
    bool askFilmProfilesUpdate() override;
    void showToast(const std::string& text, int durationMs) override;
};
