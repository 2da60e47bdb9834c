#include "shared/wide.h"

#include "shared/blend.h"

// Tames highlights as a negative tames strong exposure. The result is opaque.
kernel void kernel_orvitone_film_compression(read_only image2d_t source, write_only image2d_t destination,
                                             float highlights_tone, float highlights_threshold,
                                             float white_point, float preserve_saturation) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float3 c = sampled_color(source, tex.size, tex.gid).xyz;
    const float darkness = dot(clamp(1.0f - c, 0.0f, 1.0f), kORVT_Y_YUV_factor);
    const float luma = dot(c, kORVT_Y_YUV_factor);
    const float range = highlights_threshold * highlights_threshold;
    const float opacity = smoothstep(
        0.0f, 1.0f, wide_split_opacity(1.0f - 1.5f * darkness * darkness, 1.6f - range, 0.4f + range));

    const float3 curved = clamp(curve_pow(fmax(c, 0.0f), 1.0f + 3.5f * highlights_tone), 0.0f, 1.0f);
    const float3 toned = clamp(curved / (white_point == 0.0f ? 0.000001f : white_point), 0.0f, 1.0f);
    const float3 compressed =
        mix(blend(c, toned, ORVT_Luminosity, luma), blend(c, toned, ORVT_Normal, luma), preserve_saturation);
    write_image(destination, (float4)(mix(c, compressed, opacity), 1.0f), tex.gid);
}
