/*
 * Checks the installed profiles by developing colors with the real film chain. The profiles are
 * installed once for the suite, and the tests then look them up by id in the stores. They cover
 * the catalogue's contents, the look of three films, the order of greys under push and pull, and a
 * camera profile without film.
 */
#include "profiles/Install.h"

#include "film/ProfileFile.h"
#include "processor/Film.h"
#include "support/Gpu.h"

#include <gmock/gmock.h>
#include <set>

using namespace orvitone;
using platform::film::ProfileStorage;
using testing::ElementsAre;

namespace {
class InstalledProfiles : public testing::Test {
protected:
    // Runs once before the first test of the suite, and the tests share what it installs.
    static void SetUpTestSuite() { installProfiles(); }

    /// What the film chain makes of 8-bit colors, without print, grain and levels.
    static std::vector<Pixel> developed(State state, const std::vector<Pixel>& colors) {
        // These stages would change the colors after the film and hide its own look.
        state.print_options.enabled = state.grain_options.enabled = state.expand.enabled = false;
        const auto picture = makeTexture(colors.size(), 1, [&](float x, float) {
            // The picture is one pixel high, so x is the index of the color.
            const Pixel& color = colors[static_cast<size_t>(x)];
            return Pixel{color[0] / 255, color[1] / 255, color[2] / 255, 1};
        });
        const auto result = makeTexture(colors.size(), 1);
        processor::Film(testQueue(), state, picture, result).process();
        std::vector<Pixel> pixels = readPixels(result);
        for (Pixel& pixel : pixels)
            pixel = {pixel[0] * 255, pixel[1] * 255, pixel[2] * 255};
        return pixels;
    }

    static std::vector<Pixel> onFilm(const std::string& id, const std::vector<Pixel>& colors,
                                     float push = 0) {
        State state;
        ProfileStorage storage(platform::filmProfiles);
        // A result that converts to true means that the profile could not be set.
        EXPECT_FALSE(state.setFilmProfile(id, storage));
        state.film.iso_index = push;
        return developed(state, colors);
    }
};

/// The film type that the catalogue gives to a profile.
std::string filmType(const std::string& tags) {
    const auto has = [&](const char* word) { return tags.find(word) != std::string::npos; };
    // The order of the checks decides between several tags. Black and white film is kept out of
    // the first two types, so "negative bw" ends as bw, and "slide movie" ends as movie. But
    // "negative movie" stays negative.
    if (has("negative") && !has("bw"))
        return "negative";
    if (has("slide") && !has("bw") && !has("movie"))
        return "slide";
    for (const char* type : {"movie", "bw", "instant", "exotic", "cross"})
        if (has(type))
            return type;
    // No installed film may end here, since "none" is not among the types that the test expects.
    return "none";
}
} // namespace

TEST_F(InstalledProfiles, FillEveryStoreAndFilmType) {
    ProfileStorage films(platform::filmProfiles);
    const std::vector<std::string> ids = films.list();
    ASSERT_EQ(ids.size(), 16u);
    EXPECT_EQ(ids.front(), "adox-color-implosion-100");
    EXPECT_EQ(ProfileStorage(platform::printProfiles).list().size(), 4u);
    EXPECT_EQ(ProfileStorage(platform::cameraProfiles).list().size(), 3u);

    std::set<std::string> types;
    for (const std::string& id : ids)
        types.insert(filmType(films.get(id)->tags));
    // A set is sorted, so the types can be listed in alphabetical order whatever the order of the
    // films.
    EXPECT_THAT(types, ElementsAre("bw", "cross", "exotic", "instant", "movie", "negative", "slide"));
}

TEST_F(InstalledProfiles, GiveColorsTheLookOfTheFilm) {
    // Black, four tones between and white, in 8-bit values. The third film is black and white, so
    // its three channels must agree for the colored sources as well.
    const std::vector<Pixel> sources = {{0, 0, 0},     {194, 150, 130}, {87, 108, 67},
                                        {56, 61, 150}, {122, 122, 122}, {255, 255, 255}};
    const std::vector<std::pair<std::string, std::vector<Pixel>>> looks = {
        {"adox-color-implosion-100",
         {{21, 27, 32}, {220, 166, 136}, {81, 100, 75}, {45, 65, 129}, {125, 124, 119}, {250, 249, 245}}},
        {"fujifilm-velvia-50",
         {{5, 5, 5}, {225, 155, 126}, {73, 102, 49}, {33, 46, 172}, {120, 117, 119}, {250, 250, 250}}},
        {"kodak-tri-x-400",
         {{22, 22, 22}, {176, 176, 176}, {87, 87, 87}, {82, 82, 82}, {123, 123, 123}, {250, 250, 250}}},
    };
    for (const auto& [id, wanted] : looks) {
        const std::vector<Pixel> results = onFilm(id, sources);
        // The tolerance is 2 of 255 steps.
        for (size_t i = 0; i < sources.size(); ++i)
            EXPECT_THAT(results[i], isNear(wanted[i], 2)) << id << ", color " << i;
    }
}

TEST_F(InstalledProfiles, KeepTheOrderOfGreysAtEveryExposure) {
    std::vector<Pixel> greys;
    // A float counts through all 256 greys exactly, as whole numbers this small have no rounding
    // error.
    for (float grey = 0; grey < 256; ++grey)
        greys.push_back({grey, grey, grey});
    for (const std::string& id : ProfileStorage(platform::filmProfiles).list()) {
        for (const float push : {-2, 0, 2}) {
            // Starts at zero for each film and push, so that the first grey has nothing to stay
            // above.
            Pixel darker{};
            for (const Pixel& color : onFilm(id, greys, push)) {
                for (size_t i = 0; i < 3; ++i) {
                    // Equal neighbours are allowed, but no channel may fall as the source gets
                    // lighter.
                    EXPECT_GE(color[i], darker[i]) << id << ", push " << push;
                    // With the check below this keeps even black and white from rounding to 0 or
                    // 255.
                    EXPECT_GT(color[i], 0.5) << id << ", push " << push;
                    EXPECT_LT(color[i], 254.5) << id << ", push " << push;
                }
                darker = color;
            }
        }
    }
}

TEST_F(InstalledProfiles, PutTheGreyCardOfLogCamerasWhereItBelongs) {
    State state;
    // With the film off, the camera profile alone sets the color.
    state.film.enabled = false;
    state.input.space.type = ORVT_Camera;
    state.input.camera.enabled = true;
    const auto camera = ProfileStorage(platform::cameraProfiles).get("generic:log:camera");
    state.input.camera.profile.local_path = camera->local_path;
    // The path copied above is relative to this folder, so both are needed to find the profile.
    state.input.camera.profile.storage_dir_path = platform::storageRootFolder();
    const float grey = 0.457f * 255;
    // The log value 0.457 is 116.5 in 8 bits. The expected 118 is where sRGB puts a grey card of
    // 18 percent: 0.461 * 255 is 117.7.
    EXPECT_THAT(developed(state, {{grey, grey, grey}}).front(), isNear({118, 118, 118}, 1));
}
