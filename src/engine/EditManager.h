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
    static EditManager& instance();

    /// Opens the images and makes the first one active. The slots belong to the files of the same places;
    /// where one is missing, the project is searched. The previous edit must have been finalised.
    void initiateEdit(const std::vector<std::string>& files, const std::string& project = {},
                      const std::vector<std::string>& slotIds = {});
    /// Closes all images, and saves their edits if they shall apply.
    void finalizeEdit(bool apply);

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

    // Edits. They are rendered and published if `publish` says so, else with the next one. `fromTool` tells
    // the tools that their controls show the value already.

    /// Replaces everything; the settings' change level says what is different.
    void setEditSettings(const EditSettings& settings, bool publish, bool fromTool);
    void setRawMode(const std::string& mode);
    void setRawSettings(const AppleRawSettings& settings, bool publish, bool fromTool);
    void setOrvRawSettings(const OrvRawSettings& settings, bool publish, bool fromTool);
    void setSource(const SourceSettings& source, bool publish, bool fromTool);
    /// While the crop is being edited, only subject_CropSettings publishes it.
    void setCropSettings(const CropSettings& crop, bool fromCropEditor, bool fromTool, bool commit);

    void setState(const orvitone::State& state, bool publish, bool fromTool);
    void setInput(const orvitone::states::Input& input, bool publish, bool fromTool);
    void setDeveloper(const orvitone::states::Developer& developer, bool publish, bool fromTool);
    void setFilm(const orvitone::states::FilmProfile& film, bool publish, bool fromTool);
    void setFilmCompression(const orvitone::states::FilmCompression& compression, bool publish,
                            bool fromTool);
    void setExpand(const orvitone::states::Expand& expand, bool publish, bool fromTool);
    /// Takes what the print tool shows.
    void setPrint(const orvitone::states::Print& print, bool publish, bool fromTool);
    void setColorHead(const orvitone::states::ColorHead& colorHead,
                      const orvitone::states::SplitToning& toning, bool publish, bool fromTool);
    void setGrainOptions(const orvitone::states::Grain& grain, bool publish, bool fromTool);
    void setHalationOptions(const orvitone::states::Halation& halation, bool publish, bool fromTool);
    void setBloomOptions(const orvitone::states::Bloom& bloom, bool publish, bool fromTool);
    void setVignetteOptions(const orvitone::states::Vignette& vignette, bool publish, bool fromTool);
    void setFilmDamage(const orvitone::states::FilmDamage& damage, bool publish, bool fromTool);
    void setOverscan(const orvitone::states::Overscan& overscan, bool publish, bool fromTool);
    void setOutput(const orvitone::states::Output& output, bool publish, bool fromTool);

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

    // The active image's renderer has made a picture.
    Subject<int> gotSource_JustCropped;
    Subject<int> gotViewported_DisplayICC;
    Subject<int> gotViewportedRendered_DisplayICC;
    Subject<int> gotFullframeSourceImage;
    Subject<int> gotFullframeRenderedImage;

private:
    EditManager();

    EditContext openContext(const std::string& path, const std::string& slotId) const;
    void saveEdits(const cv::Mat& activeSource);
    void createRenderer();
    void releaseCurrentRenderer();
    void onRendered(RenderProduct product);
    void restartSettleTimer();
    void onSettleTimeout();
    void shutdown();

    /// The way of every edit of a part of the settings.
    template <class Edit>
    void change(ChangeLevel level, bool publish, bool fromTool, Edit edit);

    QTimer m_settleTimer; ///< until the source stays as it is for a while; outlives the renderers' reports
    std::string m_project;
    std::vector<EditContext> m_contexts;
    int m_activeIndex = -1;
    std::vector<std::unique_ptr<Renderer>> m_parkedRenderers; ///< of left images, until their steps end
    int m_rendererNumber = 0;                                 ///< of the latest one
    std::optional<EditSettings> m_copied;
    bool m_firstSettle = true;
};
