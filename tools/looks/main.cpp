/*
 * Command line tool that generates the effect and preset files in the resources folder given as
 * its first argument. It points the data folder to a temporary place, fills the catalogue there
 * from the stock lists, then builds the effects, writes them, and makes the presets from the same
 * effects. The order matters: the environment is set before anything asks for the data folder, and
 * the catalogue is filled before makePresets looks up films. Failures are thrown from the helpers
 * and end in main as a message and exit code 1.
 */
#include "app/Files.h"
#include "looks/Looks.h"
#include "presets/CoreAssetsManager.h"
#include "presets/EffectProfilesJson.h"
#include "profiles/Stock.h"

#include <QCoreApplication>
#include <QTemporaryDir>
#include <filesystem>
#include <iostream>

using namespace orvitone;

namespace {

/// Tells the program's catalogue what films and prints users will have, so that presets name them.
void listProfiles() {
    // The stock lists go in by pointer, so the pairs don't copy them.
    for (const auto& [kind, stocks] :
         {std::pair(platform::filmProfiles, &filmStocks), {platform::printProfiles, &printStocks}}) {
        std::vector<platform::ProfileDescriptor> profiles;
        for (const Stock& stock : *stocks)
            profiles.push_back(
                {.id = stock.id, .caption = stock.caption, .tags = stock.tags, .local_path = {}});
        ensureDirectory(platform::storageRootFolder() + "/" + kind.folder);
        // An error converts to true when something went wrong.
        if (const Error error = platform::film::ProfileStorage(kind, false).put(profiles))
            throw std::runtime_error(error.message());
    }
    // Only after both kinds are stored, so that one reload picks up films and prints together.
    CoreAssetsManager::instance().reload();
}

// The record type alone selects the file naming and the group, through effectFiles.
template <class Record>
void writeEffects(const std::string& folder, const ProfileList<Record>& list) {
    const EffectFiles& files = effectFiles<Record>;
    const std::string path = files.path(folder, files.prefixes.front());
    if (!atomicWriteText(path, writeJson(files.group, list)))
        throw std::runtime_error("Cannot write " + path);
}

void writePresets(const std::string& folder, const std::vector<ShippedPreset>& presets) {
    // Clears the folder first, so that a preset that was renamed or dropped from the table doesn't
    // linger.
    std::filesystem::remove_all(folder);
    for (const auto& [file, entry] : presets)
        if (const std::string path = folder + "/" + file + ".ovpreset"; !writePresetEntry(entry, path))
            throw std::runtime_error("Cannot write " + path);
}

} // namespace

/// Writes the presets and effects that come with the program to its resources folder.
int main(int argc, char** argv) {
    // Declared first, so it is destroyed last: the folder is removed when main returns.
    const QTemporaryDir data;
    // Keeps the profiles stored by listProfiles out of the user's own data folder.
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    const QCoreApplication application(argc, argv);
    try {
        const std::string resources = application.arguments().at(1).toStdString();
        listProfiles();
        const Effects effects = makeEffects();
        writeEffects(resources + "/profiles", effects.damage);
        writeEffects(resources + "/profiles", effects.grain);
        writeEffects(resources + "/profiles", effects.halation);
        writeEffects(resources + "/profiles", effects.bloom);
        // Uses the same effects that were just written, so presets and effect files agree.
        writePresets(resources + "/branded_presets", makePresets(effects));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
