#include "processor/CameraProfile.h"

#include "processor/ProfileLookup.h"

namespace orvitone {

void CameraProfileKernel::process() {
    m_profile = findProfile<CameraProfile>(get_command_queue(), state().input.camera.profile);
    if (m_profile)
        FilmKernel::process();
    else
        pass();
}

void CameraProfileKernel::setup(CommandEncoder& encoder) {
    encoder.add(m_profile->lut());
}

} // namespace orvitone
