/*
 * Checks that asking twice for a picture's texture on one queue returns the same texture, and how
 * pictures that give none are reported.
 */
#include "states/PictureTexture.h"

#include "states/Repositories.h"
#include "support/Gpu.h"

#include <gtest/gtest.h>

using namespace orvitone;

TEST(PictureTexture, IsMadeOnceAQueue) {
    const art::Picture dust = patchRepository().find("dust")->groups[0][0];
    const TexturePointer texture = pictureTexture(testQueue(), dust);
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->get_width(), 160U);
    EXPECT_EQ(pictureTexture(testQueue(), dust), texture);
    EXPECT_FALSE(pictureTexture(testQueue(), art::findPicture("none")));
    // Bytes that are no picture throw, whereas the lookup of an unknown name above just yields a
    // null texture.
    EXPECT_THROW(pictureTexture(testQueue(), "no picture"), std::runtime_error);
}
