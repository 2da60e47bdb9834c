#pragma once

#include <string>
#include <vector>

// Where the program's files are, and what the program is called. Paths are UTF-8 and joined with "/". The
// folders of the user's data are created by the functions that return them; those of the installation are
// never written to.

std::string installDir();
std::string resourcesDir();
std::string iccResourcesDir();
std::string iccResourcePath(const std::string& fileName);
std::string brandedPresetsDir();
std::string tipsDir();
std::string tutorialVideoPath();
std::string profileDownloaderPath();

std::string userDataDir();
std::string logsDir();
std::string logFilePath();
std::string presetsDir();
std::string userPresetsDir();
std::string importedPresetsDir();
std::string gpuCacheDir();
std::string gpuCacheDirVerbose();
std::string settingsFilePath();
std::string lifecycleFilePath();
std::string favoritesFilePath();
std::string catalogDir();
std::string chosenIccProfilesDir();

std::string appDisplayName();
std::string appIdentifier();
std::string appVersionNumber();
std::string appVersionSuffix();
std::string appVersionString();

/// What the update check compares with the numbers of published releases.
int appVersionCode();

/// The folders without which the program can't start, as far as they don't exist.
std::vector<std::string> findMissingRequiredFiles();

void loadApplicationFonts();
