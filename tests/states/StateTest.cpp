/*
 * Checks how ranged values map to their output range and when two effect records count as equal.
 * Equality ignores differences too small to matter and some switches, and each record has its own
 * tolerances.
 */
#include "states/State.h"

#include <gtest/gtest.h>

using namespace orvitone::states;

TEST(RangedValue, MapsIntoItsOutputRange) {
    // 25 lies at 125 / 200 = 0.625 of its range, and -0.8 + 0.625 * 1.6 = 0.2. With true the
    // output range runs backwards: 0.8 - 1 = -0.2.
    constexpr RangedValue temperature{25, -100, 100, -0.8F, 0.8F};
    EXPECT_FLOAT_EQ(temperature.mapped(), 0.2F);
    EXPECT_FLOAT_EQ(temperature.mapped(true), -0.2F);
    // Values beyond the range are not clamped: 1 + 1.5 * 2 = 4.
    constexpr RangedValue beyond{150, 0, 100, 1, 3};
    EXPECT_FLOAT_EQ(beyond.mapped(), 4);
    // A range without length gives the lower output end instead of dividing by zero.
    constexpr RangedValue withoutRange{5, 5, 5, 1, 3};
    EXPECT_EQ(withoutRange.mapped(), 1);
    const Grain grain;
    EXPECT_FLOAT_EQ(grain.resolution_factor.mapped(), 0.1F + 15.9F * 0.25F);
}

TEST(EffectRecords, AreEqualWhenTheyLookTheSame) {
    Grain grain;
    grain.enabled = false;
    grain.scale.value += 0.01F;
    grain.amount.value += 0.004F;
    grain.resolution_factor.value += 0.05F;
    EXPECT_EQ(grain, Grain());
    grain.resolution_factor.value += 1;
    EXPECT_NE(grain, Grain());

    Halation halation;
    halation.enabled = halation.mask_view.mode = true;
    EXPECT_EQ(halation, Halation());
    halation.exposure.low.value = 1;
    EXPECT_NE(halation, Halation());

    Bloom bloom;
    bloom.bloom.inverse_mask.edge_radius = 31;
    EXPECT_NE(bloom, Bloom());

    Overscan overscan;
    overscan.enabled = true;
    overscan.exposure = 0.0005F;
    EXPECT_EQ(overscan, Overscan());
    overscan.offset_x.value = 0.001F;
    EXPECT_NE(overscan, Overscan());
}

TEST(EffectRecords, DamageTypesAreMatchedById) {
    FilmDamage damage;
    std::swap(damage.damage_types[0], damage.damage_types[2]);
    EXPECT_EQ(damage, FilmDamage());
    damage.damage_types[0].scale.value = 51;
    EXPECT_NE(damage, FilmDamage());
    // This removes the type changed above. The two left each find their match in the full list,
    // but the full list has a third without one, so the comparison depends on the order of its
    // sides.
    damage.damage_types.erase(damage.damage_types.begin());
    EXPECT_EQ(damage, FilmDamage());
    EXPECT_NE(FilmDamage(), damage);
}
