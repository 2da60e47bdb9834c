/*
 * Cuts strings at their last separator and makes time stamps.
 */
#include "gpu/Text.h"

namespace orvitone {

std::string get_file_name(const std::string& path) {
    // Without a backslash, npos + 1 wraps to 0, which returns the whole path.
    return path.substr(path.rfind('\\') + 1);
}

std::string remove_extension(const std::string& name) {
    return name.substr(0, name.rfind('.'));
}

std::time_t utc_now() {
    const std::time_t now = std::time(nullptr);
    std::tm utc{};
    return gmtime_r(&now, &utc) ? std::mktime(&utc) : now;
}

} // namespace orvitone
