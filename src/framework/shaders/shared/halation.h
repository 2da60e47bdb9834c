// Part of Halation.cl, once for each width of wide.h.

FN WideFloat scatter(WideFloat lit, float exponent, WideFloat amount) {
    return wide_mix(lit, wide_min(wide_pow(lit, exponent), (WideFloat)(1.0f)), amount);
}

// Light goes through the red layer last, so it is there that most of it comes back.
kernel void ORVT_WIDE(kernel_halation_layer)(read_only image2d_t source, write_only image2d_t destination,
                                             read_only image2d_t halation, uint mask_mode, float impact,
                                             float scattering, float scattering_amp, float defringe) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    const int2 size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    WideFloat in[4], light[4], added[3], lit[3], glow[3];
    read_texels(source, size, gid, in);
    read_texels(halation, size, gid, light);

    for (int i = 0; i < 3; ++i)
        added[i] = wide_clamp(light[i] - in[i]);
    added[0] = wide_min(wide_max(1.2f * added[0], added[1]), (WideFloat)(1.0f));
    added[1] = wide_min(0.892f * added[0], added[1]);
    for (int i = 0; i < 3; ++i)
        lit[i] = in[i] + light[3] * wide_pow(added[i], (1.87f - scattering / 1.8f) / 1.2f);

    const WideFloat scattered =
        scattering * (0.631f * in[0] + 0.1845f * in[1] + 0.1845f * in[2]) * wide_pow(lit[0], 2.4f);
    glow[0] = wide_clamp(scatter(lit[0], 0.20f * scattering_amp, scattered) - in[0]);
    glow[1] = wide_clamp(scatter(lit[1], 0.95f, scattered) - in[1]);
    glow[2] = wide_clamp(scatter(lit[2], 1.1f, scattered) - in[2]);
    glow[1] = wide_mix(0.732f * wide_min(glow[0], glow[1]), glow[1], glow[0]);

    glow[2] -= defringe * glow[0] * (in[2] + glow[2]);
    for (int i = 0; i < 3; ++i) {
        const WideFloat change = impact * glow[i];
        in[i] = mask_mode ? wide_clamp(change) : in[i] + change;
    }
    write_texels(destination, size, gid, in);
}
