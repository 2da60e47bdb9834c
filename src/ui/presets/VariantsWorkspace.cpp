/*
 * Builds the preset comparison screen from a toolbar and a list, where the toolbar keeps its
 * caption button in step with the shared UI state in both directions and leaves its cancel button
 * to the command manager.
 */
#include "ui/presets/VariantsWorkspace.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "ui/presets/VariantsList.h"

#include <QPushButton>

VariantsToolbar::VariantsToolbar(QWidget* parent)
    : BaseToolbar(parent) {
    auto* const captions = new QPushButton;
    captions->setCheckable(true);
    captions->setProperty("class", QStringLiteral("previewOriginalButton"));
    captions->setToolTip(tr("Show Film Preset captions"));
    leftSection->addWidget(captions);
    connect(captions, &QPushButton::clicked, this, [](bool shown) {
        UIStateService::instance().change([=](UIState& ui) { ui.showPresetCaptions = shown; });
    });
    // The state may also change elsewhere, so the button follows it. setChecked doesn't emit
    // clicked, so this never sets off the handler above again.
    subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.showPresetCaptions; },
                                          [=](bool shown) { captions->setChecked(shown); });

    auto* const cancel = new QPushButton(tr("Cancel"));
    rightSection->addWidget(cancel);
    CommandManager::instance().addControl(ck::variants::Cancel, cancel);
}

VariantsWorkspace::VariantsWorkspace(QWidget* parent)
    : BaseLayoutWorkspace(parent) {
    topSection->addWidget(new VariantsToolbar);
    centerColumn->addWidget(new VariantsList, 1);
}
