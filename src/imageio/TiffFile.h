#pragma once

#include <QByteArray>
#include <opencv2/core.hpp>

bool isTiff(const QByteArray& file);

/// The first picture of a TIFF file, upright, in BGR without its alpha. `sixteenBit` keeps more than 8 bits
/// for files of 9 to 16 bits a sample. Empty when the file is damaged or of a kind that nobody reads.
cv::Mat decodeTiff(const QByteArray& file, bool sixteenBit);
