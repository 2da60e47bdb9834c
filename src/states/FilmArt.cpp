/*
 * Finds a built-in picture by walking a linked-in table from its start to its end symbol.
 */
#include "states/FilmArt.h"

#include <cstdint>

// The table in film_art.S, which tools/film_art writes.
struct FilmArt {
    // Order and sizes of these fields must match the assembled table.
    const char* name;
    const char* data;
    std::uint64_t size;
};
extern "C" const FilmArt filmArt[];
extern "C" const FilmArt filmArtEnd[];

namespace orvitone::art {

Picture findPicture(std::string_view name) {
    for (const FilmArt* art = filmArt; art != filmArtEnd; ++art)
        if (art->name == name)
            return {art->data, art->size};
    return {};
}

} // namespace orvitone::art
