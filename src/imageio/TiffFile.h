#pragma once

#include <QByteArray>
#include <opencv2/core.hpp>
#include <string>

bool isTiff(const QByteArray& file);

// A file may have many pictures. What counts is the first one that is no reduced copy of another.

struct TiffHeader {
    cv::Size size; ///< as stored: not turned. Empty when the file is damaged
    bool isGrey = false;
    std::string profile; ///< for its colours, if it needs and has one
    int orientation = 1; ///< as EXIF numbers it
};
TiffHeader readTiffHeader(const QByteArray& file);
/// Reads no pixels from the disk.
TiffHeader readTiffHeaderAt(const std::string& path);

/// Upright, in BGR without its alpha. `sixteenBit` keeps more than 8 bits for files of 9 to 16 bits a sample.
/// Empty when the file is damaged or of a kind that nobody reads.
cv::Mat decodeTiff(const QByteArray& file, bool sixteenBit);
