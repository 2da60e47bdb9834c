#include "shared/lib.h"

#include "shared/lut3d.h"

// Gives a picture the colours of a film or print medium, mixed from its normal rendering and the under- or
// over-exposed one.
kernel void kernel_orvitone_film_profile(ORVT_IN_2D(inTexture), ORVT_OUT_2D(outTexture),
                                         read_only image3d_t under, const global float4* under_entries,
                                         read_only image3d_t normal, const global float4* normal_entries,
                                         read_only image3d_t over, const global float4* over_entries,
                                         float opacity, float iso_index, float mixing_opacity,
                                         uint compression_enabled, float compression_impact,
                                         uint compensate_paper) {
    const Texel2d tex = get_texel(outTexture);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(inTexture, tex.size, tex.gid);
    const float impact = compression_enabled ? compression_impact : 0.0f;
    const float3 x = mix(in.xyz, 0.9f * in.xyz + 0.1f, impact);

    float3 film = read_lut3d(normal, normal_entries, x).xyz;
    if (mixing_opacity < 1.0f) { // most pictures need one table only
        const float3 exposed = iso_index <= 0.0f ? read_lut3d(under, under_entries, x).xyz
                                                 : read_lut3d(over, over_entries, x).xyz;
        film = mix(exposed, film, mixing_opacity);
    }
    if (compensate_paper)
        film = ((1.004f * film - 1.52f) * film + 1.506f) * film - 0.0004737f;
    float3 color = mix(in.xyz, film, opacity);
    if (compensate_paper)
        color = clamp(color, 0.0f, 1.0f);
    const float3 decompressed = ((-0.4416f * color + 0.9426f) * color + 0.4978f) * color - 0.0003523f;
    write_image(outTexture, (float4)(mix(color, decompressed, impact), in.w), tex.gid);
}
