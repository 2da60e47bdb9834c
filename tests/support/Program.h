/*
 * Brings the program's services up in order: the test folders and the host first, then the
 * application object, and on top of them assets, commands and style sheet. The session ends in the
 * destructor's body, while all of these still live.
 */
#pragma once

#include "app/StyleSheet.h"
#include "commands/definitions/Commands.h"
#include "presets/CoreAssetsManager.h"
#include "program/ProgramHost.h"
#include "support/TestData.h"

#include <QApplication>

/// The whole program but for its window, with films. A target that uses it depends on `film_profiles`.
template <class Application = QApplication>
class TestProgram {
public:
    TestProgram(int& argc, char** argv)
        : m_host(makeHost(argc, argv))
        , application(argc, argv) {
        CoreAssetsManager::instance().reload();
        m_host->selectAutomatically();
        commands::addAllCommandsTo(CommandManager::instance());
        loadQss();
    }
    ~TestProgram() { endSession(); }

private:
    static std::unique_ptr<ProgramHost> makeHost(int& argc, char** argv) {
        prepareTests(argc, argv);
        useFilmProfiles();
        auto host = std::make_unique<ProgramHost>();
        setHost(host.get());
        return host;
    }

    // Must stay above the application: members are built in this order, and makeHost sets
    // environment variables that Qt reads later.
    const std::unique_ptr<ProgramHost> m_host;

public:
    Application application;
};
