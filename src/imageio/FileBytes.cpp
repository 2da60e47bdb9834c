/*
 * Reads and replaces whole files through Qt; a replacement is written to a temporary file that
 * takes the old one's place only at the commit, which a failed or short write never reaches.
 */
#include "imageio/FileBytes.h"

#include <QFile>
#include <QSaveFile>

QByteArray readFileBytes(const std::string& path) {
    QFile file(QString::fromStdString(path));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool replaceFileBytes(const std::string& path, std::span<const unsigned char> bytes) {
    QSaveFile file(QString::fromStdString(path));
    const auto size = static_cast<qint64>(bytes.size());
    return file.open(QIODevice::WriteOnly) &&
           file.write(reinterpret_cast<const char*>(bytes.data()), size) == size && file.commit();
}
