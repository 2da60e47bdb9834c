/*
 * Shows the progress of the batch processor and, at its end, the result. A timer polls the
 * processor from the GUI thread, so the worker never touches a widget. The first poll that finds
 * the run stopped or finished calls showEnd(), which ends the polling, turns the stop button into
 * a close button and lists the failures.
 */
#include "ui/export/BatchProgressDialog.h"

#include "app/Files.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "ui/export/BatchProcessor.h"

#include <QHBoxLayout>
#include <QVBoxLayout>

namespace {
// The fold expression adds the widgets from left to right, in the order of the arguments.
template <class... Widgets>
void addCenteredRow(QVBoxLayout* layout, Widgets*... widgets) {
    auto* const row = new QHBoxLayout;
    row->setAlignment(Qt::AlignHCenter);
    (row->addWidget(widgets), ...);
    layout->addLayout(row);
}
} // namespace

BatchProgressDialog::BatchProgressDialog()
    : QDialog(UIStateService::instance().mainWindow())
    , m_status(new QLabel(tr("Starting batch...")))
    , m_stop(new QPushButton(tr("Stop Batch")))
    , m_reveal(new QPushButton(tr("Reveal Destination Folder")))
    , m_failures(new QPlainTextEdit) {
    setWindowTitle(tr("Export progress"));
    setProperty("utilityToolBody", true);
    setWidgetClass(this, QStringLiteral("dialog"), appStyleSheet());
    setFixedSize(400, 130);

    auto* const layout = new QVBoxLayout(this);
    addCenteredRow(layout, m_status);
    addCenteredRow(layout, m_stop, m_reveal);
    for (QPushButton* button : {m_stop, m_reveal})
        button->setFixedWidth(160);
    layout->addWidget(m_failures);
    m_failures->setReadOnly(true);
    m_failures->hide();
    // Shown by poll() only after a run that got through all its images, not after a stopped one.
    m_reveal->hide();

    connect(m_stop, &QPushButton::released, this, &BatchProgressDialog::stopOrClose);
    connect(m_reveal, &QPushButton::clicked, this, &BatchProgressDialog::revealDestination);
    connect(&m_timer, &QTimer::timeout, this, &BatchProgressDialog::poll);
    m_timer.start(150);
}

// The failures are read only in the two branches where the worker adds no more to them. While a
// requested stop is pending the button is disabled, and the status text stays as it is.
void BatchProgressDialog::poll() {
    const BatchProcessor& processor = BatchProcessor::instance();
    const int total = processor.imageCount();
    // Asked first, because a stopped run leaves its index where it was and wouldn't count as
    // finished.
    if (processor.isStopped()) {
        const std::size_t failed = processor.failures().size();
        showEnd(failed > 0 ? tr("Export stopped, %1 failed (see log)").arg(failed) : tr("Export stopped"));
    } else if (processor.isFinished()) {
        const std::size_t failed = processor.failures().size();
        showEnd(failed > 0 ? tr("Export finished, %1 of %2 failed (see log)").arg(failed).arg(total)
                           : tr("Export complete"));
        m_reveal->show();
    } else if (m_stop->isEnabled())
        m_status->setText(tr("Processing image %1 of %2").arg(processor.currentIndex() + 1).arg(total));
}

void BatchProgressDialog::showEnd(const QString& text) {
    m_timer.stop();
    m_status->setText(text);
    m_stop->setText(tr("Close"));
    // stopOrClose() disabled the button if a stop was requested; without this the user couldn't
    // press Close.
    m_stop->setEnabled(true);
    showFailures();
}

void BatchProgressDialog::showFailures() {
    QStringList failures;
    for (const ExportFailure& failure : BatchProcessor::instance().failures())
        failures << QString::fromStdString(fileNameOf(failure.path) + ": " + failure.reason);
    // Without failures the list stays hidden and the dialog keeps its height of 130.
    if (failures.isEmpty())
        return;
    m_failures->setPlainText(failures.join(u'\n'));
    m_failures->show();
    // The fixed height has to grow along with the list, since the user can't resize the dialog.
    setFixedHeight(300);
}

// The processor's state decides what the button does, not its label: a press between the end of
// the run and the next poll closes the dialog at once.
void BatchProgressDialog::stopOrClose() {
    BatchProcessor& processor = BatchProcessor::instance();
    if (processor.isStopped() || processor.isFinished())
        return done(Accepted);
    // The dialog stays open after the request, until poll() sees that the image in progress is
    // done and the run has stopped.
    processor.requestStop();
    m_stop->setText(tr("Stopping.."));
    m_stop->setEnabled(false);
}

void BatchProgressDialog::revealDestination() {
    // The folder comes from the job that ran, so settings changed since then don't matter.
    revealInExplorer(BatchProcessor::instance().job().settings.destDir);
    done(Accepted);
}
