#include "shared/blend.h"
#include "shared/lib.h"

// Distances are measured in heights of the whole frame, of which the picture shows a region.
kernel void kernel_vignette(ORVT_IN_2D(source), ORVT_OUT_2D(destination), float2 center_point,
                            float start_point, float end_point, float exposure, float ratio, float opacity,
                            float2 roi_origin, float2 roi_size, int2 picture, int first) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    if (any(roi_size <= 0.0f)) {
        roi_origin = 0.0f;
        roi_size = 1.0f;
    }
    const float2 size = convert_float2(picture);
    const float2 frame = size / roi_size;
    const float2 stretch = (float2)(frame.x / frame.y * (1.0f + fmax(ratio, 0.0f)), 1.0f - fmin(ratio, 0.0f));
    const float2 position = roi_origin + (convert_float2(tex.gid + (int2)(0, first)) + 0.5f) / frame;
    const float amount = soft_edge(start_point, end_point, length((position - center_point) * stretch));

    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float3 exposed = in.xyz * mix(1.0f, exp2(exposure), amount);
    write_image(destination, blend(in, (float4)(exposed, in.w), ORVT_Normal, opacity), tex.gid);
}
