/*
 * Loads thumbnails for files, project slots and unsaved edits, and checks what the catalog and the
 * caches keep of them. The helpers write a picture or raw file, build a request and pass it to
 * loadThumbnail(). Many tests load the same request again after changing the file, the catalog or
 * the edits, because a stored picture may be reused only while it still fits. The catalog is
 * shared by the tests, so each works with file names of its own.
 */
#include "engine/Thumbnail.h"

#include "app/Paths.h"
#include "catalog/Catalog.h"
#include "engine/RawPreview.h"
#include "imageio/ImageInfoCache.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gmock/gmock.h>

using testing::Pair;

namespace {
std::string rawFile(const std::string& name) {
    const std::filesystem::path path = testDataDir() / name;
    writeFile(path, dngFile({1200, 800}));
    return path;
}

EditSettings darkDevelopment() {
    EditSettings dark;
    dark.raw_mode = "ov";
    dark.orv_raw.brightness.value = 0.25F;
    return dark;
}

Thumbnail load(const ThumbnailRequest& request) {
    // The callback says whether the thumbnail is still wanted. If it returned false there would be
    // no result and value() would throw.
    return loadThumbnail(request, [] { return true; }).value();
}
double brightness(const ThumbnailRequest& request) {
    // Channel 1 is green, whether the pixels are stored as BGR or RGB.
    return cv::mean(load(request).image)[1];
}
} // namespace

TEST(Thumbnail, FitsOrFillsTheSize) {
    const std::string path = writePicture("thumbnail.jpg", gradient({6000, 4000}, CV_8UC3));
    const Thumbnail fitted = load({.path = path, .size = {192, 192}});
    // The longer side decides: 192/6000 = 0.032, and 4000 * 0.032 = 128. The dimensions remain
    // those of the file.
    EXPECT_EQ(fitted.image.size(), cv::Size(192, 128));
    EXPECT_THAT(fitted.dimensions, Pair(6000, 4000));
    EXPECT_THAT(thumbnailCache().get(path)->dimensions, Pair(6000, 4000));
    // The smaller thumbnail already exists by now and must not be handed out for the larger size.
    EXPECT_EQ(load({.path = path, .size = {384, 384}}).image.size(), cv::Size(384, 256));
    EXPECT_EQ(load({.path = path, .size = {200, 200}, .cover = true}).image.size(), cv::Size(200, 200));
    EXPECT_FALSE(fitted.edits);
}

TEST(Thumbnail, TellsWhatIsTheMatter) {
    EXPECT_TRUE(load({.path = testDataDir() / "gone.jpg", .size = {9, 9}}).missing);
    for (const char* name : {"empty.jpg", "broken.cr2", "broken.tif"}) {
        const std::filesystem::path path = testDataDir() / name;
        // Only the name that begins with e gets an empty file; the other two hold text that no
        // decoder accepts.
        writeFile(path, name[0] == 'e' ? "" : "no picture");
        const Thumbnail broken = load({.path = path, .size = {9, 9}});
        EXPECT_TRUE(broken.failed && !broken.missing && broken.image.empty()) << name;
    }
    EXPECT_FALSE(loadThumbnail({}, [] { return false; }).has_value());
}

TEST(Thumbnail, RawFilesAreDecodedOnce) {
    const std::string path = rawFile("once.dng");
    EXPECT_EQ(load({.path = path, .size = {192, 192}}).image.size(), cv::Size(192, 128));
    const Catalog& catalog = catalogInstance();
    // The test has made no catalog entry, so loading the thumbnail must have done it and stored a
    // preview of half the size, 1200/2 by 800/2.
    EXPECT_EQ(catalog.loadPreview(catalog.findEntryByPath(path)->entry_id)->size(), cv::Size(600, 400));

    // Nobody has decoded the file since.
    const auto time = std::filesystem::last_write_time(path);
    constexpr std::size_t metadata = 1 << 17;
    std::string bytes = readFile(path);
    // Replaces everything from byte 131072 on by as many x, so the length stays the same; the next
    // line restores the write time. By both, the file looks unchanged. It must be longer than
    // 131072 bytes, or replace() throws.
    writeFile(path, bytes.replace(metadata, std::string::npos, std::string(bytes.size() - metadata, 'x')));
    std::filesystem::last_write_time(path, time);
    EXPECT_EQ(load({.path = path, .size = {192, 192}}).image.size(), cv::Size(192, 128));
}

TEST(Thumbnail, ARawFileReplacedByAnotherIsDecodedAnew) {
    Catalog& catalog = catalogInstance();
    const std::string path = rawFile("replaced.dng");
    const auto slots =
        catalog.addToProject(catalog.createProject("replaced"), {catalog.getOrCreateEntryId(path)}, false);
    // The file is asked for by its path alone and through a project slot, as both ways must notice
    // the replacement.
    const ThumbnailRequest requests[] = {{.path = path, .size = {192, 192}},
                                         {.path = path, .slotId = slots[0], .size = {192, 192}}};
    for (const ThumbnailRequest& request : requests)
        EXPECT_EQ(load(request).image.size(), cv::Size(192, 128));

    writeFile(path, dngFile({800, 1200}));
    // An hour ahead, so the time differs even if both files were written within one tick of the
    // file system's clock.
    std::filesystem::last_write_time(path,
                                     std::filesystem::file_time_type::clock::now() + std::chrono::hours(1));
    for (const ThumbnailRequest& request : requests) {
        const Thumbnail present = load(request);
        // Now the height decides: 192/1200 = 0.16, and 800 * 0.16 = 128.
        EXPECT_EQ(present.image.size(), cv::Size(128, 192));
        EXPECT_THAT(present.dimensions, Pair(800, 1200));
    }
}

TEST(Thumbnail, ThePicturesOfABurstAreToldApart) {
    const auto pictureOf = [](const std::string& path) {
        return load({.path = path, .size = {192, 192}}).image;
    };
    for (const std::string program : {"present", "older"}) {
        const std::string first = rawFile(program + " 1.dng");
        const std::string second = testDataDir() / (program + " 2.dng");
        constexpr int upsideDown = 3;
        writeFile(second, dngFile({1200, 800}, upsideDown));
        // Two pictures of the same size and write time that differ in their orientation. Once the
        // second takes over the first one's name, neither path nor time tells them apart.
        std::filesystem::last_write_time(second, std::filesystem::last_write_time(first));
        const cv::Mat deleted = pictureOf(first);
        const cv::Mat kept = pictureOf(second);
        // Makes sure that the two differ clearly; otherwise the check at the end would also pass
        // with the deleted picture.
        EXPECT_GT(difference(deleted, kept), 50);

        std::filesystem::remove(first);
        std::filesystem::rename(second, first);
        // This round also removes the meta rows whose keys begin with "previews" and moves the
        // entries' creation back by 9, so the check has to work without them.
        if (program == "older")
            SqliteDatabase(catalogDir() + "/catalog.db", SqliteDatabase::Access::ReadWrite)
                .exec("DELETE FROM meta WHERE key LIKE 'previews%';"
                      "UPDATE entries SET created_at = created_at - 9");
        // The first visit may replace what was stored and the second may use what the first one
        // left; both must show the file that was kept.
        for (int visit = 0; visit < 2; ++visit)
            EXPECT_LT(difference(pictureOf(first), kept), 10) << program;
    }
}

TEST(Thumbnail, IsThereWhileAnotherProgramHoldsTheCatalog) {
    Catalog& catalog = catalogInstance();
    const std::string path = rawFile("held.dng");
    {
        SqliteDatabase other(catalogDir() + "/catalog.db", SqliteDatabase::Access::ReadWrite);
        // Lasts until the end of the block, where the transaction ends before its database closes.
        // Meanwhile the thumbnail comes from the file itself and no entry is made.
        const SqliteTransaction held(other);
        EXPECT_EQ(load({.path = path, .size = {192, 192}}).image.size(), cv::Size(192, 128));
        EXPECT_FALSE(catalog.findEntryByPath(path));
        EXPECT_FALSE(catalog.takeRefusedChange()) << "the user has changed nothing";
    }
    // With the catalog free again, the same request stores the preview it couldn't store before.
    load({.path = path, .size = {192, 192}});
    EXPECT_TRUE(catalog.loadPreview(catalog.getOrCreateEntryId(path)));
}

TEST(Thumbnail, AnEditedSlotIsDevelopedByItself) {
    Catalog& catalog = catalogInstance();
    const std::string path = rawFile("slots.dng");
    const std::string entry = catalog.getOrCreateEntryId(path);
    const std::string project = catalog.createProject("thumbnails");
    // The same entry twice: both slots share one file, but only the first gets edits of its own.
    const auto slots = catalog.addToProject(project, {entry, entry}, false);
    catalog.saveProjectEditState(slots[0], darkDevelopment());

    const double plain = brightness({.path = path, .size = {192, 192}});
    // The second visit comes after the other slot was loaded, so a picture stored under the shared
    // file alone would show up in the wrong slot.
    for (int visit = 0; visit < 2; ++visit) {
        EXPECT_LT(brightness({.path = path, .slotId = slots[0], .size = {192, 192}}), plain - 10);
        EXPECT_NEAR(brightness({.path = path, .slotId = slots[1], .size = {192, 192}}), plain, 2);
    }
    EXPECT_LT(brightness({.path = path, .size = {192, 192}, .edits = darkDevelopment()}), plain - 10);
    // The edits given with the request above must leave nothing behind for a plain one.
    EXPECT_NEAR(brightness({.path = path, .size = {192, 192}}), plain, 2);
}

TEST(RawPreview, OfOldEditsIsNotStored) {
    Catalog& catalog = catalogInstance();
    const std::string path = rawFile("late.dng");
    const std::string entry = catalog.getOrCreateEntryId(path);
    catalog.saveEditState(entry, darkDevelopment());
    const cv::Mat picture(3, 3, CV_8UC3, cv::Scalar());
    // A preview is accepted only with the id of the edits saved at that moment. One begun before
    // the save would otherwise replace the picture of the newer edits.
    EXPECT_FALSE(storeRawPreview(path, "", "", picture));
    EXPECT_FALSE(catalog.loadPreview(entry));
    EXPECT_TRUE(storeRawPreview(path, "", catalog.savedEditsId(path, ""), picture));
}

TEST(Thumbnail, AKnownOneLastsUntilTheEditsChange) {
    Catalog& catalog = catalogInstance();
    const std::string path = writePicture("known.png", gradient({90, 60}, CV_8UC3));
    ThumbnailRequest request{.path = path, .size = {30, 30}};
    request.known = load(request);
    // The same address means that the known picture itself came back; a newly loaded one would
    // have other memory.
    EXPECT_EQ(load(request).image.data, request.known.image.data);

    EditSettings edits;
    edits.crop.enabled = true;
    catalog.saveEditState(catalog.getOrCreateEntryId(path), edits);
    // The saved edits make the known thumbnail outdated. The new one carries them and is then
    // reused in its turn.
    request.known = load(request);
    ASSERT_TRUE(request.known.edits);
    EXPECT_TRUE(request.known.edits->crop.enabled);
    EXPECT_EQ(load(request).image.data, request.known.image.data);
}
