#pragma once

#include "ui/crop/CropEditor.h"

#include "app/Subject.h"

/// Holds a crop editor for the current image while crop mode lasts, and stores what it makes.
class CropWrapper final : public QWidget {
    Q_OBJECT

public:
    explicit CropWrapper(QWidget* parent = nullptr);

private:
    void open();
    void close();
    void takeSource();

    CropEditor* m_editor = nullptr;
    Subscriptions m_subscriptions;
};
