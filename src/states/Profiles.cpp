/*
 * Keeps the profile stores and the list of output media for the whole program, and turns the
 * profile ids of a state into file references. Stores and list are created on first use. The
 * setters write the reference even when the id is unknown and report that in the returned error,
 * so refreshProfiles can run over a stored state whose profiles are gone.
 */
#include "states/Profiles.h"

#include "app/Hash.h"

#include <algorithm>
#include <atomic>

namespace orvitone {
namespace {
constexpr char cineonMediaId[] = "cineon:film-log";
}

platform::film::ProfileStorage& filmProfileStorage() {
    static platform::film::ProfileStorage storage(platform::filmProfiles);
    return storage;
}

platform::print::ProfileStorage& printProfileStorage() {
    static platform::print::ProfileStorage storage(platform::printProfiles);
    return storage;
}

OutputMedia outputMediaBuiltinList() {
    return {{.id = "linear", .caption = "Linear", .local_path = {}},
            {.id = cineonMediaId, .caption = "Cineon Film Log", .local_path = {}},
            {.id = printPaperProfileId, .caption = "Kodak Endura Glossy Paper", .local_path = {}}};
}

// With the three built-in rows, a new one gets index 2 and the paper moves to 3; later calls add
// behind it, still before the paper. An empty list has no last row to stand before, hence the
// test.
void addPrintProfileRow(OutputMedia& media, const platform::ProfileDescriptor& profile) {
    media.insert(media.empty() ? media.end() : media.end() - 1,
                 {profile.id, profile.caption, profile.local_path, true});
}

namespace {

std::atomic<std::shared_ptr<const OutputMedia>>& sharedMedia() {
    static std::atomic media = std::make_shared<const OutputMedia>(outputMediaBuiltinList());
    return media;
}

void setProfile(states::CLutFile& reference, const std::string& id, const platform::ProfileKind& kind,
                const std::string& localPath) {
    // refreshProfiles passes the reference's own id, so this can be a self-assignment, which
    // changes nothing.
    reference.id = id;
    reference.id_hash = fnv1a64(id);
    // A built-in medium has no path, so it counts as not existing here although its row is found.
    reference.is_exist = !localPath.empty();
    reference.local_path = localPath;
    reference.storage_dir_path = platform::storageRootFolder();
    reference.cache_dir_path = kind.cacheFolder();
}

} // namespace

std::shared_ptr<const OutputMedia> outputMediaList() {
    return sharedMedia().load();
}

void setOutputMediaList(OutputMedia media) {
    sharedMedia().store(std::make_shared<const OutputMedia>(std::move(media)));
}

Error State::setFilmProfile(const std::string& id, platform::film::ProfileStorage& storage) {
    const auto profile = storage.get(id);
    setProfile(film.profile, id, platform::filmProfiles, profile ? profile->local_path : "");
    return profile ? Error() : profile.error();
}

Error State::setPrintMedia(const std::string& id) {
    // This local keeps the list alive, and `row` valid, if another thread replaces the list
    // meanwhile.
    const auto media = outputMediaList();
    const auto row = std::ranges::find(*media, id, &OutputMediaLut::id);
    const bool found = row != media->end();
    setProfile(print_options.print_media.profile, id, platform::printProfiles, found ? row->local_path : "");
    // This medium is a color space instead of a profile. Stored states may set it with any other medium.
    if (id == cineonMediaId)
        print_options.cineon_print_space = true;
    return found ? Error() : Error(ErrorCode::notFound, "Print medium has not been found: " + id);
}

void refreshProfiles(State& state) {
    // A missing profile leaves a reference without a file, with which the film stages do nothing.
    state.setFilmProfile(state.film.profile.id, filmProfileStorage());
    state.setPrintMedia(state.print_options.print_media.profile.id);
}

State makeDefaultState() {
    State state;
    state.input.enabled = true;
    state.film.enabled = false;
    state.expand.enabled = false;
    state.print_options.enabled = false;
    state.grain_options.enabled = false;
    state.input.space = passThroughSpace();
    state.film.profile.id = defaultFilmProfileId;
    state.print_options.print_media.profile.id = printPaperProfileId;
    // Looks the profiles up by the ids set just above, so it must come after them.
    refreshProfiles(state);
    return state;
}

} // namespace orvitone
