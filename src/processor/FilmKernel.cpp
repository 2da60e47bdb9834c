/*
 * Runs a stage over a whole picture as a single strip, giving it first what its sight asks for: a
 * look at everything, or a buffer with all source pixels, which is dropped after the work.
 */
#include "processor/FilmKernel.h"

#include "gpu/PictureRows.h"

namespace orvitone {

void FilmKernel::process() {
    const TexturePointer& destination = get_destination();
    const cv::Rect all(0, 0, static_cast<int>(destination->get_width()),
                       static_cast<int>(destination->get_height()));
    begin({all.width, all.height});
    if (sight() == Sight::Reduced)
        look(all);
    if (sight() == Sight::Whole) {
        set_picture(
            PictureBuffer::make(get_command_queue(), destination->get_width(), destination->get_height()));
        PictureRows(picture()).store(get_source(), {}, all);
    }
    work();
    set_picture({});
}

} // namespace orvitone
