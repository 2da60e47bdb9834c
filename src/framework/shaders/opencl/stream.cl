#include "shared/lib.h"
#include "shared/lut3d.h"
#include "shared/stream.h"

// Moves the part of each component that lies between `from` and the end of ACEScct's toe to begin at `to`.
FN float3 move_acescct_toe(float3 v, float from, float to) {
    const float toe_end = 0.155251141552511f;
    return select(v, (v - from) * ((toe_end - to) / (toe_end - from)) + to, v < toe_end);
}

// The matrices belong to the spaces, but no conversion applies them.
kernel void kernel_stream_transform_ext(ORVT_IN_2D(source), ORVT_OUT_2D(destination),
                                        read_only image3d_t transform_lut,
                                        const global float4* transform_lut_entries,
                                        ORVT_GammaParameters gamma_params, ORVT_LogParameters log_params,
                                        float16 cs_forward_matrix, float16 cs_inverse_matrix, int direction,
                                        uint transform_lut_enabled, uint transform_function_enabled,
                                        uint acescct_shadows_compression, float impact) {
    const float acescct_min = 0.0729055341958355f;
    const float acescct_min_our = 0.093874f;

    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    float4 color = in;
    if (transform_function_enabled)
        color = stream_transform(color, gamma_params, log_params, direction);
    if (transform_lut_enabled) {
        if (direction == ORVT_Forward)
            color = (color + 0.01f) / 1.019f;
        if (acescct_shadows_compression && direction == ORVT_Inverse)
            color.xyz = move_acescct_toe(color.xyz, acescct_min, acescct_min_our);
        color = read_lut3d(transform_lut, transform_lut_entries, color.xyz);
        if (acescct_shadows_compression && direction == ORVT_Forward)
            color.xyz = move_acescct_toe(color.xyz, acescct_min_our, acescct_min);
    }
    if (impact != 1.0f)
        color = mix(clamp(in, 0.0f, 1.0f), color, impact);
    write_image(destination, to_float4(color.xyz, in.w), tex.gid);
}
