// Part of ColorHead.cl, once for each width of wide.h.

// Gives a colour of linear RGB the lightness of the original one.
FN void keep_exposure(WideFloat* color, WideFloat original_root, float amount) {
    // The root of green stands for the lightness. All three roots move by the same shift: with an
    // original of 0.6, a green of 0.5 and an amount of 0.5, each gains 0.05. The colour comes in
    // and goes out linear.
    linear_to_roots(color);
    const WideFloat shift = (original_root - color[1]) * amount;
    for (int i = 0; i < 3; ++i)
        color[i] += shift;
    roots_to_linear(color);
}

// Warms or cools one band of tones.
FN void tone_band(WideFloat* color, const WideFloat* base, WideFloat luma, float mu, float width,
                  float tone) {
    // Toned from the base, not from the colour so far, so that one band's toning does not feed the
    // next.
    WideFloat toned[] = {base[0], base[1], base[2]};
    wide_transform(white_balance_matrix(tone, 0.0f), toned);
    const WideFloat opacity = wide_split_opacity(luma, mu, width);
    for (int i = 0; i < 3; ++i)
        color[i] = wide_clamp(wide_mix(color[i], wide_clamp(toned[i]), opacity));
}
FN void split_tone(WideFloat* color, float shadows, float midtones, float highlights) {
    const WideFloat base[] = {color[0], color[1], color[2]};
    const WideFloat luma = wide_luma(base);
    // The order counts: each band is mixed over the result of those before it, so the later one
    // weighs more where bands overlap.
    tone_band(color, base, luma, 0.5f, 0.2f, midtones);
    tone_band(color, base, luma, -0.05f, 0.3f, shadows);
    tone_band(color, base, luma, 1.0f, 0.2f, highlights);
}

// As blend, for the two modes of the colour head.
FN void blend_over(const WideFloat* base, WideFloat* color, int mode, float opacity) {
    if (mode == ORVT_Color)
        wide_set_lum(color, wide_lum(base));
    for (int i = 0; i < 3; ++i) {
        // Mixing twice makes the weight the square of the opacity, as in blend: 0.5 counts as
        // 0.25.
        const WideFloat mixed = wide_mix(base[i], color[i], (WideFloat)(opacity));
        color[i] = wide_mix(base[i], mode == ORVT_Color ? mixed : wide_clamp(mixed), (WideFloat)(opacity));
    }
}

kernel void ORVT_WIDE(kernel_color_head)(ORVT_IN_2D(source), ORVT_OUT_2D(destination),
                                         const global ushort4* gate, ORVT_FilmGate view, float yellow,
                                         float magenta, float cyan, float preserve_exposure,
                                         float shadows_tone, float midtones_tone, float highlights_tone,
                                         float opacity, int blending, int2 picture, int2 first) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    const int2 size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    WideFloat in[4];
    read_texels(source, size, gid, in);
    // Only the green root is used later, as the reference for both calls of keep_exposure.
    WideFloat roots[] = {in[0], in[1], in[2]};
    srgb_to_linear(roots);
    linear_to_roots(roots);

    const float3 lights = filter_lights(yellow, magenta, cyan);
    // The filter lights are added to the encoded values, before these are made linear.
    WideFloat color[] = {in[0] + lights.x, in[1] + lights.y, in[2] + lights.z, in[3]};
    srgb_to_linear(color);
    keep_exposure(color, roots[1], preserve_exposure);
    const bool toned = shadows_tone != 0.0f || midtones_tone != 0.0f || highlights_tone != 0.0f;
    // Toning and the colour mode work on encoded values; without them the way there and back is
    // saved.
    if (toned || blending == ORVT_Color) {
        linear_to_srgb(color);
        // At opacity 1 the mixes return the colour itself, so only the luminance step of the
        // colour mode or the clamp of the other one acts. The user's opacity follows at the end.
        blend_over(in, color, blending, 1.0f);
        if (toned)
            split_tone(color, shadows_tone, midtones_tone, highlights_tone);
        srgb_to_linear(color);
    }
    // Toning and blending may have moved the lightness again. The amount acts anew on what is
    // left: at 0.5, two calls without toning between them close 0.75 of the gap.
    keep_exposure(color, roots[1], preserve_exposure);
    linear_to_srgb(color);
    // Without a gate the whole picture is treated. With one, a film value of 0 keeps the source
    // colour and 1 the new one; `first` is added to the texel's position for the lookup.
    if (gate) {
        const WideFloat film = ORVT_WIDE(film_beside_holes)(gate, view, picture, gid + first);
        for (int i = 0; i < 3; ++i)
            color[i] = wide_mix(in[i], color[i], film);
    }
    // Blends against the untouched input, so at opacity 0 the source colour returns, clamped
    // unless the mode is ORVT_Color.
    blend_over(in, color, blending, opacity);
    write_texels(destination, size, gid, color);
}
