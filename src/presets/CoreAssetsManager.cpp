#include "presets/CoreAssetsManager.h"

#include "app/CommandKeys.h"
#include "app/Host.h"
#include "app/Log.h"

CoreAssetsManager& CoreAssetsManager::instance() {
    static CoreAssetsManager manager;
    return manager;
}

void CoreAssetsManager::reload() {
    if (!hasFilmProfiles())
        Logger::log("INFO", "[Core Assets]", "Film profiles not found");
    host().execute(ck::global::ReinitReloadedProfiles);
}
