#pragma once

#include "engine/DeviceManager.h"
#include "states/State.h"
#include "ui/kit/Controls.h"

#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <QTableWidget>
#include <QTimer>
#include <QVBoxLayout>
#include <atomic>
#include <opencv2/core.hpp>
#include <thread>

class OrvitoneProcessor;

/// The frame of the dialogs that try a GPU: workers give made-up pictures the film look, and a table shows
/// how long that takes.
class DeviceTestDialog : public QDialog {
    Q_OBJECT

public:
    /// Waits for the passes that are running.
    void done(int result) override;

protected:
    struct Texts {
        QString title, running, stopping;
        QStringList columns;
    };
    DeviceTestDialog(Texts texts, QSize size, int refreshMs, QWidget* parent);

    /// Empties the results and starts the workers.
    virtual void begin(std::uint64_t device) = 0;
    virtual void showResults() = 0;
    /// Whether the test ends by itself, once its passes have.
    virtual bool isOver() const { return false; }
    /// While the test runs.
    virtual QString progress() const { return m_texts.running; }
    virtual QString ending() const { return tr("Done"); }

    /// A control that can't be used during a test.
    void addInput(QBoxLayout* row, const QString& caption, ComboBox* input);
    void setText(int row, int column, const QString& text);
    void setNumber(int row, int column, const QString& number);

    void startWorker(std::function<void()> work);
    void requestStop();
    bool isStopRequested() const { return m_stopRequested; }
    /// What derives from this must do it before its members go.
    void endWork();

    static cv::Mat makePicture(QSize size);
    /// In milliseconds; throws when it fails.
    static std::int64_t timeFilmPass(OrvitoneProcessor& processor, const orvitone::State& state);
    /// Throws when the device lends none.
    static orvitone::LentQueue lendQueue(std::uint64_t device);

    QVBoxLayout* const inputs = new QVBoxLayout;
    QTableWidget* const table = new QTableWidget;
    QVBoxLayout* const footer = new QVBoxLayout;

private:
    void start();
    void refresh();
    void setRunning(bool running);
    void setCell(int row, int column, const QString& text, Qt::Alignment alignment);

    const Texts m_texts;
    ComboBox* const m_device = new ComboBox;
    std::vector<QWidget*> m_inputs;
    QLabel* const m_status;
    QPushButton* const m_start;
    QPushButton* const m_stop;
    QTimer m_timer;
    std::atomic<bool> m_stopRequested = false;
    std::vector<std::jthread> m_workers;
    std::atomic<std::size_t> m_endedWorkers = 0;
};
