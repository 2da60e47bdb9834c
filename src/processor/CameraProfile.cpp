/*
 * Looks up the camera profile when a picture begins. setup() uses m_profile unchecked, so work()
 * must keep running the kernel only when one was found.
 */
#include "processor/CameraProfile.h"

#include "processor/ProfileLookup.h"

namespace orvitone {

void CameraProfileKernel::begin(std::array<int, 2> picture) {
    FilmKernel::begin(picture);
    m_profile = findProfile<CameraProfile>(get_command_queue(), state().input.camera.profile);
}

void CameraProfileKernel::work() {
    if (m_profile)
        FilmKernel::work();
    else
        pass();
}

void CameraProfileKernel::setup(CommandEncoder& encoder) {
    encoder.add(m_profile->lut());
}

} // namespace orvitone
