#include "shared/film_gate.h"
#include "shared/vignette.h"

// Shows the picture behind a film gate: shifted, scaled about its centre, with black around it and a vignette
// over it.
kernel void kernel_film_gate(ORVT_OUT_2D(destination), const global float4* source, int2 picture,
                             const global ushort4* gate, ORVT_FilmGate view, float2 shift, float zoom,
                             ORVT_Vignette vignette, float gain, int2 first) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const int2 film = film_size(view, picture);
    int2 on_film = film_pixel(view, picture, tex.gid + first);
    const int2 p = gate_pixel(view, film, on_film);
    on_film.y = p.y + gate_origin(view, film).y;

    const float2 position = convert_float2(on_film) + 0.5f;
    const float2 in_picture = (position / convert_float2(film) - 0.5f + shift) / zoom + 0.5f;
    float4 color = (float4)(0.0f, 0.0f, 0.0f, 1.0f);
    if (all(in_picture >= 0.0f) && all(in_picture <= 1.0f)) {
        const float2 at = in_picture * convert_float2(film) - 0.5f;
        color = bilinear(source, picture, view.turned ? (float2)(picture.x - 1 - at.y, at.x) : at);
    }
    if (vignette.opacity > 0.0f)
        color = vignetted(color, vignette, film, position);

    float2 between;
    const int4 corners = gate_corners(view, p, &between);
    const float4 over = gate_film(gate, corners, between);
    // Less light darkens the film, but not what is bright on it.
    const float3 lit = gain >= 1.0f || lum(over.xyz) < 0.5f ? fmin(over.xyz * gain, 1.0f) : over.xyz;
    write_image(destination, (float4)(mix(color.xyz, lit, over.w), 1.0f), tex.gid);
}
