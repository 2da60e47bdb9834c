/*
 * Hashes the caller's bytes through a view, without copying them, and spells out the digest.
 */
#include "app/Hash.h"

#include <QCryptographicHash>

std::string sha256Hex(std::string_view bytes) {
    const QByteArrayView view(bytes.data(), static_cast<qsizetype>(bytes.size()));
    return QCryptographicHash::hash(view, QCryptographicHash::Sha256).toHex().toStdString();
}
