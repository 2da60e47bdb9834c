#pragma once

#include "app/Mailbox.h"
#include "app/Subject.h"
#include "ui/editor/HistogramWidget.h"
#include "ui/editor/Scopes.h"
#include "ui/editor/WaveformWidget.h"

#include <QTimer>

/// Shows a scope of the active image with its film look. It is made in the background, once the user has
/// paused: the picture being edited has the GPU first.
class InspectorPanel final : public QWidget {
    Q_OBJECT

public:
    explicit InspectorPanel(QWidget* parent = nullptr);

    static ScopeMode mode();
    void setMode(ScopeMode mode);

protected:
    void showEvent(QShowEvent* event) override;

private:
    /// What a scope depends on.
    struct Basis {
        cv::Mat picture;
        int edit = 0;
        bool showsEdits = true;
        ScopeMode mode = ScopeMode::Histogram;

        bool operator==(const Basis& other) const;
    };

    void requestScope() { m_delay.start(); }
    void startScope();
    void finishScope(const std::optional<Scope>& scope);
    void showMode();

    HistogramWidget* const m_histogram = new HistogramWidget;
    WaveformWidget* const m_waveform = new WaveformWidget;
    int m_edit = 0; ///< counts the edits published
    Basis m_basis;  ///< of the latest scope begun
    bool m_running = false;
    bool m_again = false; ///< there was a request meanwhile
    QTimer m_delay;
    Subscriptions m_subscriptions;
    Mailbox m_mailbox;
};
