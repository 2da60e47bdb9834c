#include "shared/lib.h"

#include "shared/blend.h"
#include "shared/color_spaces.h"
#include "shared/tone_bands.h"
#include "shared/white_balance.h"

// The printer lights of an enlarger: what cyan, magenta and yellow filters take away.
FN float3 filter_lights(float3 c, float yellow, float magenta, float cyan) {
    const float3 sum = (float3)(226.0f, 52.0f, 21.0f) * cyan + (float3)(28.0f, 231.0f, 28.0f) * magenta +
                       (float3)(6.0f, 28.0f, 227.0f) * yellow;
    return c + sum / (3.0f * 255.0f);
}

// Gives a colour the lightness of the original one.
FN float3 keep_exposure(float3 c, float original_lightness, float amount) {
    const float3 lab = ORVTrgb2lab(c);
    return ORVTlab2rgb((float3)(mix(lab.x, original_lightness, amount), lab.yz));
}

// Warms or cools one band of tones.
FN float3 tone_band(float3 c, float3 base, float luma, float mu, float width, float tone) {
    return clamp(mix(c, source_white_balance(base, tone, 0.0f), get_split_opacity(luma, mu, width)), 0.0f,
                 1.0f);
}
FN float3 split_tone(float3 c, float shadows, float midtones, float highlights) {
    const float luma = dot(c, kORVT_Y_YUV_factor);
    const float3 with_midtones = tone_band(c, c, luma, 0.5f, 0.2f, midtones);
    const float3 with_shadows = tone_band(with_midtones, c, luma, -0.05f, 0.3f, shadows);
    return tone_band(with_shadows, c, luma, 1.0f, 0.2f, highlights);
}

kernel void kernel_color_head(read_only image2d_t source, write_only image2d_t destination,
                              read_only image2d_t overscan_mask, float yellow, float magenta, float cyan,
                              float preserve_exposure, float shadows_tone, float midtones_tone,
                              float highlights_tone, float opacity, int blending) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float3 c = in.xyz;
    const float lightness = ORVTrgb2lab(c).x;

    const float3 lit = keep_exposure(filter_lights(c, yellow, magenta, cyan), lightness, preserve_exposure);
    const float3 toned =
        split_tone(blend(c, lit, blending, 1.0f), shadows_tone, midtones_tone, highlights_tone);
    float3 result = keep_exposure(toned, lightness, preserve_exposure);
    if (all(get_image_dim(overscan_mask) > 1))
        result = mix(c, result, sampled_color(overscan_mask, tex.size, tex.gid).xyz);
    write_image(destination, (float4)(blend(c, result, blending, opacity), in.w), tex.gid);
}
