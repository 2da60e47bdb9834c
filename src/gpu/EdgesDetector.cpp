/*
 * Turns the source into an edge map in four steps at the source's size: blur, reduction to one
 * luma float per pixel, edge search, blur of the map. A last resampling brings the map to the
 * destination, whose size may differ.
 */
#include "gpu/EdgesDetector.h"

#include "gpu/FastBlur.h"
#include "gpu/Resample.h"

namespace orvitone {

EdgesDetector::EdgesDetector(CommandQueue queue, const Options& options, bool wait_until_completed,
                             const std::string& library_path)
    : Kernel(queue, "kernel_derivative_edges", {}, {}, wait_until_completed, library_path)
    , m_options(options)
    , m_loadLuma(queue, "kernel_texture_to_luma", wait_until_completed, library_path) {}

void EdgesDetector::process() {
    const CommandQueue queue = get_command_queue();
    const CommandEncoder::Size size(get_source());
    TextureDesc desc = get_source()->get_desc();
    desc.pixel_format = TextureDesc::Float;
    const TexturePointer blurred = TextureHolder::Make(queue, desc);
    desc.pixel_format = TextureDesc::HalfFloat;
    const TexturePointer edges = TextureHolder::Make(queue, desc);
    const auto luma =
        MemoryHolder::Make(queue, nullptr, size.width * size.height * sizeof(float), DeviceOnly);
    // More detail means less blur before the search: 1 asks for a radius of 1, 0.5 for 8.5 and 0
    // for 16.
    FastBlur blur(queue, (1 - m_options.detail) * 15 + 1, LineBlur::Gaussian, get_wait_completed(),
                  get_library_path());
    blur.process(get_source(), blurred);
    m_loadLuma.run(size, blurred, luma);
    run(size, luma, edges, m_options.radius, m_options.edge_strength);
    // The same blur object serves both passes, so the new radius must be set after the first
    // process.
    blur.set_radius(m_options.blur_radius);
    blur.process(edges, edges);
    ResampleKernel(queue, edges, get_destination(), ORVT_Bilinear, get_wait_completed(), get_library_path())
        .process();
}

} // namespace orvitone
