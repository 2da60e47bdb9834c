#pragma once

#include "imageio/ImageInfoCache.h"
#include "ui/dialogs/Dialogs.h"

class QFormLayout;

/// Tells how an image was taken, as far as its file knows.
class MetadataDialog : public BaseDialog {
    Q_OBJECT

public:
    MetadataDialog(const std::string& fileName, const ImageInfo& image, QWidget* parent = nullptr);

private:
    void addRow(const QString& name, const QString& value);

    QFormLayout* const m_rows;
};
