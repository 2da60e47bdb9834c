// Part of Glow.cl, once for each width of wide.h.

FN WideFloat scatter(WideFloat lit, float exponent, WideFloat amount) {
    return wide_mix(lit, wide_min(wide_pow(lit, exponent), (WideFloat)(1.0f)), amount);
}

// What halation adds. Light goes through the red layer last, so it is there that most of it comes back.
FN void halation_glow(const WideFloat* in, const WideFloat* light, ORVT_HalationGlow glow, WideFloat* added) {
    WideFloat lit[3];
    for (int i = 0; i < 3; ++i)
        added[i] = wide_clamp(light[i] - in[i]);
    added[0] = wide_min(wide_max(1.2f * added[0], added[1]), (WideFloat)(1.0f));
    added[1] = wide_min(0.892f * added[0], added[1]);
    for (int i = 0; i < 3; ++i)
        lit[i] = in[i] + light[3] * wide_pow(added[i], (1.87f - glow.scattering / 1.8f) / 1.2f);

    const WideFloat scattered =
        glow.scattering * (0.631f * in[0] + 0.1845f * in[1] + 0.1845f * in[2]) * wide_pow(lit[0], 2.4f);
    added[0] = wide_clamp(scatter(lit[0], 0.20f * glow.scattering_amp, scattered) - in[0]);
    added[1] = wide_clamp(scatter(lit[1], 0.95f, scattered) - in[1]);
    added[2] = wide_clamp(scatter(lit[2], 1.1f, scattered) - in[2]);
    added[1] = wide_mix(0.732f * wide_min(added[0], added[1]), added[1], added[0]);
    added[2] -= glow.defringe * added[0] * (in[2] + added[2]);
    for (int i = 0; i < 3; ++i)
        added[i] *= glow.impact;
}

// What bloom adds: least to what is bright already.
FN void bloom_glow(const WideFloat* in, const WideFloat* light, ORVT_BloomGlow glow, WideFloat* added) {
    const WideFloat luma = wide_pow(wide_lum(in), 0.25f);
    const WideFloat room = wide_clamp(1.0f - luma * glow.lights_mask_level) * glow.impact;
    for (int i = 0; i < 3; ++i)
        added[i] = wide_clamp(light[i] * room);
    const WideFloat grey = wide_lum(added);
    for (int i = 0; i < 3; ++i)
        added[i] = wide_mix(grey, added[i], (WideFloat)(glow.saturation));
}

// Lays the light of halation and bloom over the picture, or shows that alone. Either may be missing.
kernel void ORVT_WIDE(kernel_glow)(ORVT_IN_2D(source), ORVT_OUT_2D(destination),
                                   const global float4* halation, int2 halation_size,
                                   ORVT_HalationGlow halation_settings, const global float4* bloom,
                                   int2 bloom_size, ORVT_BloomGlow bloom_settings, uint mask_mode,
                                   int2 picture, int2 first) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    const int2 size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    WideFloat in[4], light[4], red[3] = {0.0f, 0.0f, 0.0f}, white[3] = {0.0f, 0.0f, 0.0f};
    read_texels(source, size, gid, in);
    if (halation) {
        read_texels(halation, halation_size, picture, gid + first, light);
        halation_glow(in, light, halation_settings, red);
    }
    if (bloom) {
        read_texels(bloom, bloom_size, picture, gid + first, light);
        bloom_glow(in, light, bloom_settings, white);
    }
    for (int i = 0; i < 3; ++i) // of masks the stronger one shows
        in[i] = mask_mode ? wide_max(wide_clamp(red[i]), white[i]) : in[i] + red[i] + white[i];
    write_texels(destination, size, gid, in);
}
