#pragma once

#include "catalog/BrowserFoldersModel.h"

#include <QCoreApplication>

/// Lists what UIState names now, and waits for it.
inline void listAnew(BrowserFoldersModel& model) {
    model.refreshListing();
    while (model.isReading())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}
