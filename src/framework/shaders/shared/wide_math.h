// Part of wide.h. The built-in functions would be computed for one value after the other.

FN WideFloat wide_min(WideFloat a, WideFloat b) {
    return a < b ? a : b;
}
FN WideFloat wide_max(WideFloat a, WideFloat b) {
    return a > b ? a : b;
}
FN WideFloat wide_clamp(WideFloat x) {
    return wide_min(wide_max(x, (WideFloat)(0.0f)), (WideFloat)(1.0f));
}
FN WideFloat wide_mix(WideFloat a, WideFloat b, WideFloat t) {
    return fma(b - a, t, a);
}
// As soft_edge.
FN WideFloat wide_soft_edge(float low, float high, WideFloat x) {
    if (low >= high)
        return x < low ? (WideFloat)(0.0f) : (WideFloat)(1.0f);
    const WideFloat t = wide_clamp((x - low) * (1.0f / (high - low)));
    return t * t * (3.0f - 2.0f * t);
}

// Accurate to the last bits for |x| below some thousands: pi is taken off in three parts.
FN WideFloat wide_sin(WideFloat x) {
    const WideFloat turns = wide_floor(fma(x, (WideFloat)(0.318309886f), (WideFloat)(0.5f)));
    WideFloat r = fma(turns, (WideFloat)(-3.140625f), x);
    r = fma(turns, (WideFloat)(-9.67025756835938e-4f), r);
    r = fma(turns, (WideFloat)(-6.277114152908325e-7f), r);
    const WideFloat q = r * r;
    WideFloat p = fma(q, (WideFloat)(2.6083160e-6f), (WideFloat)(-1.9810691e-4f));
    p = fma(p, q, (WideFloat)(8.3330786e-3f));
    p = fma(p, q, (WideFloat)(-0.16666660f));
    const WideUint odd = ORVT_WIDE(as_uint)(ORVT_WIDE(convert_int)(turns)) << 31;
    return ORVT_WIDE(as_float)(ORVT_WIDE(as_uint)(fma(p * q, r, r)) ^ odd);
}

FN WideFloat wide_exp2(WideFloat x) {
    x = wide_max(x, (WideFloat)(-126.0f));
    const WideFloat whole = wide_floor(x + 0.5f);
    const WideFloat f = x - whole;
    WideFloat p = fma(f, (WideFloat)(1.3333558e-3f), (WideFloat)(9.6181291e-3f));
    p = fma(p, f, (WideFloat)(5.5504109e-2f));
    p = fma(p, f, (WideFloat)(0.24022651f));
    p = fma(p, f, (WideFloat)(0.69314718f));
    p = fma(p, f, (WideFloat)(1.0f));
    return ORVT_WIDE(as_float)(ORVT_WIDE(as_int)(p) + (ORVT_WIDE(convert_int)(whole) << 23));
}

// For normal numbers above 0.
FN WideFloat wide_log2(WideFloat x) {
    const WideInt bits = ORVT_WIDE(as_int)(x);
    const WideInt exponent = (bits - 0x3f3504f3) >> 23; // leaves a mantissa around 1
    const WideFloat m = ORVT_WIDE(as_float)(bits - (exponent << 23));
    const WideFloat s = (m - 1.0f) / (m + 1.0f);
    const WideFloat q = s * s;
    WideFloat p = fma(q, (WideFloat)(0.41219858f), (WideFloat)(0.57707802f));
    p = fma(p, q, (WideFloat)(0.96179669f));
    p = fma(p, q, (WideFloat)(2.8853901f));
    return fma(p, s, ORVT_WIDE(convert_float)(exponent));
}

// As curve_pow, but a negative base gives 0.
FN WideFloat wide_pow(WideFloat x, float exponent) {
    return wide_exp2(wide_log2(wide_max(x, (WideFloat)(1e-20f))) * exponent);
}

FN WideFloat wide_luma(const WideFloat* color) {
    return color[0] * kORVT_Y_YUV_factor.x + color[1] * kORVT_Y_YUV_factor.y +
           color[2] * kORVT_Y_YUV_factor.z;
}

FN WideFloat wide_lum(const WideFloat* c) {
    return c[0] * kORVT_Y_YCbCr_factor.x + c[1] * kORVT_Y_YCbCr_factor.y + c[2] * kORVT_Y_YCbCr_factor.z;
}

// As set_lum.
FN void wide_set_lum(WideFloat* color, WideFloat wanted) {
    const WideFloat change = wanted - wide_lum(color);
    for (int i = 0; i < 3; ++i)
        color[i] += change;
    const WideFloat l = wide_lum(color);
    const WideFloat n = wide_min(wide_min(color[0], color[1]), color[2]);
    const WideFloat x = wide_max(wide_max(color[0], color[1]), color[2]);
    const WideFloat up = l / (l - n), down = (1.0f - l) / (x - l);
    for (int i = 0; i < 3; ++i) {
        WideFloat c = color[i];
        c = n < 0.0f ? (l > n ? l + (c - l) * up : 0.0f) : c;
        color[i] = x > 1.0f ? (x > l ? l + (c - l) * down : 1.0f) : c;
    }
}

FN void wide_transform(float3x3 m, WideFloat* color) {
    const WideFloat x = color[0], y = color[1], z = color[2];
    for (int i = 0; i < 3; ++i)
        color[i] = m.v[i].x * x + m.v[i].y * y + m.v[i].z * z;
}

// As ORVTsrgb2rgb and ORVTrgb2srgb.
FN WideFloat wide_srgb2rgb(WideFloat x) {
    return x > 0.04045f ? wide_pow((x + 0.055f) * (1.0f / 1.055f), kORVT_RGB2SRGB_Gamma)
                        : x * (1.0f / 12.92f);
}
FN WideFloat wide_rgb2srgb(WideFloat x) {
    return x > 0.0031308f ? 1.055f * wide_pow(x, 1.0f / kORVT_RGB2SRGB_Gamma) - 0.055f : 12.92f * x;
}
FN void srgb_to_linear(WideFloat* color) {
    for (int i = 0; i < 3; ++i)
        color[i] = wide_srgb2rgb(color[i]);
}
FN void linear_to_srgb(WideFloat* color) {
    for (int i = 0; i < 3; ++i)
        color[i] = wide_clamp(wide_rgb2srgb(color[i]));
}

// Between linear RGB and the cube roots of which L*a*b* is made. A change of lightness alone shifts all three
// by the same amount. Back come only colours that RGB can show.
FN void linear_to_roots(WideFloat* color) {
    const float white[] = {kORVT_Cielab_X, kORVT_Cielab_Y, kORVT_Cielab_Z};
    wide_transform(rgb_2_XYZ_matrix(), color);
    for (int i = 0; i < 3; ++i) {
        const WideFloat t = color[i] * (1.0f / white[i]);
        color[i] = t > 0.008856f ? wide_pow(t, 1.0f / 3.0f) : 7.787f * t + 16.0f / 116.0f;
    }
}
FN void roots_to_linear(WideFloat* roots) {
    const float white[] = {kORVT_Cielab_X, kORVT_Cielab_Y, kORVT_Cielab_Z};
    for (int i = 0; i < 3; ++i) {
        const WideFloat cube = roots[i] * roots[i] * roots[i];
        roots[i] =
            (cube > 0.008856f ? cube : (roots[i] - 16.0f / 116.0f) * (1.0f / 7.787f)) * (white[i] / 100.0f);
    }
    wide_transform(XYZ_2_rgb_matrix(), roots);
    for (int i = 0; i < 3; ++i)
        roots[i] = wide_clamp(roots[i]);
}

// How strongly a tone belongs to the band around mu.
FN WideFloat wide_split_opacity(WideFloat luma, float mu, float width) {
    const WideFloat d = (luma - mu) * (1.0f / width);
    return wide_exp2(d * d * -0.72134752f);
}

// A number in [0, 1) of the low 23 bits.
FN WideFloat wide_unit(WideUint bits) {
    return ORVT_WIDE(as_float)((bits & 0x007FFFFF) | 0x3F800000) - 1.0f;
}

// The pixels of an item in a plane.
FN global WideFloat* ORVT_WIDE(wide_plane)(global float* planes, int2 size, int plane, int2 gid) {
    return (global WideFloat*)(planes + plane_index(size, plane, gid));
}

// The pixels of a plane from a place on; outside, those of its border.
FN WideFloat ORVT_WIDE(pixels_at)(const global float* plane, int2 size, int2 gid) {
    typedef WideFloat __attribute__((aligned(4))) Unaligned;
    const global float* row = plane + plane_index(size, 0, (int2)(0, clamp(gid.y, 0, size.y - 1)));
    if (gid.x >= 0 && gid.x + ORVT_LANE_COUNT <= size.x)
        return *(const global Unaligned*)(row + gid.x);
    WideFloat pixels;
    for (int i = 0; i < ORVT_LANE_COUNT; ++i)
        ((float*)&pixels)[i] = row[clamp(gid.x + i, 0, size.x - 1)];
    return pixels;
}

// The first texel of this item.
FN int2 ORVT_WIDE(wide_texel)(void) {
    return (int2)(get_global_id(0) * ORVT_LANE_COUNT, get_global_id(1));
}

// Reads the colours of an item's texels, component by component, from a picture of the destination's size.
// False at its side edges.
FN bool read_whole_item(const global float4* picture, int2 size, int2 gid, WideFloat* color) {
    if (gid.x < 0 || gid.x + ORVT_LANE_COUNT > size.x)
        return false;
    split_texels(picture + (size_t)clamp(gid.y, 0, size.y - 1) * size.x + gid.x, color);
    return true;
}

// The same for a destination of any size. Outside of it the nearest ones.
FN void read_texels(InImage2D image, int2 size, int2 gid, WideFloat* color) {
#ifdef ORVT_TEXELS_IN_MEMORY
    if (all(get_image_dim(image) == size) && !image.half_floats &&
        read_whole_item((const global float4*)image.address, size, gid, color))
        return;
#endif
    float* values = (float*)color;
    for (int i = 0; i < ORVT_LANE_COUNT; ++i) {
        const float4 texel = sampled_color(image, size, gid + (int2)(i, 0));
        for (int component = 0; component < 4; ++component)
            values[component * ORVT_LANE_COUNT + i] = texel[component];
    }
}
// The same of a picture in a buffer, which isn't larger. Its rows are interpolated first, once for all
// texels.
FN void read_texels(const global float4* picture, int2 picture_size, int2 size, int2 gid, WideFloat* color) {
    if (all(picture_size == size) && read_whole_item(picture, size, gid, color))
        return;
    const float2 scale = convert_float2(picture_size - 1) / convert_float2(max(size - 1, 1));
    const float bias = all(picture_size == size) ? 0.0f : ORVT_SAMPLE_BIAS;
    const float start = fmax(gid.x * scale.x - bias, 0.0f), y = fmax(gid.y * scale.y - bias, 0.0f);
    const int first = convert_int(start), row = convert_int(y), last = picture_size.x - 1;
    const global float4* top = picture + (size_t)row * picture_size.x;
    const global float4* bottom = picture + (size_t)min(row + 1, picture_size.y - 1) * picture_size.x;
    float4 columns[ORVT_LANE_COUNT + 2];
    const int count = convert_int(ORVT_LANE_COUNT * scale.x) + 3;
    for (int i = 0; i < min(count, ORVT_LANE_COUNT + 2); ++i) {
        const int column = min(first + i, last);
        columns[i] = mix(top[column], bottom[column], y - row);
    }
    float* values = (float*)color;
    for (int i = 0; i < ORVT_LANE_COUNT; ++i) {
        const float x = fmax((gid.x + i) * scale.x - bias, 0.0f) - first;
        const int left = convert_int(x);
        const float4 texel = mix(columns[left], columns[left + 1], x - left);
        for (int component = 0; component < 4; ++component)
            values[component * ORVT_LANE_COUNT + i] = texel[component];
    }
}
FN void write_texels(OutImage2D image, int2 size, int2 gid, const WideFloat* color) {
#ifdef ORVT_TEXELS_IN_MEMORY
    if (gid.x + ORVT_LANE_COUNT <= size.x && !image.half_floats) {
        join_texels((global float4*)image.address + (size_t)gid.y * size.x + gid.x, color);
        return;
    }
#endif
    const float* values = (const float*)color;
    for (int i = 0; i < min(ORVT_LANE_COUNT, size.x - gid.x); ++i) {
        const float* value = values + i;
        write_image(image,
                    (float4)(value[0], value[ORVT_LANE_COUNT], value[2 * ORVT_LANE_COUNT],
                             value[3 * ORVT_LANE_COUNT]),
                    gid + (int2)(i, 0));
    }
}
FN void write_texels(global float4* picture, int2 size, int2 gid, const WideFloat* color) {
    const float* values = (const float*)color;
    for (int i = 0; i < min(ORVT_LANE_COUNT, size.x - gid.x); ++i) {
        const float* value = values + i;
        picture[gid.y * size.x + gid.x + i] =
            (float4)(value[0], value[ORVT_LANE_COUNT], value[2 * ORVT_LANE_COUNT],
                     value[3 * ORVT_LANE_COUNT]);
    }
}
