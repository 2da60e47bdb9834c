/*
 * Builds the dialog and carries a test from start to end. start() locks the inputs, starts the
 * timer and lets the derived begin() launch workers; the timer then calls refresh() until as many
 * workers have ended as were started. Stopping is cooperative: requestStop() sets a flag that the
 * work has to check through isStopRequested(). endWork() joins the threads and frees the controls
 * again, whether the test ran out or the dialog is closed.
 */
#include "ui/dialogs/DeviceTestDialog.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Stopwatch.h"
#include "app/StyleSheet.h"
#include "engine/OrvitoneProcessor.h"

#include <QHeaderView>

DeviceTestDialog::DeviceTestDialog(Texts texts, QSize size, int refreshMs, QWidget* parent)
    : QDialog(parent)
    , m_texts(std::move(texts))
    , m_status(new QLabel(tr("Ready")))
    , m_start(new QPushButton(tr("Start")))
    , m_stop(new QPushButton(tr("Stop"))) {
    setWindowTitle(m_texts.title);
    resize(size);
    setStyleSheet(appStyleSheet());
    setProperty("utilityToolBody", true);

    auto* const deviceRow = new QHBoxLayout;
    addInput(deviceRow, tr("GPU Device:"), m_device);
    deviceRow->setStretchFactor(m_device, 1);
    for (const DeviceEntry& device : DeviceManager::instance().devices())
        m_device->addItem(QString::fromStdString(device.name), QVariant::fromValue<quint64>(device.handle));

    table->setEditTriggers(QTableWidget::NoEditTriggers);
    table->setSelectionMode(QTableWidget::NoSelection);
    table->setFocusPolicy(Qt::NoFocus);
    table->verticalHeader()->hide();
    table->setColumnCount(static_cast<int>(m_texts.columns.size()));
    table->setHorizontalHeaderLabels(m_texts.columns);
    table->horizontalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents);
    table->horizontalHeader()->setStretchLastSection(true);

    auto* const buttons = new QHBoxLayout;
    auto* const close = new QPushButton(tr("Close"));
    buttons->addStretch();
    for (QPushButton* button : {m_start, m_stop, close})
        buttons->addWidget(button);

    auto* const layout = new QVBoxLayout(this);
    inputs->addLayout(deviceRow);
    layout->addLayout(inputs);
    layout->addWidget(m_status);
    layout->addWidget(table, 1);
    layout->addLayout(footer);
    layout->addLayout(buttons);

    m_timer.setInterval(refreshMs);
    setRunning(false);
    connect(m_start, &QPushButton::clicked, this, &DeviceTestDialog::start);
    connect(m_stop, &QPushButton::clicked, this, &DeviceTestDialog::requestStop);
    connect(close, &QPushButton::clicked, this, &DeviceTestDialog::close);
    connect(&m_timer, &QTimer::timeout, this, &DeviceTestDialog::refresh);
}

// Closing blocks until endWork() has joined the workers, since they use this dialog.
void DeviceTestDialog::done(int result) {
    endWork();
    QDialog::done(result);
}

void DeviceTestDialog::addInput(QBoxLayout* row, const QString& caption, ComboBox* input) {
    row->addWidget(new QLabel(caption));
    row->addWidget(input);
    m_inputs.push_back(input);
}

void DeviceTestDialog::setText(int row, int column, const QString& text) {
    setCell(row, column, text, Qt::AlignCenter);
}

void DeviceTestDialog::setNumber(int row, int column, const QString& number) {
    setCell(row, column, number, Qt::AlignRight | Qt::AlignVCenter);
}

void DeviceTestDialog::setCell(int row, int column, const QString& text, Qt::Alignment alignment) {
    auto* const cell = new QTableWidgetItem(text);
    cell->setTextAlignment(alignment);
    // The table owns the cell and deletes the one it replaces, so a refresh may set new cells each
    // time.
    table->setItem(row, column, cell);
}

void DeviceTestDialog::setRunning(bool running) {
    m_start->setEnabled(!running);
    m_stop->setEnabled(running);
    for (QWidget* input : m_inputs)
        input->setEnabled(!running);
    running ? m_timer.start() : m_timer.stop();
}

void DeviceTestDialog::start() {
    m_stopRequested = false;
    // A failed pass is counted here and needs no message.
    AppRuntime::instance().setQuietErrors(true);
    // Must come before begin(): endWork() takes the active timer as the sign of a running test and
    // would otherwise leave the workers unjoined.
    setRunning(true);
    m_status->setText(m_texts.running);
    begin(m_device->count() > 0 ? m_device->currentData().toULongLong() : orvitone::device::none);
    showResults();
}

void DeviceTestDialog::refresh() {
    showResults();
    // With no worker started both counts are 0, so the test ends at the first refresh.
    if (m_endedWorkers == m_workers.size()) {
        endWork();
        m_status->setText(ending());
    } else if (!m_stopRequested)
        isOver() ? requestStop() : m_status->setText(progress());
}

void DeviceTestDialog::requestStop() {
    m_stopRequested = true;
    m_stop->setEnabled(false);
    m_status->setText(m_texts.stopping);
}

// The count goes up last, when the work has returned. An exception that leaves the work would end
// the program, so the work must catch its own.
void DeviceTestDialog::startWorker(std::function<void()> work) {
    m_workers.emplace_back([this, work = std::move(work)] {
        const BackgroundWorkerScope scope;
        work();
        ++m_endedWorkers;
    });
}

// Does nothing unless a test runs, so done() and then a destructor may both call it.
void DeviceTestDialog::endWork() {
    if (!m_timer.isActive())
        return;
    // The stop is set only when a worker is still busy, so a test that ran to its end leaves the
    // flag as it was for ending().
    if (m_endedWorkers < m_workers.size())
        m_stopRequested = true;
    // Destroying a jthread joins it. The counter is cleared only afterwards, when no worker is
    // left to raise it.
    m_workers.clear();
    m_endedWorkers = 0;
    setRunning(false);
    AppRuntime::instance().clearHoldFlag();
    AppRuntime::instance().setQuietErrors(false);
}

// OpenCV takes rows before columns. Four floats take 16 bytes a pixel, so 8192 x 5120 needs 640
// MiB.
cv::Mat DeviceTestDialog::makePicture(QSize size) {
    return {size.height(), size.width(), CV_32FC4, cv::Scalar(0.2, 0.3, 0.4, 1)};
}

std::int64_t DeviceTestDialog::timeFilmPass(OrvitoneProcessor& processor, const orvitone::State& state) {
    // Else nothing would be done after a failure.
    AppRuntime::instance().clearHoldFlag();
    const Stopwatch time("film pass", true);
    processor.filmProcess(state, CV_8U);
    if (processor.outputImage().empty())
        throw std::runtime_error("A GPU operation error has occurred.");
    return time.elapsedMs();
}

orvitone::LentQueue DeviceTestDialog::lendQueue(std::uint64_t device) {
    orvitone::LentQueue queue(orvitone::gpu_device_cache::instance().get_command_queue(device));
    if (!queue)
        throw std::runtime_error("Failed to get command queue");
    return queue;
}
