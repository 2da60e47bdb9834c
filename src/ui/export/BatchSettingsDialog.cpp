/*
 * Lets the user choose where and how a batch of images is exported. The controls work on a copy of
 * the stored batch settings, and that copy goes back to the store only in startProcessing(), so
 * Cancel leaves the stored answers as they were. The sections are built first, with their controls
 * connected to the copy; the show functions then bring the widgets in line with it, at the end of
 * the constructor and after changes that affect other controls. The job is held by reference and
 * has to outlive the dialog.
 */
#include "ui/export/BatchSettingsDialog.h"

#include "app/Files.h"
#include "app/SettingsStore.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "ui/dialogs/Dialogs.h"

#include <QFileDialog>
#include <QScreen>
#include <algorithm>
#include <cmath>

namespace {
// findData() gives -1 for data that no entry holds, and the box then takes the fallback index.
void select(ComboBox* box, const QVariant& data, int fallback) {
    const int index = box->findData(data, Qt::UserRole, Qt::MatchExactly | Qt::MatchCaseSensitive);
    box->setCurrentIndex(index >= 0 ? index : fallback);
}

/// A check box that shows the setting and writes it when the user clicks.
QCheckBox* makeCheckBox(const QString& caption, const QString& toolTip, bool& setting) {
    // The handler below keeps a reference to the setting, so the setting has to live as long as
    // the box can be clicked.
    auto* const box = new QCheckBox(caption);
    box->setToolTip(toolTip);
    box->setChecked(setting);
    // setChecked() emits toggled() but not clicked(), so showLocation() can uncheck a box without
    // changing the setting behind it.
    QObject::connect(box, &QCheckBox::clicked, box, [&setting](bool checked) { setting = checked; });
    return box;
}
} // namespace

// The settings are copied before m_location is made, since that check box refers to a field of the
// copy. Members are initialised in the order of their declaration in the class, so that order
// matters.
BatchSettingsDialog::BatchSettingsDialog(const BatchJob& job)
    : QDialog(UIStateService::instance().mainWindow())
    , m_job(job)
    , m_settings(SettingsStore::instance().settings.batch)
    , m_quality(new SliderTextInput(tr("Quality")))
    , m_bitDepthCaption(new QLabel(tr("Bit Depth")))
    , m_location(makeCheckBox(tr("Preserve Location"),
                              tr("Keep GPS coordinates and place names (city, country) in the exported file"),
                              m_settings.preserveLocation))
    , m_chooseFolder(new QPushButton(tr("Select Folder")))
    , m_start(new QPushButton(tr("Start Processing"))) {
    setWindowTitle(tr("Export Settings"));
    setStyleSheet(appStyleSheet());
    setProperty("utilityToolBody", true);
    // Small screens must show the buttons too.
    setFixedSize(400, std::min(700, screen()->availableSize().height()));

    auto* const layout = new QVBoxLayout(this);
    for (QWidget* section : {static_cast<QWidget*>(makeSummary()), static_cast<QWidget*>(makeSeparator()),
                             static_cast<QWidget*>(makeDestination()), static_cast<QWidget*>(makeSeparator()),
                             static_cast<QWidget*>(makeFormat()), static_cast<QWidget*>(makeSeparator()),
                             static_cast<QWidget*>(makeMetadata())}) {
        layout->addStretch();
        layout->addWidget(section);
    }
    layout->addStretch();
    layout->addWidget(makeButtons());
    // These wait until all widgets lie in the dialog. Without a parent, setVisible(true) would
    // open a widget as a window of its own, and setDefault() would find no dialog to tell.
    showDestination();
    showFormat();
    showLocation();
}

QGroupBox* BatchSettingsDialog::makeSummary() const {
    auto* const box = new QGroupBox(tr("Summary"));
    auto* const layout = new QVBoxLayout(box);
    const auto addLine = [&](const QString& text) {
        auto* const line = new QLabel(text);
        // A project name that contains markup is shown as it was typed.
        line->setTextFormat(Qt::PlainText);
        layout->addWidget(line);
    };
    if (!m_job.project_name.empty())
        addLine(tr("Project: %1").arg(QString::fromStdString(m_job.project_name)));
    addLine(tr("Images Total: %1").arg(m_job.items.size()));
    // Counts the items whose edited field is false; at zero the line is left out.
    if (const auto unedited = std::ranges::count(m_job.items, false, &BatchItem::edited))
        addLine(tr("Unedited Images: %1").arg(unedited));
    return box;
}

QGroupBox* BatchSettingsDialog::makeDestination() {
    auto* const box = new QGroupBox(tr("Destination"));
    auto* const layout = new QVBoxLayout(box);
    m_destination->setTextFormat(Qt::PlainText);
    m_destination->setWordWrap(true);
    m_destination->setTextInteractionFlags(Qt::TextSelectableByMouse);
    m_chooseFolder->setFixedWidth(140);
    // An auto-default button would become the default one on getting the focus and so override the
    // choice of showDestination().
    m_chooseFolder->setAutoDefault(false);
    connect(m_chooseFolder, &QPushButton::clicked, this, &BatchSettingsDialog::chooseDestination);
    layout->addWidget(m_destination);
    layout->addWidget(m_chooseFolder);
    return box;
}

QGroupBox* BatchSettingsDialog::makeFormat() {
    auto* const box = new QGroupBox(tr("Format"));
    auto* const layout = new QHBoxLayout(box);
    auto* const format = new ComboBox;
    format->addItem(tr("JPG"), QStringLiteral("jpeg"));
    format->addItem(tr("TIFF"), QStringLiteral("tiff"));
    m_bitDepth->addItem(tr("8 bit"), 8);
    m_bitDepth->addItem(tr("16 bit"), 16);
    for (ComboBox* combo : {format, m_bitDepth})
        combo->setFixedWidth(120);
    m_quality->setRange(1, 100, 100, 1);
    m_quality->setIntegerMode(true);
    m_quality->setFixedWidth(200);

    // What the settings hold may come from another version.
    select(format, QString::fromStdString(m_settings.exportFormat), 0);
    // An unknown depth falls back to index 1: with 12 stored, the box shows 16 bit. An unknown
    // format falls back to index 0, JPG.
    select(m_bitDepth, m_settings.tiffBitDepth, 1);
    // The copy takes over what the boxes show, since their handlers are connected only further
    // down and don't hear of a fallback.
    m_settings.exportFormat = format->currentData().toString().toStdString();
    m_settings.tiffBitDepth = m_bitDepth->currentData().toInt();
    m_quality->setValue(static_cast<float>(m_settings.jpegQuality));

    connect(format, &ComboBox::currentIndexChanged, this, [this, format] {
        m_settings.exportFormat = format->currentData().toString().toStdString();
        showFormat();
    });
    // The slider's value is a float: 84.6 is rounded to 85, where a cast alone would give 84.
    connect(m_quality, &SliderTextInput::valueAction, this,
            [this] { m_settings.jpegQuality = static_cast<int>(std::lround(m_quality->value())); });
    connect(m_bitDepth, &ComboBox::currentIndexChanged, this,
            [this] { m_settings.tiffBitDepth = m_bitDepth->currentData().toInt(); });
    layout->addWidget(format);
    layout->addStretch();
    layout->addWidget(m_quality, 1);
    layout->addWidget(m_bitDepthCaption);
    layout->addWidget(m_bitDepth);
    return box;
}

QGroupBox* BatchSettingsDialog::makeMetadata() {
    auto* const box = new QGroupBox(tr("Metadata"));
    auto* const layout = new QVBoxLayout(box);
    QCheckBox* const preserve =
        makeCheckBox(tr("Preserve Metadata"),
                     tr("Copy EXIF, IPTC and XMP metadata from the source file to the exported file"),
                     m_settings.preserveMetadata);
    // Slots run in the order of their connection, so the handler from makeCheckBox() has already
    // stored the new value when showLocation() reads it.
    connect(preserve, &QCheckBox::clicked, this, &BatchSettingsDialog::showLocation);
    layout->addWidget(preserve);
    layout->addWidget(m_location);
    layout->addWidget(
        makeCheckBox(tr("Add Orvitone processing info"),
                     tr("Embed film profile, print profile and Orvitone version into the exported file"),
                     m_settings.addOrvitoneInfo));
    return box;
}

QWidget* BatchSettingsDialog::makeButtons() {
    auto* const buttons = new QWidget;
    auto* const layout = new QHBoxLayout(buttons);
    auto* const cancel = new QPushButton(tr("Cancel"));
    connect(m_start, &QPushButton::clicked, this, &BatchSettingsDialog::startProcessing);
    connect(cancel, &QPushButton::clicked, this, &BatchSettingsDialog::reject);
    m_start->setProperty("class", QStringLiteral("blue"));
    for (QPushButton* button : {m_start, cancel}) {
        button->setFixedWidth(140);
        button->setAutoDefault(false);
        layout->addWidget(button);
    }
    return buttons;
}

void BatchSettingsDialog::chooseDestination() {
    const QString folder =
        QFileDialog::getExistingDirectory(this, tr("Select Directory"), startFolder(m_settings.destDir),
                                          QFileDialog::ShowDirsOnly | QFileDialog::DontResolveSymlinks);
    // An empty path means that the user cancelled, and the former folder stays. The state is shown
    // anew even so, since that folder may have appeared or vanished meanwhile.
    if (!folder.isEmpty())
        m_settings.destDir = folder.toStdString();
    showDestination();
}

void BatchSettingsDialog::showDestination() {
    const std::string& folder = m_settings.destDir;
    m_destination->setText(folder.empty() ? tr("No directory selected") : QString::fromStdString(folder));
    // Starting needs at least one image and a folder that exists now; a stored one may have been
    // removed since.
    m_start->setEnabled(!m_job.items.empty() && isDirectory(folder));
    // Return takes the next step, whichever button has the focus.
    (m_start->isEnabled() ? m_start : m_chooseFolder)->setDefault(true);
}

// Any format other than "jpeg" gets the bit depth in place of the quality.
void BatchSettingsDialog::showFormat() {
    const bool jpeg = m_settings.exportFormat == "jpeg";
    m_quality->setVisible(jpeg);
    m_bitDepthCaption->setVisible(!jpeg);
    m_bitDepth->setVisible(!jpeg);
}

void BatchSettingsDialog::showLocation() {
    m_location->setEnabled(m_settings.preserveMetadata);
    // Without metadata the box is unchecked, but preserveLocation keeps its value. If it was true,
    // the check mark returns as soon as metadata is preserved again.
    m_location->setChecked(m_settings.preserveMetadata && m_settings.preserveLocation);
}

void BatchSettingsDialog::startProcessing() {
    // Stored before accept(), so that whoever reacts to the acceptance already finds the new
    // settings.
    SettingsStore::instance().settings.batch = m_settings;
    accept();
}
