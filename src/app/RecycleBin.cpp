#include "app/RecycleBin.h"

#include "app/Files.h"
#include "app/Log.h"

#include <QDateTime>
#include <QStandardPaths>
#include <QStorageInfo>
#include <cerrno>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

// Follows the freedesktop.org trash specification 1.0, as other programs show and restore what lies there.

namespace fs = std::filesystem;

namespace {
/// Empty when it isn't known.
fs::path mountPointOf(const fs::path& path) {
    // The toolkit can't name a folder whose real name isn't UTF-8.
    fs::path folder = fs::weakly_canonical(path);
    while (!QByteArrayView(folder.native()).isValidUtf8())
        folder = folder.parent_path();
    return QStorageInfo(QString::fromStdString(folder)).rootPath().toStdString();
}

/// For this user alone, unless it is there already.
std::error_code makeFolder(const fs::path& path) {
    const int error = mkdir(path.c_str(), S_IRWXU) == 0 ? 0 : errno;
    return {isDirectory(path) ? 0 : error, std::generic_category()};
}

/// A volume other than the home's has a trash of its own.
fs::path trashOfVolume(const fs::path& mountPoint) {
    const std::string user = std::to_string(getuid());
    const fs::path shared = mountPoint / ".Trash";
    struct stat state {};
    // Where others could exchange it, it isn't safe.
    if (lstat(shared.c_str(), &state) == 0 && S_ISDIR(state.st_mode) && (state.st_mode & S_ISVTX) &&
        !makeFolder(shared / user))
        return shared / user;
    return mountPoint / (".Trash-" + user);
}

/// With room for the note's ending, as names have 255 bytes at most.
std::string nameInTrash(std::string name, int number) {
    constexpr std::size_t longest = 230;
    if (name.size() > longest) {
        std::size_t end = longest;
        while (end > 0 && (name[end] & 0xC0) == 0x80) // within a character
            --end;
        name.resize(end);
    }
    return number == 0 ? name : name + "-" + std::to_string(number);
}

std::error_code moveInto(const fs::path& trash, const fs::path& file, const fs::path& shownPath) {
    for (const fs::path& folder : {trash, trash / "files", trash / "info"})
        if (const std::error_code error = makeFolder(folder))
            return error;
    const std::string note =
        "[Trash Info]\nPath=" + QByteArray::fromStdString(shownPath).toPercentEncoding("/").toStdString() +
        "\nDeletionDate=" + QDateTime::currentDateTime().toString(Qt::ISODate).toStdString() + "\n";
    for (int number = 0;; ++number) {
        const std::string name = nameInTrash(file.filename(), number);
        const fs::path target = trash / "files" / name;
        const fs::path notePath = trash / "info" / (name + ".trashinfo");
        struct stat state {};
        if (lstat(target.c_str(), &state) == 0)
            continue;
        // Whoever makes the note owns the name.
        std::error_code error = createFile(notePath, note);
        if (error == std::errc::file_exists)
            continue;
        if (!error) {
            fs::rename(file, target, error);
            if (error)
                unlink(notePath.c_str());
        }
        return error;
    }
}

std::error_code moveToTrash(const fs::path& file) {
    const std::string data =
        QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation).toStdString();
    ensureDirectory(data);
    const fs::path folder = fs::canonical(file.parent_path());
    const fs::path mountPoint = mountPointOf(folder);
    if (mountPointOf(data) == mountPoint)
        return moveInto(data + "/Trash", file, file);
    if (mountPoint.empty())
        return std::make_error_code(std::errc::no_such_device);
    return moveInto(trashOfVolume(mountPoint), file,
                    (folder / file.filename()).lexically_relative(mountPoint));
}
} // namespace

bool moveToRecycleBin(const std::string& path) {
    std::string reason;
    try {
        const std::error_code error = moveToTrash(fs::absolute(path));
        if (!error)
            return true;
        reason = error.message();
    } catch (const fs::filesystem_error& error) {
        reason = error.what();
    }
    Logger::log(LogLevel::Error, LogCategory::Filesystem, "Failed to move file to Recycle Bin:", path,
                reason);
    return false;
}
