#include "processor/FilmKernel.h"

namespace orvitone {

void FilmKernel::process() {
    const std::array size = {static_cast<int>(get_destination()->get_width()),
                             static_cast<int>(get_destination()->get_height())};
    begin(size);
    if (sight() == Sight::Reduced)
        look({0, size[1]});
    work();
}

} // namespace orvitone
