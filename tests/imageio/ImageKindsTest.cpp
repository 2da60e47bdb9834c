/*
 * Checks that the kind of a picture follows from its path alone, in whatever case the suffix is
 * written, and that the list of extensions keeps its order when it is used as a filter.
 */
#include "imageio/ImageKinds.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(ImageKinds, NamesTellTheKind) {
    struct Case {
        const char* path;
        bool raster, raw;
        ImageFileKind kind;
    };
    // Just the last suffix counts, so d.tar.cr2 is raw, and the dot in photos.old belongs to a
    // folder and starts no suffix. An unsupported name still has a kind: e.heic and readme are
    // both Raster, so callers can't take Raster as a sign of support.
    const Case cases[] = {
        {"a/b.JPG", true, false, ImageFileKind::Raster},
        {"b.Tiff", true, false, ImageFileKind::Raster},
        {"c.ARW", false, true, ImageFileKind::Raw},
        {"d.tar.cr2", false, true, ImageFileKind::Raw},
        {"e.heic", false, false, ImageFileKind::Raster},
        {"readme", false, false, ImageFileKind::Raster},
        {"D:/photos.old/readme", false, false, ImageFileKind::Raster},
        {"", false, false, ImageFileKind::Raster},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.path);
        EXPECT_EQ(isRasterFile(expected.path), expected.raster);
        EXPECT_EQ(isRawFile(expected.path), expected.raw);
        EXPECT_EQ(isSupportedImageFile(expected.path), expected.raster || expected.raw);
        EXPECT_EQ(classifyImageFile(expected.path, "none"), expected.kind);
        EXPECT_EQ(classifyImageFile(expected.path, "ov"), expected.kind);
    }
    EXPECT_TRUE(isHeicFile("e.HEIC"));
}

TEST(ImageKinds, ListsAreJoinedAndFilteredInOrder) {
    EXPECT_EQ(supportedExtensions().size(), 28U);
    EXPECT_EQ(supportedExtensions().front(), "jpg");
    EXPECT_EQ(supportedExtensions().back(), "ari");
    EXPECT_THAT(filterSupportedImageFiles({"b.txt", "a.dng", "c.jpe"}), ElementsAre("a.dng", "c.jpe"));
}
