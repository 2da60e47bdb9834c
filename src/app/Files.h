#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <system_error>
#include <utility>
#include <vector>

// Files, folders and time stamps. All paths are UTF-8; nothing here throws, problems go to the log.

/// Opens a file for reading. Pipes and devices are no files: all content is read through this, so that
/// nothing waits for them.
class RegularFile {
public:
    explicit RegularFile(const std::string& path);
    ~RegularFile();
    RegularFile(const RegularFile&) = delete;
    RegularFile& operator=(const RegularFile&) = delete;

    bool isOpen() const { return m_isOpen; }
    /// For libraries that open files themselves: it leads to this very file as long as this object lives.
    std::string path() const;
    std::uint64_t size() const { return m_size; }
    /// Every byte, once; nothing when the file can't be read to its end.
    std::string read() const;
    /// The same with zeros for the blocks that the disk refuses to read, unless that is most of them.
    std::string readAroundBadBlocks() const;

private:
    const int m_descriptor;
    bool m_isOpen = false;
    std::size_t m_size = 0;
};

/// Only one holder has it at a time, in all processes; the others wait. It ends with its holder, however that
/// ends. Where the file system knows no locks, nobody waits.
class FolderLock {
public:
    explicit FolderLock(const std::string& folder);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    const int m_descriptor;
};

/// Every byte of a file; nothing when it can't be read to its end or is larger than that.
std::string readFile(const std::string& path,
                     std::uint64_t largest = std::numeric_limits<std::uint64_t>::max());

/// The same for settings, presets, edits and the like, which have far less. More would take all memory when
/// it is parsed.
constexpr std::uint64_t largestDocument = 64 << 20;
std::string readDocument(const std::string& path);

/// Replaces a file's whole content once the new one is on the disk, or leaves the file as it was and returns
/// false. The folder must exist. Threads may write the same file.
bool replaceFile(const std::string& path, std::string_view bytes);

/// Writes a new file. An error leaves nothing behind; a file that is there already stays as it was and is the
/// error `file_exists`.
std::error_code createFile(const std::string& path, std::string_view bytes);

/// Like replaceFile, but makes the folder and tells the log what failed.
bool atomicWriteText(const std::string& path, const std::string& text);

/// Creates the folder and its missing parents.
void ensureDirectory(const std::string& path);

bool fileExists(const std::string& path);
bool isDirectory(const std::string& path);

/// What follows the last separator; empty for a path that ends with one.
std::string fileNameOf(const std::string& path);
std::string parentDirOf(const std::string& path);

/// What follows the last "." of the whole path, with ASCII letters in lower case.
std::string lowerExtensionOf(const std::string& path);

/// Shows a folder, or the folder of a file, in the system's file manager.
void revealInExplorer(const std::string& path);

/// Absolute paths, sorted by name without regard to case.
std::vector<std::string> listSubdirectories(const std::string& folder, bool hiddenToo);

/// Whether `listSubdirectories` would list any.
bool hasSubdirectories(const std::string& folder, bool hiddenToo);

/// Name and root path of each volume that is browsed from its root. Here that is one, which holds all others.
std::vector<std::pair<std::string, std::string>> listVolumes();

/// Local time, as in "2025-03-02 09:05:03.007".
std::string nowTimestampText();

/// Milliseconds since 1970 in decimal.
std::string nowMillisText();

enum class LogLevel;
/// Where this file's reports go. The log writer, which itself needs these functions, puts itself here.
using FileReport = void (*)(LogLevel level, const char* message, const std::string& path,
                            const std::string& detail);
void setFileReport(FileReport report);
