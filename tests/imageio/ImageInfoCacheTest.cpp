/*
 * Fills small ImageInfoCache objects and checks which entries remain, with the width of each
 * ImageInfo telling them apart.
 */
#include "imageio/ImageInfoCache.h"

#include <gtest/gtest.h>

namespace {
ImageInfo ofWidth(int32_t width) {
    ImageInfo info;
    info.dimensions = {width, 1};
    info.exif.iso = width;
    return info;
}
// Returns 0 for a missing path, so stored widths must differ from 0.
int32_t widthIn(ImageInfoCache& cache, const std::string& path) {
    const auto info = cache.get(path);
    return info ? info->dimensions.first : 0;
}
} // namespace

TEST(ImageInfoCache, ForgetsTheLeastRecentlyUsed) {
    ImageInfoCache cache(2);
    cache.put("a", ofWidth(1));
    cache.put("b", ofWidth(2));
    EXPECT_EQ(cache.getExif("a")->iso, 1);
    cache.put("c", ofWidth(3));
    // getExif counted as a use of a, which left b the oldest.
    EXPECT_EQ(widthIn(cache, "b"), 0);
    EXPECT_EQ(widthIn(cache, "a"), 1);

    // Replacing an entry needs no further place, so a stays.
    cache.put("c", ofWidth(4));
    EXPECT_EQ(widthIn(cache, "a"), 1);
    EXPECT_EQ(widthIn(cache, "c"), 4);

    cache.erase("c");
    cache.erase("C");
    EXPECT_FALSE(cache.getExif("c"));
    // Erasing c made room, so nothing is pushed out.
    cache.put("d", ofWidth(5));
    EXPECT_EQ(widthIn(cache, "a"), 1);
}

TEST(ImageInfoCache, HoldsAtLeastOneImage) {
    // A capacity of 0 works as 1.
    ImageInfoCache cache(0);
    cache.put("a", ofWidth(1));
    EXPECT_EQ(widthIn(cache, "a"), 1);
    cache.put("b", ofWidth(2));
    EXPECT_EQ(widthIn(cache, "a"), 0);
}
