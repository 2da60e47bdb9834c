// Part of film_gate.h, once for each width of wide.h.

// The pixels of a film at an item's texels.
typedef struct {
    WideFloat x;
    WideFloat y;
} ORVT_WIDE(FilmPlaces);

// The film may run across the picture. Above and below the gate it goes on with the same frame.
FN ORVT_WIDE(FilmPlaces) ORVT_WIDE(film_places)(ORVT_FilmGate view, int2 picture, int2 gid) {
    const WideFloat column = gid.x + wide_lanes((WideFloat)(0.0f)), row = (WideFloat)(gid.y);
    ORVT_WIDE(FilmPlaces) places = {column, row};
    if (view.turned) {
        places.x = row;
        places.y = picture.x - 1 - column;
    }
    const float top = gate_origin(view, film_size(view, picture)).y, height = view.shown_height;
    places.y -= wide_floor((places.y + 0.5f - top) / height) * height;
    return places;
}

// The four pixels in memory around places of a gate, and how these lie between them.
typedef struct {
    WideInt corners[4];
    WideFloat right;
    WideFloat down;
} ORVT_WIDE(GatePixels);

// The two along one axis.
FN void gate_neighbours(WideFloat place, int shown, int size, WideInt* pair, WideFloat* between) {
    const WideFloat inside = wide_min(wide_max(place, (WideFloat)(0.0f)), (WideFloat)(shown - 1.0f));
    const WideFloat at = (inside + 0.5f) * (convert_float(size) / convert_float(shown)) - 0.5f;
    const WideFloat first = wide_floor(at);
    *between = at - first;
    pair[0] = ORVT_WIDE(convert_int)(wide_max(first, (WideFloat)(0.0f)));
    pair[1] = ORVT_WIDE(convert_int)(wide_min(first + 1.0f, (WideFloat)(size - 1.0f)));
}
FN ORVT_WIDE(GatePixels) gate_pixels(ORVT_FilmGate view, int2 picture, ORVT_WIDE(FilmPlaces) places) {
    const int2 origin = gate_origin(view, film_size(view, picture));
    WideInt columns[2], rows[2];
    ORVT_WIDE(GatePixels) pixels;
    gate_neighbours(places.x - origin.x, view.shown_width, view.width, columns, &pixels.right);
    gate_neighbours(places.y - origin.y, view.shown_height, view.height, rows, &pixels.down);
    for (int i = 0; i < 4; ++i)
        pixels.corners[i] = rows[i >> 1] * view.width + columns[i & 1];
    return pixels;
}

// The colour of the gate and how much it covers: nothing of most of the picture.
FN void gate_film(const global ushort4* gate, ORVT_WIDE(GatePixels) pixels, WideFloat* film) {
    const int* corners = (const int*)pixels.corners;
    const float *right = (const float*)&pixels.right, *down = (const float*)&pixels.down;
    float* values = (float*)film;
    for (int component = 0; component < 4; ++component)
        film[component] = 0.0f;
    for (int i = 0; i < ORVT_LANE_COUNT; ++i) {
        ushort4 around[4];
        for (int k = 0; k < 4; ++k)
            around[k] = gate[corners[k * ORVT_LANE_COUNT + i]];
        if ((around[0].w | around[1].w | around[2].w | around[3].w) == 0)
            continue;
        const float4 top = mix(convert_float4(around[0]), convert_float4(around[1]), right[i]);
        const float4 bottom = mix(convert_float4(around[2]), convert_float4(around[3]), right[i]);
        const float4 texel = mix(top, bottom, down[i]) * (1.0f / 65536.0f);
        for (int component = 0; component < 4; ++component)
            values[component * ORVT_LANE_COUNT + i] = texel[component];
    }
}

// How much film there is at texels of the picture: none in a perforation.
FN WideFloat ORVT_WIDE(film_beside_holes)(const global ushort4* gate, ORVT_FilmGate view, int2 picture,
                                          int2 gid) {
    const global ushort* holes = (const global ushort*)(gate + view.width * view.height);
    const ORVT_WIDE(GatePixels) pixels =
        gate_pixels(view, picture, ORVT_WIDE(film_places)(view, picture, gid));
    WideFloat around[4];
    for (int i = 0; i < 4 * ORVT_LANE_COUNT; ++i)
        ((float*)around)[i] = holes[((const int*)pixels.corners)[i]];
    const WideFloat hole = wide_mix(wide_mix(around[0], around[1], pixels.right),
                                    wide_mix(around[2], around[3], pixels.right), pixels.down);
    return 1.0f - hole * (1.0f / 65536.0f);
}

// Gives colours the exposure that they have in the vignette of a picture or a film of this size.
FN void expose_in_vignette(WideFloat* color, ORVT_Vignette vignette, int2 size,
                           ORVT_WIDE(FilmPlaces) places) {
    float2 origin = vload2(0, vignette.region_origin), region = vload2(0, vignette.region_size);
    if (any(region <= 0.0f)) {
        origin = 0.0f;
        region = 1.0f;
    }
    const float2 frame = convert_float2(size) / region;
    const float2 stretch =
        (float2)(frame.x / frame.y * (1.0f + fmax(vignette.ratio, 0.0f)), 1.0f - fmin(vignette.ratio, 0.0f));
    const float2 start = origin - vload2(0, vignette.centre);
    const WideFloat x = ((places.x + 0.5f) / frame.x + start.x) * stretch.x;
    const WideFloat y = ((places.y + 0.5f) / frame.y + start.y) * stretch.y;
    const WideFloat distance = wide_pow(x * x + y * y, 0.5f);
    const WideFloat amount = wide_soft_edge(vignette.start, vignette.end, distance);
    const WideFloat light = 1.0f + amount * (exp2(vignette.exposure) - 1.0f);

    // As blend, for its normal mode.
    const float opacity = vignette.opacity;
    const WideFloat rest = color[3] * (1.0f - opacity), alpha = wide_max(opacity + rest, (WideFloat)(1e-20f));
    for (int i = 0; i < 3; ++i) {
        const WideFloat mixed = wide_clamp(color[i] * (light * opacity + rest) / alpha);
        color[i] = wide_mix(color[i], mixed, (WideFloat)(opacity));
    }
    color[3] = wide_min(alpha, (WideFloat)(1.0f));
}
