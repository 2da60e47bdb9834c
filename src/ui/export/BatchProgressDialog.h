#pragma once

#include <QDialog>
#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QTimer>

/// Shows how far the running export is, and stays until the user closes it after the end.
class BatchProgressDialog : public QDialog {
    Q_OBJECT

public:
    BatchProgressDialog();

    // Escape and the window's own button don't end an export.
    void accept() override {}
    void reject() override {}

private:
    void poll();
    void showEnd(const QString& text);
    void showFailures();
    void stopOrClose();
    void revealDestination();

    QLabel* const m_status;
    QPushButton* const m_stop;
    QPushButton* const m_reveal;
    QPlainTextEdit* const m_failures; ///< a line for each image that was not written
    QTimer m_timer;
};
