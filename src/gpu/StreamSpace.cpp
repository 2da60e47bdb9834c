/*
 * Describes colour spaces in a layout shared with the device and keeps a list of them to search.
 * Each space starts with transforms that change nothing, and the functions here replace only what
 * differs. The film log space points to a table that lives as long as the program, and lookups
 * that fail lead to a default space instead of an error.
 */
#include "gpu/StreamSpace.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

namespace orvitone {

// A change to a field on either side would shift what the kernels read, so the build stops when
// the size differs.
static_assert(sizeof(ORVT_StreamSpace) == 240, "the device reads this layout");

StreamSpace::StreamSpace()
    : ORVT_StreamSpace{} {
    const ORVT_Matrix4x4 identity = {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};
    // The flag and the matrices have to agree: whoever sets another matrix must clear the flag
    // too.
    transform_func.is_identity = 1;
    transform_func.cs_forward_matrix = identity;
    transform_func.cs_inverse_matrix = identity;
    transform_lut = {1, {0, 1, 4}, {0, 1, 4}};
}

// The constructor's identities stay, so only the type and the names need setting.
StreamSpace passThroughSpace() {
    StreamSpace space;
    space.type = ORVT_Pass;
    space.id = "by_pass";
    space.name = "By Pass";
    return space;
}

const StreamSpace& cineonPrintLogSpace() {
    // The density for each of 65 steps from black to white, the same for every colour.
    static constexpr float curve[] = {
        0.092866f, 0.125505f, 0.151629f, 0.173434f, 0.192157f, 0.208576f, 0.223453f, 0.238361f, 0.25301f,
        0.267384f, 0.281437f, 0.295171f, 0.308553f, 0.321599f, 0.33434f,  0.346746f, 0.358877f, 0.370703f,
        0.382269f, 0.393591f, 0.404669f, 0.415534f, 0.4262f,   0.436683f, 0.446983f, 0.45713f,  0.467124f,
        0.476997f, 0.486763f, 0.496422f, 0.505989f, 0.515496f, 0.524926f, 0.534325f, 0.543679f, 0.553017f,
        0.562356f, 0.571694f, 0.581048f, 0.590463f, 0.599924f, 0.609461f, 0.619089f, 0.62884f,  0.638712f,
        0.648768f, 0.659007f, 0.669459f, 0.680186f, 0.691203f, 0.702571f, 0.714366f, 0.726619f, 0.739437f,
        0.752895f, 0.767163f, 0.782361f, 0.798718f, 0.81651f,  0.836133f, 0.858137f, 0.883391f, 0.913283f,
        0.950362f, 1};
    // The table's side follows from the curve, here 65, so the two can't drift apart.
    static constexpr unsigned size = std::size(curve);
    // Red runs fastest and blue slowest, so a colour lies at red + 65 * (green + 65 * blue). The
    // entry at index 1 is {0.125505, 0.092866, 0.092866, 1}. With 65 * 65 * 65 = 274625 entries of
    // 16 bytes the table takes about 4.4 MB, so it is built once, on the first call.
    static const std::vector<std::array<float, 4>> cube = [] {
        std::vector<std::array<float, 4>> entries;
        for (const float blue : curve)
            for (const float green : curve)
                for (const float red : curve)
                    entries.push_back({red, green, blue, 1});
        return entries;
    }();
    static const StreamSpace space = [] {
        StreamSpace cineon;
        cineon.id = "cineon_print_log";
        cineon.name = "Cineon Film Log";
        cineon.transform_lut.is_identity = 0;
        cineon.transform_lut.inverse = {1, size, 4};
        // The space holds a bare pointer into cube. It stays valid, in copies of the space too,
        // because cube is static and never changes after it was built.
        cineon.inverse_lut = cube.front().data();
        return cineon;
    }();
    return space;
}

bool processor::StreamInput::add(const StreamSpace& space) {
    // Only the id has to be unique. A second space with a known id is refused and the first one
    // stays, while names may repeat.
    if (find_by_id(space.id) != -1)
        return false;
    m_spaces.push_back(space);
    return true;
}

// The pointer to a member lets one search serve both ids and names. The first match counts, and -1
// stands for none.
static int indexOf(const std::vector<StreamSpace>& spaces, std::string StreamSpace::*member,
                   const std::string& text) {
    const auto found = std::ranges::find(spaces, text, member);
    return found == spaces.end() ? -1 : static_cast<int>(found - spaces.begin());
}
int processor::StreamInput::find_by_id(const std::string& id) const {
    return indexOf(m_spaces, &StreamSpace::id, id);
}
int processor::StreamInput::find_by_name(const std::string& name) const {
    return indexOf(m_spaces, &StreamSpace::name, name);
}

const StreamSpace& processor::StreamInput::get(int index) const {
    // The -1 of a failed search lands here as well, so a result of find_by_id can be passed on
    // unchecked. The std::cmp functions compare the signed index with the unsigned size by value.
    // A reference to a listed space may dangle after the next add, which can move the list.
    return std::cmp_less(index, 0) || std::cmp_greater_equal(index, m_spaces.size())
               ? m_default
               : m_spaces[static_cast<std::size_t>(index)];
}

} // namespace orvitone
