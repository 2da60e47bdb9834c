#pragma once

#include "app/Host.h"
#include "edit/EditSettings.h"

#include <chrono>
#include <optional>
#include <vector>

/// The steps of one open image, oldest first.
struct UndoList {
    std::vector<EditSettings> records;
    int position = 0; ///< of the record that the image shows
};

/// Lets the user undo and redo the edits of the active image. Changes in the tools that follow each other
/// quickly become one step. For the GUI thread.
class UndoHistory {
public:
    static UndoHistory& instance();

    void configure(const UndoSettings& settings) { m_settings = settings; }

    /// An image has become the active one. What was done to it meanwhile is a step, too.
    void enterImage();
    /// Before the active image is left.
    void leaveImage();
    /// The active image's settings have changed.
    void onEditSettings(const EditSettings& settings);
    /// Completes the steps that were recorded before the file was read. What they have `noted` may be out of
    /// date: the file may have got another profile, or a profile another name.
    void setFileSource(const SourceSettings& noted, const SourceSettings& source);

    void undo();
    void redo();
    bool canUndo() const;
    bool canRedo() const;

private:
    UndoHistory() = default;

    void flushPending();
    void saveState(EditSettings record);
    void step(int by);

    UndoSettings m_settings;
    std::chrono::steady_clock::time_point m_lastSaveTime = std::chrono::steady_clock::now();
    std::optional<EditSettings> m_pending; ///< came too soon after the last step
};
