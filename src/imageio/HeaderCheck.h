#pragma once

#include <QByteArray>

/// Whether the header of a JPEG or PNG file claims more than so many bytes can hold. The decoders believe it
/// and take gigabytes of memory for a small damaged file.
bool claimsTooMuch(const QByteArray& file);
