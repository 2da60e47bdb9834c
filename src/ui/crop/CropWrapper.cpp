/*
 * Shows the crop editor while the crop mode is on and carries settings between it and EditManager.
 * The UI state opens and closes it; m_editor is null in between, and the subscriptions check for
 * that. Finished drags and menu choices are stored at once with the crop switched on, and close()
 * stores what is left if it differs.
 */
#include "ui/crop/CropWrapper.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"

#include <QHBoxLayout>

namespace {
/// With `enabled` as it is, or as it shall be from now on.
void store(CropSettings crop, std::optional<bool> enabled) {
    EditManager& manager = EditManager::instance();
    const EditSettings* const settings = manager.currentEditSettings();
    if (!settings)
        return;
    // Without a value the flag stays as stored, so closing the editor does not switch on a crop
    // that was off.
    crop.enabled = enabled.value_or(settings->crop.enabled);
    manager.setCropSettings(crop, true, false, true);
}

bool isStored(CropSettings crop) {
    const EditSettings* const settings = EditManager::instance().currentEditSettings();
    // While changes wait the answer is no, so close() stores even an equal crop.
    const bool changesWait = settings && settings->changeLevel != LOAD;
    if (!settings || changesWait)
        return false;
    // These two do not describe the geometry, so they are made equal before the comparison.
    crop.enabled = settings->crop.enabled;
    crop.fromCropEditor = settings->crop.fromCropEditor;
    return crop == settings->crop;
}
} // namespace

CropWrapper::CropWrapper(QWidget* parent)
    : QWidget(parent) {
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);

    EditManager& manager = EditManager::instance();
    // May be called for any change of the UI state, so open() and close() do nothing when the
    // editor is already as wanted.
    m_subscriptions += UIStateService::instance().stateSubject.subscribe([this](const UIState& ui) {
        if (ui.editor.cropMode)
            open();
        else
            close();
    });
    m_subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings& settings) {
        if (m_editor && !settings.crop.fromCropEditor)
            m_editor->setCropSettings(settings.crop);
    });
    m_subscriptions += manager.subject_CropSettings.subscribe([this](const CropSettings& crop) {
        if (m_editor)
            m_editor->setCropSettings(crop);
    });
    // The editor can be opened before the file is read; it then gets its picture here.
    m_subscriptions += manager.gotSource_JustCropped.subscribe([this](int) {
        if (m_editor && !m_editor->hasImage())
            takeSource();
    });
}

void CropWrapper::open() {
    if (m_editor || !EditManager::instance().hasActiveRenderer())
        return;
    m_editor = new CropEditor;
    layout()->addWidget(m_editor);
    takeSource();
    connect(m_editor, &CropEditor::settingsChanged, this,
            [](const CropSettings& crop) { store(crop, true); });
}

void CropWrapper::close() {
    if (!m_editor)
        return;
    // What it stores is published, also to here.
    CropEditor* const editor = std::exchange(m_editor, nullptr);
    // Who only looked has no edit to save or to undo.
    if (!isStored(editor->cropSettings()))
        store(editor->cropSettings(), {});
    // Hidden at once but deleted from the event loop, since an event of the editor itself may have
    // led here.
    editor->hide();
    editor->deleteLater();
}

void CropWrapper::takeSource() {
    const EditContext& context = EditManager::instance().currentContext();
    m_editor->setImage(context.renderer->loadedSource(), IccProfileManager::instance().findProfileOrDefault(
                                                             context.settings.source.icc_profile));
    m_editor->setCropSettings(context.settings.crop);
}
