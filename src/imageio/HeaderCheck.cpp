/*
 * Judges pictures by their headers, without decoding pixels. PNG headers are read here at fixed
 * places, JPEG ones by Qt and TIFF ones by the TIFF reader.
 */
#include "imageio/HeaderCheck.h"

#include "imageio/TiffFile.h"

#include <QBuffer>
#include <QImageReader>
#include <QtEndian>

namespace {
bool isPng(const QByteArray& file) {
    return file.startsWith("\x89PNG\r\n");
}

/// PNG is a row of chunks: length, type, data, checksum.
bool hasPngChunkBeyondEnd(const QByteArray& file) {
    constexpr qint64 around = 12;
    for (qint64 at = 8; at + around <= file.size();) {
        if (file.sliced(at + 4, 4) == "IEND")
            return false;
        // From 8, a first chunk with 13 bytes of data leads to 8 + 12 + 13 = 33. The sum is in 64
        // bits, so no claimed length can wrap it.
        at += around + qFromBigEndian<quint32>(file.constData() + at);
        if (at > file.size())
            return true;
    }
    return false;
}

bool hasJpegTooManyPixels(const QByteArray& file) {
    // A picture of one colour comes to about 500 pixels a byte.
    constexpr qint64 maxPixelsPerByte = 2000;
    QBuffer buffer;
    buffer.setData(file);
    // For an unreadable header Qt gives -1 by -1, whose product of 1 stays below the limit.
    const QSize size = QImageReader(&buffer, "jpeg").size();
    return qint64{size.width()} * size.height() > file.size() * maxPixelsPerByte;
}
} // namespace

bool claimsTooMuch(const QByteArray& file) {
    if (isPng(file))
        return hasPngChunkBeyondEnd(file);
    return file.startsWith("\xFF\xD8") && hasJpegTooManyPixels(file);
}

cv::Size pngSize(const QByteArray& file) {
    // The signature takes 8 bytes, and the first chunk's length and type 8 more; width and height
    // follow with 4 each.
    constexpr qsizetype widthAt = 16, end = widthAt + 8;
    if (!isPng(file) || file.size() < end)
        return {};
    const auto length = [&](qsizetype at) { return qFromBigEndian<qint32>(file.constData() + at); };
    // Numbers from 2^31 on read as negative and become 0.
    return {std::max(0, length(widthAt)), std::max(0, length(widthAt + 4))};
}

bool isGreyPicture(const QByteArray& file) {
    if (isTiff(file))
        return readTiffHeader(file).isGrey;
    constexpr qsizetype pngColorsAt = 25;
    constexpr char pngGrey = 0, pngGreyWithAlpha = 4;
    if (isPng(file))
        return file.size() > pngColorsAt &&
               (file[pngColorsAt] == pngGrey || file[pngColorsAt] == pngGreyWithAlpha);
    QBuffer buffer;
    buffer.setData(file);
    return QImageReader(&buffer, "jpeg").imageFormat() == QImage::Format_Grayscale8;
}
