// Part of Overscan.cl, once for each width of wide.h.

// The picture behind the gate: shifted, scaled about its centre, with black around it.
FN void picture_on_film(const global float4* source, int2 picture, ORVT_FilmGate view,
                        ORVT_WIDE(FilmPlaces) places, float2 shift, float zoom, WideFloat* color) {
    // Pixel centres lie at whole numbers, so a film 100 wide has its middle at 49.5.
    const float2 film = convert_float2(film_size(view, picture)), middle = film * 0.5f - 0.5f;
    // Goes backwards, from a place on the film to the picture position seen there: at zoom 2, a
    // place 10 from the middle shows what lies 5 from it. The shift is a fraction of the film's
    // size, and zoom must not be 0.
    const WideFloat x = (places.x - middle.x + shift.x * film.x) / zoom + middle.x;
    const WideFloat y = (places.y - middle.y + shift.y * film.y) / zoom + middle.y;
    for (int i = 0; i < ORVT_LANE_COUNT; ++i) {
        const float2 at = (float2)(((const float*)&x)[i], ((const float*)&y)[i]);
        float4 texel = (float4)(0.0f, 0.0f, 0.0f, 1.0f);
        // Border pixels reach half a pixel beyond their centres; bilinear clamps the neighbours it
        // lacks there.
        if (all(at >= -0.5f) && all(at <= film - 0.5f))
            texel = bilinear(source, picture, view.turned ? (float2)(picture.x - 1 - at.y, at.x) : at);
        // Lanes of one component lie together: with 16 lanes, component 1 of lane 3 is float 19.
        for (int component = 0; component < 4; ++component)
            ((float*)color)[component * ORVT_LANE_COUNT + i] = texel[component];
    }
}

kernel void ORVT_WIDE(kernel_film_gate)(ORVT_OUT_2D(destination), const global float4* source, int2 picture,
                                        const global ushort4* gate, ORVT_FilmGate view, float2 shift,
                                        float zoom, ORVT_Vignette vignette, float gain, int2 first) {
    const int2 gid = ORVT_WIDE(wide_texel)(), size = get_image_dim(destination);
    if (any(gid >= size))
        return;
    const ORVT_WIDE(FilmPlaces) places = ORVT_WIDE(film_places)(view, picture, gid + first);
    WideFloat color[4], film[4];
    picture_on_film(source, picture, view, places, shift, zoom, color);
    if (vignette.opacity > 0.0f)
        expose_in_vignette(color, vignette, film_size(view, picture), places);

    gate_film(gate, gate_pixels(view, picture, places), film);
    // Less light darkens the film, but not what is bright on it.
    const WideFloat light = wide_lum(film) < 0.5f ? (WideFloat)(gain) : (WideFloat)(fmax(gain, 1.0f));
    // film[3] weighs film against picture. At gain 0.5, film of luminance 0.4 is halved while 0.8
    // keeps its light.
    for (int i = 0; i < 3; ++i)
        color[i] = wide_mix(color[i], wide_min(film[i] * light, (WideFloat)(1.0f)), film[3]);
    color[3] = 1.0f;
    write_texels(destination, size, gid, color);
}
