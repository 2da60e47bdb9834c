/*
 * Fills the film and print profile stores, reloads the CoreAssetsManager and checks the groups,
 * captions and states it offers. The manager is a single instance shared by the tests, so what one
 * test installs would reach the next unless it is taken out again. A reload first sends a command
 * to the host and then publishes the new state to subscribers.
 */
#include "presets/CoreAssetsManager.h"

#include "app/CommandKeys.h"
#include "app/Files.h"
#include "app/Host.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>

using namespace orvitone;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Serves as the host itself, so commands sent by the manager end up in calls. The store folders
// are created before a test, and the stores, the host and the media list are reset after it.
class CoreAssetsManagerTest : public testing::Test, protected Host {
protected:
    void SetUp() override {
        setHost(this);
        for (const auto* kind : {&platform::filmProfiles, &platform::printProfiles})
            ensureDirectory(platform::storageRootFolder() + "/" + kind->folder);
    }
    // The order matters. The stores are emptied before the reload that reads them, and the host is
    // removed first so that this reload no longer calls into a fixture about to be destroyed.
    // Media outlive their store entries, hence the explicit return to the built-in list.
    void TearDown() override {
        empty(platform::filmProfiles);
        empty(platform::printProfiles);
        setHost(nullptr);
        setOutputMediaList(outputMediaBuiltinList());
        manager.reload();
    }
    void execute(const std::string& key) override { calls.push_back(key); }

    static void install(const platform::ProfileKind& kind,
                        const std::vector<platform::ProfileDescriptor>& profiles) {
        // A failed assertion leaves only this function; the test itself goes on.
        const Error error = platform::film::ProfileStorage(kind, false).put(profiles);
        ASSERT_FALSE(error) << error.message();
    }
    static void empty(const platform::ProfileKind& kind) {
        install(kind, {});
        // Deletes the rows directly, whatever their ids, after the storage class has had the
        // database in hand.
        SqliteDatabase(platform::storageRootFolder() + "/" + kind.folder + "/" + kind.database,
                       SqliteDatabase::Access::ReadWrite)
            .exec("DELETE FROM profiles");
    }

    CoreAssetsManager& manager = CoreAssetsManager::instance();
    std::vector<std::string> calls;
};

} // namespace

TEST_F(CoreAssetsManagerTest, GroupsFilmsByTheirTags) {
    // No simple ranking of tags explains these results: bw wins over negative and movie over bw,
    // yet negative wins over movie. The last case shows that tags are case-sensitive.
    const std::vector<std::pair<std::string, std::string>> cases{
        {"color negative", "Color Negative"},
        {"negative bw", "Black & White"},
        {"negative movie", "Color Negative"},
        {"bw movie", "Motion Picture"},
        {"slide bw", "Black & White"},
        {"cross slide", "Color Positive"},
        {"instant", "Instant"},
        {"exotic", "Exotic"},
        {"cross", "Cross"},
        {"Negative", ""},
    };
    std::vector<platform::ProfileDescriptor> films;
    for (const auto& [tags, type] : cases)
        films.push_back({.id = tags, .caption = "Film " + tags, .tags = tags, .local_path = "a.xmp"});
    install(platform::filmProfiles, films);
    manager.reload();

    EXPECT_TRUE(manager.hasFilmProfiles());
    for (const auto& [tags, type] : cases)
        EXPECT_EQ(manager.filmTypeOfProfile(tags), type) << tags;
    // The film without a recognised type is missing from the typed groups but still counts here.
    EXPECT_EQ(manager.profilesOfGroup("All Films").size(), cases.size());
    EXPECT_THAT(manager.profilesOfGroup("Color Negative"),
                ElementsAre(Choice{"color negative", QStringLiteral("Film color negative")},
                            Choice{"negative movie", QStringLiteral("Film negative movie")}));
    EXPECT_THAT(manager.profilesOfGroup("None"), IsEmpty());
    EXPECT_EQ(manager.filmProfileCaption("instant"), "Film instant");
    EXPECT_EQ(manager.filmProfileCaption("none"), "");
}

TEST_F(CoreAssetsManagerTest, PublishesWhatTheStoresHold) {
    std::vector<FilmProfilesState> published;
    // The check inside the callback proves the order: exactly one command has been sent by the
    // time a state arrives.
    const auto subscription = manager.stateSubject.subscribe([&](const auto& state) {
        EXPECT_THAT(calls, ElementsAre(ck::global::ReinitReloadedProfiles));
        published.push_back(state);
    });
    install(platform::filmProfiles, {{.id = "b", .caption = "B", .tags = "bw", .local_path = "b.xmp"},
                                     {.id = "a", .caption = "A", .tags = "bw", .local_path = "a.xmp"}});
    install(platform::printProfiles, {{.id = "p", .caption = "Paper", .tags = {}, .local_path = "p.xmp"}});
    manager.reload();
    // One reload gives one state, and subscribing alone has added none.
    ASSERT_EQ(published.size(), 1U);
    // Film b was installed first, so the list does not follow the order of installation.
    EXPECT_EQ(published[0].filmProfiles.at(0).id, "a");
    EXPECT_EQ(published[0].outputMedia.size(), 4U);
    // The stored paper is placed among the other media, at index 2 of 4, and not appended.
    EXPECT_EQ(published[0].outputMedia.at(2).id, "p");
    EXPECT_EQ(manager.outputMediaCaption("p"), "Paper");

    // What is gone from the stores is still offered as a group and as a medium.
    empty(platform::filmProfiles);
    empty(platform::printProfiles);
    // The callback expects exactly one command, so the one from the first reload has to go.
    calls.clear();
    const LogCapture log;
    manager.reload();
    EXPECT_THAT(log.text(), HasSubstr("*ERROR* [Core Assets] Film profiles not found"));
    // Reports the stores as they are now, whereas the group below still remembers both films.
    EXPECT_FALSE(manager.hasFilmProfiles());
    EXPECT_EQ(manager.profilesOfGroup("Black & White").size(), 2U);
    EXPECT_EQ(published.at(1).outputMedia.size(), 4U);
}

TEST_F(CoreAssetsManagerTest, CaptionsNameMissingProfiles) {
    install(platform::filmProfiles, {{.id = "f", .caption = "Film", .tags = {}, .local_path = "f.xmp"}});
    manager.reload();
    State state;
    // Cleared first, so that an id found later can only come from the captions.
    state.film.profile.id.clear();
    state.print_options.print_media.profile.id.clear();
    manager.resolveProfilesByCaption(state, "None", "None");
    EXPECT_EQ(state.film.profile.id + state.print_options.print_media.profile.id, "");
    // One caption belongs to a stored film, the other to a medium that this test never installed.
    manager.resolveProfilesByCaption(state, "Film", "Linear");
    EXPECT_EQ(state.film.profile.id, "f");
    EXPECT_EQ(state.print_options.print_media.profile.id, "linear");
    manager.resolveProfilesByCaption(state, "None", "Cineon Film Log");
    EXPECT_EQ(state.print_options.print_media.profile.id, "linear");
}
