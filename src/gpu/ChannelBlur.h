#pragma once

#include "gpu/Kernel.h"
#include "gpu/kernels/channels.h"

// Blurs that treat each channel in its own way.

namespace orvitone {

/// The encoding in which a blur works on the flagged channels, so that bright values can weigh more.
struct ChannelsTransform {
    ORVT_TransformType type = ORVT_log_linear;
    math::float4 slope;
    math::float4 offset = {1, 1, 1, 1};
    std::array<bool, 4> channel_flags{};
    ORVT_TransformDirection direction = ORVT_None;
};

/// The weights of one channel, an odd number of them; the same along rows and columns.
struct ChannelFilter {
    std::vector<float> weights; ///< without any the destination keeps the channel that it has
    float scale = 1;            ///< of the size on which the filter runs
};
using ChannelFilters = std::array<ChannelFilter, 4>;

/// Convolves rows, then columns. The source may be the destination.
class UnaryKernel : public PassKernel {
public:
    UnaryKernel(CommandQueue queue, const ChannelFilters& filters, const ChannelsTransform& transform = {},
                ORVT_EdgeMode edge_mode = ORVT_ADDRESS_CLAMP, bool wait_until_completed = false,
                const std::string& library_path = {});

    void set_filters(const ChannelFilters& filters);
    void set_transform(const ChannelsTransform& transform) { m_transform = transform; }

    using Kernel::process;
    void process() override;

private:
    ORVT_Channels channelsOf(const TextureDesc& source) const;

    ChannelFilters m_filters;
    ChannelsTransform m_transform;
    ORVT_EdgeMode m_edgeMode;
    Function m_split;
    Function m_horizontal;
    Function m_vertical;
    Function m_join;
};

/// Gaussians reaching over `radius` pixels.
class GaussianBlur : public UnaryKernel {
public:
    /// The weights end where they are smaller than `accuracy` times the middle one.
    GaussianBlur(CommandQueue queue, const math::float4& radius, const ChannelsTransform& transform = {},
                 ORVT_EdgeMode edge_mode = ORVT_ADDRESS_CLAMP, float accuracy = 0.001f,
                 bool wait_until_completed = false, const std::string& library_path = {});

    void set_radius(const math::float4& radius);

private:
    float m_accuracy;
};

/// The softness of a lens or film that resolves no details below `radius` pixels.
class OpticalResolution : public UnaryKernel {
public:
    OpticalResolution(CommandQueue queue, const math::float4& radius, const ChannelsTransform& transform = {},
                      ORVT_EdgeMode edge_mode = ORVT_ADDRESS_CLAMP, bool wait_until_completed = false,
                      const std::string& library_path = {});
};

} // namespace orvitone
