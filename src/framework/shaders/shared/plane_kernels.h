// Part of planes.cl, once for each width of wide.h.

// One plane for each component.
kernel void ORVT_WIDE(kernel_texture_to_planes)(ORVT_IN_2D(source), global float* planes, int2 size) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat color[4];
    read_texels(source, size, gid, color);
    for (int i = 0; i < 4; ++i)
        *ORVT_WIDE(wide_plane)(planes, size, i, gid) = color[i];
}

// The same of a smaller picture, for a strip of the whole one.
kernel void ORVT_WIDE(kernel_enlarge_to_planes)(const global float4* source, int2 source_size, int2 picture,
                                                int2 first, global float* planes, int2 size) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat color[4];
    read_texels(source, source_size, picture, gid + first, color);
    for (int i = 0; i < 4; ++i)
        *ORVT_WIDE(wide_plane)(planes, size, i, gid) = color[i];
}

// The next two run over lines of 2 * reach + 1 pixels that lie `step` apart along rows or columns. The third
// axis of the launch is the plane.

kernel void ORVT_WIDE(kernel_convolve_planes)(const global float* source, global float* destination,
                                              int2 size, int first, int reach, int2 step,
                                              const global float* weights) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    const int plane = get_global_id(2);
    const global float* pixels = source + plane_index(size, first + plane, (int2)(0, 0));
    const global float* middle = weights + plane * (2 * reach + 1) + reach;
    while (reach > 0 && middle[reach] == 0.0f && middle[-reach] == 0.0f)
        --reach;
    WideFloat sum = 0.0f;
    for (int i = -reach; i <= reach; ++i)
        sum += middle[i] * ORVT_WIDE(pixels_at)(pixels, size, gid + i * step);
    *ORVT_WIDE(wide_plane)(destination, size, first + plane, gid) = sum;
}

kernel void ORVT_WIDE(kernel_grow_planes)(const global float* source, global float* destination, int2 size,
                                          int first, int reach, int2 step) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    const int plane = first + (int)get_global_id(2);
    const global float* pixels = source + plane_index(size, plane, (int2)(0, 0));
    WideFloat largest = ORVT_WIDE(pixels_at)(pixels, size, gid);
    for (int i = -reach; i <= reach; ++i)
        largest = wide_max(largest, ORVT_WIDE(pixels_at)(pixels, size, gid + i * step));
    *ORVT_WIDE(wide_plane)(destination, size, plane, gid) = largest;
}

// The same up to a pixel to the left and up.
FN WideFloat ORVT_WIDE(pixels_before)(const global float* plane, int2 size, int2 gid, WideFloat x, float y) {
    const int2 left = (int2)(1, 0), up = (int2)(0, 1);
    return (1.0f - y) * wide_mix(ORVT_WIDE(pixels_at)(plane, size, gid),
                                 ORVT_WIDE(pixels_at)(plane, size, gid - left), x) +
           y * wide_mix(ORVT_WIDE(pixels_at)(plane, size, gid - up),
                        ORVT_WIDE(pixels_at)(plane, size, gid - up - left), x);
}

// Looks a pixel to the left and up at those borders of the picture, and less towards the others: the looks
// that users have saved are tuned to that, and it decides about lights of a few pixels.
kernel void ORVT_WIDE(kernel_plane_edges)(global float* planes, int2 size, int first, int luma, int reach,
                                          float strength) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    const float2 last = convert_float2(max(size - 1, 1));
    const WideFloat x = wide_clamp(1.0f - (gid.x + wide_lanes((WideFloat)(0.0f))) / last.x);
    const float y = 1.0f - gid.y / last.y;
    const global float* pixels = planes + plane_index(size, luma, (int2)(0, 0));
    WideFloat across = 0.0f, along = 0.0f;
    for (int i = -1; i <= 1; ++i)
        for (int side = -1; side <= 1; side += 2) {
            across += side * ORVT_WIDE(pixels_before)(pixels, size, gid + reach * (int2)(side, i), x, y);
            along += side * ORVT_WIDE(pixels_before)(pixels, size, gid + reach * (int2)(i, side), x, y);
        }
    const WideFloat squares[] = {across * across * strength, along * along * strength};
    const WideFloat both = squares[0] * squares[1];
    const WideFloat edges[] = {squares[0], squares[1], both > 0.02f ? 1.0f : both};
    for (int i = 0; i < 3; ++i)
        *ORVT_WIDE(wide_plane)(planes, size, first + i, gid) = wide_min(3.0f * edges[i], (WideFloat)(1.0f));
}
