#pragma once

#include "camera/CameraProfile.h"
#include "processor/FilmKernel.h"

namespace orvitone {

/// Turns the colours of a camera into working colours; copies the picture when there is no profile.
class CameraProfileKernel : public FilmKernel {
public:
    explicit CameraProfileKernel(CommandQueue queue, const State& state, bool wait_until_completed = false)
        : FilmKernel(queue, "kernel_orvitone_camera_profile", state, wait_until_completed) {}

    void begin(std::array<int, 2> picture) override;
    void work() override;

private:
    void setup(CommandEncoder& encoder) override;

    std::shared_ptr<const CameraProfile> m_profile;
};

} // namespace orvitone
