#pragma once

#include <QString>
#include <string>

/// Runs the helper program that installs film, print and camera profiles, waits for it, and has the catalogue
/// of profiles reloaded once the event loop goes on.
void showProfileDownloadHelper();

/// Tells the user when a helper program is missing.
bool checkHelperExists(const std::string& path, const QString& displayName);
