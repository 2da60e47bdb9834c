#include "ui/editor/ToolsPanel.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "ui/crop/CropTool.h"
#include "ui/tools/RawSettingsTool.h"
#include "ui/tools/ToolList.h"

namespace {
constexpr int gap = 4;
} // namespace

ToolsPanel::ToolsPanel(QWidget* parent)
    : ScrollArea(parent) {
    setFrameStyle(QFrame::NoFrame);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setWidgetResizable(true);

    auto* const column = new QWidget;
    auto* const layout = new QVBoxLayout(column);
    layout->setAlignment(Qt::AlignTop);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    QWidget* const raw = new QWidget;
    auto* const rawLayout = new QVBoxLayout(raw);
    rawLayout->setContentsMargins(0, 0, 0, gap);
    rawLayout->addWidget(new RawSettingsTool(StylingCode::Single));
    raw->hide();
    layout->addWidget(raw);
    layout->addWidget(new CropTool(StylingCode::Single));
    layout->addSpacing(gap);
    for (const ToolFactory& factory : filmTools())
        layout->addWidget(factory.make(factory.place));
    setWidget(column);

    UIStateService& state = UIStateService::instance();
    m_subscriptions += state.stateSubject.subscribe(
        [raw](const UIState&) { raw->setVisible(EditManager::instance().currentIsRaw()); });
    m_subscriptions += state.follow([](const UIState& ui) { return !ui.editor.panels.tools.empty(); },
                                    [this](bool shown) { setVisible(shown); });
}
