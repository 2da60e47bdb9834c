/*
 * Checks the data that ships with the program, both the effect profiles and the branded presets.
 * The typed tests repeat the same checks for each effect's repository, and the last test compares
 * the manager's list with the branded folder.
 */
#include "app/Paths.h"
#include "presets/EffectProfiles.h"
#include "presets/PresetsManager.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <set>

using namespace orvitone::states;
using testing::SizeIs;

namespace {
template <class Record>
class ShippedEffects : public testing::Test {};
} // namespace

using AllEffects = testing::Types<FilmDamage, Grain, Halation, Bloom>;
TYPED_TEST_SUITE(ShippedEffects, AllEffects);

TYPED_TEST(ShippedEffects, CanBeToldApart) {
    const auto& list = ProfileRepository<TypeParam>::instance().list();
    ASSERT_TRUE(list) << list.error().message();
    ASSERT_FALSE(list->profiles.empty());
    for (const auto& item : list->profiles) {
        EXPECT_TRUE(item.profile.enabled);
        // Comparing addresses shows that the search ends at this very item. Two items with equal
        // profiles would fail, since one profile cannot lead to both.
        EXPECT_EQ(list->findByProfile(item.profile), &item) << item.id;
        EXPECT_EQ(list->findById(item.id), &item) << item.id;
    }
    EXPECT_TRUE(list->default_id.empty() || list->findById(list->default_id));
}

TEST(ShippedPresets, AreAllListed) {
    PresetsManager manager;
    size_t count = 0;
    std::set<std::string> captions;
    for (const PresetEntry& entry : manager.allPresets())
        if (manager.isBranded(entry.path)) {
            ++count;
            captions.insert(entry.caption);
            EXPECT_FALSE(manager.isUserEditable(entry.path));
            // What another machine must not find in them.
            EXPECT_EQ(entry.state.film.profile.storage_dir_path, "") << entry.caption;
        }
    EXPECT_GT(count, 0U);
    // A set drops duplicates, so equal sizes mean that no two branded presets share a caption.
    EXPECT_THAT(captions, SizeIs(count));
    // Counts whatever lies directly in the folder, so a stray file or a subfolder fails the test
    // too.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(brandedPresetsDir()), {}), count);
}
