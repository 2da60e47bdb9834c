/*
 * Shows a waiting notice with a timer that redraws a row of dots each second.
 */
#include "ui/dialogs/GpuCompileDialog.h"

#include "app/StyleSheet.h"

#include <QVBoxLayout>

GpuCompileDialog::GpuCompileDialog(QWidget* parent)
    : QDialog(parent, Qt::WindowStaysOnTopHint)
    , m_dots(new QLabel) {
    setWindowTitle(tr("Please wait"));
    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(new QLabel(tr("Please wait while Orvitone prepares GPU cache")));
    layout->addWidget(m_dots);

    // The notice may come up before a style sheet has been loaded.
    if (appStyleSheet().isEmpty())
        loadQss();
    setProperty("class", QStringLiteral("dialog"));
    setStyleSheet(appStyleSheet());

    connect(&m_timer, &QTimer::timeout, this, &GpuCompileDialog::tick);
    m_timer.start(1000);
    layout->activate();
    adjustSize();
}

void GpuCompileDialog::tick() {
    ++m_ticks;
    // Ticks 1 to 9 give as many dots, and tick 10 starts over with none.
    m_dots->setText(QString(m_ticks % 10, QLatin1Char('.')));
}
