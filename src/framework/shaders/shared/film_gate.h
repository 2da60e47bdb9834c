#pragma once

#include "gpu/kernels/film_gate.h"
#include "shared/lib.h"

// A gate's pixels are 16-bit RGBA, then the opacity of its perforations.

// The size of the film, and its pixel at one of the picture.
FN int2 film_size(ORVT_FilmGate view, int2 picture) {
    return view.turned ? picture.yx : picture;
}
FN int2 film_pixel(ORVT_FilmGate view, int2 picture, int2 gid) {
    return view.turned ? (int2)(gid.y, picture.x - 1 - gid.x) : gid;
}

// Where the gate begins on the film. Above and below it the film goes on with the same frame.
FN int2 gate_origin(ORVT_FilmGate view, int2 film) {
    return (film - (int2)(view.shown_width, view.shown_height)) / 2;
}
FN int2 gate_pixel(ORVT_FilmGate view, int2 film, int2 p) {
    const int height = view.shown_height;
    p -= gate_origin(view, film);
    if (p.y < 0 || p.y >= height)
        p.y = (p.y % height + height) % height;
    return (int2)(clamp(p.x, 0, view.shown_width - 1), p.y);
}

// The pixels in memory around one of the gate, and how it lies between them.
FN int4 gate_corners(ORVT_FilmGate view, int2 p, float2* between) {
    const int2 size = (int2)(view.width, view.height);
    const float2 scale = convert_float2(size) / convert_float2((int2)(view.shown_width, view.shown_height));
    const float2 at = (convert_float2(p) + 0.5f) * scale - 0.5f;
    const int2 i = floor_to_int(at);
    *between = at - convert_float2(i);
    const int2 a = clamp(i, 0, size - 1), b = clamp(i + 1, 0, size - 1);
    return (int4)(a.x, b.x, a.x, b.x) + size.x * (int4)(a.y, a.y, b.y, b.y);
}
FN float4 gate_film(const global ushort4* gate, int4 corners, float2 between) {
    float4 film = convert_float4(gate[corners.x]);
    if (any(between != 0.0f))
        film =
            mix(mix(film, convert_float4(gate[corners.y]), between.x),
                mix(convert_float4(gate[corners.z]), convert_float4(gate[corners.w]), between.x), between.y);
    return film * (1.0f / 65536.0f);
}
FN float gate_hole(const global ushort4* gate, ORVT_FilmGate view, int4 corners, float2 between) {
    const global ushort* holes = (const global ushort*)(gate + view.width * view.height);
    const ushort4 around = (ushort4)(holes[corners.x], holes[corners.y], holes[corners.z], holes[corners.w]);
    if (all(around == (ushort4)(0)))
        return 0.0f;
    const float4 hole = convert_float4(around);
    return mix(mix(hole.x, hole.y, between.x), mix(hole.z, hole.w, between.x), between.y) * (1.0f / 65536.0f);
}

// How much film there is at a pixel of the picture: none in a perforation. Then for sixteen in a row.
FN float film_beside_holes(const global ushort4* gate, ORVT_FilmGate view, int2 picture, int2 gid) {
    const int2 p = gate_pixel(view, film_size(view, picture), film_pixel(view, picture, gid));
    float2 between;
    const int4 corners = gate_corners(view, p, &between);
    return 1.0f - gate_hole(gate, view, corners, between);
}
FN float16 film_beside_holes16(const global ushort4* gate, ORVT_FilmGate view, int2 picture, int2 gid) {
    float16 film;
    for (int i = 0; i < 16; ++i)
        ((float*)&film)[i] = film_beside_holes(gate, view, picture, gid + (int2)(i, 0));
    return film;
}
