#pragma once

#include <QCursor>

/// A cursor from the program's images, in the resolution of the sharpest screen; the standard one when it is
/// missing.
QCursor imageCursor(const char* name, Qt::CursorShape standard);
