#include "shared/lib.h"

// Scales the picture about its centre after a shift. Black lies around it.
kernel void kernel_transformation(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float2 shift, float scale) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    float4 color = (float4)(0.0f, 0.0f, 0.0f, 1.0f);
    if (scale == 1.0f && all(shift == 0.0f)) {
        color = sampled_color(source, tex.size, tex.gid);
    } else {
        const float2 centred = (convert_float2(tex.gid) + 0.5f) / convert_float2(tex.size) - 0.5f;
        const float2 p = (centred + shift) / scale + 0.5f;
        if (all(p >= 0.0f) && all(p <= 1.0f))
            color = read_image(source, p);
    }
    write_image(destination, color, tex.gid);
}

// Lays the gate over the picture; above and below it the film goes on with the same frame. The mask becomes
// black in the perforations. The gate's pixels are 16-bit RGBA, then the opacity of the perforations.
kernel void kernel_orvitone_overscan_overlay(ORVT_IN_2D(source), ORVT_OUT_2D(destination), ORVT_OUT_2D(mask),
                                             const global ushort4* gate, int2 gate_size, float gain) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const int2 offset = (tex.size - gate_size) / 2;
    int2 p = tex.gid - offset;
    p.x = clamp(p.x, 0, gate_size.x - 1);
    p.y = (p.y % gate_size.y + gate_size.y) % gate_size.y;
    const float3 picture = read_image(source, (int2)(tex.gid.x, p.y + offset.y)).xyz;

    const int i = p.y * gate_size.x + p.x;
    const float4 film = convert_float4(gate[i]) / 65536.0f;
    const float hole =
        convert_float(((const global ushort*)(gate + gate_size.x * gate_size.y))[i]) / 65536.0f;
    // Less light darkens the film, but not what is bright on it.
    const float3 lit = gain >= 1.0f || lum(film.xyz) < 0.5f ? fmin(film.xyz * gain, 1.0f) : film.xyz;

    write_image(destination, (float4)(mix(picture, lit, film.w), 1.0f), tex.gid);
    write_image(mask, (float4)((float3)(1.0f - hole), 1.0f), tex.gid);
}
