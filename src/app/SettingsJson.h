/*
 * Turns the settings records into named members of a JSON document and back, with one cereal
 * function for each type that serves both directions. SettingsStore hands over a whole record, and
 * nested records lead on to the functions of their own types. The number in a version macro is
 * stored beside the type's members: when saving, the function receives that number, when loading,
 * the one found in the file. Keys and numbers together are the file format, so a new member needs
 * a higher number and a test for it.
 */
#pragma once

#include "app/JsonDocument.h"
#include "app/Settings.h"

#include <cereal/types/map.hpp>
#include <cereal/types/set.hpp>
#include <cereal/types/string.hpp>
#include <cereal/types/vector.hpp>

// The stored form of the settings. Members that later versions added are read only from files that have them.

CEREAL_CLASS_VERSION(UIState::Browser::Directory, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser::Directory& directory, std::uint32_t) {
    // The keys are apart from the C++ names: renaming a field leaves stored files readable, while
    // changing a key here cuts off the value that users have under the old one.
    archive(cereal::make_nvp("current", directory.current),
            cereal::make_nvp("favorites", directory.favorites),
            cereal::make_nvp("hidden folders", directory.hiddenFolders));
}

// The number is unused while a type has a single format, but it is in the files from the start, so
// that a later format can tell which members to expect.
CEREAL_CLASS_VERSION(UIState::Browser::Panels, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser::Panels& panels, std::uint32_t) {
    archive(cereal::make_nvp("function", panels.function), cereal::make_nvp("status bar", panels.statusBar));
}

CEREAL_CLASS_VERSION(UIState::Browser::Projects, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser::Projects& projects, std::uint32_t) {
    archive(cereal::make_nvp("selected id", projects.selectedId));
}

CEREAL_CLASS_VERSION(UIState::Browser::Sorting, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser::Sorting& sorting, std::uint32_t) {
    archive(cereal::make_nvp("mode", sorting.mode));
}

CEREAL_CLASS_VERSION(UIState::Browser::Filter, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser::Filter& filter, std::uint32_t) {
    archive(cereal::make_nvp("show raster", filter.showRaster), cereal::make_nvp("show raw", filter.showRaw));
}

CEREAL_CLASS_VERSION(UIState::Browser::Grid, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser::Grid& grid, std::uint32_t) {
    archive(cereal::make_nvp("square", grid.square), cereal::make_nvp("show info", grid.showInfo));
}

// Each type counts its own versions. A new member of Grid raises only the number of Grid, and that
// of the browser stays as it is.
CEREAL_CLASS_VERSION(UIState::Browser, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Browser& browser, std::uint32_t) {
    archive(cereal::make_nvp("directory", browser.directory), cereal::make_nvp("panels", browser.panels),
            cereal::make_nvp("projects", browser.projects), cereal::make_nvp("sorting", browser.sorting),
            cereal::make_nvp("filter", browser.filter), cereal::make_nvp("grid", browser.grid));
}

CEREAL_CLASS_VERSION(UIState::Editor::Selection, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Editor::Selection& selection, std::uint32_t) {
    archive(cereal::make_nvp("preset sorting", selection.presetSorting),
            cereal::make_nvp("preset category", selection.presetCategory));
}

CEREAL_CLASS_VERSION(UIState::Editor::Panels, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Editor::Panels& panels, std::uint32_t) {
    archive(cereal::make_nvp("function", panels.function), cereal::make_nvp("tools", panels.tools),
            cereal::make_nvp("filmstrip", panels.filmstrip), cereal::make_nvp("histogram", panels.histogram),
            cereal::make_nvp("status bar", panels.statusBar),
            cereal::make_nvp("utility panel height", panels.utilityPanelHeight),
            cereal::make_nvp("inspector panel width", panels.inspectorPanelWidth));
}

CEREAL_CLASS_VERSION(UIState::Editor::Tools, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Editor::Tools& tools, std::uint32_t) {
    // SettingsStore::isToolOpen takes a tool without an entry for open, so a file that lacks a
    // tool's name is complete all the same.
    archive(cereal::make_nvp("open", tools.open),
            cereal::make_nvp("large thumbnails", tools.largeThumbnails));
}

CEREAL_CLASS_VERSION(UIState::Editor::Crop, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Editor::Crop& crop, std::uint32_t) {
    archive(cereal::make_nvp("grid", crop.grid));
}

CEREAL_CLASS_VERSION(UIState::Editor, 2)
template <class Archive>
void serialize(Archive& archive, UIState::Editor& editor, std::uint32_t version) {
    archive(cereal::make_nvp("selection", editor.selection), cereal::make_nvp("panels", editor.panels),
            cereal::make_nvp("tools", editor.tools));
    // A file of version 1 has no crop member, and the record keeps what it held before, which is
    // the default in a fresh one. Saving passes 2, so the member is there from then on.
    if (version >= 2)
        archive(cereal::make_nvp("crop", editor.crop));
}

CEREAL_CLASS_VERSION(UIState::Settings, 3)
template <class Archive>
void serialize(Archive& archive, UIState::Settings& settings, std::uint32_t version) {
    archive(cereal::make_nvp("clipping", settings.clipping), cereal::make_nvp("tooltips", settings.tooltips));
    // The tests build on one another: version 2 brings the first of these two members and leaves
    // the second alone, version 3 brings both. Comparing for equality would drop the older member
    // from newer files.
    if (version >= 2)
        archive(cereal::make_nvp("last edits in list", settings.lastEditsInList));
    if (version >= 3)
        archive(cereal::make_nvp("original in list", settings.originalInList));
}

CEREAL_CLASS_VERSION(UIState::Window, 1)
template <class Archive>
void serialize(Archive& archive, UIState::Window& window, std::uint32_t) {
    archive(cereal::make_nvp("x", window.x), cereal::make_nvp("y", window.y), cereal::make_nvp("w", window.w),
            cereal::make_nvp("h", window.h), cereal::make_nvp("screen", window.screen));
}

CEREAL_CLASS_VERSION(UIState, 1)
template <class Archive>
void serialize(Archive& archive, UIState& state, std::uint32_t) {
    archive(cereal::make_nvp("browser", state.browser), cereal::make_nvp("editor", state.editor),
            cereal::make_nvp("settings", state.settings), cereal::make_nvp("window", state.window));
}

// From a file of version 3 come the quality, the bit depth and the metadata switch, while
// preserveLocation and addOrvitoneInfo stay true as in a fresh record.
CEREAL_CLASS_VERSION(BatchSettings, 5)
template <class Archive>
void serialize(Archive& archive, BatchSettings& batch, std::uint32_t version) {
    archive(cereal::make_nvp("export format", batch.exportFormat),
            cereal::make_nvp("dest dir", batch.destDir));
    if (version >= 2)
        archive(cereal::make_nvp("jpeg_quality", batch.jpegQuality),
                cereal::make_nvp("tiff_bit_depth", batch.tiffBitDepth));
    if (version >= 3)
        archive(cereal::make_nvp("preserve_metadata", batch.preserveMetadata));
    if (version >= 4)
        archive(cereal::make_nvp("preserve_location", batch.preserveLocation));
    if (version >= 5)
        archive(cereal::make_nvp("add_orvitone_info", batch.addOrvitoneInfo));
}

// The Relaxed members go through save_minimal and load_minimal, so the file holds a plain true or
// false. A bool can become Relaxed, or the reverse, without a new number.
CEREAL_CLASS_VERSION(SystemSettings, 4)
template <class Archive>
void serialize(Archive& archive, SystemSettings& system, std::uint32_t version) {
    // Members that Settings.h marks as kept for other versions are read and written like the rest.
    // Leaving one out would erase its stored value at the next save.
    archive(cereal::make_nvp("enable log", system.enableLog), cereal::make_nvp("device id", system.deviceId),
            cereal::make_nvp("prefer shared memory", system.preferSharedMemory),
            cereal::make_nvp("undo save interval ms", system.undoSaveIntervalMs),
            cereal::make_nvp("undo max history size", system.undoMaxHistorySize),
            cereal::make_nvp("undo enabled", system.undoEnabled),
            cereal::make_nvp("check for updates automatically", system.checkForUpdatesAutomatically),
            cereal::make_nvp("check for beta updates", system.checkForBetaUpdates),
            cereal::make_nvp("last update check time", system.lastUpdateCheckTime),
            cereal::make_nvp("prefer 16 bit processing", system.prefer16BitProcessing),
            cereal::make_nvp("native iphone", system.nativeIphone),
            cereal::make_nvp("native raw", system.nativeRaw),
            cereal::make_nvp("show waveform", system.showWaveform));
    // A file of version 1 ends before this, which leaves a fresh record with 8-bit processing off,
    // "ov" as the raw processor and debug logging off.
    if (version >= 2)
        archive(cereal::make_nvp("prefer 8 bit processing", system.prefer8BitProcessing));
    if (version >= 3)
        archive(cereal::make_nvp("default raw processor", system.defaultRawProcessor));
    if (version >= 4)
        archive(cereal::make_nvp("enable debug log", system.enableDebugLog));
}

CEREAL_CLASS_VERSION(LastOperations, 1)
template <class Archive>
void serialize(Archive& archive, LastOperations& last, std::uint32_t) {
    archive(cereal::make_nvp("preset export dir", last.presetExportDir),
            cereal::make_nvp("image export dir", last.imageExportDir),
            // Spelled as in the files that users have.
            cereal::make_nvp("preset creator namer", last.presetCreatorName));
}

// An exception from any of the four parts leaves through here, and SettingsStore then counts the
// whole settings file as unreadable.
CEREAL_CLASS_VERSION(Settings, 1)
template <class Archive>
void serialize(Archive& archive, Settings& settings, std::uint32_t) {
    archive(cereal::make_nvp("ui", settings.ui), cereal::make_nvp("batch", settings.batch),
            cereal::make_nvp("system", settings.system), cereal::make_nvp("last", settings.last));
}

CEREAL_CLASS_VERSION(Lifecycle, 1)
template <class Archive>
void serialize(Archive& archive, Lifecycle& lifecycle, std::uint32_t) {
    archive(cereal::make_nvp("version number", lifecycle.versionNumber),
            cereal::make_nvp("version suffix", lifecycle.versionSuffix));
}

// A std::set is written in sorted order, so equal favorites give equal text, on which the
// comparisons in SettingsStore rely. Names that appear twice in a file become one.
CEREAL_CLASS_VERSION(Favorites, 1)
template <class Archive>
void serialize(Archive& archive, Favorites& favorites, std::uint32_t) {
    archive(cereal::make_nvp("film profiles", favorites.filmProfiles),
            cereal::make_nvp("presets", favorites.presets));
}
