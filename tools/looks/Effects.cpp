/*
 * Builds the ready-made effects as lists of records filled from literal numbers. Each table row
 * pairs an id and a caption with a lambda; makeList runs that lambda on a fresh record and stores
 * the result, and the lambdas only pass numbers on to the set... helpers. The ids are a contract
 * with the presets: makePresets finds effects by them and throws when one is missing, so an id
 * renamed here must be renamed there too.
 */
#include "looks/Looks.h"

using namespace orvitone::states;

namespace {

// One table row. change is a plain function pointer, so the lambdas in the tables must not capture
// anything.
template <class Record>
struct Recipe {
    const char* id;
    const char* name;
    void (*change)(Record&);
};

// The profiles keep the order of the recipes.
template <class Record>
ProfileList<Record> makeList(const char* name, const char* group, const char* defaultId,
                             std::initializer_list<Recipe<Record>> recipes) {
    ProfileList<Record> list{.name = name, .group_name = group, .default_id = defaultId, .profiles = {}};
    for (const auto& [id, caption, change] : recipes) {
        // A new record for each recipe: fields that change doesn't touch keep the defaults of
        // Record, and nothing carries over from the row before.
        Record record;
        // Set before change runs, so a recipe could still switch its record off.
        record.enabled = true;
        change(record);
        // The caption comes first here but second in Recipe. Both are strings, so mixing them up
        // would compile.
        list.profiles.push_back({caption, id, record});
    }
    return list;
}

// The black and white recipes pass 0 as color, the others 35 to 55.
void setGrain(Grain& grain, float size, float amount, float resolution, float color) {
    grain.scale.value = size;
    grain.amount.value = amount;
    grain.resolution_factor.value = resolution;
    grain.color.value = color;
}

void setHalation(Halation& halation, float limiter, float diffusion, float power, float opacity) {
    // The limiter is the low end of the exposure range; the high end keeps its default.
    halation.exposure.low.value = limiter;
    halation.local_diffusion.value = diffusion;
    halation.power.value = power;
    halation.opacity.value = opacity;
}

// The upper threshold and the falloff are the same for all strengths; only the four arguments
// vary.
void setBloom(Bloom& bloom, float saveLights, float diffusion, float amplify, float impact) {
    // Faces and what else doesn't shine stay clear.
    bloom.bloom.thresholds.upper_value = 55;
    bloom.falloff.value = 90;
    bloom.lights_mask_level.value = saveLights;
    bloom.bloom.diffusion_amount.value = diffusion;
    bloom.bloom.brightness_amplify.value = amplify;
    bloom.impact.value = impact;
}

/// The amounts of dust, scratches and hairs.
void setDamage(FilmDamage& damage, std::array<float, 3> amounts, float dark) {
    damage.freeze = true;
    for (size_t i = 0; i < amounts.size(); ++i) {
        // The position in amounts is the index in damage_types. at() throws if there are fewer
        // types than amounts; types beyond the third keep their defaults.
        PatchState& type = damage.damage_types.at(i);
        // An amount of 0 switches the type off: {8, 0, 0} leaves only the first of the three on.
        type.enabled = amounts[i] > 0;
        type.amount.value = amounts[i];
        // One balance for all three types, set even for those that are switched off.
        type.negative_balance.value = dark;
    }
}

} // namespace

Effects makeEffects() {
    // Designated initializers must follow the order in which Effects declares its lists.
    return {
        .damage = makeList<FilmDamage>("damage", "dirt", "light",
                                       {{"light", "Light Dust",
                                         [](FilmDamage& d) {
                                             setDamage(d, {8, 0, 0}, 0);
                                         }},
                                        {"medium", "Dusty Negative",
                                         [](FilmDamage& d) {
                                             setDamage(d, {16, 2, 4}, 0);
                                         }},
                                        {"print", "Worn Print",
                                         [](FilmDamage& d) {
                                             setDamage(d, {18, 4, 5}, 60);
                                         }},
                                        {"heavy", "Forgotten Reel",
                                         [](FilmDamage& d) {
                                             setDamage(d, {40, 9, 12}, 20);
                                         }}}),
        .grain = makeList<Grain>(
            "grain", "film", "",
            {{"light", "Light", [](Grain& g) { setGrain(g, 1, 12, 90, 35); }},
             {"medium", "Medium", [](Grain& g) { setGrain(g, 4, 24, 80, 45); }},
             {"heavy", "Heavy", [](Grain& g) { setGrain(g, 10, 42, 70, 55); }},
             {"light-bw", "Light Black & White", [](Grain& g) { setGrain(g, 2, 18, 85, 0); }},
             {"heavy-bw", "Heavy Black & White", [](Grain& g) { setGrain(g, 8, 42, 72, 0); }}}),
        .halation =
            makeList<Halation>("halation", "film", "",
                               {{"light", "Light", [](Halation& h) { setHalation(h, 30, 20, 35, 60); }},
                                {"medium", "Medium", [](Halation& h) { setHalation(h, 30, 40, 45, 80); }},
                                {"heavy", "Heavy", [](Halation& h) { setHalation(h, 25, 80, 55, 100); }}}),
        .bloom = makeList<Bloom>("bloom", "film", "",
                                 {{"light", "Light", [](Bloom& b) { setBloom(b, 95, 55, 65, 55); }},
                                  {"medium", "Medium", [](Bloom& b) { setBloom(b, 90, 80, 78, 75); }},
                                  {"heavy", "Heavy", [](Bloom& b) { setBloom(b, 80, 100, 90, 90); }}}),
    };
}
