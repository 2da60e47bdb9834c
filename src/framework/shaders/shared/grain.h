// Part of Grain.cl, once for each width of wide.h.

// Gradient noises on a lattice of whole numbers, each with gradients of its own. The seed picks another
// lattice for each render.
FN void gradient_noises(WideFloat x, WideFloat y, WideUint seed, int count, WideFloat* noises) {
    const uint layers[] = {0x9e3779b1, 0x85ebca77, 0xc2b2ae3d, 0x27d4eb2f};
    const WideFloat left = wide_floor(x), top = wide_floor(y);
    const WideFloat fx = x - left, fy = y - top;
    const WideUint column = ORVT_WIDE(as_uint)(ORVT_WIDE(convert_int)(left));
    const WideUint row = ORVT_WIDE(as_uint)(ORVT_WIDE(convert_int)(top));
    const WideFloat across = fx * fx * fx * (fx * (fx * 6.0f - 15.0f) + 10.0f);
    const WideFloat along = fy * fy * fy * (fy * (fy * 6.0f - 15.0f) + 10.0f);
    WideUint corners[4];
    for (int i = 0; i < 4; ++i)
        corners[i] = hash((column + (i & 1)) ^ hash((row + (i >> 1)) ^ seed));
    for (int k = 0; k < count; ++k) {
        WideFloat values[4];
        for (int i = 0; i < 4; ++i) {
            const WideUint bits = corners[i] * layers[k];
            const WideFloat slope_x = ORVT_WIDE(convert_float)(bits >> 16) * (8.0f / 65536.0f) - 5.0f;
            const WideFloat slope_y = ORVT_WIDE(convert_float)(bits & 0xffff) * (8.0f / 65536.0f) - 5.0f;
            values[i] = slope_x * (fx - (i & 1)) + slope_y * (fy - (i >> 1));
        }
        noises[k] =
            wide_mix(wide_mix(values[0], values[1], across), wide_mix(values[2], values[3], across), along);
    }
}

// Turns a point of the unit square about its centre, without distorting a picture of this aspect ratio.
FN void turn(WideFloat* x, WideFloat* y, WideFloat angle, float aspect) {
    const WideFloat u = (*x * 2.0f - 1.0f) * aspect, v = *y * 2.0f - 1.0f;
    const WideFloat s = wide_sin(angle), c = wide_sin(angle + M_PI_2_F);
    *x = (u * c - v * s) * (0.5f / aspect) + 0.5f;
    *y = (v * c + u * s) * 0.5f + 0.5f;
}

// One of the angles by which the noise is turned for each texel, of a hash of its seeds.
FN WideFloat noise_angle(WideUint bits) {
    const WideFloat k = wide_unit(hash(bits));
    return wide_floor(k * 3.5f) * k - 1.0f;
}

FN WideFloat overlay_grain(WideFloat base, WideFloat grain) {
    const WideFloat dark = 2.0f * base * grain;
    return wide_clamp(base <= 0.5f ? dark : 2.0f * (base + grain) - dark - 1.0f);
}

// Lays grain over a colour, in its own strength for each band of tones, then mixes half of the result with
// half of the colour.
FN void lay_grain(WideFloat* color, const WideFloat* grain, WideFloat highlights_mask, float4 strength) {
    const WideFloat luma = wide_luma(color);
    const WideFloat shadows = wide_split_opacity(luma, 0.0f, 0.2f) * strength.x;
    const WideFloat midtones = wide_split_opacity(luma, 0.5f, 0.2f) * strength.y;
    const WideFloat highlights = wide_split_opacity(luma, 1.0f, 0.2f) * strength.z * highlights_mask;
    const WideFloat alpha = color[3] * 0.5f + 0.5f;
    for (int i = 0; i < 3; ++i) {
        const WideFloat c = color[i];
        WideFloat result = wide_mix(c, overlay_grain(wide_pow(c, 0.8f), grain[i]), shadows);
        result = wide_mix(result, overlay_grain(result, grain[i]), midtones);
        result = wide_mix(result, overlay_grain(result - 0.2f, grain[i]), highlights);
        color[i] = wide_clamp((result + color[3] * c) * (0.5f / alpha));
    }
    color[3] = wide_min(alpha, (WideFloat)(1.0f));
}

// The texel of the frame that a place of the grain stands for. With a spacing, the places are those that the
// pixels of a small picture need: each texel at a multiple of the spacing between its two neighbours.
FN WideFloat frame_texel(WideFloat place, float spacing, int size) {
    if (spacing == 0.0f)
        return place;
    const WideFloat pixel = wide_floor((place + 0.5f) * (1.0f / 3.0f));
    const WideFloat texel = wide_floor(pixel * spacing) + (place - pixel * 3.0f) - 1.0f;
    return wide_min(wide_max(texel, (WideFloat)(0.0f)), (WideFloat)(size - 1.0f));
}

// The grain of a film frame of this size: four noises for each texel, each in 8 bits of one word.
kernel void ORVT_WIDE(kernel_film_grain_generator)(global uint* grain, int stride, int2 places, int2 size,
                                                   float2 spacing, float scale, float cluster_size,
                                                   float rotation, float timer) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= places))
        return;
    const float2 extent = convert_float2(size) * scale;
    const WideFloat column = convert_float(gid.x) + wide_lanes((WideFloat)(0.0f));
    WideFloat x = frame_texel(column, spacing.x, size.x) / extent.x;
    WideFloat y = frame_texel((WideFloat)(gid.y), spacing.y, size.y) / extent.y;

    const WideFloat seed = wide_unit(hash(ORVT_WIDE(as_uint)(x) ^ hash(ORVT_WIDE(as_uint)(y))));
    const WideUint seed_x = ORVT_WIDE(as_uint)(wide_mix(seed, (WideFloat)(timer), x * timer));
    const WideUint seed_y = ORVT_WIDE(as_uint)(wide_mix(seed, (WideFloat)(timer), y * timer));
    turn(&x, &y, noise_angle(seed_x ^ hash(seed_y)) * rotation, extent.x / extent.y);
    x *= size.x / cluster_size;
    y *= size.y / cluster_size;

    WideFloat noises[4];
    gradient_noises(x, y, (WideUint)(as_uint(timer)), 4, noises);
    WideUint word = 0;
    for (int i = 0; i < 4; ++i)
        word |= ORVT_WIDE(convert_uint)(noises[i] * 25.5f + 128.0f) << (8 * i); // noises stay within 5
    *(global WideUint*)(grain + (size_t)gid.y * stride + gid.x) = word;
}

kernel void ORVT_WIDE(kernel_film_grain_resampler)(global float* picture, int2 size, ORVT_OUT_2D(outTexture),
                                                   const global ushort4* gate, ORVT_FilmGate view,
                                                   const global uint* grain, int stride, int2 places,
                                                   float2 step, int first, float color, float4 strength,
                                                   int2 frame, int2 first_pixel) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    const int2 in_frame = gid + first_pixel;
    WideFloat noises[4];
    for (int i = 0; i < ORVT_LANE_COUNT; ++i) {
        const float2 at = convert_float2(in_frame + (int2)(i, 0)) * step;
        const float4 mean = mean_grain(grain, stride, places, convert_int2(at) + first);
        for (int k = 0; k < 4; ++k)
            ((float*)noises)[k * ORVT_LANE_COUNT + i] = mean[k];
    }
    WideFloat c[4];
    for (int i = 0; i < 4; ++i)
        c[i] = *ORVT_WIDE(wide_plane)(picture, size, i, gid);

    const WideFloat base = wide_mix(noises[0], noises[1], wide_luma(c));
    WideFloat rgb[] = {base + 0.5f, wide_mix(base, noises[2], (WideFloat)(color)) + 0.5f,
                       wide_mix(base, noises[3], (WideFloat)(color)) + 0.5f};
    WideFloat film = 1.0f;
    if (gate) {
        film = ORVT_WIDE(film_beside_holes)(gate, view, frame, in_frame);
        for (int i = 0; i < 3; ++i)
            rgb[i] *= film;
    }
    lay_grain(c, rgb, film, strength);
    write_texels(outTexture, size, gid, c);
}

// The noise of a scan: each pixel has a timer of its own, made of its colour.
kernel void ORVT_WIDE(kernel_scan_grain)(global float* picture, int2 size, ORVT_OUT_2D(outTexture),
                                         float scale, float color, float _timer, float4 strength, int2 frame,
                                         int2 first) {
    const int2 gid = ORVT_WIDE(wide_texel)();
    if (any(gid >= size))
        return;
    WideFloat c[4];
    for (int i = 0; i < 4; ++i)
        c[i] = *ORVT_WIDE(wide_plane)(picture, size, i, gid);

    WideUint bits = 0, seeds = 0;
    for (int i = 1; i < 4; ++i)
        bits ^= hash(ORVT_WIDE(as_uint)(c[i]));
    const WideFloat seed = wide_unit(hash(bits ^ ORVT_WIDE(as_uint)(c[0])));
    for (int i = 1; i < 4; ++i)
        seeds ^= hash(ORVT_WIDE(as_uint)(wide_mix(seed, (WideFloat)(_timer), c[i] * _timer)));
    seeds ^= ORVT_WIDE(as_uint)(wide_mix(seed, (WideFloat)(_timer), c[0] * _timer));
    const WideFloat angle = noise_angle(seeds);
    const WideFloat timer =
        0.01f * _timer + 0.99f * 0.25f * (3.0f * angle + 1.5f - 3.0f * wide_max(angle, -angle));

    const float offsets[] = {1.425f, 3.892f, 5.835f};
    const float2 last = convert_float2(max(frame - 1, 1));
    WideFloat grain[3];
    for (int i = 0; i < 3; ++i) {
        WideFloat x = (convert_float(gid.x + first.x) + wide_lanes((WideFloat)(0.0f))) / last.x;
        WideFloat y = (WideFloat)(convert_float(gid.y + first.y) / last.y);
        turn(&x, &y, timer + offsets[i], convert_float(frame.x) / convert_float(frame.y));
        gradient_noises(x * (frame.x / scale), y * (frame.y / scale), ORVT_WIDE(as_uint)(timer) + i, 1,
                        grain + i);
    }
    for (int i = 1; i < 3; ++i)
        grain[i] = wide_mix(grain[0], grain[i], (WideFloat)(color)) + 0.5f;
    grain[0] += 0.5f;
    lay_grain(c, grain, (WideFloat)(1.0f), strength);
    c[3] = 1.0f;
    write_texels(outTexture, size, gid, c);
}
