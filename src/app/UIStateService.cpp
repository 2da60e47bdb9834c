/*
 * Changes the user-interface state and brings it to the subscribers. The state lives in the
 * settings store, so uiState and writableState refer to one object and a write is visible before
 * it is published. Setters write first and publish afterwards, or leave that to the caller. The
 * main window's screen is kept as a snapshot behind an atomic pointer, which other threads may
 * read.
 */
#include "app/UIStateService.h"

#include "app/Host.h"
#include "app/SettingsStore.h"

#include <QScopeGuard>
#include <QScreen>
#include <QWindow>

namespace {
void clearNotices(UIState& state) {
    UIState::Editor& editor = state.editor;
    for (bool* notice : {&editor.zoomModeChanged, &editor.presetsRefresh, &editor.presetListRebuild,
                         &editor.snapshotListRebuild, &editor.viewReset})
        *notice = false;
}
} // namespace

const UIState& uiState() {
    return SettingsStore::instance().settings.ui;
}

UIState& UIStateService::writableState() {
    return SettingsStore::instance().settings.ui;
}

UIStateService& UIStateService::instance() {
    static UIStateService service;
    return service;
}

void UIStateService::publish() {
    // Comes before the check, so the screen is known even while nothing is delivered yet.
    rememberScreen();
    if (!m_ready)
        return;
    // A subscriber may publish too; the subscribers that follow it must still see the notices.
    ++m_publishing;
    // With one nested publication the count goes 1, 2, 1, 0, and the notices are cleared at 0. The
    // guard does this even when a subscriber throws.
    const auto end = qScopeGuard([this] {
        if (--m_publishing == 0)
            clearNotices(writableState());
    });
    stateSubject.publish(uiState());
}

bool UIStateService::isBrowserWorkspace() const {
    return uiState().workspace == workspace::browser;
}

bool UIStateService::isEditorWorkspace() const {
    return uiState().workspace == workspace::editor;
}

void UIStateService::switchToBrowser() {
    change([](UIState& ui) { ui.workspace = workspace::browser; });
}

void UIStateService::switchToEditor() {
    // Written without publishing, since clearEditorSelection publishes: subscribers see the new
    // workspace and the empty selection together.
    writableState().workspace = workspace::editor;
    clearEditorSelection(true);
}

void UIStateService::switchToVariants() {
    change([](UIState& ui) { ui.workspace = workspace::variants; });
}

void UIStateService::switchToFullscreenPreview() {
    change([](UIState& ui) { ui.workspace = workspace::fullscreenPreview; });
}

void UIStateService::clearEditorSelection(bool publishNow) {
    UIState::Editor::Selection& selection = writableState().editor.selection;
    selection.presetId.clear();
    selection.snapshotId.clear();
    if (publishNow)
        publish();
}

bool UIStateService::editorFlag() const {
    return uiState().editor.cropMode;
}

void UIStateService::setEditorFlag(bool cropMode, bool publishNow) {
    UIState::Editor& editor = writableState().editor;
    // An unchanged mode causes neither a view reset nor a publication, even with publishNow.
    if (editor.cropMode == cropMode)
        return;
    editor.cropMode = cropMode;
    editor.viewReset = true;
    if (publishNow)
        publish();
}

void UIStateService::validatePresetSelection() {
    UIState::Editor::Selection& selection = writableState().editor.selection;
    selection.presetSorting = host().listedPresetSorting(selection.presetSorting);
    selection.presetCategory = host().listedPresetCategory(selection.presetCategory);
}

void UIStateService::publishDisplayName(const std::string& screen) {
    rememberScreen();
    displaySubject.publish(screen);
}

void UIStateService::setMainWindow(QWidget* window) {
    m_mainWindow = window;
    rememberScreen();
}

void UIStateService::rememberScreen() {
    // The pointer is null once the widget is destroyed, and the handle is null until a native
    // window exists. Both cases end in a default Screen, with an empty name and ratio 2.
    const QWindow* const window = m_mainWindow ? m_mainWindow->windowHandle() : nullptr;
    const QScreen* const screen = window ? window->screen() : nullptr;
    // Replaced as a whole, so a reader on another thread can't meet a half-written name.
    m_screen = std::make_shared<const Screen>(
        screen ? Screen{screen->name().toStdString(), static_cast<float>(screen->devicePixelRatio())}
               : Screen{});
}

std::string UIStateService::mainWindowScreenName() const {
    return m_screen.load()->name;
}

float UIStateService::devicePixelRatio() const {
    return m_screen.load()->devicePixelRatio;
}

void UIStateService::showNotification(const std::string& text) {
    notificationSubject.publish(text);
    host().showToast(text, 2000);
}
