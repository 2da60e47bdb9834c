#include "gpu/kernels/channels.h"
#include "shared/lib.h"

// Filters that treat each channel in its own way work on planes of floats.

FN float transformed(float value, const ORVT_Channel* channel, ORVT_TransformDirection direction) {
    return channel->type == ORVT_log_linear ? linear_log(value, channel->slope, channel->offset, direction)
                                            : linear_pow(value, channel->slope, channel->offset, direction);
}
FN ORVT_TransformDirection reversed(ORVT_TransformDirection direction) {
    return direction == ORVT_Forward ? ORVT_Inverse : direction == ORVT_Inverse ? ORVT_Forward : ORVT_None;
}

kernel void kernel_image_to_channels(ORVT_IN_2D(source), global float* planes, ORVT_Channels channels) {
    const int2 gid = (int2)(get_global_id(0), get_global_id(1));
    int2 read_size = 0;
    float4 color = 0.0f;
    for (int i = 0; i < channels.count; ++i) {
        const ORVT_Channel channel = channels.items[i];
        const int2 size = (int2)(channel.width, channel.height);
        if (any(gid >= size))
            continue;
        if (any(size != read_size))
            color = sampled_color(source, size, gid);
        read_size = size;
        planes[channel.start + gid.y * size.x + gid.x] =
            transformed(color[channel.component], &channel, channel.direction);
    }
}

// The source is the destination as well: it keeps the channels that have no plane.
kernel void kernel_channels_to_image(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_Channels channels,
                                     global const float* planes) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    float4 color = read_image(source, tex.gid);
    for (int i = 0; i < channels.count; ++i) {
        const ORVT_Channel channel = channels.items[i];
        const int2 size = (int2)(channel.width, channel.height);
        global const float* plane = planes + channel.start;
        const float2 p = convert_float2(tex.gid) * convert_float2(size) / convert_float2(tex.size);
        const float value = all(size == tex.size) ? plane[tex.gid.y * size.x + tex.gid.x]
                                                  : channel_bicubic(plane, size, p.x, p.y);
        color[channel.component] = transformed(value, &channel, reversed(channel.direction));
    }
    write_image(destination, color, tex.gid);
}

// One value of a line, for positions beyond its ends as the edge mode says.
FN float line_value(global const float* line, int stride, int length, int position, ORVT_EdgeMode mode) {
    if (mode == ORVT_ADDRESS_CLAMP)
        position = clamp(position, 0, length - 1);
    else if (mode == ORVT_ADDRESS_WRAP)
        position = position < 0 ? -position : position >= length ? 2 * length - 1 - position : position;
    return position >= 0 && position < length ? line[position * stride] : 0.0f;
}

FN float convolved(global const float* line, int stride, int length, int position,
                   global const float* weights, int count, ORVT_EdgeMode mode) {
    const int first = position - count / 2;
    float sum = 0.0f;
    if (first >= 0 && first + count <= length)
        for (int i = 0; i < count; ++i)
            sum += weights[i] * line[(first + i) * stride];
    else
        for (int i = 0; i < count; ++i)
            sum += weights[i] * line_value(line, stride, length, first + i, mode);
    return sum;
}

// The third axis of the launch is the channel.
kernel void kernel_convolve_horizontal(global const float* scl, global float* tcl, ORVT_Channels channels,
                                       global const float* weights, ORVT_EdgeMode address) {
    const int x = get_global_id(0), y = get_global_id(1);
    const ORVT_Channel channel = channels.items[get_global_id(2)];
    if (x < channel.width && y < channel.height) {
        const int line = channel.start + y * channel.width;
        tcl[line + x] = convolved(scl + line, 1, channel.width, x, weights + channel.first_weight,
                                  channel.weights, address);
    }
}

kernel void kernel_convolve_vertical(global const float* scl, global float* tcl, ORVT_Channels channels,
                                     global const float* weights, ORVT_EdgeMode address) {
    const int x = get_global_id(0), y = get_global_id(1);
    const ORVT_Channel channel = channels.items[get_global_id(2)];
    if (x < channel.width && y < channel.height) {
        const int line = channel.start + x;
        tcl[line + y * channel.width] = convolved(scl + line, channel.width, channel.height, y,
                                                  weights + channel.first_weight, channel.weights, address);
    }
}
