#pragma once

#include "gpu/Texture.h"
#include "states/FilmArt.h"

namespace orvitone {

/// A built-in picture as a texture, which all queues of a context share; empty if the picture is. Those that
/// were used last are kept. Throws when it can't be made. Any thread may call.
TexturePointer pictureTexture(CommandQueue queue, art::Picture picture);

} // namespace orvitone
