#pragma once

#include "app/Subject.h"
#include "engine/Renderer.h"
#include "engine/UndoHistory.h"
#include "presets/PresetEntry.h"

#include <QTimer>

/// One image open in the editor.
struct EditContext {
    std::string path;
    std::string slotId; ///< its place in the edited project
    EditSettings settings;
    std::unique_ptr<Renderer> renderer; ///< while the image is the active one
    bool hasSavedEdits = false;         ///< when it was opened
    bool modified = false;
    bool toldProfileFault = false;
    UndoList undoList;
};

/// The colour under the cursor, as shown.
struct PixelProbe {
    bool valid = false;
    int r = 0;
    int g = 0;
    int b = 0;
};

/// The images open in the editor, one of them active. All edits of the active one pass through here: each is
/// stored, rendered as far as it changes the picture, recorded by the undo history and published. For the GUI
/// thread.
class EditManager {
public:
    using StateEdit = std::function<void(orvitone::State&)>;

    static EditManager& instance();

    /// The edits with which an image opens: those that are saved, or the defaults for its file.
    static EditSettings editsToOpen(const std::string& path, std::optional<EditSettings> saved);
    /// Opens the images and makes the first one active. The slots belong to the files of the same places;
    /// where one is missing, the project is searched. Does nothing while others are open.
    void initiateEdit(const std::vector<std::string>& files, const std::string& project = {},
                      const std::vector<std::string>& slotIds = {});
    /// Closes all images. When their edits shall apply they are saved before; if that fails for some, the
    /// user is told, the answer is false, and all images stay open.
    bool finalizeEdit(bool apply);

    void activateContext(int index);
    void deactivateContext();
    void switchToContext(int index);

    /// Of the edited project; empty for plain files.
    const std::string& project() const { return m_project; }
    std::vector<EditContext>& contexts() { return m_contexts; }
    int activeIndex() const { return m_activeIndex; }
    /// Whether an image is being edited. Without one, edits do nothing.
    bool hasActiveRenderer() const;
    /// Only while an image is being edited.
    EditContext& currentContext() { return m_contexts[static_cast<std::size_t>(m_activeIndex)]; }
    /// Null when no image is being edited.
    EditSettings* currentEditSettings();
    /// By path or slot; null when there is none.
    EditContext* findContext(const std::string& key);

    bool currentIsRaw();
    bool usesPlatformDecoder();
    /// What the catalog holds for the active image.
    std::optional<orvitone::State> lastSavedState();
    bool anyModified() const;

    // Edits. `fromTool` tells the tools that their controls show the value already.

    /// The way in which tools change the film look: they write only what they show into the present state.
    /// The change is rendered, published, and can be undone.
    void changeState(const StateEdit& edit, bool fromTool);
    /// The same for what lies outside the film look; `level` says what must be made anew.
    void changeSettings(ChangeLevel level, const std::function<void(EditSettings&)>& edit, bool fromTool);

    /// Replaces everything; the settings' change level says what is different. Without `publish` that is
    /// rendered and published with the next edit.
    void setEditSettings(const EditSettings& settings, bool publish, bool fromTool);
    void setRawMode(const std::string& mode);
    /// While the crop is being edited, only subject_CropSettings publishes it. Without `commit` it is only
    /// stored, and nobody hears of it.
    void setCropSettings(const CropSettings& crop, bool fromCropEditor, bool fromTool, bool commit);

    /// Ends crop mode with the crop that the image had when it began. Undo brings back what was made of it.
    void cancelCrop();

    /// Keeps what the user has locked.
    void applyPresetState(const PresetEntry& preset);
    /// All but its crop.
    void loadSnapshot(const std::string& snapshotId);

    /// Ends a change of the active image's settings.
    void fire_EditSettings(bool markModified, bool publish);
    /// After settings of other images were changed in place.
    void notifyContextsChanged() { contextsChanged.publish(0); }

    // The clipboard for settings.
    void copySettings(const EditSettings& settings) { m_copied = settings; }
    bool hasCopiedSettings() const { return m_copied.has_value(); }
    const EditSettings& copiedSettings() const { return *m_copied; }

    // Each publishes the active index unless it says otherwise.
    Subject<int> editStarted;           ///< the index before
    Subject<std::string> editFinalized; ///< an image's path
    Subject<int> contextActivated;
    Subject<int> contextDeactivated;
    Subject<int> contextsChanged;
    Subject<EditSettings> subject_EditSettings;
    Subject<CropSettings> subject_CropSettings;
    Subject<PixelProbe> subject_PixelProbe; ///< the canvas publishes it

    /// The path of a finished RAW image whose small picture the catalog now has.
    Subject<std::string> rawPreviewStored;

    // The active image's renderer has made a picture.
    Subject<int> gotSource_JustCropped;
    Subject<int> gotViewported_DisplayICC;
    Subject<int> gotViewportedRendered_DisplayICC;
    Subject<int> gotFullframeSourceImage;
    Subject<int> gotFullframeRenderedImage;
    Subject<int> gotNoSource; ///< it can't be made from the file; earlier ones stay

private:
    EditManager();

    EditContext openContext(const std::string& path, const std::string& slotId) const;
    bool saveEdits();
    void startRawPreviews();
    void createRenderer();
    void releaseCurrentRenderer();
    /// The crop editor stores what it has then, as an edit of its own.
    void endCropMode();
    /// The same, but it is published with the edit that follows.
    void joinCrop();
    void onRendered(RenderProduct product);
    void tellProfileFault();
    void restartSettleTimer();
    void onSettleTimeout();
    void shutdown();

    QTimer m_settleTimer; ///< until the source stays as it is for a while; outlives the renderers' reports
    std::string m_project;
    std::vector<EditContext> m_contexts;
    int m_activeIndex = -1;
    int m_rendererNumber = 0;     ///< of the latest one
    bool m_cropJoinsEdit = false; ///< the crop that is stored now is published with the edit that follows
    CropSettings m_cropBefore;    ///< when crop mode began
    bool m_modifiedBefore = false;
    Subscription m_cropMode;
    std::optional<EditSettings> m_copied;
    bool m_firstSettle = true;
};
