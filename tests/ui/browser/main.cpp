#include "commands/definitions/Commands.h"
#include "presets/CoreAssetsManager.h"
#include "program/OrvitoneApp.h"
#include "program/ProgramHost.h"
#include "support/TestData.h"

#include <gmock/gmock.h>

/// The browser's screen meets the program's own services, films and keys.
int main(int argc, char** argv) {
    prepareTests(argc, argv);
    useFilmProfiles();
    ProgramHost host;
    setHost(&host);
    const OrvitoneApp application(argc, argv);
    CoreAssetsManager::instance().reload();
    host.selectAutomatically();
    commands::addAllCommandsTo(CommandManager::instance());
    return runTests();
}
