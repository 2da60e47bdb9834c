#pragma once

#include "presets/CoreAssetsManager.h"
#include "program/ProgramHost.h"
#include "support/TestData.h"

#include <gmock/gmock.h>

/// For tests that develop images, in a program whose other tests do without films and a device.
class FilmTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        static ProgramHost host;
        setHost(&host);
        useFilmProfiles();
        CoreAssetsManager::instance().reload();
        host.selectAutomatically();
    }
    static void TearDownTestSuite() { setHost(nullptr); }
};
