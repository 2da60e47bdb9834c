#pragma once

#include "edit/CropSettings.h"
#include "edit/RawSettings.h"
#include "states/State.h"

#include <chrono>
#include <string>

/// How much of an image's rendering a change invalidates: everything from the given step on.
enum ChangeLevel {
    LOAD,
    RAW_PROCESS,
    CROP,
    RASTER_SOURCE,
    RENDER_STATE,
};

/// Where a change of an image's edit comes from. For the subscribers of the next publication alone.
struct EditNotices {
    bool presetApplied = false;
    bool snapshotLoaded = false;
    bool fromTool = false;
    bool resetToDefaults = false;
    bool fromHistory = false; ///< an undo or redo step
    bool noHistory = false;   ///< asks for a new rendering only
};

/// Everything that defines the edit of one image.
struct EditSettings : EditNotices {
    std::chrono::system_clock::time_point time_created;
    orvitone::State state;
    AppleRawSettings apple_raw;
    OrvRawSettings orv_raw;
    SourceSettings source;
    CropSettings crop;
    std::string raw_mode = "none"; ///< or the RAW decoder chosen: "ov", "apple"

    /// What the next publication invalidates. Not saved, as the notices.
    ChangeLevel changeLevel = LOAD;

    void clearNotices() {
        static_cast<EditNotices&>(*this) = {};
        crop.fromCropEditor = false;
    }
};
