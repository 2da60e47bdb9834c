/*
 * Follows one profile store, opened before anything is installed, while a second handle on the
 * same database writes to it. The first handle refuses to write; the second, opened with false,
 * may. What the writer puts, and later raw SQL changes, must show in the reader without reopening
 * it.
 */
#include "film/ProfileStorage.h"

#include <cstdlib>
#include <gmock/gmock.h>

using namespace orvitone;
using namespace orvitone::platform;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(ProfileStorage, FindsWhatIsInstalledWhileItIsOpen) {
    film::ProfileStorage store(filmProfiles);
    EXPECT_THAT(store.list(), IsEmpty());
    const auto missing = store.get("b");
    ASSERT_FALSE(missing);
    EXPECT_EQ(missing.error().code(), ErrorCode::notFound);
    EXPECT_EQ(missing.error().message(), "Film profile has not been found...");

    film::ProfileStorage writer(filmProfiles, false);
    // A put answers with an error, so false means that it worked. The next put replaces this
    // entry.
    ASSERT_FALSE(writer.put({{"a", "Older", "", ""}}));
    ASSERT_FALSE(writer.put({{"a", "Zeta", "color negative", "LUTs/film/a.xmp"},
                             {"b", "Alpha", "", "LUTs/film/b.xmp"},
                             {"b", "Alpha II", "", "LUTs/film/b2.xmp", 2}}));
    // Two revisions of b make one entry, and b stands before a as Alpha does before Zeta.
    EXPECT_THAT(store.list(), ElementsAre("b", "a"));
    EXPECT_EQ(store.get("a")->tags, "color negative");
    EXPECT_EQ(store.get("b")->local_path, "LUTs/film/b2.xmp");
    EXPECT_EQ(store.get("b", 1)->local_path, "LUTs/film/b.xmp");
    EXPECT_FALSE(store.get("b", 3));
    EXPECT_TRUE(store.put({{"c", "C", "", ""}}));
    EXPECT_FALSE(store.get("c"));

    SqliteDatabase database(storageRootFolder() + "/LUTs/film/film_profiles_1_4.db",
                            SqliteDatabase::Access::ReadWrite);
    // This hides a entirely but just the newer revision of b, so b falls back to revision 1.
    database.exec("UPDATE profiles SET published = 0 WHERE id = 'a' OR revision = 2");
    EXPECT_THAT(store.list(), ElementsAre("b"));
    EXPECT_EQ(store.get("b")->revision, 1);
    // The store is already open, so the variable has to be looked up at the time of the call.
    setenv("ORVITONE_TEST_MODE_PROFILES", "1", 1);
    EXPECT_THAT(store.list(), ElementsAre("b", "a"));
    EXPECT_EQ(store.get("b")->revision, 2);
    unsetenv("ORVITONE_TEST_MODE_PROFILES");

    database.exec("UPDATE profiles SET descriptor = x'c1'");
    EXPECT_FALSE(store.get("b"));
}
