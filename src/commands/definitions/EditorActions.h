#pragma once

#include <string>

/// What the editor's commands do. The answer is whether there was something to do and all of it was done.
namespace actions {
// Leaving the editor.
bool closeEditorApply();
/// Asks whether to save, if there is something to save.
bool closeEditorCancel();

// The active image.
bool resetAllEdits();
void undoEdit();
void redoEdit();
/// Brings back what the catalog holds.
bool restoreSavedEdits();

// What the screen shows.
void toggleEditorFunctionPanel();
void toggleEditorToolsPanel();
void toggleInspector();
void toggleClipping();
void showOriginalPreview();
void hideOriginalPreview();
void toggleCropTool();
void showPresetsPanel();
void showSnapshotsPanel();
void hideEditorFunctionPanel();
void toggleEditorMaximize();
void toggleUtilityPanel();
void hideInspector();
void hideFilmstrip();
void toggleFilmstrip();
void showEditorStatusBar();
void hideEditorStatusBar();
void toggleLargeThumbnails();

// Snapshots, known by their ids.
bool addSnapshot();
void applySnapshot(const std::string& snapshot);
bool deleteSelectedSnapshot();
bool deleteSnapshot(const std::string& snapshot);
void saveEditsToSnapshot();

// Edits for other images. An open image is known by its path or its slot.
bool copyCurrentEdits();
bool pasteToCurrentEdits();
bool applyCurrentToFilmstrip();
bool addSnapshotOfFile(const std::string& image);
bool copyEditsOfFile(const std::string& image);
bool pasteEditsToFile(const std::string& image);
bool applyEditsOfFileToFilmstrip(const std::string& image);
bool applyPresetToFilmstrip(const std::string& preset);
bool applySnapshotToFilmstrip(const std::string& snapshot);
} // namespace actions
