/*
 * Turns the tables of a profile file into 3D textures: each encoded image is loaded as a square 2D
 * table, checked and converted on the queue. One bad table empties the whole result, which
 * ProfileCache then does not store.
 */
#include "film/ProfileCache.h"

#include "film/ProfileFile.h"

namespace orvitone {

std::vector<Lut3D> loadLuts(CommandQueue queue, const std::string& path, const std::string& cacheFolder,
                            const std::string& key, std::size_t count) {
    std::vector<Lut3D> luts;
    for (const std::string& table : readProfileTables(path, cacheFolder, key)) {
        if (luts.size() == count)
            break;
        CLutSquareInput image(queue);
        if (image.load_image(table))
            return {};
        const CLut square = image;
        const std::size_t levels = square.get_lut_size();
        const TexturePointer& texture = square.get_texture();
        // A square image must have exactly one texel per table entry: 64 levels need 262144
        // entries, which is 512 by 512.
        if (texture->get_width() != texture->get_height() ||
            texture->get_width() * texture->get_height() != levels * levels * levels)
            return {};
        luts.emplace_back(CLutTransform(queue, square, CLut::lut_3d).get_texture());
    }
    clFinish(queue); // others may use them from now on
    return luts;
}

} // namespace orvitone
