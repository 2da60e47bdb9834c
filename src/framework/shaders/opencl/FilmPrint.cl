#include "shared/lib.h"

#include "shared/lut3d.h"

// Prints the negative: its curves are baked into a table, which then serves every pixel.

// Print curves a * v^b + c for exposures of -3 to 3 stops.
constant float3 ORVT_PrintExposureContrastWeights[] = {
    (float3)(0.6838f, 3.058f, 0.02276f),  (float3)(0.8579f, 2.281f, 0.02686f),
    (float3)(0.9322f, 1.593f, 0.02472f),  (float3)(0.9869f, 1.0f, 0.004725f),
    (float3)(1.027f, 0.6384f, -0.03297f), (float3)(1.066f, 0.4477f, -0.07084f),
    (float3)(1.22f, 0.2479f, -0.2258f)};
constant float3 ORVT_PrintExposureNormalWeights[] = {
    (float3)(0.9647f, 2.609f, 0.02078f),    (float3)(0.9676f, 2.007f, 0.01665f),
    (float3)(0.9751f, 1.532f, 0.01114f),    (float3)(1.0f, 1.0f, 0.0f),
    (float3)(0.9958f, 0.7448f, -0.002207f), (float3)(1.024f, 0.485f, -0.03509f),
    (float3)(1.169f, 0.2702f, -0.174f)};
constant float3 ORVT_PrintExposureContrastFullRangeWeights[] = {
    (float3)(0.6503f, 2.619f, 0.0f), (float3)(0.8853f, 2.148f, 0.0f), (float3)(0.9461f, 1.489f, 0.0f),
    (float3)(1.0f, 1.0f, 0.0f),      (float3)(0.999f, 0.6845f, 0.0f), (float3)(1.004f, 0.5129f, 0.0f),
    (float3)(1.012f, 0.3574f, 0.0f)};
constant float3 ORVT_PrintExposureNormalFullRangeWeights[] = {
    (float3)(0.9832f, 2.505f, 0.0f), (float3)(0.9814f, 1.934f, 0.0f),  (float3)(0.9838f, 1.489f, 0.0f),
    (float3)(1.0f, 1.0f, 0.0f),      (float3)(0.9939f, 0.7486f, 0.0f), (float3)(0.9923f, 0.5206f, 0.0f),
    (float3)(1.008f, 0.365f, 0.0f)};

FN float3 print_curve(constant float3* curves, int stops, float3 v) {
    const float3 weights = curves[clamp(stops, -3, 3) + 3];
    return weights.x * curve_pow(v, weights.y) + weights.z;
}

// Between the curves of the whole stops on both sides.
FN float3 print_exposure(float3 v, float exposure, bool contrast_model, bool film_emulation) {
    constant float3* curves = contrast_model ? (film_emulation ? ORVT_PrintExposureContrastWeights
                                                               : ORVT_PrintExposureContrastFullRangeWeights)
                                             : (film_emulation ? ORVT_PrintExposureNormalWeights
                                                               : ORVT_PrintExposureNormalFullRangeWeights);
    const int stops = convert_int(exposure);
    const float3 printed =
        mix(print_curve(curves, stops, v), print_curve(curves, exposure < 0.0f ? stops - 1 : stops + 1, v),
            fabs(exposure - convert_float(stops)));
    // Print film reaches neither black nor white.
    return film_emulation ? printed * (1.0f - 0.11403f) + 0.0516f : printed;
}

// Steeper or flatter at mid-grey, and fading towards black and white.
FN float3 print_contrast(float3 v, float contrast, float density) {
    const float exponent = 1.0f / density;
    const float3 steep = (v - 0.5f) * (2.0f * contrast + 1.0f) + 0.5f;
    const float3 flat = (curve_pow(v, exponent) - contrast) / (1.0f - 2.0f * contrast);
    const float3 result = contrast < 0.0f ? mix(v, flat, -contrast)
                                          : mix(v, steep, curve_pow(steep < 0.5f ? v : 1.0f - v, exponent));
    return clamp(result, 0.0f, 1.0f);
}

// Moves colours away from their brightest channel, or towards it.
FN float3 print_color_density(float3 c, float density) {
    const float brightest = max_component(c);
    return clamp(mix(c, (float3)(brightest), (lum(c) - brightest) * density), 0.0f, 1.0f);
}

kernel void kernel_film_print_lut(write_only image3d_t destination, float effective_exposure,
                                  uint print_film_emulation, float effective_contrast, float print_density,
                                  float color_density, uint contrast_model) {
    const Texel3d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float3 printed =
        print_exposure(get_texel_coords(tex), effective_exposure, contrast_model, print_film_emulation);
    const float3 toned = print_contrast(clamp(printed, 0.0f, 1.0f), effective_contrast, print_density);
    write_image(destination, (float4)(print_color_density(toned, color_density), 1.0f), tex.gid);
}

kernel void kernel_film_print(ORVT_IN_2D(source), ORVT_OUT_2D(destination), read_only image3d_t DLut,
                              const global float4* DLut_entries, float opacity) {
    const Texel2d tex = get_texel(destination);
    if (!get_texel_boundary(tex))
        return;
    const float4 in = sampled_color(source, tex.size, tex.gid);
    const float3 printed = read_lut3d(DLut, DLut_entries, in.xyz).xyz;
    write_image(destination, (float4)(mix(in.xyz, printed, opacity), in.w), tex.gid);
}
