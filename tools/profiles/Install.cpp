/*
 * Turns the camera, print and film tables into profile files and registers them in their stores.
 * Each table entry becomes a recipe, a descriptor plus a deferred bake. One kind at a time, the
 * recipes are baked and written in parallel, and their descriptors are stored once all the files
 * exist. Failures travel as exceptions to the caller.
 */
#include "profiles/Install.h"

#include "app/Files.h"
#include "film/ProfileFile.h"
#include "profiles/Bake.h"

#include <algorithm>
#include <functional>
#include <future>
#include <stdexcept>

using namespace orvitone;
using platform::ProfileDescriptor;
using platform::ProfileKind;

namespace {
/// A profile that is still to be baked.
struct Recipe {
    ProfileDescriptor descriptor;
    // Runs on the writer's thread, so whatever it captures by reference must outlive the install.
    std::function<std::vector<std::string>()> bakeTables;
};

ProfileDescriptor describe(const ProfileKind& kind, const char* id, const char* caption, const char* tags) {
    // The id keeps its colons, only the file name loses them: "a:b" is stored in "a_b.xmp".
    std::string name = id;
    std::replace(name.begin(), name.end(), ':', '_');
    return {id, caption, tags, std::string(kind.folder) + "/" + name + ".xmp"};
}

std::vector<std::string> bakeExposures(const Stock& film) {
    return {bakeFilm(Emulsion(film, -1)), bakeFilm(Emulsion(film, 0)), bakeFilm(Emulsion(film, 1))};
}

/// The medium under warm, neutral and cool light.
std::vector<std::string> bakeViewingLights(const Stock& medium) {
    std::vector<std::string> tables;
    // The offsets are log10 densities: 0.095 more in blue leaves about 80% of the blue light,
    // which makes the first white warm.
    for (const Rgb& light : {Rgb{0, 0.030, 0.095}, Rgb{}, Rgb{0.060, 0.026, 0}}) {
        Stock lit = medium;
        for (size_t i = 0; i < 3; ++i)
            lit.print.whiteTint[i] += light[i];
        tables.push_back(bakePrint(Emulsion(lit, 0)));
    }
    return tables;
}

void writeProfile(const Recipe& recipe) {
    const std::string path = platform::storageRootFolder() + "/" + recipe.descriptor.local_path;
    if (!atomicWriteText(path,
                         encodeProfileFile(recipe.descriptor, recipe.bakeTables(), profilePayloadKey())))
        throw std::runtime_error("Cannot write " + path);
}

void install(const ProfileKind& kind, const std::vector<Recipe>& recipes) {
    std::vector<std::future<void>> writers;
    // The threads hold references into recipes, which must stay unchanged until they end.
    for (const Recipe& recipe : recipes)
        writers.push_back(std::async(std::launch::async, writeProfile, std::cref(recipe)));
    // get() rethrows a writer's exception, so a failed file keeps the whole kind from being
    // registered. The remaining futures still wait for their threads when destroyed.
    for (auto& writer : writers)
        writer.get();

    std::vector<ProfileDescriptor> descriptors;
    for (const Recipe& recipe : recipes)
        descriptors.push_back(recipe.descriptor);
    if (const Error error = platform::film::ProfileStorage(kind, false).put(descriptors); error)
        throw std::runtime_error(error.message());
}
} // namespace

void installProfiles() {
    if (profilePayloadKey().empty())
        throw std::runtime_error("The key of the profile files is missing from the program's resources");

    std::vector<Recipe> films, prints, cameraRecipes;
    // Capturing the element by reference is sound because the global table outlives the recipes.
    for (const Camera& camera : cameras)
        cameraRecipes.push_back({describe(platform::cameraProfiles, camera.id, camera.caption, "camera"),
                                 [&camera] { return std::vector{bakeCamera(camera)}; }});
    for (const Stock& medium : printStocks)
        prints.push_back({describe(platform::printProfiles, medium.id, medium.caption, medium.tags),
                          [&medium] { return bakeViewingLights(medium); }});
    for (const Stock& film : filmStocks)
        films.push_back({describe(platform::filmProfiles, film.id, film.caption, film.tags),
                         [&film] { return bakeExposures(film); }});

    // Films come last: where their store exists, the others do too.
    install(platform::cameraProfiles, cameraRecipes);
    install(platform::printProfiles, prints);
    install(platform::filmProfiles, films);
}
