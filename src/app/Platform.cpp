/*
 * Asks the Linux system for display profiles, free memory and large pages. Profiles take two
 * steps: storedDisplayProfiles reads one entry for each screen from the X11 root window, even an
 * empty one, and findDisplayIccProfiles, which needs no X11 connection, keeps the usable ones and
 * logs the outcome. useLargePages may replace the running process, which loses whatever was done
 * before, so it has to be called first.
 */
#include "app/Platform.h"

#include "app/Log.h"

#include <QGuiApplication>
#include <QScreen>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <limits>
#include <memory>
#include <string_view>
#include <unistd.h>
#include <xcb/xcb.h>

namespace {
constexpr qsizetype maxProfileSize = 19'999'999;

struct Free {
    void operator()(void* reply) const { std::free(reply); }
};

QByteArray rootWindowProperty(xcb_connection_t* connection, const QByteArray& name) {
    // The argument true asks only for an existing atom: a name that nobody has used gives
    // XCB_ATOM_NONE and is not created.
    const auto atomRequest =
        xcb_intern_atom(connection, true, static_cast<std::uint16_t>(name.size()), name.constData());
    const std::unique_ptr<xcb_intern_atom_reply_t, Free> atom(
        xcb_intern_atom_reply(connection, atomRequest, nullptr));
    if (!atom || atom->atom == XCB_ATOM_NONE)
        return {};

    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    // Lengths count words of four bytes: 19,999,999 / 4 + 1 is 5,000,000 words, or 20,000,000
    // bytes, one more than allowed. A larger profile thus arrives cut short but still over the
    // limit, and is refused later.
    constexpr std::uint32_t lengthInWords = maxProfileSize / 4 + 1;
    const auto request =
        xcb_get_property(connection, false, root, atom->atom, XCB_GET_PROPERTY_TYPE_ANY, 0, lengthInWords);
    const std::unique_ptr<xcb_get_property_reply_t, Free> property(
        xcb_get_property_reply(connection, request, nullptr));
    if (!property)
        return {};
    // QByteArray copies the bytes, which is needed because the reply is freed on return.
    return {static_cast<const char*>(xcb_get_property_value(property.get())),
            xcb_get_property_value_length(property.get())};
}
} // namespace

QList<DisplayIccProfile> storedDisplayProfiles() {
    // Null without an application object or on another platform such as Wayland; the list is then
    // empty.
    const auto* x11 = qGuiApp ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    if (!x11 || !x11->connection())
        return {};
    QList<DisplayIccProfile> stored;
    QByteArray property = "_ICC_PROFILE";
    for (const QScreen* screen : QGuiApplication::screens()) {
        stored.append({screen->name(), rootWindowProperty(x11->connection(), property)});
        // Built after the append, so the first screen has no number, the second gets
        // "_ICC_PROFILE_1" and the third "_ICC_PROFILE_2".
        property = "_ICC_PROFILE_" + QByteArray::number(stored.size());
    }
    return stored;
}

QList<DisplayIccProfile> findDisplayIccProfiles(const QList<DisplayIccProfile>& stored) {
    QList<DisplayIccProfile> profiles;
    for (const DisplayIccProfile& profile : stored) {
        const std::string display = profile.name.toStdString();
        // Empty stands for a property that is not set as well as for a request that failed.
        if (profile.data.isEmpty()) {
            Logger::log(LogLevel::Warning, LogCategory::ICC, "No ICC profile assigned to display:", display);
        } else if (profile.data.size() > maxProfileSize) {
            Logger::log(LogLevel::Error, LogCategory::ICC,
                        "Invalid ICC profile file size for display:", display);
        } else {
            profiles.append(profile);
            Logger::log(LogLevel::Info, LogCategory::ICC, "Found display ICC profile for:", display);
        }
    }
    if (profiles.isEmpty())
        Logger::log(LogLevel::Warning, LogCategory::ICC, "No display ICC profiles found");
    return profiles;
}

std::uint64_t availableMemory() {
    std::uint64_t kilobytes = 0;
    std::ifstream info("/proc/meminfo");
    for (std::string name, unit; info >> name;) {
        std::uint64_t value = 0;
        // std::getline takes the rest of the line, such as " kB", so that the next read starts at
        // a name.
        if (!(info >> value) || !std::getline(info, unit))
            break;
        // With 8,000,000 kB available and 2,000,000 kB of free swap the result is 10,000,000 *
        // 1024 bytes.
        if (name == "MemAvailable:" || name == "SwapFree:")
            kilobytes += value;
    }
    // If neither value was found, memory counts as unlimited rather than as used up.
    return kilobytes > 0 ? kilobytes * 1024 : std::numeric_limits<std::uint64_t>::max();
}

void useLargePages(char** arguments) {
    // The C library reads this only when a process starts, so the program starts itself once more.
    constexpr char name[] = "GLIBC_TUNABLES";
    constexpr char tunables[] = "glibc.malloc.hugetlb=1:glibc.malloc.mmap_threshold=1048576";
    const char* const present = std::getenv(name);
    // A value that the user has set is respected. The restarted program finds the variable
    // present, which keeps it from starting itself again and again.
    if (!present && setenv(name, tunables, 0) == 0) {
        std::error_code error;
        // Returns only on failure, for instance with an empty path from an unreadable link; the
        // program then goes on without large pages.
        execv(std::filesystem::read_symlink("/proc/self/exe", error).c_str(), arguments);
    }
    // Programs started from here decide for themselves.
    if (!present || std::string_view(present) == tunables)
        unsetenv(name);
}
