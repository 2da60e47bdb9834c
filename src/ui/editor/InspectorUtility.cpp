/*
 * Puts the scope panel into a utility tool and fills its header with a list of modes and the
 * colour values. A choice in the list goes straight to the panel, and pixel probes go from
 * EditManager to the bar.
 */
#include "ui/editor/InspectorUtility.h"

#include "app/CommandKeys.h"
#include "ui/editor/InspectorPanel.h"
#include "ui/editor/PixelInfoBar.h"

InspectorUtility::InspectorUtility()
    : UtilityTool(new InspectorPanel, ck::editor::view::HideInspector) {
    auto* const panel = findChild<InspectorPanel*>();
    auto* const modes = new ComboBox;
    modes->setObjectName(QStringLiteral("InspectorModeComboBox"));
    // The order has to follow the numbers of ScopeMode, because the index is cast to it and back.
    modes->addItems({tr("Histogram"), tr("Waveform"), tr("Parade")});
    modes->setCurrentIndex(static_cast<int>(InspectorPanel::mode()));
    // The activated signal comes only from the user, so setting the index in code saves nothing.
    connect(modes, &QComboBox::activated, panel,
            [panel](int index) { panel->setMode(static_cast<ScopeMode>(index)); });

    auto* const probe = new PixelInfoBar;
    header->titleLabel->hide();
    // The box brings its own margin.
    header->layout()->setContentsMargins(0, 0, 10, 0);
    header->leftSection->addWidget(modes);
    header->leftSection->addSpacing(5);
    header->leftSection->addWidget(probe);
    subscriptions += EditManager::instance().subject_PixelProbe.subscribe(
        [probe](const PixelProbe& present) { probe->showProbe(present); });
}
