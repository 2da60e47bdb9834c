// Part of CAReduction.cl, once for each width of wide.h.

// Blurred in this encoding, highlights spread over what is dark.
#define ORVT_HIGHLIGHTS_SLOPE 12.75f

// Splits the picture into the planes that the other kernels work on. Chroma is how far the roots
// of red and blue lie from that of green, so it is 0 for greys.
kernel void ORVT_WIDE(kernel_fringe_planes)(const global float4* source, int2 source_size,
                                            global float* planes, int2 size) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat in[4];
    read_texels(source, source_size, size, gid, in);
    // A copy, as the luma, the highlights and the colours below still need the values as they were
    // read.
    WideFloat roots[] = {in[0], in[1], in[2]};
    srgb_to_linear(roots);
    linear_to_roots(roots);
    *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeLuma, gid) = wide_lum(in);
    *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeLightness, gid) = roots[1];
    *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeChroma, gid) = roots[0] - roots[1];
    *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeChroma + 1, gid) = roots[2] - roots[1];
    // Black is stored as 0.5 and white as 2^11.75, about 3444. An even mix of the two decodes to
    // about 0.92 in kernel_fringes, not to 0.5.
    for (int i = 0; i < 3; ++i) {
        *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeHighlights + i, gid) =
            wide_exp2(ORVT_HIGHLIGHTS_SLOPE * in[i] - 1.0f);
        *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeColors + i, gid) = in[i];
    }
}

// Averages the chroma over a line of 2 * reach + 1 pixels. The result is a colour that RGB can show at the
// lightness of the pixel: a small light takes on none of its own fringe.
kernel void ORVT_WIDE(kernel_average_chroma)(global float* planes, int2 size, int from, int to, int reach,
                                             int2 step) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat sums[2] = {0.0f, 0.0f}, roots[3];
    for (int k = 0; k < 2; ++k) {
        // from and to each name the first of two planes in a row. They must not overlap, because
        // other items still read the chroma that isn't averaged yet.
        const global float* pixels = planes + plane_index(size, from + k, (int2)(0, 0));
        for (int i = -reach; i <= reach; ++i)
            sums[k] += ORVT_WIDE(pixels_at)(pixels, size, gid + i * step);
    }
    roots[1] = *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeLightness, gid);
    roots[0] = roots[1] + sums[0] / (2 * reach + 1);
    roots[2] = roots[1] + sums[1] / (2 * reach + 1);
    // Nothing else here limits the colour to what RGB can show, so this trip to linear light and
    // back must stay, though it looks idle.
    roots_to_linear(roots);
    linear_to_roots(roots);
    *ORVT_WIDE(wide_plane)(planes, size, to, gid) = roots[0] - roots[1];
    *ORVT_WIDE(wide_plane)(planes, size, to + 1, gid) = roots[2] - roots[1];
}

// The hue of HSV, 0..1.
FN WideFloat wide_hue(const WideFloat* c, WideFloat high, WideFloat low) {
    // The small term keeps the division finite for greys, whose differences are 0 and whose hue is
    // therefore 0.
    const WideFloat d = 1.0f / (6.0f * (high - low) + 1e-10f);
    const WideFloat hue =
        c[0] >= high ? (c[1] - c[2]) * d
                     : (c[1] >= high ? 1.0f / 3.0f + (c[2] - c[0]) * d : 2.0f / 3.0f + (c[0] - c[1]) * d);
    // Where red is highest and blue exceeds green, the hue is negative: (1, 0, 0.5) gives -0.083,
    // which becomes 0.917.
    return hue < 0.0f ? hue + 1.0f : hue;
}

// Finds the fringes, where edges meet highlights, by how much colour they would lose. Red keeps its colour
// best, from green on all of it goes.
kernel void ORVT_WIDE(kernel_fringes)(global float* planes, int2 size, float amount, float details) {
    // The edge planes must be filled before this runs, as kernel_fringe_planes doesn't write them.
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat in[3], highlights[3], edges = 0.0f;
    for (int i = 0; i < 3; ++i) {
        in[i] = *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeColors + i, gid);
        highlights[i] =
            (wide_log2(*ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeHighlights + i, gid)) + 1.0f) *
            (1.0f / ORVT_HIGHLIGHTS_SLOPE);
        edges += *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeEdges + i, gid);
    }
    const WideFloat light = wide_lum(highlights);
    const WideFloat t = wide_soft_edge(0.5f, 1.0f, light);
    // Picks what lies next to a highlight, not the highlight itself. Up to a light of 0.5, t is 0
    // and so is the result. At 1, t is 1 but the inner edge is 0, which gives 0 again.
    const WideFloat beside = t * (1.0f - (t - wide_soft_edge(0.0f, 0.2f, 1.0f - light)));
    const WideFloat likelihood = beside * wide_soft_edge(0.2f, 1.0f, edges);

    const WideFloat high = wide_max(wide_max(in[0], in[1]), in[2]);
    const WideFloat low = wide_min(wide_min(in[0], in[1]), in[2]);
    const WideFloat hue = wide_hue(in, high, low);
    // Green, at 1/3, keeps a factor of 0.97, blue, at 2/3, one of 0.79, and hues just below 1 only
    // 0.3.
    const WideFloat by_hue = wide_clamp(1.0f - 0.7f * hue * hue * hue);
    const WideFloat impact = likelihood * wide_clamp(2.0f * amount * by_hue);
    const WideFloat grey = wide_lum(in), greyness = wide_clamp(4.0f * hue);
    // Replaces the colours by what each channel would lose, which kernel_fringe_picture then sums.
    // A second run on the same planes would take these losses for colours. Channels below their
    // reference lose nothing.
    for (int i = 0; i < 3; ++i) {
        // At hue 0, red is compared with the highest channel and the others with the lowest, so
        // all differences are 0 and pure red stays. From a hue of 0.25 on, the reference is grey
        // alone.
        const WideFloat without_fringe = wide_mix(i ? low : high, grey, greyness);
        *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeColors + i, gid) =
            wide_soft_edge(0.0f, 1.0f, 2.0f * details * impact * (in[i] - without_fringe));
    }
}

// The chroma around a pixel, and how much of a fringe it is.
kernel void ORVT_WIDE(kernel_fringe_picture)(global float* planes, int2 size, global float4* fringes,
                                             int2 fringes_size) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    // The sum can reach 3, while kernel_ca_reduction counts 1 as a full fringe. Red or blue alone
    // can get there, green alone only to 0.8.
    const float weights[] = {1.1f, 0.8f, 1.1f};
    WideFloat picture[4] = {*ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeChroma, gid),
                            *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeChroma + 1, gid), 0.0f, 0.0f};
    for (int i = 0; i < 3; ++i)
        picture[2] += weights[i] * *ORVT_WIDE(wide_plane)(planes, size, ORVT_FringeColors + i, gid);
    write_texels(fringes, fringes_size, gid, picture);
}

// Gives fringes the colour around them.
kernel void ORVT_WIDE(kernel_ca_reduction)(ORVT_IN_2D(source), ORVT_OUT_2D(destination),
                                           const global float4* fringes, int2 fringes_size, int2 picture,
                                           int2 first) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    const int2 size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    WideFloat in[4], fringe[4];
    read_texels(source, size, gid, in);
    // The destination may be a part of the picture that begins at first, whereas the fringes span
    // all of it.
    read_texels(fringes, fringes_size, picture, gid + first, fringe);
    const WideFloat amount = wide_soft_edge(0.5f, 1.0f, fringe[2]);
    for (int i = 0; i < 3; ++i)
        in[i] = wide_clamp(in[i]);
    // The conversions are skipped if no lane has a fringe.
    if (wide_any(amount > 0.0f)) {
        WideFloat color[] = {in[0], in[1], in[2]};
        srgb_to_linear(color);
        linear_to_roots(color);
        // Green stays as it is, since the chroma is measured from it. At full amount, red and blue
        // take on the differences found around the pixel.
        color[0] = wide_mix(color[0], color[1] + fringe[0], amount);
        color[2] = wide_mix(color[2], color[1] + fringe[1], amount);
        roots_to_linear(color);
        linear_to_srgb(color);
        // Lanes without a fringe keep their exact values, so a pixel's result doesn't depend on
        // which others share its item.
        for (int i = 0; i < 3; ++i)
            in[i] = amount > 0.0f ? color[i] : in[i];
    }
    write_texels(destination, size, gid, in);
}
