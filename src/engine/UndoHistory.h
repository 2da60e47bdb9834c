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

/// Lets the user undo and redo the edits of the active image. Edits that follow each other quickly become one
/// step. For the GUI thread.
class UndoHistory {
public:
    static UndoHistory& instance();

    void configure(const UndoSettings& settings) { m_settings = settings; }

    /// The active image's settings have changed. The change level tells what must be rendered anew.
    void onEditSettings(const EditSettings& settings);
    /// Ends the present step. An image must not be left before.
    void flushPending();
    /// Completes the steps that were recorded before the file was read.
    void setFileSource(const SourceSettings& source);

    void undo();
    void redo();
    bool canUndo() const;
    bool canRedo() const;

private:
    UndoHistory() = default;

    void saveState(EditSettings record);
    void step(int by);

    UndoSettings m_settings;
    std::chrono::steady_clock::time_point m_lastSaveTime = std::chrono::steady_clock::now();
    std::optional<EditSettings> m_pending; ///< came too soon after the last step
};
