/*
 * Wraps Qt's Base64 conversion for standard strings and breaks the encoded text into lines.
 */
#include "gpu/Base64.h"

#include <QByteArray>
#include <algorithm>

namespace orvitone {

// Shares the bytes without copying them, so the result must not outlive `text`.
static QByteArray view(std::string_view text) {
    return QByteArray::fromRawData(text.data(), static_cast<qsizetype>(text.size()));
}

std::string base64_encode(std::string_view bytes, std::size_t lineLength) {
    const std::string letters = view(bytes).toBase64().toStdString();
    // Rounded down to whole groups of four, but at least one group: 70 gives 68, and 0 gives 4.
    const std::size_t width = std::max<std::size_t>(lineLength / 4, 1) * 4;
    std::string text;
    for (std::size_t start = 0; start < letters.size(); start += width)
        text.append(letters, start, width) += "\r\n";
    return text;
}

std::string base64_decode(std::string_view text) {
    return QByteArray::fromBase64(view(text)).toStdString();
}

} // namespace orvitone
