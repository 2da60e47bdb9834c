/*
 * Builds the canvas and the crop editor once, gives both the whole panel and shows exactly one of
 * them, as the crop mode in the UI state says.
 */
#include "ui/editor/ClientPanel.h"

#include "app/UIStateService.h"
#include "ui/crop/CropWrapper.h"
#include "ui/editor/EditorImageView.h"

#include <QHBoxLayout>

ClientPanel::ClientPanel(QWidget* parent)
    : QWidget(parent) {
    // Created without a parent: adding them to the layout of this panel makes it their owner.
    auto* const canvas = new EditorImageView;
    auto* const crop = new CropWrapper;
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    for (QWidget* const view : std::initializer_list<QWidget*>{canvas, crop}) {
        view->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
        layout->addWidget(view);
    }
    // Hiding one view leaves its space to the other, since both expand.
    m_subscriptions += UIStateService::instance().follow([](const UIState& ui) { return ui.editor.cropMode; },
                                                         [=](bool cropping) {
                                                             canvas->setVisible(!cropping);
                                                             crop->setVisible(cropping);
                                                         });
}
