#pragma once

#include <QDialog>
#include <QLabel>
#include <QTimer>

/// Asks the user to wait while the GPU's kernels are compiled. The owner closes it.
class GpuCompileDialog : public QDialog {
    Q_OBJECT

public:
    explicit GpuCompileDialog(QWidget* parent = nullptr);

    /// The user can't close it.
    void reject() override {}

private:
    void tick();

    QLabel* const m_dots;
    QTimer m_timer{this};
    int m_ticks = 0;
};
