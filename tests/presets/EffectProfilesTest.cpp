/*
 * Writes index files of effect profiles and reads them back through ProfileRepository, checking
 * which file is chosen, how profiles are found and what remains of a damaged list. The helper
 * index builds a valid file, which some tests then damage as JSON. After each change of the files
 * a new repository is made to read them.
 */
#include "presets/EffectProfiles.h"

#include "presets/EffectProfilesJson.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

using namespace orvitone::states;
using Json = nlohmann::ordered_json;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// Names count the position from 0, so profiles with the same id can still be told apart.
template <class Record>
std::string index(std::initializer_list<const char*> ids) {
    ProfileList<Record> list{.name = "n", .group_name = "g", .default_id = "a", .profiles = {}};
    for (const char* id : ids)
        list.profiles.push_back(
            {.name = "Profile " + std::to_string(list.profiles.size()), .id = id, .profile = {}});
    return writeJson(effectFiles<Record>.group, list);
}

// A folder named after the running test keeps the files of one test out of the others.
std::filesystem::path folder() {
    return testDataDir() / testing::UnitTest::GetInstance()->current_test_info()->name();
}

} // namespace

TEST(EffectProfiles, PhotoDamageIsPreferred) {
    EXPECT_EQ(ProfileRepository<FilmDamage>(folder()).list().error().message(),
              "Could not find profile repository: dirt");
    writeFile(folder() / "damage/index_dirt.json", index<FilmDamage>({"a", "b"}));
    EXPECT_THAT(ProfileRepository<FilmDamage>(folder()).list()->profiles, SizeIs(2));
    // The photo file wins even with an empty list, so its presence decides and not its content.
    writeFile(folder() / "damage/index_photo_dirt.json", index<FilmDamage>({}));
    EXPECT_THAT(ProfileRepository<FilmDamage>(folder()).list()->profiles, IsEmpty());

    writeFile(folder() / "grain/index_photo_film.json", index<Grain>({"a"}));
    // Grain knows no such preference: a photo file alone counts as nothing found.
    EXPECT_EQ(ProfileRepository<Grain>(folder()).list().error().code(), orvitone::ErrorCode::notFound);
}

TEST(EffectProfiles, AreFoundByIdAndBySettings) {
    Json document = Json::parse(index<Halation>({"a", "b", "a"}));
    document["film"]["profiles"][1]["profile"]["power"]["value"] = 70;
    writeFile(folder() / "halation/index_film.json", document.dump());
    const ProfileRepository<Halation> repository(folder());
    const auto& list = *repository.list();
    // Of two profiles with the same id the last one is found, but of two with the same settings
    // the first, "Profile 0".
    EXPECT_EQ(list.findById("a")->name, "Profile 2");
    EXPECT_EQ(list.findById("none"), nullptr);
    EXPECT_EQ(list.findByProfile({})->name, "Profile 0");
    Halation wanted;
    wanted.power.value = 70;
    EXPECT_EQ(list.findByProfile(wanted)->id, "b");
    wanted.power.value = 20;
    // A power of 20 is neither the default nor the 70 of profile b, so nothing matches.
    EXPECT_EQ(list.findByProfile(wanted), nullptr);
}

TEST(EffectProfiles, WhatStandsBeforeDamageIsKept) {
    Json document = Json::parse(index<Bloom>({"a", "b", "c"}));
    document["film"]["profiles"][1].erase("id");
    writeFile(folder() / "bloom/index_film.json", document.dump());
    const LogCapture log;
    const ProfileRepository<Bloom> repository(folder());
    // Reading stops at the second profile, which lacks its id. The third is lost as well, although
    // it is whole.
    ASSERT_THAT(repository.list()->profiles, SizeIs(1));
    EXPECT_TRUE(repository.list()->findById("a"));
    EXPECT_EQ(repository.list()->default_id, "a");
    EXPECT_THAT(log.text(), HasSubstr("*ERROR* [Core Assets] Damaged effect profiles:"));

    writeFile(folder() / "bloom/index_film.json", "{\"dirt\": {}}");
    // Without the expected group the result is still a list, named after the effect, and not an
    // error.
    EXPECT_EQ(ProfileRepository<Bloom>(folder()).list()->name, "bloom");
}
