#pragma once

#include <QByteArray>
#include <opencv2/core.hpp>

/// Whether the header of a JPEG or PNG file claims more than so many bytes can hold. The decoders believe it
/// and take gigabytes of memory for a small damaged file.
bool claimsTooMuch(const QByteArray& file);

/// Of the picture in a PNG file; nothing for other files.
cv::Size pngSize(const QByteArray& file);

/// Whether a JPEG, PNG or TIFF file holds grey samples.
bool isGreyPicture(const QByteArray& file);
