#pragma once

#include "gpu/CLut.h"

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace orvitone {

/// The tables of a profile file, at most `count`, on the device; none when the file can't be read.
std::vector<Lut3D> loadLuts(CommandQueue queue, const std::string& path, const std::string& cacheFolder,
                            const std::string& key, std::size_t count);

/// The program's loaded profiles of one kind, each read once for all queues of a context. What can't be read
/// is looked for again at the next call, since profiles may be installed at any time.
template <class Profile>
class ProfileCache {
public:
    static ProfileCache& instance() {
        static ProfileCache cache;
        return cache;
    }

    std::shared_ptr<const Profile> get(CommandQueue queue, const std::string& path,
                                       const std::string& cacheFolder, const std::string& key) {
        if (path.empty())
            return nullptr;
        const std::lock_guard guard(m_lock);
        const std::pair wanted(opencl::Context(queue).context, path);
        if (const auto found = m_profiles.find(wanted); found != m_profiles.end())
            return found->second;
        std::vector<Lut3D> luts = loadLuts(queue, path, cacheFolder, key, Profile::maxLuts);
        if (luts.empty())
            return nullptr;
        return m_profiles[wanted] = std::make_shared<const Profile>(std::move(luts));
    }

private:
    std::mutex m_lock;
    std::map<std::pair<cl_context, std::string>, std::shared_ptr<const Profile>> m_profiles;
};

} // namespace orvitone
