/*
 * Blurs each channel with its own weights in four passes: the picture is split into planes of
 * floats, these are convolved along rows and then along columns, and the results are joined into
 * the destination. The filters decide how much of that is run: channels without weights stay out,
 * and if no filter changes anything, a plain copy or nothing at all is left to do. Planes and
 * weights lie packed in buffers, and the entries made by `channelsOf` say where each one begins.
 */
#include "gpu/ChannelBlur.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace orvitone {
namespace {

const std::vector<float> unchanged = {1};

// A radius of 40 is halved twice, to 10, so the filter runs at a quarter of the width and height
// with a sigma of 5. Radius 0 gives no weights, and the channel is left alone.
ChannelFilter gaussianFilter(float radius, float accuracy) {
    ChannelFilter filter;
    if (radius == 0)
        return filter;
    // Large blurs look the same when they run on a smaller picture.
    for (; radius > 17; radius /= 2)
        filter.scale /= 2;
    const float sigma = radius / 2;
    const int accurate = static_cast<int>(std::ceil(sigma * std::sqrt(-2 * std::log(accuracy)))) + 1;
    const int least = 4 * static_cast<int>(std::ceil(sigma + 1)) - 1;
    // `least` is odd already, but `accurate` may be even. Setting the lowest bit gives the filter
    // a middle weight: 24 becomes 25.
    make_gaussian_weights(filter.weights, std::max(accurate, least) | 1, sigma);
    return filter;
}

ChannelFilters filtersFor(const math::float4& radius, const std::function<ChannelFilter(float)>& filter) {
    const auto limited = [&](float r) { return filter(limited_reach(r)); };
    return {limited(radius.x), limited(radius.y), limited(radius.z), limited(radius.w)};
}

ChannelFilters gaussianFilters(const math::float4& radius, float accuracy) {
    return filtersFor(radius, [accuracy](float r) { return gaussianFilter(r, accuracy); });
}

} // namespace

UnaryKernel::UnaryKernel(CommandQueue queue, const ChannelFilters& filters,
                         const ChannelsTransform& transform, ORVT_EdgeMode edge_mode,
                         bool wait_until_completed, const std::string& library_path)
    : PassKernel(queue, {}, {}, wait_until_completed, library_path)
    , m_transform(transform)
    , m_edgeMode(edge_mode)
    , m_split(queue, "kernel_image_to_channels", wait_until_completed, library_path)
    , m_horizontal(queue, "kernel_convolve_horizontal", wait_until_completed, library_path)
    , m_vertical(queue, "kernel_convolve_vertical", wait_until_completed, library_path)
    , m_join(queue, "kernel_channels_to_image", wait_until_completed, library_path) {
    set_filters(filters);
}

// The only place where `m_filters` is set, so `process` compares and packs trimmed weights.
void UnaryKernel::set_filters(const ChannelFilters& filters) {
    m_filters = filters;
    for (ChannelFilter& filter : m_filters)
        trim_weights(filter.weights);
}

// Lists the channels to be blurred, with their planes packed one after the other. For a picture of
// 100 by 50, a first plane at full size takes the places 0 to 4999, and a second at half size, 50
// by 25, starts at 5000.
ORVT_Channels UnaryKernel::channelsOf(const TextureDesc& source) const {
    const bool inPlace = get_source() == get_destination();
    ORVT_Channels channels{};
    int start = 0, firstWeight = 0;
    for (int i = 0; i < 4; ++i) {
        const auto& [weights, scale] = m_filters[i];
        const int width = static_cast<int>(static_cast<float>(source.width) * scale);
        const int height = static_cast<int>(static_cast<float>(source.height) * scale);
        const int count = static_cast<int>(weights.size());
        // A single weight of 1 changes nothing, but the channel may only be left out if the source
        // is the destination; otherwise it still has to be carried over.
        const bool isKept = count == 0 || (inPlace && weights == unchanged);
        if (!isKept && width > 0 && height > 0) {
            channels.items[channels.count++] = {i,
                                                width,
                                                height,
                                                start,
                                                m_transform.type,
                                                m_transform.channel_flags[i] ? m_transform.direction
                                                                             : ORVT_None,
                                                m_transform.slope[i],
                                                m_transform.offset[i],
                                                firstWeight,
                                                count};
            start += width * height;
        }
        // Counts the channels left out too, since `process` packs the weights of all four filters.
        firstWeight += count;
    }
    return channels;
}

void UnaryKernel::process() {
    const CommandQueue queue = get_command_queue();
    const TexturePointer& source = get_source();
    const TexturePointer& destination = get_destination();
    if (!source || !destination)
        return;
    if (std::ranges::all_of(m_filters, [&](const auto& filter) { return filter.weights == unchanged; })) {
        if (source != destination)
            PassKernel::process();
        return;
    }
    const ORVT_Channels channels = channelsOf(source->get_desc());
    if (channels.count == 0)
        return;

    std::vector<float> allWeights;
    for (const ChannelFilter& filter : m_filters)
        allWeights.insert(allWeights.end(), filter.weights.begin(), filter.weights.end());
    const auto weights = MemoryHolder::Make(queue, allWeights.data(), allWeights.size() * sizeof(float));

    CommandEncoder::Size size(0, 0, channels.count);
    std::size_t length = 0;
    for (const ORVT_Channel& channel : std::span(channels.items, channels.count)) {
        const std::size_t width = channel.width, height = channel.height;
        size.width = std::max(size.width, width);
        size.height = std::max(size.height, height);
        length += width * height * sizeof(float);
    }
    // As long as all the places given out in `channelsOf`. There are two buffers because a pass
    // can't overwrite values that it still reads as neighbours; the second pass writes back into
    // `planes`.
    const auto planes = MemoryHolder::Make(queue, nullptr, length, DeviceOnly);
    const auto rows = MemoryHolder::Make(queue, nullptr, length, DeviceOnly);

    m_split.run({size.width, size.height}, source, planes, channels);
    m_horizontal.run(size, planes, rows, channels, weights, m_edgeMode);
    m_vertical.run(size, rows, planes, channels, weights, m_edgeMode);
    // The destination is read as well as written, because channels that aren't listed keep its
    // values.
    m_join.run(CommandEncoder::Size(destination), destination, destination, channels, planes);
}

// The base is built before `m_accuracy`, so it is given the argument; the member is kept for
// `set_radius`.
GaussianBlur::GaussianBlur(CommandQueue queue, const math::float4& radius, const ChannelsTransform& transform,
                           ORVT_EdgeMode edge_mode, float accuracy, bool wait_until_completed,
                           const std::string& library_path)
    : UnaryKernel(queue, gaussianFilters(radius, accuracy), transform, edge_mode, wait_until_completed,
                  library_path)
    , m_accuracy(accuracy) {}

void GaussianBlur::set_radius(const math::float4& radius) {
    set_filters(gaussianFilters(radius, m_accuracy));
}

OpticalResolution::OpticalResolution(CommandQueue queue, const math::float4& radius,
                                     const ChannelsTransform& transform, ORVT_EdgeMode edge_mode,
                                     bool wait_until_completed, const std::string& library_path)
    : UnaryKernel(queue,
                  filtersFor(radius,
                             [](float r) {
                                 ChannelFilter filter;
                                 // `scale` stays 1, so unlike a wide Gaussian this filter runs at
                                 // full size for every radius.
                                 make_deresolution_weights(filter.weights, r);
                                 return filter;
                             }),
                  transform, edge_mode, wait_until_completed, library_path) {}

} // namespace orvitone
