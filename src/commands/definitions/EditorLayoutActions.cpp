/*
 * Decides which parts of the editor are visible and how the editor is left. The panel actions edit
 * UIState::Editor::Panels through changePanels. Next to the visible values it holds remembered
 * ones (last and saved), from which the toggles bring back an earlier layout. The histogram,
 * filmstrip and status bar together form the utility panel, which is hidden and restored as one.
 */
#include "app/UIStateService.h"
#include "commands/definitions/EditorActions.h"
#include "engine/EditManager.h"
#include "ui/dialogs/Dialogs.h"

namespace {
using Panels = UIState::Editor::Panels;

// Runs the whole edit inside one change, so an action that sets several fields makes them known
// together.
template <class Edit>
void changePanels(Edit edit) {
    UIStateService::instance().change([&](UIState& ui) { edit(ui.editor.panels); });
}

// Finalizing comes first: if it fails, the editor stays open with its crop mode untouched. The
// flag is cleared before the switch, so the crop mode doesn't outlast the editor.
bool leaveEditor(bool save) {
    if (!EditManager::instance().finalizeEdit(save))
        return false;
    UIStateService::instance().setEditorFlag(false, true);
    UIStateService::instance().switchToBrowser();
    return true;
}

bool filmstripHasItems() {
    EditManager& manager = EditManager::instance();
    return manager.hasActiveRenderer() && manager.contexts().size() > 1;
}

// A filmstrip with fewer than two images doesn't count, even if its flag is set. With one image
// and just that flag on, the panel counts as hidden, and the next toggle restores it instead of
// hiding it.
bool utilityPanelShown(const Panels& panels) {
    return panels.histogram || (panels.filmstrip && filmstripHasItems()) || panels.statusBar;
}

// Call it while something is shown; a second call in a row would overwrite the saved layout with
// three times false.
void hideUtilityParts(Panels& panels) {
    panels.savedHistogram = std::exchange(panels.histogram, false);
    panels.savedFilmstrip = std::exchange(panels.filmstrip, false);
    panels.savedStatusBar = std::exchange(panels.statusBar, false);
}

void restoreUtilityParts(Panels& panels) {
    panels.histogram = panels.savedHistogram;
    panels.filmstrip = panels.savedFilmstrip;
    panels.statusBar = panels.savedStatusBar;
    // If nothing visible was saved, everything is turned on, or the toggle would seem to do
    // nothing.
    if (!utilityPanelShown(panels))
        panels.histogram = panels.filmstrip = panels.statusBar = true;
    // With several images the filmstrip comes back even if it was saved as hidden: a saved
    // histogram alone returns as histogram and filmstrip.
    panels.filmstrip |= filmstripHasItems();
}
} // namespace

bool actions::closeEditorApply() {
    return leaveEditor(true);
}

bool actions::closeEditorCancel() {
    if (!EditManager::instance().anyModified())
        return leaveEditor(false);
    // The order must match that of the button texts below, because the answer is compared with
    // these values.
    enum Choice { Cancel, DontSave, Save };
    const ChoiceResult answer =
        askChoices(QObject::tr("Save changes done in this editing session?"),
                   {QObject::tr("Cancel"), QObject::tr("Don't save"), QObject::tr("Save")});
    // An answer accepted by key counts as Save, whatever the choice says.
    if (answer.choice == Save || answer.acceptedByKey)
        return leaveEditor(true);
    // Cancel ends here with false, and the editor stays open.
    return answer.choice == DontSave && leaveEditor(false);
}

void actions::toggleEditorFunctionPanel() {
    changePanels([](Panels& panels) {
        if (panels.function.empty())
            panels.function = panels.lastFunction;
        else
            panels.lastFunction = std::exchange(panels.function, {});
    });
}

void actions::toggleEditorToolsPanel() {
    changePanels([](Panels& panels) { panels.tools = panels.tools.empty() ? "Tools" : ""; });
}

void actions::toggleInspector() {
    changePanels([](Panels& panels) { panels.histogram = !panels.histogram; });
}

void actions::toggleClipping() {
    UIStateService::instance().change([](UIState& ui) { ui.settings.clipping = !ui.settings.clipping; });
    // The film stage draws the warning; nothing was edited.
    EditManager& manager = EditManager::instance();
    if (EditSettings* const settings = manager.currentEditSettings()) {
        settings->changeLevel = RENDER_STATE;
        settings->noHistory = settings->fromTool = true;
        manager.fire_EditSettings(false, true);
    }
}

void actions::showOriginalPreview() {
    UIStateService::instance().change([](UIState& ui) { ui.editor.showOriginal = true; });
}

void actions::hideOriginalPreview() {
    UIStateService::instance().change([](UIState& ui) { ui.editor.showOriginal = false; });
}

void actions::toggleCropTool() {
    UIStateService& service = UIStateService::instance();
    service.setEditorFlag(!service.editorFlag(), true);
}

void actions::showPresetsPanel() {
    changePanels([](Panels& panels) { panels.function = panels.lastFunction = functionPage::presets; });
}

void actions::showSnapshotsPanel() {
    changePanels([](Panels& panels) { panels.function = panels.lastFunction = functionPage::snapshots; });
}

void actions::hideEditorFunctionPanel() {
    changePanels([](Panels& panels) { panels.function.clear(); });
}

void actions::toggleEditorMaximize() {
    changePanels([](Panels& panels) {
        // One visible part is enough to count as not maximized. With just the tools open, the
        // first call hides them and remembers an empty function page, so the second call brings
        // back the tools without a page.
        if (panels.function.empty() && panels.tools.empty() && !utilityPanelShown(panels)) {
            panels.function = panels.lastFunction;
            panels.tools = panels.lastTools;
            restoreUtilityParts(panels);
        } else {
            panels.lastFunction = std::exchange(panels.function, {});
            panels.lastTools = std::exchange(panels.tools, {});
            hideUtilityParts(panels);
        }
    });
}

void actions::toggleUtilityPanel() {
    changePanels([](Panels& panels) {
        if (utilityPanelShown(panels))
            hideUtilityParts(panels);
        else
            restoreUtilityParts(panels);
    });
}

void actions::hideInspector() {
    // Clears the saved value too, so that restoring the panel doesn't bring the histogram back
    // while another saved part is on.
    changePanels([](Panels& panels) { panels.histogram = panels.savedHistogram = false; });
}

void actions::hideFilmstrip() {
    changePanels([](Panels& panels) { panels.filmstrip = panels.savedFilmstrip = false; });
}

void actions::toggleFilmstrip() {
    // The right side is read before either flag is written, so both get the opposite of the old
    // visible value.
    changePanels([](Panels& panels) { panels.filmstrip = panels.savedFilmstrip = !panels.filmstrip; });
}

void actions::showEditorStatusBar() {
    changePanels([](Panels& panels) { panels.statusBar = true; });
}

void actions::hideEditorStatusBar() {
    changePanels([](Panels& panels) { panels.statusBar = false; });
}

void actions::toggleLargeThumbnails() {
    UIStateService::instance().change([](UIState& ui) {
        ui.editor.tools.largeThumbnails = !ui.editor.tools.largeThumbnails;
        // Both lists are marked for a rebuild, as the thumbnail size concerns presets and
        // snapshots alike.
        ui.editor.presetListRebuild = ui.editor.snapshotListRebuild = true;
    });
}
