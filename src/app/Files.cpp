/*
 * Reads, writes and lists files and folders. Reading goes through RegularFile, which checks the
 * opened descriptor and not the name, so the file can't be swapped in between. Writing puts new
 * content under its path only once it is whole: replace() takes the place of an old file,
 * createFile() refuses if there is one. atomicWriteText() and ensureDirectory() pass failures to
 * the function set with setFileReport(), and drop them while none is set.
 */
#include "app/Files.h"

#include "app/Log.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QSaveFile>
#include <QStorageInfo>
#include <QUuid>
#include <array>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
std::atomic<FileReport> fileReport = nullptr;

// Loaded once into a local, so that it can't turn null between the test and the call.
void report(LogLevel level, const char* message, const std::string& path, const std::string& detail = {}) {
    if (const FileReport write = fileReport)
        write(level, message, path, detail);
}

std::chrono::milliseconds sinceEpoch() {
    return std::chrono::duration_cast<std::chrono::milliseconds>(
        std::chrono::system_clock::now().time_since_epoch());
}

/// Separators end a component; on Windows the backslash is one, elsewhere it may stand in a name.
size_t lastSeparator(const std::string& path) {
#ifdef _WIN32
    return path.find_last_of("/\\");
#else
    return path.rfind('/');
#endif
}

struct Failure {
    const char* step = nullptr; ///< null when there is none
    std::string reason;
};

Failure replace(const std::string& path, std::string_view bytes) {
    // Its file has no name until it is complete, so a crash leaves nothing behind.
    QSaveFile file(QString::fromStdString(path));
    const auto failed = [&](const char* step) { return Failure{step, file.errorString().toStdString()}; };
    if (!file.open(QIODevice::WriteOnly))
        return failed("atomicWriteText: cannot open temp file for:");
    const auto size = static_cast<qint64>(bytes.size());
    // flush() hands Qt's buffer to the system; without it fsync() would miss those bytes. A return
    // before commit() leaves the old file as it was.
    if (file.write(bytes.data(), size) != size || !file.flush())
        return failed("atomicWriteText: write failed for:");
    // A full disk may show only now. Some file systems don't know the call.
    if (fsync(file.handle()) != 0 && errno != EINVAL)
        return {"atomicWriteText: write failed for:", std::strerror(errno)};
    return file.commit() ? Failure() : failed("atomicWriteText: failed for:");
}

// Call it right after the failure, before another call changes errno.
std::error_code lastError() {
    return {errno, std::generic_category()};
}

// write() may take less than it is given: of 10 bytes it takes 6, and the next round offers the
// last 4. A signal only causes another try.
std::error_code writeAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written >= 0)
            bytes.remove_prefix(static_cast<size_t>(written));
        else if (errno != EINTR)
            return lastError();
    }
    return {};
}

// False when the file ends before size bytes have come, or on an error other than an interruption.
bool readAll(int file, char* to, std::size_t size) {
    while (size > 0) {
        const ssize_t read = ::read(file, to, size);
        if (read == 0 || (read < 0 && errno != EINTR))
            return false;
        if (read > 0) {
            to += read;
            size -= static_cast<std::size_t>(read);
        }
    }
    return true;
}
} // namespace

void setFileReport(FileReport report) {
    fileReport = report;
}

RegularFile::RegularFile(const std::string& path)
    // Whoever opens a pipe would wait for its writer. Only what is open can't become something else.
    : m_descriptor(::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC)) {
    struct stat state {};
    if (m_descriptor < 0 || fstat(m_descriptor, &state) != 0 || !S_ISREG(state.st_mode))
        return;
    m_isOpen = true;
    // The size at opening; what is appended later isn't read.
    m_size = static_cast<std::size_t>(state.st_size);
}

RegularFile::~RegularFile() {
    if (m_descriptor >= 0)
        ::close(m_descriptor);
}

// Holds only while this object lives, and only in this process. Opening it starts at the first
// byte, wherever m_descriptor stands.
std::string RegularFile::path() const {
    return "/proc/self/fd/" + std::to_string(m_descriptor);
}

// Reads on from where the descriptor stands, without a seek, so the whole content comes only from
// the first call. A file that has shrunk since opening gives an empty string.
std::string RegularFile::read() const {
    std::string bytes;
    bytes.resize_and_overwrite(m_size, [&](char* content, std::size_t) {
        // Part of a file is none. The library may offer more room than was asked for.
        return readAll(m_descriptor, content, m_size) ? m_size : 0;
    });
    return bytes;
}

// Leaves zeros where a block gives nothing, and gives up when more than half is lost. Of 10000
// bytes the blocks are 4096, 4096 and 1808: with one lost the rest is returned, with two it is an
// empty string.
std::string RegularFile::readAroundBadBlocks() const {
    constexpr std::size_t block = 4096;
    std::string bytes(m_size, '\0');
    std::size_t lost = 0;
    for (std::size_t start = 0; start < m_size; start += block) {
        const std::size_t size = std::min(block, m_size - start);
        // Seeks for each block, since a failed read leaves the position uncertain.
        if (lseek(m_descriptor, static_cast<off_t>(start), SEEK_SET) < 0 ||
            !readAll(m_descriptor, &bytes[start], size))
            lost += size;
    }
    return 2 * lost > m_size ? std::string() : bytes;
}

FolderLock::FolderLock(const std::string& folder)
    : m_descriptor(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    // Waits until another holder lets go, and again if a signal interrupts. The lock only holds
    // off those who also ask for it with flock().
    while (m_descriptor >= 0 && flock(m_descriptor, LOCK_EX) != 0 && errno == EINTR) {
    }
}

FolderLock::~FolderLock() {
    // Closing the descriptor also gives up the lock.
    if (m_descriptor >= 0)
        ::close(m_descriptor);
}

std::string readFile(const std::string& path, std::uint64_t largest) {
    const RegularFile file(path);
    // An empty string may mean missing, too large, unreadable or really empty. The size is checked
    // first, so that a huge file takes no memory.
    return file.isOpen() && file.size() <= largest ? file.read() : std::string();
}

std::string readDocument(const std::string& path) {
    return readFile(path, largestDocument);
}

// Unlike atomicWriteText(), makes no folder and reports nothing.
bool replaceFile(const std::string& path, std::string_view bytes) {
    return replace(path, bytes).step == nullptr;
}

std::error_code createFile(const std::string& path, std::string_view bytes) {
    const std::string folder = QFileInfo(QString::fromStdString(path)).path().toStdString();
    // The umask still takes its part: with 022 the file gets 0644.
    constexpr mode_t mode = 0666;
    // Without a name until it is whole, so that a crash leaves nothing behind; else under another one.
    std::string name;
    // In the target's own folder, since linkat() can't cross file systems. Where O_TMPFILE isn't
    // supported, the hidden name below serves instead.
    int file = open(folder.c_str(), O_TMPFILE | O_WRONLY | O_CLOEXEC, mode);
    if (file < 0) {
        name = folder + "/." + QUuid::createUuid().toString(QUuid::Id128).toStdString();
        file = open(name.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, mode);
    }
    if (file < 0)
        return lastError();

    std::error_code error = writeAll(file, bytes);
    const std::string nameless = "/proc/self/fd/" + std::to_string(file);
    // linkat() fails if the path exists, so nothing is overwritten. The entry in /proc is a link,
    // hence AT_SYMLINK_FOLLOW.
    if (!error && name.empty() &&
        linkat(AT_FDCWD, nameless.c_str(), AT_FDCWD, path.c_str(), AT_SYMLINK_FOLLOW) < 0)
        error = lastError();
    // Closing may bring up a late write error; an earlier error is kept, as it is the cause.
    if (close(file) < 0 && !error)
        error = lastError();
    if (name.empty())
        return error;
    // Renaming never writes over another file.
    if (!error && !QFile::rename(QString::fromStdString(name), QString::fromStdString(path)))
        error = std::make_error_code(fileExists(path) ? std::errc::file_exists : std::errc::io_error);
    if (error)
        unlink(name.c_str());
    return error;
}

bool atomicWriteText(const std::string& path, const std::string& text) {
    std::error_code ignored;
    // An error here may be ignored: without the folder, replace() fails to open its file and that
    // is reported.
    fs::create_directories(fs::path(path).parent_path(), ignored);
    const Failure failure = replace(path, text);
    if (failure.step)
        report(LogLevel::Error, failure.step, path, failure.reason);
    return !failure.step;
}

void ensureDirectory(const std::string& path) {
    // The calls without an error code throw, which gives the report its reason.
    try {
        if (fs::exists(path)) {
            if (!fs::is_directory(path))
                report(LogLevel::Warning, "Path exists but is not a directory:", path);
        } else if (!fs::create_directories(path)) {
            report(LogLevel::Warning, "Failed to create directory:", path);
        }
    } catch (const fs::filesystem_error& error) {
        report(LogLevel::Error, "Filesystem error creating directory:", path, error.what());
    }
}

// True for folders too. What can't be looked at, for instance for lack of rights, counts as
// missing.
bool fileExists(const std::string& path) {
    std::error_code ignored;
    return fs::exists(path, ignored);
}

bool isDirectory(const std::string& path) {
    std::error_code ignored;
    return fs::is_directory(path, ignored);
}

// "/a/b.txt" gives "b.txt", and "/a/" an empty string.
std::string fileNameOf(const std::string& path) {
    const size_t separator = lastSeparator(path);
    return separator == std::string::npos ? path : path.substr(separator + 1);
}

std::string parentDirOf(const std::string& path) {
    return fs::path(path).parent_path().string();
}

std::string lowerExtensionOf(const std::string& path) {
    const size_t point = path.rfind('.');
    if (point == std::string::npos)
        return {};
    std::string extension = path.substr(point + 1);
    // Only ASCII letters change, whatever the locale: "CR2" becomes "cr2".
    for (char& c : extension)
        if (c >= 'A' && c <= 'Z')
            c = static_cast<char>(c - 'A' + 'a');
    return extension;
}

void revealInExplorer(const std::string& path) {
    const std::string folder = isDirectory(path) ? path : parentDirOf(path);
    // The folder goes as an argument of its own and not through a shell, so spaces need no quotes.
    QProcess::startDetached(QStringLiteral("xdg-open"), {QString::fromStdString(folder)});
}

bool hasSubdirectories(const std::string& folder, bool hiddenToo) {
    // The folder's own entries tell what they are; asking for each file would take long among thousands.
    std::error_code error;
    // Stops at the first match. A folder that can't be read sets error, which ends the loop and
    // gives false.
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        if ((hiddenToo || !entry->path().filename().native().starts_with('.')) &&
            entry->is_directory(ignored))
            return true;
    }
    return false;
}

std::vector<std::string> listSubdirectories(const std::string& folder, bool hiddenToo) {
    QDir::Filters filters = QDir::Dirs | QDir::NoDotAndDotDot;
    if (hiddenToo)
        filters |= QDir::Hidden;
    QFileInfoList entries = QDir(QString::fromStdString(folder)).entryInfoList(filters, QDir::NoSort);
    // The filter lets links to pipes and devices pass.
    entries.removeIf([](const QFileInfo& entry) { return !entry.isDir() || entry.isJunction(); });
    // Names that differ only in case count as equal, and their order among themselves isn't fixed.
    std::sort(entries.begin(), entries.end(), [](const QFileInfo& a, const QFileInfo& b) {
        return a.fileName().compare(b.fileName(), Qt::CaseInsensitive) < 0;
    });

    std::vector<std::string> paths;
    paths.reserve(static_cast<size_t>(entries.size()));
    for (const QFileInfo& entry : entries)
        paths.push_back(entry.absoluteFilePath().toStdString());
    return paths;
}

std::vector<std::pair<std::string, std::string>> listVolumes() {
    return {{QStorageInfo::root().displayName().toStdString(), QDir::rootPath().toStdString()}};
}

std::string nowTimestampText() {
    // One reading serves both parts, so they can't disagree: 1700000000123 gives second 1700000000
    // and ".123".
    const auto now = sinceEpoch().count();
    const std::time_t seconds = now / 1000;
    std::tm local{};
    // Fills our own tm, while localtime() would share one between threads.
    localtime_r(&seconds, &local);
    std::array<char, 32> text{};
    const size_t length = std::strftime(text.data(), text.size(), "%Y-%m-%d %H:%M:%S", &local);
    // Continues over the terminator of strftime(): 19 characters plus 4, and a new terminator, fit
    // into the 32.
    std::snprintf(text.data() + length, text.size() - length, ".%03d", static_cast<int>(now % 1000));
    return text.data();
}

// Follows the system clock, so two calls may give the same text, or a smaller number after the
// clock is set back.
std::string nowMillisText() {
    return std::to_string(sinceEpoch().count());
}
