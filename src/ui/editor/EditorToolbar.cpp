/*
 * Fills the three sections of the editor's toolbar and keeps the buttons in step with the UI
 * state. Most buttons are tied to a command key through the CommandManager; preview and zoom also
 * write the UI state themselves when clicked. The way back is showState, which sets the checks
 * from each published state, whoever has changed it. The sections have to be filled before the
 * constructor subscribes, because showState uses the button pointers they set.
 */
#include "ui/editor/EditorToolbar.h"

#include "app/CommandKeys.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "commands/Menu.h"
#include "engine/EditManager.h"
#include "ui/dialogs/UpdateCheck.h"

EditorToolbar::EditorToolbar(QWidget* parent)
    : BaseToolbar(parent) {
    fillLeft();
    fillCenter();
    fillRight();
    subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState& state) { showState(state); });
}

// The command may be null for a button whose caller connects the click itself, as the export
// button does.
IconButton* EditorToolbar::addIcon(QHBoxLayout* section, const char* iconId, const char* command,
                                   bool checkable) {
    auto* const button = new IconButton("iconButton44", iconId);
    button->setCheckable(checkable);
    section->addWidget(button);
    if (command)
        CommandManager::instance().addControl(command, button);
    return button;
}

// The button gets an object name but neither text nor icon here.
void EditorToolbar::addText(const QString& name, const char* command) {
    auto* const button = new QPushButton;
    button->setObjectName(name);
    rightSection->addWidget(button);
    CommandManager::instance().addControl(command, button);
}

void EditorToolbar::fillLeft() {
    // The ids are the very strings that the UI state holds for the open function panel, which lets
    // showState compare and set them directly.
    m_pages = new ButtonRowSwitch({{functionPage::presets, tr("Films").toStdString()},
                                   {functionPage::snapshots, tr("Snapshots").toStdString()}},
                                  115, "");
    CommandManager& commands = CommandManager::instance();
    commands.addControl(ck::editor::view::ShowPresetsPanel, m_pages->buttonFor(functionPage::presets));
    commands.addControl(ck::editor::view::ShowShowSnapshotsPanel,
                        m_pages->buttonFor(functionPage::snapshots));
    leftSection->addSpacing(4);
    leftSection->addWidget(m_pages);
    leftSection->addSpacing(4);
    auto* const settings = addIcon(leftSection, "settingsButton", ck::global::ShowSettings);
    const auto showBadge = [settings](bool updateAvailable) {
        // A style sheet rule that depends on a property isn't evaluated again when the property
        // changes, so the button has to be polished anew.
        settings->setProperty("updateAvailable", updateAvailable);
        repolish(settings);
    };
    connect(&UpdateCheckService::instance(), &UpdateCheckService::updateStateChanged, this, showBadge);
    m_functionPanel = addIcon(leftSection, "panelLeftButton", ck::editor::view::FunctionPanel, true);
    m_filmstrip = addIcon(leftSection, "filmstripButton", ck::editor::view::SwitchFilmstrip, true);
    m_toolsPanel = addIcon(leftSection, "panelRightButton", ck::editor::view::ToolsPanel, true);
    leftSection->addStretch();
}

void EditorToolbar::fillCenter() {
    centerSection->addStretch();
    m_preview = addIcon(centerSection, "previewButton", ck::editor::view::ShowPreview, true);
    m_preview->setObjectName(QStringLiteral("PreviewOriginalButton"));
    // Qt emits clicked for the user's clicks but not for setChecked. With toggled, the update in
    // showState would write the state again.
    connect(m_preview, &QPushButton::clicked, this, [](bool checked) {
        UIStateService::instance().change([checked](UIState& ui) { ui.editor.previewEdits = checked; });
    });
    m_zoom = addIcon(centerSection, "zoomButton", ck::editor::view::FixedZoom, true);
    // 1 and 2 are the canvas's modes for fitting and for actual size. After a free zoom the button
    // is unchecked, so the first click checks it and fits the image, and the next one shows the
    // actual size.
    connect(m_zoom, &QPushButton::clicked, this, [](bool checked) {
        UIStateService::instance().change([checked](UIState& ui) { ui.editor.zoomMode = checked ? 1 : 2; });
    });
    m_histogram = addIcon(centerSection, "histogramButton", ck::editor::view::SwitchInspector, true);
    m_clipping = addIcon(centerSection, "clippingButton", ck::editor::view::SwitchClipping, true);
    centerSection->addStretch();
}

void EditorToolbar::fillRight() {
    rightSection->addStretch();
    addIcon(rightSection, "resetAllButton", ck::editor::edit::ResetAll);
    addIcon(rightSection, "lastSettingsButton", ck::editor::edit::RestoreLastSession);
    addIcon(rightSection, "undoButton", ck::editor::edit::Undo);
    addIcon(rightSection, "redoButton", ck::editor::edit::Redo);
    // Has no fixed command, since what a click does depends on the number of open images.
    m_share = addIcon(rightSection, "shareButton", nullptr);
    m_share->setToolTip(tr("Export"));
    connect(m_share, &QPushButton::clicked, this, &EditorToolbar::share);
    rightSection->addSpacing(4);
    addText(QStringLiteral("CloseEditorButton"), ck::editor::CloseEditor_Cancel);
    rightSection->addSpacing(2);
    addText(QStringLiteral("ApplyEditsButton"), ck::editor::CloseEditor_Apply);
    rightSection->addSpacing(4);
}

void EditorToolbar::showState(const UIState& state) {
    const UIState::Editor& editor = state.editor;
    // The original can be shown for a while without previewEdits being changed, and the preview
    // button has to look unchecked then too.
    const bool showsEdits = editor.previewEdits && !editor.showOriginal;
    // Clipping can be marked only where the edits are shown and no crop is under way.
    const bool canClip = showsEdits && !editor.cropMode;
    m_preview->setChecked(showsEdits);
    m_zoom->setChecked(editor.zoomMode == 1);
    m_functionPanel->setChecked(!editor.panels.function.empty());
    m_toolsPanel->setChecked(!editor.panels.tools.empty());
    // With a single image there is nothing to choose from in a filmstrip.
    m_filmstrip->setVisible(EditManager::instance().contexts().size() > 1);
    m_filmstrip->setChecked(editor.panels.filmstrip);
    // Each change styles all buttons anew.
    if (m_pages->value() != editor.panels.function)
        m_pages->setValue(editor.panels.function);
    m_histogram->setChecked(editor.panels.histogram);
    // While clipping is impossible the button is unchecked and disabled, but the setting itself is
    // not touched. The check returns as soon as clipping is possible again.
    m_clipping->setChecked(canClip && state.settings.clipping);
    m_clipping->setEnabled(canClip);
}

void EditorToolbar::share() {
    // For one image both menu entries would mean the same, so it is exported without asking.
    if (EditManager::instance().contexts().size() == 1)
        return CommandManager::instance().execute(ck::editor::BatchExport_CurrentEditorContext);
    // The point (0, height) is the button's lower left corner, so the menu opens right below it.
    popupContextMenu(
        this, m_share->mapToGlobal(QPoint(0, m_share->height())),
        {{.command = ck::editor::BatchExport_CurrentEditorContext, .title = tr("Export current Image")},
         {.command = ck::editor::BatchExport_AllEditorContexts, .title = tr("Export all Filmstrip Images")}});
}
