#include "shared/lib.h"

// For red, green, blue and luma each: slot 0 counts values up to 0, slot k those above (k - 1) / 256 up to
// k / 256.
#define ORVT_HISTOGRAM_SLOTS 257

FN void count_value(local uint* histogram, float value) {
    if (!isnan(value))
        atomic_inc(&histogram[convert_int(ceil(clamp(value, 0.0f, 1.0f) * 256.0f))]);
}

// Runs for as many rows as should work side by side. Each work group counts on its own first.
kernel void kernel_histogram_image(ORVT_IN_2D(img), global uint* histogram, int luma_type) {
    local uint counts[4 * ORVT_HISTOGRAM_SLOTS];
    const int item = get_local_id(1) * get_local_size(0) + get_local_id(0);
    const int items = get_local_size(0) * get_local_size(1);
    for (int i = item; i < 4 * ORVT_HISTOGRAM_SLOTS; i += items)
        counts[i] = 0;
    barrier(CLK_LOCAL_MEM_FENCE);

    const float3 luma_factors[] = {kORVT_Y_YCbCr_factor, kORVT_Y_YUV_factor, kORVT_Y_mean_factor};
    const int2 size = get_image_dim(img);
    const int x = get_global_id(0);
    for (int y = get_global_id(1); x < size.x && y < size.y; y += get_global_size(1)) {
        const float4 color = read_image(img, (int2)(x, y));
        count_value(counts, color.x);
        count_value(counts + ORVT_HISTOGRAM_SLOTS, color.y);
        count_value(counts + 2 * ORVT_HISTOGRAM_SLOTS, color.z);
        count_value(counts + 3 * ORVT_HISTOGRAM_SLOTS, dot(color.xyz, luma_factors[luma_type]));
    }
    barrier(CLK_LOCAL_MEM_FENCE);

    for (int i = item; i < 4 * ORVT_HISTOGRAM_SLOTS; i += items)
        if (counts[i] > 0)
            atomic_add(&histogram[i], counts[i]);
}
