/*
 * Keeps the images of an editing session and lets changes reach the active one, which alone has a
 * renderer. A change is written into the context's settings, merged with the waiting change level
 * by invalidate, and handed on by fire_EditSettings as a copy to the undo history, the renderer
 * and the subscribers, in that order. Finished pictures come back through a queued call to
 * onRendered, which publishes them by kind. Crop mode has to end before settings are replaced,
 * saved or left, because the open crop enters them at that moment. Closing runs in a fixed order:
 * save, start the RAW previews, deactivate, clear.
 */
#include "engine/EditManager.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Log.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "edit/DamageSeed.h"
#include "engine/EditTransfer.h"
#include "engine/PresetRenderService.h"
#include "engine/RawPreview.h"
#include "presets/PresetsManager.h"
#include "states/Profiles.h"

#include <QCoreApplication>
#include <QScopedValueRollback>
#include <malloc.h>

using namespace orvitone::states;
using orvitone::State;

namespace {
constexpr LogCategory category = LogCategory::Edit;
constexpr std::chrono::seconds shutdownPatience(5);

/// What is stored of an image that nobody has edited here is as good or better: it may have come from another
/// window of the program, or couldn't be read.
bool hasNewEdits(const EditContext& context) {
    // An untouched image counts too when the catalog has no edits id for it, so the settings it
    // opened with are saved once.
    return context.modified || catalogInstance().savedEditsId(context.path, context.slotId).empty();
}

/// Changes that wait for the next publication may invalidate more. LOAD is the level of none.
void invalidate(EditSettings& settings, ChangeLevel level) {
    // LOAD has the lowest value, so without this test and the one below std::min would let it win
    // over a real change.
    if (level == LOAD)
        return;
    // A lower level stands for an earlier step of the rendering. If CROP waits and RENDER_STATE
    // arrives, CROP stays; if RENDER_STATE waits and CROP arrives, CROP replaces it.
    settings.changeLevel = settings.changeLevel == LOAD ? level : std::min(level, settings.changeLevel);
}

// The first entry with this path wins if the project holds the file more than once; callers who
// mean another one must pass its slot. Empty when the project lacks the file.
std::string findSlot(const std::string& project, const std::string& path) {
    for (const ProjectEntryRow& row : catalogInstance().listProjectEntries(project))
        if (row.path == path)
            return row.project_entry_id;
    return {};
}
} // namespace

// Made at the first call. The constructor connects to qApp, so the application object must exist
// by then.
EditManager& EditManager::instance() {
    static EditManager manager;
    return manager;
}

EditManager::EditManager() {
    m_settleTimer.setSingleShot(true);
    QObject::connect(&m_settleTimer, &QTimer::timeout, [this] { onSettleTimeout(); });
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, [this] { shutdown(); });
    m_cropMode = UIStateService::instance().follow([](const UIState& ui) { return ui.editor.cropMode; },
                                                   [this](bool cropping) {
                                                       if (!cropping || !hasActiveRenderer())
                                                           return;
                                                       // Crop mode has just begun and the crop is still
                                                       // untouched. cancelCrop goes back to these two
                                                       // values.
                                                       m_cropBefore = currentContext().settings.crop;
                                                       m_modifiedBefore = currentContext().modified;
                                                   });
    PresetsManager::instance().followEditor(contextActivated, [this] { return lastSavedState(); });
}

bool EditManager::hasActiveRenderer() const {
    // The index -1 of a closed editor becomes the largest size_t here and fails the range test, so
    // it needs no test of its own.
    const auto index = static_cast<std::size_t>(m_activeIndex);
    return index < m_contexts.size() && m_contexts[index].renderer;
}

// The pointer leads into m_contexts and must not be kept beyond the closing of the images.
EditSettings* EditManager::currentEditSettings() {
    return hasActiveRenderer() ? &currentContext().settings : nullptr;
}

EditContext* EditManager::findContext(const std::string& key) {
    const auto found = std::ranges::find_if(m_contexts, [&](const EditContext& context) {
        // Plain files have an empty slot, so without the test an empty key would match the first
        // of them.
        return context.path == key || (!key.empty() && context.slotId == key);
    });
    return found == m_contexts.end() ? nullptr : &*found;
}

bool EditManager::currentIsRaw() {
    return hasActiveRenderer() && isRawFile(currentContext().path);
}

bool EditManager::usesPlatformDecoder() {
    return hasActiveRenderer() && currentContext().renderer->sourceKind() == ImageFileKind::PlatformApi;
}

std::optional<State> EditManager::lastSavedState() {
    // hasSavedEdits is as of the opening, while the state itself is read from the catalog anew at
    // each call.
    if (!hasActiveRenderer() || !currentContext().hasSavedEdits)
        return {};
    const auto saved = catalogInstance().loadSavedEdits(currentContext().path, currentContext().slotId);
    return saved ? std::optional(saved->state) : std::nullopt;
}

bool EditManager::anyModified() const {
    return std::ranges::any_of(m_contexts, &EditContext::modified);
}

void EditManager::initiateEdit(const std::vector<std::string>& files, const std::string& project,
                               const std::vector<std::string>& slotIds) {
    // Two quick commands may ask for it; the edits of the first must not end in the images of the second.
    if (!m_contexts.empty())
        return;
    Logger::log(LogLevel::Info, category, "Initiating edit:", files.size(), "file(s)",
                project.empty() ? "" : "project:", project);
    UIStateService::instance().publish();
    // openContext searches this project for missing slots, so it must be set before the loop.
    m_project = project;
    for (std::size_t i = 0; i < files.size(); ++i) {
        EditContext context = openContext(files[i], i < slotIds.size() ? slotIds[i] : std::string());
        // Of an image that is there twice, the one without edits might be saved last.
        const bool isOpen = std::ranges::any_of(m_contexts, [&](const EditContext& other) {
            // Both must agree: the same file in two slots of a project opens as two images with
            // edits of their own.
            return other.path == context.path && other.slotId == context.slotId;
        });
        if (!isOpen)
            m_contexts.push_back(std::move(context));
    }
    // Subscribers already find the contexts here, but no renderer; that comes with
    // activateContext.
    editStarted.publish(m_activeIndex);
    activateContext(0);
}

// Reads the settings but makes no renderer, so an image costs little until it is activated.
// Without a project the slot stays empty, even if one was passed.
EditContext EditManager::openContext(const std::string& path, const std::string& slotId) const {
    EditContext context;
    context.path = path;
    if (!m_project.empty())
        context.slotId = slotId.empty() ? findSlot(m_project, path) : slotId;
    auto saved = catalogInstance().loadSavedEdits(path, context.slotId);
    context.hasSavedEdits = saved.has_value();
    context.settings = editsToOpen(path, std::move(saved));
    context.undoList.records = {context.settings}; // before others give it theirs
    return context;
}

EditSettings EditManager::editsToOpen(const std::string& path, std::optional<EditSettings> saved) {
    EditSettings settings;
    if (saved)
        settings = std::move(*saved);
    else
        settings.state = orvitone::makeDefaultState();
    completeSeed(settings, path);
    std::string& rawMode = settings.raw_mode;
    // A RAW file needs a decoder, so "none" gives way to the one that suits the file: "apple" if
    // it is classified as PlatformApi, otherwise "ov". Any other saved mode stays.
    if (rawMode == "none" && isRawFile(path))
        rawMode = classifyImageFile(path, rawMode) == ImageFileKind::PlatformApi ? "apple" : "ov";
    return settings;
}

void EditManager::activateContext(int index) {
    m_activeIndex = index;
    m_firstSettle = true;
    m_settleTimer.stop(); // it ran for the image before
    Logger::log(LogLevel::Debug, category, "activateContext:", index, "path:", currentContext().path);
    // Must come before fire_EditSettings below, which does nothing without a renderer.
    createRenderer();
    // It renders everything, and whatever is left of earlier changes concerned other subscribers.
    currentContext().settings.clearNotices();
    currentContext().settings.changeLevel = LOAD;
    UIStateService::instance().store([](UIState& ui) {
        UIState::Editor::Tools& tools = ui.editor.tools;
        tools.sourceLocked = tools.filmDamageLocked = tools.overscanLocked = false;
    });
    UIStateService::instance().setEditorFlag(false, false);
    UIStateService::instance().publish();
    UndoHistory::instance().enterImage();
    // Tells the subscribers the settings of the opened image without marking it as modified, and
    // so without an undo step.
    fire_EditSettings(false, true);
    contextActivated.publish(m_activeIndex);
}

void EditManager::deactivateContext() {
    Logger::log(LogLevel::Debug, category, "deactivateContext:", m_activeIndex);
    // Comes first, because setCropSettings ignores a crop once the renderer is gone, and because
    // the undo history must still be with this image to record it.
    endCropMode();
    UndoHistory::instance().leaveImage();
    releaseCurrentRenderer();
    // The index still points to the image that is left, but hasActiveRenderer() is already false.
    // The image's settings stay in its context for the next activation.
    contextDeactivated.publish(m_activeIndex);
    PresetRenderService::instance().clearSource();
    UIStateService::instance().store([](UIState& ui) {
        ui.editor.presetListRebuild = ui.editor.snapshotListRebuild = ui.editor.viewReset = true;
    });
}

void EditManager::switchToContext(int index) {
    deactivateContext();
    // Takes back the rebuild of the preset list that deactivateContext has just asked for: between
    // images of one session a refresh is enough. It must happen before activateContext publishes
    // the UI state.
    UIStateService::instance().store([](UIState& ui) {
        ui.editor.presetListRebuild = false;
        ui.editor.presetsRefresh = true;
    });
    activateContext(index);
}

void EditManager::createRenderer() {
    EditContext& context = currentContext();
    // Each renderer's reports carry its number, so that they can be told from those of its
    // successors.
    const auto report = [this, number = ++m_rendererNumber](RenderProduct product) {
        // The timer lives on the GUI thread.
        const auto publish = [this, number, product] {
            // Tested on delivery, not when the report is made, since the renderer may be replaced
            // in between. If number 3 reports and number 4 is created before the event loop gets
            // there, 3 != 4 and the report is dropped.
            if (number == m_rendererNumber && hasActiveRenderer())
                onRendered(product);
        };
        QMetaObject::invokeMethod(&m_settleTimer, publish, Qt::QueuedConnection);
    };
    context.renderer = std::make_unique<Renderer>(context.path, context.settings, report);
    Logger::log(LogLevel::Debug, category, "Renderer created for:", context.path);
}

// Takes the renderer out of the context at once, so hasActiveRenderer() is false on return, and
// leaves its destruction to a background thread.
void EditManager::releaseCurrentRenderer() {
    if (!hasActiveRenderer())
        return;
    // Shared, because a lambda that holds a unique_ptr can't be copied, as std::function demands.
    std::shared_ptr<Renderer> left = std::move(currentContext().renderer);
    // Its present steps take a while, and the user doesn't wait for them.
    BackgroundWorkers::instance().start([left = std::move(left)]() mutable {
        // The renderer must be gone before the trim, which can only give back memory that is
        // already free.
        left.reset();
        malloc_trim(0); // else the heap keeps hundreds of megabytes
    });
}

// The crop arrives through setCropSettings during this call, so callers must take what they need
// from the current settings afterwards.
void EditManager::endCropMode() {
    UIStateService::instance().setEditorFlag(false, true);
}

void EditManager::onRendered(RenderProduct product) {
    if (product == RenderProduct::CroppedSource) {
        // The renderer's source settings replace those noted in the context, so later edits and
        // the saved ones carry them. The undo history gets both, the old and the new.
        const SourceSettings source = currentContext().renderer->settings().source;
        const SourceSettings noted = std::exchange(currentContext().settings.source, source);
        UndoHistory::instance().setFileSource(noted, source);
        restartSettleTimer();
    }
    if (product == RenderProduct::ViewportedRendered)
        tellProfileFault();
    // The value of the product is the index, so the order here must be that of the enumerators of
    // RenderProduct.
    const std::array subjects{
        &gotSource_JustCropped,   &gotViewported_DisplayICC,  &gotViewportedRendered_DisplayICC,
        &gotFullframeSourceImage, &gotFullframeRenderedImage, &gotNoSource};
    subjects[static_cast<std::size_t>(product)]->publish(m_activeIndex);
}

// The flag belongs to the context, so an image's fault is told once per session, even if the user
// leaves the image and returns.
void EditManager::tellProfileFault() {
    EditContext& context = currentContext();
    const std::string fault = context.renderer->profileFault();
    if (fault.empty() || context.toldProfileFault)
        return;
    context.toldProfileFault = true;
    UIStateService::instance().showNotification(fault);
}

void EditManager::restartSettleTimer() {
    // A start while the timer runs begins the wait anew, so quick successive sources lead to one
    // timeout. The first source after an activation waits 200 ms even for a RAW file; later ones
    // of a RAW file wait 1500 ms.
    m_settleTimer.start(currentIsRaw() && !m_firstSettle ? 1500 : 200);
}

void EditManager::onSettleTimeout() {
    m_firstSettle = false;
    const cv::Mat preview = hasActiveRenderer() ? currentContext().renderer->previewSource() : cv::Mat();
    if (preview.empty())
        return;
    PresetRenderService::instance().setSource(preview);
    UIStateService::instance().change([](UIState& ui) { ui.editor.presetsRefresh = true; });
}

// Without publish the notices and the change level stay in the context, and the next publication
// carries them. The modified mark is set at once, but the undo step also waits for that
// publication.
void EditManager::fire_EditSettings(bool markModified, bool publish) {
    if (!hasActiveRenderer())
        return;
    EditContext& context = currentContext();
    context.modified |= markModified;
    if (!publish)
        return;
    // Subscribers may make the next change at once.
    const EditSettings published = context.settings;
    // Cleared before anyone is told: done afterwards, it would wipe out the level of a change that
    // a subscriber has made meanwhile.
    context.settings.clearNotices();
    context.settings.changeLevel = LOAD;

    // Recorded before the publication, so that changes made by subscribers follow this one in the
    // history.
    if (markModified)
        UndoHistory::instance().onEditSettings(published);
    constexpr std::array levels{"LOAD", "RAW_PROCESS", "CROP", "RASTER_SOURCE", "RENDER_STATE"};
    // The names stand in the order of the ChangeLevel values, since the level is the index.
    Logger::log(LogLevel::DevDebug, category, "fire_EditSettings: level:", levels.at(published.changeLevel));
    context.renderer->setEditSettings(published);
    subject_EditSettings.publish(published);
}

void EditManager::setEditSettings(const EditSettings& settings, bool publish, bool fromTool) {
    if (!hasActiveRenderer())
        return;
    // A crop that these settings replace comes back by undo, which itself must add no step.
    if (!settings.fromHistory)
        endCropMode();
    EditSettings& current = currentContext().settings;
    const bool otherDecoder = settings.raw_mode != current.raw_mode && settings.raw_mode != "none";
    // Remembered before the assignment overwrites it; otherwise an unpublished change would lose
    // its level and not be rendered.
    const ChangeLevel waiting = current.changeLevel;
    current = settings;
    current.fromTool = fromTool;
    invalidate(current, waiting);
    if (!otherDecoder)
        return fire_EditSettings(true, publish);

    // Another decoder needs a new renderer, which starts from these settings, so no level has to
    // wait. Subscribers see the image leave and return, but the undo history isn't told to leave
    // it, so its steps go on. This is published even if the caller asked for no publication.
    current.changeLevel = LOAD;
    releaseCurrentRenderer();
    contextDeactivated.publish(m_activeIndex);
    createRenderer();
    UIStateService::instance().publish();
    fire_EditSettings(true, true);
    contextActivated.publish(m_activeIndex);
}

void EditManager::setRawMode(const std::string& mode) {
    if (const EditSettings* const current = currentEditSettings()) {
        // Works on a copy, because setEditSettings finds a change of decoder by comparing with the
        // current settings; changed in place, the mode would look the same.
        EditSettings settings = *current;
        settings.raw_mode = mode;
        setEditSettings(settings, true, true);
    }
}

void EditManager::setCropSettings(const CropSettings& crop, bool fromCropEditor, bool fromTool, bool commit) {
    if (!hasActiveRenderer())
        return;
    EditSettings& settings = currentContext().settings;
    // Neither the change level nor the modified mark is touched here, so such a crop alone causes
    // no rendering and no undo step.
    if (!commit) {
        settings.crop = crop;
        return;
    }
    // Compared before the old crop is overwritten.
    if (crop.enabled != settings.crop.enabled)
        UIStateService::instance().change([](UIState& ui) { ui.editor.viewReset = true; });
    settings.crop = crop;
    settings.crop.fromCropEditor = fromCropEditor;
    settings.fromTool = fromTool;
    invalidate(settings, CROP);
    const bool cropEditing = UIStateService::instance().editorFlag();
    // While the crop is edited or joins another edit, the level CROP waits in the settings, and
    // the next publication renders it.
    fire_EditSettings(true, !cropEditing && !m_cropJoinsEdit);
    if (cropEditing)
        subject_CropSettings.publish(settings.crop);
}

void EditManager::changeSettings(ChangeLevel level, const std::function<void(EditSettings&)>& edit,
                                 bool fromTool) {
    if (!hasActiveRenderer())
        return;
    // Before the edit, so that an open crop and this change make one publication and one undo
    // step. With a waiting CROP, a change of level RENDER_STATE is then published as CROP.
    joinCrop();
    EditSettings& settings = currentContext().settings;
    edit(settings);
    settings.fromTool = fromTool;
    invalidate(settings, level);
    fire_EditSettings(true, true);
}

void EditManager::changeState(const StateEdit& edit, bool fromTool) {
    changeSettings(
        RENDER_STATE, [&](EditSettings& settings) { edit(settings.state); }, fromTool);
}

void EditManager::joinCrop() {
    // The flag is in force just while crop mode ends, and the rollback restores it on any way out.
    const QScopedValueRollback joins(m_cropJoinsEdit, true);
    endCropMode();
}

void EditManager::cancelCrop() {
    if (!hasActiveRenderer())
        return;
    joinCrop();
    EditContext& context = currentContext();
    // The level shows whether the crop editor has stored a change that still waits. If none does,
    // the settings are as before and nothing needs to be taken back.
    const bool changesWait = context.settings.changeLevel != LOAD;
    if (!changesWait)
        return;
    // Records the abandoned crop as a step of its own, without rendering it. The old crop then
    // follows as a second step through fire_EditSettings, so one undo leads to the abandoned one.
    UndoHistory::instance().onEditSettings(context.settings);
    context.settings.crop = m_cropBefore;
    context.settings.fromTool = false;
    fire_EditSettings(true, true);
    // Must follow fire_EditSettings, which has just set the mark.
    context.modified = m_modifiedBefore;
}

void EditManager::applyPresetState(const PresetEntry& preset) {
    const auto apply = [&](EditSettings& edit) {
        edit.state = presetFor(edit.state, preset.state);
        edit.presetApplied = true;
    };
    // It doesn't come from a tool, so the tools learn that their controls have to take over the
    // new values.
    changeSettings(RENDER_STATE, apply, false);
}

void EditManager::loadSnapshot(const std::string& snapshotId) {
    auto snapshot = catalogInstance().loadSnapshotEditState(snapshotId);
    if (!snapshot)
        return Logger::log(LogLevel::Error, category, "Failed to load snapshot:", snapshotId);
    if (!hasActiveRenderer())
        return;
    // Before the settings are replaced, so that an open crop becomes an undo step rather than
    // ending up in the snapshot's settings.
    endCropMode();
    EditSettings& current = currentContext().settings;
    const bool otherDecoder = snapshot->raw_mode != current.raw_mode && snapshot->raw_mode != "none";
    current = std::move(*snapshot);
    current.crop = {};
    current.snapshotLoaded = true;
    // The renderer is replaced even if the decoder stays the same; only another decoder also makes
    // subscribers treat the image as newly opened.
    releaseCurrentRenderer();
    if (otherDecoder)
        contextDeactivated.publish(m_activeIndex);
    createRenderer();
    if (otherDecoder) {
        UIStateService::instance().publish();
        contextActivated.publish(m_activeIndex);
    }
    fire_EditSettings(true, true);
}

bool EditManager::finalizeEdit(bool apply) {
    Logger::log(LogLevel::Info, category, "Finalizing edit, apply:", apply ? "yes" : "no",
                "contexts:", m_contexts.size());
    if (apply) {
        if (!saveEdits())
            return false;
        // Needs the saved edits' ids and the active renderer's source, so it stands after saving
        // and before deactivateContext.
        startRawPreviews();
    }
    deactivateContext();
    // Published while the project and the contexts are still there, so subscribers can look them
    // up.
    for (const EditContext& context : m_contexts)
        editFinalized.publish(context.path);
    m_project.clear();
    m_contexts.clear();
    m_activeIndex = -1;
    UIStateService::instance().store([](UIState& ui) { ui.editor.viewReset = true; });
    return true;
}

bool EditManager::saveEdits() {
    endCropMode();
    Catalog& catalog = catalogInstance();
    int failures = 0;
    const auto fail = [&](const char* reason, const std::string& path) {
        Logger::log(LogLevel::Error, category, reason, path);
        ++failures;
    };
    std::vector<std::string> files;
    std::ranges::transform(m_contexts, std::back_inserter(files), &EditContext::path);
    // Read by place below: entries[i] belongs to m_contexts[i].
    const std::vector<std::string> entries = catalog.getOrCreateEntryIds(files);
    std::vector<EditsToSave> edits;
    // Runs parallel to edits, not to m_contexts, as images without new edits are left out. If the
    // second of three is left out, saved[1] is about the third, and paths[1] names it.
    std::vector<std::string> paths;
    for (std::size_t i = 0; i < m_contexts.size(); ++i) {
        const EditContext& context = m_contexts[i];
        const std::string& entryId = entries[i];
        if (entryId.empty())
            fail("finalizeEdit: no catalog entry for:", context.path);
        else if (hasNewEdits(context)) {
            edits.push_back({entryId, context.slotId, context.settings});
            paths.push_back(context.path);
        }
    }
    const std::vector<bool> saved = catalog.saveEditStates(edits);
    for (std::size_t i = 0; i < saved.size(); ++i)
        if (!saved[i])
            fail("finalizeEdit: failed to save edits for:", paths[i]);
    // Counts both kinds of failure in one message. What could be saved stays saved; modified
    // images keep their mark and are written again at the next attempt.
    if (failures > 0) {
        UIStateService::instance().showNotification("Failed to save edits for " + std::to_string(failures) +
                                                    " image(s) — see the log");
        catalog.takeRefusedChange(); // told with this
    }
    return failures == 0;
}

void EditManager::startRawPreviews() {
    for (const EditContext& context : m_contexts) {
        if (!isRawFile(context.path))
            continue;
        // Just the active image has a renderer, whose loaded source can spare the preview a
        // decoding; for the others an empty picture is passed.
        const bool isDeveloped = context.renderer && context.modified;
        startRawPreview({context.path, context.settings, context.slotId,
                         catalogInstance().savedEditsId(context.path, context.slotId),
                         isDeveloped ? context.renderer->loadedSource() : cv::Mat()},
                        [this, path = context.path] {
                            const auto publish = [this, path] { rawPreviewStored.publish(path); };
                            QMetaObject::invokeMethod(&m_settleTimer, publish, Qt::QueuedConnection);
                        });
    }
}

void EditManager::shutdown() {
    AppRuntime::instance().setShuttingDown();
    Logger::log(LogLevel::Info, category,
                "Releasing all renderers for shutdown:", "contexts:", m_contexts.size());
    releaseCurrentRenderer();
    // Reports still in the event queue now find no active renderer and are dropped.
    m_activeIndex = -1;
    m_contexts.clear();
    // A window that no longer answers shall not be seen.
    if (QWidget* const window = UIStateService::instance().mainWindow())
        window->hide();
    // The released renderer may still be finishing on a worker; the normal end follows if the
    // workers are idle within five seconds.
    if (BackgroundWorkers::instance().waitUntilIdle(shutdownPatience))
        return;
    // They use services that the normal end of the process would destroy under them.
    SettingsStore::instance().saveAll();
    // Ends the process without destructors or exit handlers, so the settings have to be written
    // before.
    std::_Exit(0);
}
