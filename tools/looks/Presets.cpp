/*
 * Turns a table of looks into the presets that come with the program. For each row makePresets
 * checks the film against the catalogue, then makeState starts from the default state, sets film
 * and print, copies in the named effects and finally runs the row's own function. The catalogue
 * must know the films before makePresets is called, and the effects must come from makeEffects or
 * carry the same ids. An unknown film or effect throws, so a misspelt id ends the run instead of
 * yielding an incomplete preset.
 */
#include "looks/Looks.h"
#include "presets/CoreAssetsManager.h"

#include <stdexcept>

using namespace orvitone;

namespace {

// One row of the table. The defaults describe a look that changes nothing, so a row names only
// what differs. Rows use designated initializers, which must keep the order of these fields.
struct Look {
    // Becomes the preset's file name without its extension, so it must be unique among the looks.
    const char* file;
    const char* caption;
    // Null keeps the picture's own colors: film and print are both switched off then.
    const char* film = nullptr;
    const char* print = printPaperProfileId;
    float push = 0; ///< stops
    float exposure = 0;
    float contrast = 0;
    float density = 0;
    // Ready-made effects.
    const char* grain = nullptr;
    // Like the other effects, an id from the matching list in Effects; null leaves the effect as
    // the default state has it.
    const char* halation = nullptr;
    const char* bloom = nullptr;
    const char* damage = nullptr;
    // For settings that have no field here. It runs last, so it can override everything set
    // before; it must not capture anything.
    void (*more)(State&) = nullptr;
};

// Ids of the print media that looks use instead of the default paper.
constexpr char projectionPrint[] = "kodak:vision-2383:film";
constexpr char softProjectionPrint[] = "fujifilm:eterna-cp-3513:film";
constexpr char mattePaper[] = "fujifilm:crystal-archive-matte:paper";
constexpr char warmPaper[] = "ilford:multigrade-warmtone:paper";

// Sets only the first gradient value; the others keep their defaults. The looks pass negative
// exposures, from -0.4 to -1.
void setVignette(State& state, float exposure, float size) {
    state.vignette_options.enabled = true;
    state.vignette_options.exposure.value = exposure;
    state.vignette_options.gradient[0].value = size;
}

// The presets are made in this order.
const std::vector<Look> looks{
    {.file = "soft-daylight-portrait",
     .caption = "Soft Daylight Portrait",
     .film = "kodak-portra-400",
     .exposure = 0.15F,
     .contrast = -4,
     .grain = "light",
     .bloom = "light"},
    {.file = "warm-summer-snapshot",
     .caption = "Warm Summer Snapshot",
     .film = "kodak-gold-200",
     .exposure = 0.1F,
     .density = 10,
     .grain = "medium",
     .halation = "light"},
    {.file = "vivid-landscape",
     .caption = "Vivid Landscape, Fine Grain",
     .film = "kodak-ektar-100",
     .contrast = 6,
     .grain = "light"},
    {.file = "cool-green-street",
     .caption = "Cool Green Street",
     .film = "fujifilm-superia-400",
     .contrast = 5,
     .grain = "medium",
     .halation = "light"},
    {.file = "faded-holiday-album",
     .caption = "Faded Holiday Album",
     .film = "adox-color-implosion-100",
     .print = mattePaper,
     .push = 1,
     .contrast = -10,
     .density = -15,
     .grain = "medium",
     .damage = "light"},
    {.file = "cinema-day-exterior",
     .caption = "Cinema, Day Exterior",
     .film = "kodak-vision3-250d-5207",
     .print = projectionPrint,
     .exposure = 0.2F,
     .grain = "light",
     .halation = "light"},
    {.file = "cinema-night-lights",
     .caption = "Cinema, Glowing Night Lights",
     .film = "kodak-vision3-500t-5219",
     .print = projectionPrint,
     .push = 0.5F,
     .grain = "medium",
     .halation = "medium",
     .bloom = "medium"},
    {.file = "muted-drama",
     .caption = "Muted Drama",
     .film = "kodak-vision3-500t-5219",
     .print = softProjectionPrint,
     .push = -0.7F,
     .contrast = 8,
     .density = -20,
     .grain = "medium",
     .more = [](State& state) { setVignette(state, -0.5F, 50); }},
    {.file = "saturated-slide",
     .caption = "Saturated Slide, Deep Skies",
     .film = "fujifilm-velvia-50",
     .grain = "light"},
    {.file = "clean-neutral-slide",
     .caption = "Clean Neutral Slide",
     .film = "kodak-ektachrome-e100",
     .grain = "light"},
    {.file = "travel-postcard",
     .caption = "Travel Postcard, Rich Reds",
     .film = "kodak-kodachrome-64",
     .contrast = 4,
     .grain = "light",
     .halation = "light"},
    {.file = "gritty-black-white",
     .caption = "Gritty Black & White, Pushed",
     .film = "kodak-tri-x-400",
     .push = 0.8F,
     .contrast = 15,
     .grain = "heavy-bw",
     .halation = "light"},
    {.file = "soft-grey-black-white",
     .caption = "Soft Grey Black & White",
     .film = "ilford-hp5-plus-400",
     .exposure = 0.15F,
     .contrast = -6,
     .grain = "light-bw",
     .bloom = "light"},
    {.file = "crisp-black-white",
     .caption = "Crisp Black & White, Dark Skies",
     .film = "fujifilm-neopan-acros-100",
     .contrast = 10},
    {.file = "warm-darkroom-print",
     .caption = "Warm Darkroom Print",
     .film = "ilford-hp5-plus-400",
     .print = warmPaper,
     .exposure = 0.3F,
     .contrast = 8,
     .grain = "light-bw",
     .damage = "light",
     .more = [](State& state) { setVignette(state, -0.4F, 50); }},
    {.file = "milky-instant-picture",
     .caption = "Milky Instant Picture",
     .film = "polaroid-600",
     .exposure = 0.2F,
     .bloom = "medium"},
    {.file = "purple-forest",
     .caption = "Purple Forest",
     .film = "lomography-lomochrome-purple-400",
     .grain = "medium"},
    {.file = "cross-processed-party",
     .caption = "Cross-Processed Party",
     .film = "agfa-ct-precisa-100-cross",
     .contrast = 5,
     .grain = "medium",
     .more = [](State& state) { setVignette(state, -1, 40); }},
    {.file = "worn-cinema-reel",
     .caption = "Worn Cinema Reel",
     .film = "kodak-vision3-250d-5207",
     .print = projectionPrint,
     .push = 1,
     .grain = "heavy",
     .halation = "medium",
     .damage = "heavy",
     .more =
         [](State& state) {
             // The only look that needs two settings beyond the table's fields.
             setVignette(state, -0.8F, 45);
             state.overscan.enabled = true;
         }},
    {.file = "only-grain", .caption = "Only Grain, Own Colors", .grain = "medium"},
    {.file = "only-glow", .caption = "Only Glow, Own Colors", .halation = "medium", .bloom = "heavy"},
};

// Replaces the whole record by the named profile, so anything set in it earlier is lost.
template <class Record>
void setEffect(Record& record, const ProfileList<Record>& list, const char* id) {
    // No effect wanted: the record stays as makeDefaultState left it.
    if (!id)
        return;
    const auto* const item = list.findById(id);
    if (!item)
        throw std::runtime_error("No effect is called " + std::string(id));
    // This also switches the effect on, since makeList sets enabled in its records.
    record = item->profile;
}

/// Only the id, since where profiles lie differs from user to user.
states::CLutFile refer(const char* id) {
    states::CLutFile profile;
    profile.id = id;
    return profile;
}

State makeState(const Look& look, const Effects& effects) {
    State state = makeDefaultState();
    // A look without a film still refers to the default one, so the preset names a profile even
    // though the film is off.
    state.film.profile = refer(look.film ? look.film : defaultFilmProfileId);
    // The pointer converts to bool: on exactly when the look names a film.
    state.film.enabled = look.film;
    // Stops go in directly, fractions and negative values included, such as -0.7 for the muted
    // drama.
    state.film.iso_index = look.push;
    states::Print& print = state.print_options;
    print.print_media.profile = refer(look.print);
    // The print follows the film, not look.print, which is never null in the table. So
    // "only-grain" stores the default paper but has it switched off.
    print.enabled = look.film;
    print.exposure = look.exposure;
    print.tonal_contrast.value = look.contrast;
    print.color_density.value = look.density;
    // The effects come after film and print but touch separate records, so their order among
    // themselves doesn't matter.
    setEffect(state.grain_options, effects.grain, look.grain);
    setEffect(state.halation_options, effects.halation, look.halation);
    setEffect(state.bloom_options, effects.bloom, look.bloom);
    setEffect(state.film_damage, effects.damage, look.damage);
    if (look.more)
        look.more(state);
    return state;
}

} // namespace

std::vector<ShippedPreset> makePresets(const Effects& effects) {
    std::vector<ShippedPreset> presets;
    for (const Look& look : looks) {
        // An empty caption means that the catalogue doesn't know the film. Looks without a film
        // skip the test.
        if (look.film && CoreAssetsManager::instance().filmProfileCaption(look.film).empty())
            throw std::runtime_error("No film is called " + std::string(look.film));
        // The file name stays outside the entry, because writePresets builds the path from it.
        // Time, path and category are left empty.
        presets.push_back({look.file,
                           {.state = makeState(look, effects),
                            .caption = look.caption,
                            .creator = "Orvitone",
                            .time = {},
                            .path = {},
                            .category = {}}});
    }
    return presets;
}
