/*
 * Loads a picture into a half-float texture and shares it by context and address of the bytes.
 */
#include "states/PictureTexture.h"

#include "gpu/RecentlyUsed.h"
#include "gpu/Transfer.h"

namespace orvitone {

TexturePointer pictureTexture(CommandQueue queue, art::Picture picture) {
    if (picture.empty())
        return {};
    static RecentlyUsed<std::pair<cl_context, const char*>, TexturePointer> textures(128 << 20);
    return textures.get({opencl::Context(queue).context, picture.data()}, [&] {
        TextureInput input(queue, TextureDesc::HalfFloat);
        // Throwing leaves the lambda without a result, so no texture of a failed load is handed
        // on.
        if (const Error error = input.load_image(picture))
            throw std::runtime_error(error.message());
        return input.get_texture();
    });
}

} // namespace orvitone
