/*
 * Loads the image for the whole part of the pixel ratio, held between 1 and 3: a ratio of 2.5
 * takes the @2x file.
 */
#include "ui/kit/ImageCursor.h"

#include <QGuiApplication>
#include <QPixmap>
#include <algorithm>

QCursor imageCursor(const char* name, Qt::CursorShape standard) {
    const qreal ratio = qGuiApp->devicePixelRatio();
    const int scale = std::clamp(static_cast<int>(ratio), 1, 3);
    const QString suffix = scale > 1 ? QStringLiteral("@%1x").arg(scale) : QString();
    QPixmap image(QStringLiteral(":/cursors/%1%2.png").arg(QLatin1String(name), suffix));
    // A missing @2x file leads here as well; the plain image isn't tried.
    if (image.isNull())
        return standard;
    if (ratio >= 2)
        image.setDevicePixelRatio(ratio);
    // In the image's own pixels.
    const int hotSpot = 12 * scale;
    return QCursor(image, hotSpot, hotSpot);
}
