/*
 * Makes a cursor from a picture in the resources, picked to suit the screen's pixel ratio, and
 * falls back on the given standard shape when that picture can't be loaded.
 */
#include "ui/ImageCursor.h"

#include <QGuiApplication>
#include <QPixmap>

QCursor imageCursor(const char* name, Qt::CursorShape standard) {
    constexpr int hotSpot = 12;
    const qreal ratio = qGuiApp->devicePixelRatio();
    const char* const suffix = ratio >= 3 ? "@3x" : ratio >= 2 ? "@2x" : "";
    QPixmap image(QStringLiteral(":/cursors/%1%2.png").arg(QLatin1String(name), QLatin1String(suffix)));
    if (image.isNull())
        return standard;
    if (ratio >= 2)
        image.setDevicePixelRatio(ratio);
    return QCursor(image, hotSpot, hotSpot);
}
