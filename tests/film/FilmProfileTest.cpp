/*
 * Writes film profiles with small colour tables and loads them through the shared cache.
 * makeTable() yields a PNG, encodeProfileFile() packs it into a document, and load() returns a
 * profile or null. One path serves the whole test, so a failed load must not be remembered: the
 * next one has to look at the file again.
 */
#include "film/FilmProfile.h"

#include "film/ProfileFile.h"
#include "support/Gpu.h"
#include "support/TestData.h"

#include <opencv2/imgcodecs.hpp>

using namespace orvitone;

namespace {
const std::string key(32, 'k');

/// A table of four levels that answers with blue, green and red in thirds.
std::string makeTable(int width = 8) {
    cv::Mat_<cv::Vec3w> image(8, width);
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < width; ++x)
            image(y, x) = cv::Vec3w(x % 4, y % 4, x / 4 + y / 4 * 2) * 16384;
    std::vector<uchar> png;
    cv::imencode(".png", image, png);
    return {png.begin(), png.end()};
}

std::shared_ptr<const FilmProfile> load(const std::string& path, CommandQueue queue = testQueue()) {
    return FilmProfileCache::instance().get(queue, path, {}, key);
}
} // namespace

TEST(FilmProfileCache, TurnsAFilesTablesIntoCubesOnce) {
    const std::string path = testDataDir() / "film.xmp";
    EXPECT_FALSE(load({}));
    EXPECT_FALSE(load(path));
    writeFile(path, encodeProfileFile({}, {makeTable(), makeTable(12)}, key));
    EXPECT_FALSE(load(path)) << "a table that isn't square";
    writeFile(path, encodeProfileFile({}, {makeTable(), "no image"}, key));
    EXPECT_FALSE(load(path));

    writeFile(path, encodeProfileFile({}, {makeTable(), makeTable()}, key));
    const auto profile = load(path);
    ASSERT_TRUE(profile);
    EXPECT_EQ(load(path), profile);
    const LentQueue other(gpu_device_cache::instance().get_default_command_queue());
    // A different queue still gets the same object, so the tables are turned into cubes once for
    // both.
    EXPECT_EQ(load(path, other), profile);
    EXPECT_FALSE(profile->lut(2));

    const std::vector<Pixel> entries = readPixels(profile->lut(1)->texture);
    ASSERT_EQ(entries.size(), 64u);
    for (size_t i = 0; i < entries.size(); ++i) {
        const auto quarters = [](size_t level) { return static_cast<float>(level) / 4; };
        // Entry 27 expects red 27/16 = 1, green 27/4 % 4 = 2 and blue 27 % 4 = 3, that is 0.25,
        // 0.5 and 0.75: the pixel at x = 7, y = 2.
        EXPECT_THAT(entries[i], isNear({quarters(i / 16), quarters(i / 4 % 4), quarters(i % 4), 1}, 1e-4f))
            << i;
    }
}
