#include "presets/CoreAssetsManager.h"
#include "program/ProgramHost.h"
#include "support/TestData.h"

#include <QApplication>

/// The engine asks the program's own services, and needs films.
int main(int argc, char** argv) {
    prepareTests(argc, argv);
    useFilmProfiles();
    ProgramHost host;
    setHost(&host);
    const QApplication application(argc, argv);
    CoreAssetsManager::instance().reload();
    return runTests();
}
