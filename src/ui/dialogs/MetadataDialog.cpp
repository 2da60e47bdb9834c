/*
 * Lists what is known about an image as rows of name and value. The constructor adds them in
 * display order, and addRow() drops those with an empty value, so an image with little metadata
 * gives a short list.
 */
#include "ui/dialogs/MetadataDialog.h"

#include <QFormLayout>

MetadataDialog::MetadataDialog(const std::string& fileName, const ImageInfo& image, QWidget* parent)
    : BaseDialog(parent)
    , m_rows(new QFormLayout) {
    setWindowTitle(tr("Image Metadata"));
    // Return does nothing here; Escape and the button close the dialog.
    acceptOnEnter = false;
    m_rows->setLabelAlignment(Qt::AlignRight);
    contentLayout->addLayout(m_rows);

    const ExifSummary& exif = image.exif;
    const auto [width, height] = image.dimensions;
    addRow(tr("File"), QString::fromStdString(fileName));
    if (width > 0 && height > 0)
        addRow(tr("Dimensions"), tr("%1 x %2").arg(width).arg(height));
    // Trimming removes the joining space when make or model is missing; with both missing nothing
    // is left and the row is dropped.
    addRow(tr("Camera"), QString::fromStdString(exif.make + ' ' + exif.model).trimmed());
    addRow(tr("Lens"), QString::fromStdString(exif.lens));
    addRow(tr("Date"), QString::fromStdString(exif.dateTaken));
    // Zero counts as no value and is checked here, because addRow() would show "0" as a text that
    // isn't empty.
    if (exif.iso != 0)
        addRow(tr("ISO"), QString::number(exif.iso));
    addRow(tr("Aperture"), QString::fromStdString(exif.fNumber));
    addRow(tr("Shutter Speed"), QString::fromStdString(exif.exposureTime));
    if (exif.focalLength != 0)
        addRow(tr("Focal Length"), tr("%1 mm").arg(exif.focalLength));
    connect(addButton(tr("Close")), &QPushButton::clicked, this, &MetadataDialog::reject);
}

void MetadataDialog::addRow(const QString& name, const QString& value) {
    if (value.isEmpty())
        return;
    auto* const label = new QLabel(value);
    label->setTextFormat(Qt::PlainText);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    label->setWordWrap(true);
    m_rows->addRow(name + u':', label);
}
