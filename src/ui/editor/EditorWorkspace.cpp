/*
 * Puts the editor's widgets into the sections and columns of the base layout. The centre column is
 * filled from top to bottom, so the order of the calls is the order on the screen: canvas,
 * resizer, strip, status bar. The strip's height goes from the UI state to the widget at the
 * start, and back to the state after a drag.
 */
#include "ui/editor/EditorWorkspace.h"

#include "app/UIStateService.h"
#include "ui/editor/ClientPanel.h"
#include "ui/editor/EditorStatusBar.h"
#include "ui/editor/EditorToolbar.h"
#include "ui/editor/FunctionPanel.h"
#include "ui/editor/ToolsPanel.h"
#include "ui/editor/UtilityPanel.h"

#include <algorithm>

namespace {
constexpr int columnWidth = 250;
constexpr int minStripHeight = 117;
constexpr int maxStripHeight = 200;

void addColumn(QVBoxLayout& layout, QWidget* column) {
    column->setFixedWidth(columnWidth);
    column->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
    layout.addWidget(column);
}
} // namespace

EditorWorkspace::EditorWorkspace(QWidget* parent)
    : BaseLayoutWorkspace(parent) {
    topSection->addWidget(new EditorToolbar);
    addColumn(*leftColumn, new FunctionPanel);
    leftColumn->addSpacing(4);
    addColumn(*rightColumn, new ToolsPanel);

    centerColumn->addWidget(new ClientPanel);
    addUtilityPanel();
    centerColumn->addWidget(new EditorStatusBar);
}

void EditorWorkspace::addUtilityPanel() {
    auto* const strip = new UtilityPanel;
    // The resizer gets the same limits as the clamp below, so a drag can't store a height that the
    // next start would change.
    auto* const resizer = new PanelResizer(strip, minStripHeight, maxStripHeight, this);
    strip->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // The stored height may lie outside the limits: 90 becomes 117, and 300 becomes 200.
    strip->setFixedHeight(
        std::clamp(uiState().editor.panels.utilityPanelHeight, minStripHeight, maxStripHeight));
    centerColumn->addWidget(resizer);
    centerColumn->addWidget(strip);
    connect(resizer, &PanelResizer::resizeFinished, this, [](int height) {
        UIStateService::instance().change(
            [height](UIState& ui) { ui.editor.panels.utilityPanelHeight = height; });
    });
    // The bar goes with the strip: without filmstrip and scopes there is nothing to resize.
    m_subscriptions += UIStateService::instance().stateSubject.subscribe([=](const UIState& state) {
        const bool needed = UtilityPanel::showsFilmstrip(state) || UtilityPanel::showsInspector(state);
        strip->setVisible(needed);
        resizer->setVisible(needed);
    });
}
