/*
 * Makes the compiler generate the members of the profile cache for camera profiles here.
 */
#include "camera/CameraProfile.h"

template class orvitone::ProfileCache<orvitone::CameraProfile>;
