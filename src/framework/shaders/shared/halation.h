// Part of Halation.cl, once for each width of wide.h.

// In this encoding bright red and green weigh far more than dark when they are blurred. Blue isn't.
FN WideFloat encoded_light(WideFloat x, float slope) {
    return wide_exp2(x * slope - 1.0f);
}
FN WideFloat decoded_light(WideFloat x, float slope) {
    return (wide_log2(x) + 1.0f) * (1.0f / slope);
}

// Finds the lights, and a mask of what isn't bright: lights glow into the dark, not into other lights.
kernel void ORVT_WIDE(kernel_halation_planes)(const global float4* source, int2 source_size,
                                              global float* planes, int2 size, float low, float high,
                                              float smoothness, float2 slope) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat in[4], softened[4], near[4];
    read_texels(source, source_size, size, gid, in);
    for (int i = 0; i < 3; ++i)
        softened[i] = in[i];
    if (smoothness > 0.0f) {
        for (int y = -1; y <= 1; ++y)
            for (int x = -1; x <= 1; ++x) {
                read_texels(source, source_size, size, (int2)(gid.x + x, clamp(gid.y + y, 0, size.y - 1)),
                            near);
                for (int i = 0; i < 3; ++i)
                    softened[i] = wide_min(softened[i], near[i]);
            }
        for (int i = 0; i < 3; ++i)
            softened[i] = wide_clamp(wide_mix(in[i], softened[i], (WideFloat)(smoothness * smoothness)));
    }
    for (int i = 0; i < 3; ++i) {
        WideFloat light = wide_soft_edge(low, 1.0f, softened[i]);
        WideFloat mask = 1.0f - wide_soft_edge(clamp(low, 0.0f, 1.0f), clamp(high, 0.0f, 1.0f), in[i]);
        if (i < 2) {
            light = encoded_light(light, slope[i]);
            mask = encoded_light(mask, slope[i]);
        }
        *ORVT_WIDE(wide_plane)(planes, size, ORVT_HalationLights + i, gid) = light;
        *ORVT_WIDE(wide_plane)(planes, size, ORVT_HalationMask + i, gid) = mask;
    }
}

kernel void ORVT_WIDE(kernel_halation_encode)(global float* planes, int2 size, float2 from, float2 to) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    for (int i = 0; i < 2; ++i) {
        global WideFloat* light = ORVT_WIDE(wide_plane)(planes, size, ORVT_HalationLights + i, gid);
        *light = encoded_light(decoded_light(*light, from[i]), to[i]);
    }
}

// The light, and in alpha how much of it a pixel takes.
kernel void ORVT_WIDE(kernel_halation_light)(global float* planes, int2 size, global float4* light,
                                             int2 light_size, float2 light_slope, float2 mask_slope) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat color[4], mask[3];
    for (int i = 0; i < 3; ++i) {
        color[i] = *ORVT_WIDE(wide_plane)(planes, size, ORVT_HalationLights + i, gid);
        mask[i] = *ORVT_WIDE(wide_plane)(planes, size, ORVT_HalationMask + i, gid);
        if (i < 2) {
            color[i] = decoded_light(color[i], light_slope[i]);
            mask[i] = decoded_light(mask[i], mask_slope[i]);
        }
    }
    color[3] = wide_lum(mask);
    write_texels(light, light_size, gid, color);
}
