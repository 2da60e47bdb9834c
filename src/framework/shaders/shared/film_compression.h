// Part of FilmCompression.cl, once for each width of wide.h.

// Tames highlights as a negative tames strong exposure. The result is opaque.
kernel void ORVT_WIDE(kernel_film_compression)(ORVT_IN_2D(source), ORVT_OUT_2D(destination),
                                               float highlights_tone, float highlights_threshold,
                                               float white_point, float preserve_saturation) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    const int2 size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    WideFloat c[4], dark[3], toned[3];
    read_texels(source, size, gid, c);
    for (int i = 0; i < 3; ++i) {
        dark[i] = wide_clamp(1.0f - c[i]);
        toned[i] = wide_clamp(wide_pow(c[i], 1.0f + 3.5f * highlights_tone));
        toned[i] = wide_clamp(toned[i] * (1.0f / (white_point == 0.0f ? 0.000001f : white_point)));
    }
    const WideFloat darkness = wide_luma(dark), luma = wide_luma(c);
    const float range = highlights_threshold * highlights_threshold;
    const WideFloat opacity = wide_soft_edge(
        0.0f, 1.0f, wide_split_opacity(1.0f - 1.5f * darkness * darkness, 1.6f - range, 0.4f + range));

    // As blend, which applies the opacity twice: once with the colour of the source and once with that of the
    // tone.
    WideFloat relit[] = {c[0], c[1], c[2]};
    wide_set_lum(relit, wide_lum(toned));
    const WideFloat share = wide_clamp(luma);
    for (int i = 0; i < 3; ++i) {
        const WideFloat pale = wide_mix(c[i], relit[i], luma),
                        full = wide_clamp(wide_mix(c[i], toned[i], luma));
        const WideFloat compressed = wide_mix(pale, full, (WideFloat)(preserve_saturation));
        c[i] = wide_mix(c[i], compressed, share * opacity);
    }
    c[3] = 1.0f;
    write_texels(destination, size, gid, c);
}
