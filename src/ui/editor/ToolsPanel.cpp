/*
 * Builds the column of edit tools once, in the constructor: the RAW settings, the crop tool, then
 * the film tools in the order in which filmTools() lists them. After that, a subscription to the
 * UI state only switches the visibility of the column and of its RAW tool.
 */
#include "ui/editor/ToolsPanel.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "ui/crop/CropTool.h"
#include "ui/tools/RawSettingsTool.h"
#include "ui/tools/ToolList.h"

#include <QVBoxLayout>

ToolsPanel::ToolsPanel(QWidget* parent)
    : ScrollArea(parent) {
    setFrameStyle(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);
    setWidget(new QWidget);
    auto* const layout = new QVBoxLayout(widget());
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(4);
    auto* const raw = new RawSettingsTool(StylingCode::Single);
    auto* const filmStack = new QVBoxLayout;
    filmStack->setSpacing(0);
    for (const ToolFactory& tool : filmTools())
        filmStack->addWidget(tool.make(tool.place));
    layout->addWidget(raw);
    layout->addWidget(new CropTool(StylingCode::Single));
    layout->addLayout(filmStack);
    layout->addStretch();

    const auto showState = [this, raw](const UIState& state) {
        raw->setVisible(EditManager::instance().currentIsRaw());
        setVisible(!state.editor.panels.tools.empty());
    };
    // Sets the visibility right away, so that it doesn't have to wait for a later change of the
    // state.
    showState(uiState());
    m_subscriptions += UIStateService::instance().stateSubject.subscribe(showState);
}
