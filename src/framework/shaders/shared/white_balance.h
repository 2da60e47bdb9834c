/*
 * Folds temperature and tint into a single matrix for linear RGB, which source_white_balance
 * builds anew on each call and applies to one colour.
 */
#pragma once

#include "shared/math.h"

// Adapts a colour from the white of the given temperature and tint to daylight, cone response by cone
// response.
FN float3x3 white_balance_matrix(float temperature, float tint) {
    // Negative temperatures move x twice as far: -1 gives 0.41271, 1 gives 0.26271.
    const float x = 0.31271f - temperature * (temperature < 0.0f ? 0.1f : 0.05f);
    // Follows the curve of daylight whites, from which tint departs: x = 0.31271 gives y of about
    // 0.329.
    const float y = 2.87f * x - 3.0f * x * x - 0.27509507f + tint * 0.05f;
    const float3 xyz = (float3)(x / y, 1.0f, (1.0f - x - y) / y);
    const float3x3 xyz_2_lms =
        make_float3x3((float3)(0.7328f, 0.4296f, -0.1624f), (float3)(-0.7036f, 1.6975f, 0.0061f),
                      (float3)(0.0030f, 0.0136f, 0.9834f));
    const float3x3 lin_2_lms = make_float3x3((float3)(0.390405f, 0.549941f, 0.00892632f),
                                             (float3)(0.0708416f, 0.963172f, 0.00135775f),
                                             (float3)(0.0231082f, 0.128021f, 0.936245f));
    const float3x3 lms_2_lin = make_float3x3((float3)(2.85847f, -1.62879f, -0.0248910f),
                                             (float3)(-0.210182f, 1.15820f, 0.000324281f),
                                             (float3)(-0.0418120f, -0.118169f, 1.06867f));
    // The cone response of the white at temperature and tint 0, where the gains are therefore
    // about 1 and colours stay nearly unchanged.
    const float3 daylight = (float3)(0.949237f, 1.03542f, 1.08728f);
    const float3 gains = daylight / matrix3x3_mul(xyz_2_lms, xyz);
    float3x3 m;
    for (int i = 0; i < 3; ++i) {
        // Scaling the columns of lms_2_lin puts the gains between both conversions, so one product
        // does all three steps.
        const float3 row = lms_2_lin.v[i] * gains;
        m.v[i] = row.x * lin_2_lms.v[0] + row.y * lin_2_lms.v[1] + row.z * lin_2_lms.v[2];
    }
    return m;
}
FN float3 source_white_balance(float3 rgb, float temperature, float tint) {
    return clamp(matrix3x3_mul(white_balance_matrix(temperature, tint), rgb), 0.0f, 1.0f);
}
