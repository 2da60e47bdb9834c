/*
 * Measures the shown image in the background and passes the result to the histogram or the
 * waveform widget. Edits, new sources, state changes and showing the panel restart one timer; its
 * timeout calls startScope, which records what the scope will be based on and starts a worker. The
 * worker posts its answer to finishScope. One worker runs at a time: requests that come up
 * meanwhile only set a flag, and finishScope then starts once more with the newest state.
 */
#include "ui/editor/InspectorPanel.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "states/Profiles.h"

#include <QHBoxLayout>
#include <QScopeGuard>

namespace {
constexpr int pauseMs = 150;

// Works on a copy of the state, so switching off the clipping colours keeps them out of the scope
// and leaves the edits alone.
orvitone::State stateToMeasure(bool showsEdits) {
    orvitone::State state =
        showsEdits ? EditManager::instance().currentEditSettings()->state : orvitone::makeDefaultState();
    state.output.clipping_colors.enabled = false;
    return state;
}
} // namespace

bool InspectorPanel::Basis::operator==(const Basis& other) const {
    // While it is held, no other picture gets its memory.
    return picture.data == other.picture.data && edit == other.edit && showsEdits == other.showsEdits &&
           mode == other.mode;
}

InspectorPanel::InspectorPanel(QWidget* parent)
    : QWidget(parent) {
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_histogram);
    layout->addWidget(m_waveform);
    showMode();

    m_delay.setSingleShot(true);
    m_delay.setInterval(pauseMs);
    connect(&m_delay, &QTimer::timeout, this, &InspectorPanel::startScope);
    EditManager& manager = EditManager::instance();
    m_subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings&) {
        // Makes the next basis differ from the last one even if the picture is the same.
        ++m_edit;
        requestScope();
    });
    m_subscriptions += manager.gotSource_JustCropped.subscribe([this](int) { requestScope(); });
    // With an empty basis finishScope drops an answer that is still on its way, so it isn't shown
    // for the next image.
    m_subscriptions += manager.contextDeactivated.subscribe([this](int) { m_basis = {}; });
    m_subscriptions += manager.gotNoSource.subscribe([this](int) {
        if (EditManager::instance().currentContext().renderer->sourceSize().empty())
            showMode();
    });
    // This comes with any change of the UI state; if nothing the scope depends on has changed,
    // startScope stops at the equal basis.
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState&) { requestScope(); });
}

// The setting is a plain number: 0 and 2 have their own modes, and whatever else is stored means
// the waveform.
ScopeMode InspectorPanel::mode() {
    switch (SettingsStore::instance().settings.system.showWaveform) {
    case 0:
        return ScopeMode::Histogram;
    case 2:
        return ScopeMode::Parade;
    default:
        return ScopeMode::Waveform;
    }
}

void InspectorPanel::setMode(ScopeMode mode) {
    SettingsStore::instance().settings.system.showWaveform = static_cast<int>(mode);
    SettingsStore::instance().saveAll();
    showMode();
    // Forgetting the basis drops the answer of a worker still busy with the old mode. The new
    // scope starts at once, without the pause.
    m_basis = {};
    startScope();
}

void InspectorPanel::showMode() {
    const bool histogram = mode() == ScopeMode::Histogram;
    m_histogram->setVisible(histogram);
    m_waveform->setVisible(!histogram);
    // Not what another mode or image has left.
    m_histogram->setHistogram({4, 256});
    m_waveform->setImage({});
}

void InspectorPanel::showEvent(QShowEvent*) {
    requestScope();
}

void InspectorPanel::startScope() {
    EditManager& manager = EditManager::instance();
    // A hidden panel forgets its basis, so it measures anew when it is shown again.
    if (!isVisible())
        m_basis = {};
    // The order counts: the GPU is asked about last, so no message appears for a panel that is
    // hidden or has no image.
    if (!isVisible() || !manager.hasActiveRenderer() || !showNoGpuDeviceMessage())
        return;
    if (m_running) {
        m_again = true;
        return;
    }
    const Renderer& renderer = *manager.currentContext().renderer;
    // Starts the timer again, which amounts to another try after 150 ms.
    if (renderer.isViewportAwaited())
        return requestScope();
    const bool showsEdits = uiState().editor.previewEdits && !uiState().editor.showOriginal;
    Basis basis{renderer.croppedSource(), m_edit, showsEdits, mode()};
    if (basis.picture.empty() || basis == m_basis)
        return;

    // The worker gets copies of the basis and the state, so later edits can't change what it
    // measures.
    const auto work = [this, answer = m_mailbox.address(), basis, state = stateToMeasure(showsEdits)] {
        std::optional<Scope> scope;
        // The guard posts an answer even if makeScope throws. Without one m_running would stay set
        // and no scope would ever start again. It is declared after scope, so it runs while scope
        // still exists.
        const auto end =
            qScopeGuard([&] { answer.post([this, result = std::move(scope)] { finishScope(result); }); });
        scope = makeScope(basis.picture, state, basis.mode);
    };
    BackgroundWorkers::instance().start(work);
    // Moved only now, as the worker's copy was taken above.
    m_basis = std::move(basis);
    m_running = true;
}

void InspectorPanel::finishScope(const std::optional<Scope>& scope) {
    m_running = false;
    // An answer counts only if its mode is still the chosen one and the basis hasn't been cleared.
    // Otherwise the widgets keep what they show.
    if (scope && scope->mode == mode() && !m_basis.picture.empty()) {
        m_histogram->setHistogram(scope->histogram);
        m_waveform->setImage(scope->image);
    }
    // The flag is cleared before the new start, which may set it again.
    if (std::exchange(m_again, false))
        startScope();
}
