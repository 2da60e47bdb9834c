/*
 * Checks that the cache answers equal patch settings with the index or parameters it was given
 * first, until it is cleared. The texture test does the same for textures, where a second request
 * must return the same pointer.
 */
#include "states/PatchCache.h"

#include "states/Repositories.h"
#include "support/Gpu.h"

#include <gtest/gtest.h>
#include <limits>

using namespace orvitone;

TEST(PatchParamsCache, KeepsWhatWasGivenFirst) {
    PatchParamsCache cache;
    states::PatchState dust{.name = "Dust", .id = "dust"};
    EXPECT_EQ(cache.pick_index(3, dust, 0), 3);
    EXPECT_EQ(cache.pick_index(4, dust, 0), 3);
    EXPECT_EQ(cache.pick_index(5, dust, 1), 5);
    dust.scale.value += 0.5F;
    // A scale that differs by 0.5 still finds the first entry.
    EXPECT_EQ(cache.pick_index(6, dust, 0), 3);

    // Each setting counts for itself.
    dust.size_balance.value = 10;
    EXPECT_EQ(cache.pick_index(7, dust, 0), 7);
    dust.size_balance.value = 0;
    dust.negative_balance.value = 1;
    EXPECT_EQ(cache.pick_index(8, dust, 0), 8);
    // NaN is unequal even to itself, so a plain comparison would never find this entry again. The
    // second call must still return 9, not 10.
    dust.negative_balance.value = std::numeric_limits<float>::quiet_NaN();
    EXPECT_EQ(cache.pick_index(9, dust, 0), 9);
    EXPECT_EQ(cache.pick_index(10, dust, 0), 9);

    EXPECT_EQ(cache.params({.angle = 1}, dust, 0).angle, 1);
    EXPECT_EQ(cache.params({.angle = 2}, dust, 0).angle, 1);
    cache.clear();
    // Clearing drops parameters and indices alike, so both calls get back what they now give.
    EXPECT_EQ(cache.params({.angle = 3}, dust, 0).angle, 3);
    EXPECT_EQ(cache.pick_index(11, dust, 0), 11);
}

TEST(PictureTexture, IsMadeOnceAQueue) {
    const art::Picture dust = patchRepository().find("dust")->groups[0][0];
    const TexturePointer texture = pictureTexture(testQueue(), dust);
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->get_width(), 160U);
    EXPECT_EQ(pictureTexture(testQueue(), dust), texture);
    EXPECT_FALSE(pictureTexture(testQueue(), art::findPicture("none")));
}
