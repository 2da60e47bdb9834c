#include "profiles/Install.h"

#include "camera/CameraProfile.h"
#include "profiles/FilmOnHost.h"
#include "support/Gpu.h"

#include <gmock/gmock.h>
#include <set>

using namespace orvitone;
using platform::film::ProfileStorage;
using testing::ElementsAre;

namespace {
class InstalledProfiles : public testing::Test {
protected:
    static void SetUpTestSuite() { installProfiles(); }

    static FilmOnHost film(const std::string& id) {
        return FilmOnHost(platform::storageRootFolder() + "/" +
                          ProfileStorage(platform::filmProfiles).get(id)->local_path);
    }
};

/// The film type that the catalogue gives to a profile.
std::string filmType(const std::string& tags) {
    const auto has = [&](const char* word) { return tags.find(word) != std::string::npos; };
    if (has("negative") && !has("bw"))
        return "negative";
    if (has("slide") && !has("bw") && !has("movie"))
        return "slide";
    for (const char* type : {"movie", "bw", "instant", "exotic", "cross"})
        if (has(type))
            return type;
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
    EXPECT_THAT(types, ElementsAre("bw", "cross", "exotic", "instant", "movie", "negative", "slide"));
}

TEST_F(InstalledProfiles, GiveColorsTheLookOfTheFilm) {
    const std::vector<cv::Vec3d> sources = {{0, 0, 0},     {194, 150, 130}, {87, 108, 67},
                                            {56, 61, 150}, {122, 122, 122}, {255, 255, 255}};
    const std::vector<std::pair<std::string, std::vector<cv::Vec3d>>> looks = {
        {"adox-color-implosion-100",
         {{21, 27, 32}, {220, 166, 136}, {81, 100, 75}, {45, 65, 129}, {125, 124, 119}, {250, 249, 245}}},
        {"fujifilm-velvia-50",
         {{5, 5, 5}, {225, 155, 126}, {73, 102, 49}, {33, 46, 172}, {120, 117, 119}, {250, 250, 250}}},
        {"kodak-tri-x-400",
         {{22, 22, 22}, {176, 176, 176}, {87, 87, 87}, {82, 82, 82}, {123, 123, 123}, {250, 250, 250}}},
    };
    const auto reversed = [](const cv::Vec3d& color) { return cv::Vec3d(color[2], color[1], color[0]); };
    for (const auto& [id, wanted] : looks) {
        const FilmOnHost look = film(id);
        for (size_t i = 0; i < sources.size(); ++i) {
            const cv::Vec3d result = reversed(look(reversed(sources[i]) / 255) * 255);
            EXPECT_LE(cv::norm(result, wanted[i], cv::NORM_INF), 2)
                << id << sources[i] << " gives " << result;
        }
    }
}

TEST_F(InstalledProfiles, KeepTheOrderOfGreysAtEveryExposure) {
    for (const std::string& id : ProfileStorage(platform::filmProfiles).list()) {
        const FilmOnHost look = film(id);
        for (const double push : {-2, 0, 2}) {
            cv::Vec3d darker;
            for (int grey = 0; grey < 256; ++grey) {
                const cv::Vec3d color = look(cv::Vec3d::all(grey / 255.0), push) * 255;
                for (int i = 0; i < 3; ++i) {
                    EXPECT_GE(color[i], darker[i]) << id << " at grey " << grey << ", push " << push;
                    EXPECT_GT(color[i], 0.5) << id << " at grey " << grey << ", push " << push;
                    EXPECT_LT(color[i], 254.5) << id << " at grey " << grey << ", push " << push;
                }
                darker = color;
            }
        }
    }
}

TEST_F(InstalledProfiles, PutTheGreyCardOfLogCamerasWhereItBelongs) {
    const auto camera = CameraProfileCache::instance().get(
        testQueue(),
        platform::storageRootFolder() + "/" +
            ProfileStorage(platform::cameraProfiles).get("generic:log:camera")->local_path,
        platform::cameraProfiles.cacheFolder(), profilePayloadKey(), {}, 2);
    ASSERT_TRUE(camera);
    // Grey has the code 0.457, next to entry 16 of 36.
    EXPECT_NEAR(readChannel(camera->lut().texture)[16 + 36 * (16 + 36 * 16)] * 255, 118, 1);
}
