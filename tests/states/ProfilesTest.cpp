/*
 * Checks how ids turn into the profiles a state uses, from the list of output media and from a
 * film profile store. Setting a profile returns an error that is false on success, and changes the
 * state even when the id is unknown. The last test fixes which effects the default state builds
 * and which it switches on. The media list is shared by the whole program, so the test that
 * replaces it puts the built-in one back.
 */
#include "states/Profiles.h"

#include "app/Files.h"

#include <gmock/gmock.h>

using namespace orvitone;

namespace {

std::vector<std::string> idsOf(const OutputMedia& media) {
    std::vector<std::string> ids;
    for (const auto& row : media)
        ids.push_back(row.id);
    return ids;
}

} // namespace

TEST(OutputMedia, PrintProfilesStandBeforeThePaper) {
    OutputMedia media = outputMediaBuiltinList();
    // Each row goes directly before the paper, which stays last, so the rows keep the order in
    // which they were added.
    addPrintProfileRow(media, {.id = "first", .caption = "First", .tags = {}, .local_path = "a.xmp"});
    addPrintProfileRow(media, {.id = "second", .caption = "Second", .tags = {}, .local_path = "b.xmp"});
    EXPECT_THAT(idsOf(media),
                testing::ElementsAre("linear", "cineon:film-log", "first", "second", printPaperProfileId));

    // States look ids up in this shared list, so it must be set before the first setPrintMedia.
    setOutputMediaList(media);
    State state;
    EXPECT_FALSE(state.setPrintMedia("second"));
    EXPECT_TRUE(state.print_options.print_media.profile.is_exist);
    EXPECT_EQ(state.print_options.print_media.profile.local_path, "b.xmp");
    // Linear output has no profile file, so the mark left by "second" must be taken back.
    EXPECT_FALSE(state.setPrintMedia("linear"));
    EXPECT_FALSE(state.print_options.print_media.profile.is_exist);
    EXPECT_FALSE(state.print_options.cineon_print_space);
    EXPECT_FALSE(state.setPrintMedia("cineon:film-log"));
    EXPECT_TRUE(state.print_options.cineon_print_space);
    EXPECT_EQ(state.setPrintMedia("third").code(), ErrorCode::notFound);
    // The unknown id is kept although the call reports notFound.
    EXPECT_EQ(state.print_options.print_media.profile.id, "third");
    setOutputMediaList(outputMediaBuiltinList());
}

TEST(FilmProfiles, ComeFromTheirStore) {
    ensureDirectory(platform::storageRootFolder() + "/" + platform::filmProfiles.folder);
    platform::film::ProfileStorage storage(platform::filmProfiles, false);
    // The path is stored relative to the storage root, which the state keeps separately in
    // storage_dir_path.
    const Error error =
        storage.put({{.id = "film", .caption = "Film", .tags = {}, .local_path = "film/a.xmp"}});
    ASSERT_FALSE(error) << error.message();
    State state;
    EXPECT_FALSE(state.setFilmProfile("film", storage));
    EXPECT_TRUE(state.film.profile.is_exist);
    EXPECT_EQ(state.film.profile.local_path, "film/a.xmp");
    EXPECT_EQ(state.film.profile.storage_dir_path, platform::storageRootFolder());
    EXPECT_EQ(state.setFilmProfile("none", storage).code(), ErrorCode::notFound);
    // A failed lookup must not leave the previous film's path behind.
    EXPECT_FALSE(state.film.profile.is_exist);
    EXPECT_EQ(state.film.profile.local_path, "");
}

TEST(DefaultState, IsBuiltButSwitchedOff) {
    const State state = makeDefaultState();
    EXPECT_TRUE(state.enabled && state.input.enabled && state.output.space_active);
    EXPECT_EQ(state.input.space.id, "by_pass");
    EXPECT_EQ(state.film.profile.id, defaultFilmProfileId);
    EXPECT_EQ(state.print_options.print_media.profile.id, printPaperProfileId);
    EXPECT_EQ(state.film_damage.damage_types.size(), 3U);
    // Building and enabling are separate: these effects are built but stay off until enabled. Film
    // breath and gate weave are not even built.
    EXPECT_TRUE(state.film.build && state.expand.build && state.print_options.build &&
                state.grain_options.build && state.halation_options.build && state.bloom_options.build &&
                state.film_damage.build);
    EXPECT_FALSE(state.film.enabled || state.expand.enabled || state.print_options.enabled ||
                 state.grain_options.enabled || state.halation_options.enabled ||
                 state.bloom_options.enabled || state.film_damage.enabled || state.film_breath.build ||
                 state.gate_weave.build);
}
