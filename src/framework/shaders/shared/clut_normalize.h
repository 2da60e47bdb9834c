// Part of CLutNormalize.cl, once for each width of wide.h.

// From the Rec. 709 curve to that of sRGB, for which film profiles are made.
FN WideFloat normalized(WideFloat x) {
    const WideFloat light =
        x < 0.081f ? x * (1.0f / 4.5f) : wide_pow((x + 0.099f) * (1.0f / 1.099f), 1.0f / 0.45f);
    return wide_rgb2srgb(light);
}

kernel void ORVT_WIDE(kernel_orvitone_clut_normalize)(ORVT_IN_2D(inTexture), ORVT_OUT_2D(outTexture)) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    const int2 size = get_image_dim(outTexture);
    if (any(gid >= size))
        return;
    WideFloat color[4];
    read_texels(inTexture, size, gid, color);
    for (int i = 0; i < 3; ++i)
        color[i] = normalized(color[i]);
    write_texels(outTexture, size, gid, color);
}
