#pragma once

#include "gpu/Error.h"

#include <functional>
#include <string>
#include <vector>

namespace orvitone::platform {

/// Runs one helper program and waits until it ends.
class Launcher {
public:
    /// Code 602 when there is no such file.
    Error setPath(const std::string& path);
    void setArguments(const std::vector<std::string>& arguments) { m_arguments = arguments; }

    /// Called on the thread of `run` with the ended program's process id and exit code. The code is -1 when
    /// the program has crashed; both are -1 when it could not be started.
    void setCallback(std::function<void(int processId, int status)> callback) {
        m_callback = std::move(callback);
    }

    /// Code 500 when the program could not be started.
    Error run();

private:
    std::string m_path;
    std::vector<std::string> m_arguments;
    std::function<void(int, int)> m_callback;
};

} // namespace orvitone::platform
