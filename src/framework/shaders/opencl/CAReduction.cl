#include "shared/color_spaces.h"
#include "shared/lib.h"

// The colour without its fringe: red keeps its colour best, from green on all of it goes.
FN float3 without_fringe(float3 c, float3 hsv) {
    return mix(ORVThsv2rgb((float3)(0.0f, hsv.yz)), (float3)(lum(c)), clamp(4.0f * hsv.x, 0.0f, 1.0f));
}

// Finds the fringes, where edges meet highlights, by how much colour they would lose.
kernel void kernel_ca_reduction_overlay(read_only image2d_t source, write_only image2d_t destination,
                                        read_only image2d_t edges, read_only image2d_t highlights,
                                        float amount, float details) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = read_image(source, tex.gid);
    const float4 edge = read_image(edges, tex.gid);
    const float light = lum(read_image(highlights, tex.gid).xyz);
    const float t = smoothstep(0.5f, 1.0f, light);
    const float beside = t * (1.0f - (t - smoothstep(0.0f, 0.2f, 1.0f - light)));
    const float likelihood = beside * smoothstep(0.2f, 1.0f, edge.x + edge.y + edge.z);

    const float3 hsv = ORVTrgb2hsv(in.xyz);
    const float by_hue = clamp(1.0f - 0.7f * hsv.x * hsv.x * hsv.x, 0.0f, 1.0f);
    const float impact = likelihood * clamp(2.0f * amount * by_hue, 0.0f, 1.0f);
    const float3 lost = impact * (in.xyz - without_fringe(in.xyz, hsv));
    write_image(destination, (float4)(smoothstep(0.0f, 1.0f, 2.0f * details * lost), in.w), tex.gid);
}

// Gives fringes the colour around them.
kernel void kernel_ca_reduction(read_only image2d_t source, write_only image2d_t destination,
                                read_only image2d_t fringes, read_only image2d_t average) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float3 fringe = sampled_color(fringes, tex.size, tex.gid).xyz;
    const float amount = smoothstep(0.5f, 1.0f, dot(fringe, (float3)(1.1f, 0.8f, 1.1f)));
    float3 result = clamp(in.xyz, 0.0f, 1.0f);
    if (amount > 0.0f) {
        const float3 lab = ORVTrgb2lab(in.xyz);
        const float3 around = ORVTrgb2lab(sampled_color(average, tex.size, tex.gid).xyz);
        result = ORVTlab2rgb((float3)(lab.x, mix(lab.yz, around.yz, amount)));
    }
    write_image(destination, (float4)(result, in.w), tex.gid);
}
