/*
 * Counts colour levels on the device and turns the counts into rows of floats on the host. The
 * source is first transformed into a second texture if the options ask for it, so the source
 * itself keeps its colours. The finished rows replace the stored histogram in the last step:
 * without a source, or after an exception, the previous histogram stays.
 */
#include "gpu/HistogramImage.h"

#include "gpu/StreamTransform.h"

#include <algorithm>
#include <stdexcept>

namespace orvitone {

/// Clears levels from the first one of the row on.
template <class Iterator>
static void clearLevels(Iterator row, float count) {
    // A count of 2.5 zeroes levels 0 and 1 and multiplies level 2 by 2 + 1 - 2.5 = 0.5. The limit
    // of 255 keeps row[whole] inside a row of 256 levels.
    const auto whole = std::min(static_cast<std::size_t>(count), std::size_t{255});
    std::fill_n(row, whole, 0.0f);
    row[whole] *= static_cast<float>(whole) + 1 - count;
}

HistogramImage::HistogramImage(CommandQueue queue, TexturePointer source, const Options& options,
                               bool wait_until_completed, const std::string& library_path)
    : Function(queue, "kernel_histogram_image", wait_until_completed, library_path)
    , m_options(options)
    , m_source(std::move(source)) {}

void HistogramImage::process() {
    if (!m_source)
        return;
    TexturePointer image = m_source;
    if (const auto& [enabled, space, direction] = m_options.transform; enabled) {
        image = TextureHolder::Make(get_command_queue(), m_source->get_desc());
        StreamTransform(get_command_queue(), m_source, image, space, direction).process();
    }

    constexpr std::size_t channels = 4, slots = 257, parallelRows = 64;
    std::vector<std::uint32_t> counts(channels * slots);
    const auto buffer =
        MemoryHolder::Make(get_command_queue(), counts.data(), counts.size() * sizeof counts[0]);
    // The launch is at most 64 items high: an image of 1000 rows gets 64, one of 40 rows gets 40.
    run({m_source->get_width(), std::min(m_source->get_height(), parallelRows)}, image, buffer,
        m_options.luma_type);
    if (const Error error = buffer->get_contents(counts))
        throw std::runtime_error(error.message());

    std::vector<std::vector<float>> rows;
    for (std::size_t channel = 0; channel < channels; ++channel) {
        const auto first = counts.begin() + static_cast<std::ptrdiff_t>(channel * slots);
        // Each channel has 257 slots in the buffer, and its last one is left out of the row.
        std::vector<float>& row = rows.emplace_back(first, first + 256);
        if (m_options.clip) {
            clearLevels(row.begin(), m_options.clip_low);
            // The reverse iterator makes clearing start at level 255 and go down.
            clearLevels(row.rbegin(), m_options.clip_high);
        }
    }
    m_histogram = std::move(rows);
}

} // namespace orvitone
