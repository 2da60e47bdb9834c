/*
 * Encodes tables into a profile document, damages the document or its cached copy, and checks what
 * reading gives back. readProfileTables() returns either all the tables or none. The cache folder
 * is its second argument; a cached copy is only a shortcut, so a broken one must be replaced from
 * the document.
 */
#include "film/ProfileFile.h"

#include "support/TestData.h"

#include <gmock/gmock.h>

using namespace orvitone;
using testing::IsEmpty;

namespace fs = std::filesystem;

namespace {
const std::string key(32, 'k');
// The first table has a zero byte in front, so its length is given; a plain C string would end
// there.
const std::vector<std::string> tables = {std::string("\0one\xff", 5), std::string(100'000, '2'), "three"};

std::string writeProfile(const std::string& document) {
    const fs::path path = testDataDir() / "profile.xmp";
    writeFile(path, document);
    return path;
}
} // namespace

TEST(ProfileFile, IsReadWholeOrNotAtAll) {
    const std::string document = encodeProfileFile({"id", "Caption <&>", "", "id.xmp"}, tables, key);
    EXPECT_EQ(readProfileTables(writeProfile(document), {}, key), tables);
    EXPECT_THAT(readProfileTables(writeProfile(document), {}, std::string(32, 'K')), IsEmpty());
    EXPECT_THAT(readProfileTables(writeProfile(document), {}, {}), IsEmpty());

    std::string changed = document;
    char& digit = changed[changed.find("Lut1=\"") + 5000];
    // Picks a character that surely differs from the present one, so the document is really
    // changed.
    digit = digit == 'A' ? 'B' : 'A';
    for (const std::string& damaged :
         {changed, document.substr(0, document.size() / 2), std::string("no XMP"), std::string()})
        EXPECT_THAT(readProfileTables(writeProfile(damaged), {}, key), IsEmpty());
    EXPECT_THAT(readProfileTables(testDataDir(), {}, key), IsEmpty());
    EXPECT_THAT(readProfileTables(testDataDir() / "missing", {}, key), IsEmpty());
}

TEST(ProfileFile, IsCachedAmongTheProfilesOnly) {
    const std::string path = writeProfile(encodeProfileFile({}, tables, key));
    // The second folder begins with the path of the real one but leaves it through its "..", so
    // comparing the beginnings would not be enough. The tables are read all the same, only nothing
    // is written.
    for (const fs::path& outside :
         {testDataDir() / "cache", fs::path(platform::filmProfiles.cacheFolder()) / "../../../x"}) {
        EXPECT_EQ(readProfileTables(path, outside, key), tables);
        EXPECT_FALSE(fs::exists(outside));
    }

    const std::string cache = platform::filmProfiles.cacheFolder();
    EXPECT_EQ(readProfileTables(path, cache, key), tables);
    ASSERT_FALSE(fs::is_empty(cache));
    EXPECT_EQ(readProfileTables(path, cache, key), tables);

    const fs::path entry = fs::directory_iterator(cache)->path();
    const std::string good = readFile(entry);
    writeFile(entry, good.substr(0, 5000));
    // The shortened copy must be noticed and the tables taken from the document.
    EXPECT_EQ(readProfileTables(path, cache, key), tables);
    // The copy is written anew, byte for byte as before, so the same tables must always be stored
    // in the same form.
    EXPECT_EQ(readFile(entry), good);
}
