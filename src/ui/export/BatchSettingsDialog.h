#pragma once

#include "ui/export/BatchProcessor.h"
#include "ui/kit/Controls.h"
#include "ui/kit/SliderTextInput.h"

#include <QCheckBox>
#include <QDialog>
#include <QGroupBox>

/// Asks how and where to export the job's images. When it is accepted, the answers are the stored settings.
class BatchSettingsDialog : public QDialog {
    Q_OBJECT

public:
    explicit BatchSettingsDialog(const BatchJob& job);

private:
    QGroupBox* makeSummary() const;
    QGroupBox* makeDestination();
    QGroupBox* makeFormat();
    QGroupBox* makeMetadata();
    QWidget* makeButtons();

    void chooseDestination();
    void showDestination();
    void showFormat();
    void showLocation();
    void startProcessing();

    const BatchJob& m_job;
    BatchSettings m_settings;
    QLabel* const m_destination = new QLabel;
    SliderTextInput* const m_quality;
    QLabel* const m_bitDepthCaption;
    ComboBox* const m_bitDepth = new ComboBox;
    QCheckBox* const m_location;
    QPushButton* const m_chooseFolder;
    QPushButton* const m_start;
};
