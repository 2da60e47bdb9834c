/*
 * Reads the start of a file, and boils what stat reports down to a number that shows a change
 * without reading the content. Failure gives an empty string or a default FileState.
 */
#include "app/FilePeek.h"

#include "app/Files.h"
#include "app/Hash.h"

#include <chrono>
#include <fstream>
#include <sys/stat.h>

std::string readFileHead(const std::string& path, std::size_t most) {
    const RegularFile file(path);
    std::string head;
    if (file.isOpen()) {
        // Opens what RegularFile has checked, not the name, which may by now belong to another
        // file.
        std::ifstream stream(file.path(), std::ios::binary);
        head.resize(most);
        stream.read(head.data(), static_cast<std::streamsize>(most));
        // A file of 10 bytes with most = 64 gives 10 bytes, without zeros after them.
        head.resize(static_cast<std::size_t>(stream.gcount()));
    }
    return head;
}

// The stamp includes st_ctim, since a program can set st_mtim back to an old value, but not
// st_ctim directly.
FileState fileState(const std::string& path) {
    struct stat state {};
    if (stat(path.c_str(), &state) != 0)
        return {};
    using std::chrono::nanoseconds, std::chrono::seconds;
    const auto changed = std::chrono::sys_time<nanoseconds>(seconds(state.st_mtim.tv_sec) +
                                                            nanoseconds(state.st_mtim.tv_nsec));
    FileState known{static_cast<std::uintmax_t>(state.st_size),
                    std::filesystem::file_time_type::clock::from_sys(changed)};
    // A new name changes the number or the time of the last change, according to the file system.
    for (const auto part :
         {static_cast<std::int64_t>(state.st_ino), static_cast<std::int64_t>(state.st_size),
          static_cast<std::int64_t>(state.st_mtim.tv_sec), static_cast<std::int64_t>(state.st_mtim.tv_nsec),
          static_cast<std::int64_t>(state.st_ctim.tv_sec), static_cast<std::int64_t>(state.st_ctim.tv_nsec)})
        known.stamp = fnv1a64(known.stamp ^ static_cast<std::uint64_t>(part));
    return known;
}
