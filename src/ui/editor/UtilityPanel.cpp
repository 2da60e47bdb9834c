/*
 * Lays out inspector, resizer and filmstrip in one row and decides from the UI state which of them
 * are visible. A finished drag of the resizer writes the width to the state, and showState()
 * applies the state's width to the inspector.
 */
#include "ui/editor/UtilityPanel.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"

namespace {
constexpr int minInspectorWidth = 340;
constexpr int maxInspectorWidth = 800;
constexpr double maxInspectorShare = 0.75;
} // namespace

// The resizer gets the inspector in the initializer list, which needs m_inspector to stay declared
// before m_resizer.
UtilityPanel::UtilityPanel(QWidget* parent)
    : QWidget(parent)
    , m_resizer(new VerticalPanelResizer(m_inspector, minInspectorWidth, maxInspectorWidth, maxInspectorShare,
                                         this)) {
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_inspector);
    layout->addWidget(m_resizer);
    layout->addWidget(m_filmstrip);
    m_filmstrip->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    m_inspector->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);

    connect(m_resizer, &VerticalPanelResizer::resizeFinished, this, [](int width) {
        UIStateService::instance().change(
            [width](UIState& ui) { ui.editor.panels.inspectorPanelWidth = width; });
    });
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState& state) { showState(state); });
    showState(uiState());
}

bool UtilityPanel::showsFilmstrip(const UIState& state) {
    // A single image gets no filmstrip, even when the panel is switched on.
    return state.editor.panels.filmstrip && EditManager::instance().contexts().size() > 1;
}

bool UtilityPanel::showsInspector(const UIState& state) {
    return state.editor.panels.histogram && !state.editor.cropMode;
}

void UtilityPanel::showState(const UIState& state) {
    const bool filmstrip = showsFilmstrip(state);
    const bool inspector = showsInspector(state);
    m_filmstrip->setVisible(filmstrip);
    m_inspector->setVisible(inspector);
    m_resizer->setVisible(filmstrip && inspector);
    if (inspector && filmstrip) {
        // The stored width may lie outside the limits: 200 becomes 340, and 1000 becomes 800.
        m_inspector->setFixedWidth(
            std::clamp(state.editor.panels.inspectorPanelWidth, minInspectorWidth, maxInspectorWidth));
        m_resizer->applyLimits();
    } else if (inspector) {
        // Alone, the inspector takes the whole row, so the fixed width from an earlier pass, which
        // set both minimum and maximum, has to be lifted.
        m_inspector->setMinimumWidth(0);
        m_inspector->setMaximumWidth(QWIDGETSIZE_MAX);
    }
}

void UtilityPanel::resizeEvent(QResizeEvent*) {
    // isHidden() only tells of the resizer's own flag, so the limits also apply while a parent
    // isn't shown yet.
    if (!m_resizer->isHidden())
        m_resizer->applyLimits();
}
