#pragma once

#include "app/Relaxed.h"
#include "app/UIState.h"

#include <cstdint>
#include <set>
#include <string>

// The user's settings and their defaults. SettingsStore holds the living ones.

/// How images are exported.
struct BatchSettings {
    std::string exportFormat = "jpeg";
    std::string destDir;
    int jpegQuality = 100;
    int tiffBitDepth = 16;
    bool preserveMetadata = true;
    bool preserveLocation = true;
    bool addOrvitoneInfo = true;
};

struct SystemSettings {
    Relaxed<bool> enableLog = false;
    std::string deviceId;
    Relaxed<bool> preferSharedMemory = true;
    int undoSaveIntervalMs = 1000;
    int undoMaxHistorySize = 100;
    bool undoEnabled = true;
    bool checkForUpdatesAutomatically = true;
    bool checkForBetaUpdates = false;
    /// Seconds since 1970; 0 for never.
    std::int64_t lastUpdateCheckTime = 0;
    bool prefer16BitProcessing = false; ///< kept for other versions, as the next two
    bool nativeIphone = true;
    bool nativeRaw = true;
    int showWaveform = 0;
    Relaxed<bool> prefer8BitProcessing = false;
    std::string defaultRawProcessor = "ov"; ///< kept for other versions
    bool enableDebugLog = false;
};

struct LastOperations {
    std::string presetExportDir;
    std::string imageExportDir; ///< kept for other versions
    std::string presetCreatorName;
};

struct Settings {
    UIState ui;
    BatchSettings batch;
    SystemSettings system;
    LastOperations last;
};

/// The program that ran last.
struct Lifecycle {
    std::string versionNumber;
    std::string versionSuffix;
};

struct Favorites {
    std::set<std::string> filmProfiles;
    std::set<std::string> presets;
};
