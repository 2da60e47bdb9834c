/*
 * Derives file locations from two roots: the installation, found from where the running program
 * lies, and the user's data folder, which Qt names. Functions get the parent folder from one
 * another, so asking for a folder of user data also makes those above it. The rest gives the
 * program's name and version, checks the installation and loads the fonts.
 */
#include "app/Paths.h"

#include "app/Files.h"

#include <QCoreApplication>
#include <QDebug>
#include <QDir>
#include <QFontDatabase>
#include <QStandardPaths>
#include <cstring>
#include <iostream>

namespace {
/// The product's other programs lie here and find the same files.
constexpr char helpersFolder[] = "/Contents/apps";

std::string ensured(const std::string& path) {
    ensureDirectory(path);
    return path;
}

/// The log's own folder, made without a word: a report would need the log.
std::string quietlyMade(const std::string& path) {
    // The result is dropped, so a failure shows only when a file in the folder can't be opened.
    QDir().mkpath(QString::fromStdString(path));
    return path;
}
} // namespace

std::string installDir() {
    // Needs the QCoreApplication object; before it exists Qt returns an empty path.
    QString folder = QCoreApplication::applicationDirPath();
    // A helper in "/opt/x/Contents/apps" gets "/opt/x", the same as a program that lies in
    // "/opt/x" itself.
    if (folder.endsWith(QLatin1String(helpersFolder)))
        folder.chop(static_cast<qsizetype>(std::strlen(helpersFolder)));
    return folder.toStdString();
}
std::string resourcesDir() {
    return installDir() + "/Contents/Resources";
}
std::string iccResourcesDir() {
    return resourcesDir() + "/icc";
}
std::string iccResourcePath(const std::string& fileName) {
    return iccResourcesDir() + "/" + fileName;
}
std::string brandedPresetsDir() {
    return resourcesDir() + "/branded_presets";
}
std::string tipsDir() {
    return resourcesDir() + "/tips";
}
std::string tutorialVideoPath() {
    return tipsDir() + "/QuickGuide.mp4";
}
std::string profileDownloaderPath() {
    return installDir() + helpersFolder + "/orvitone-profiles";
}

std::string userDataDir() {
    const QString data = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation);
    // The generic location holds no application name, so the path does not depend on what the
    // running program is called in Qt.
    return ensured(data.toStdString() + "/orvitone/" + appIdentifier());
}

std::string logsDir() {
    // Only the last folder is made quietly; userDataDir makes the one above through
    // ensureDirectory, which may report.
    return quietlyMade(userDataDir() + "/logs");
}
std::string logFilePath() {
    return logsDir() + "/orvitone.log";
}
std::string presetsDir() {
    return ensured(userDataDir() + "/presets");
}
std::string userPresetsDir() {
    return ensured(presetsDir() + "/user");
}
std::string importedPresetsDir() {
    return ensured(presetsDir() + "/imported");
}
std::string gpuCacheDir() {
    return quietlyMade(userDataDir() + "/gpu_cache");
}

std::string gpuCacheDirVerbose() {
    const std::string path = gpuCacheDir();
    std::cout << path << std::endl;
    return path;
}

std::string settingsFilePath() {
    return userDataDir() + "/settings.json";
}
std::string lifecycleFilePath() {
    return userDataDir() + "/lifecycle.json";
}
std::string favoritesFilePath() {
    return userDataDir() + "/favorites.json";
}
std::string catalogDir() {
    return ensured(userDataDir() + "/catalog/v1");
}
std::string chosenIccProfilesDir() {
    return ensured(userDataDir() + "/icc");
}

std::string appDisplayName() {
    return "Orvitone Desktop";
}
std::string appIdentifier() {
    // Part of the user data path: with another value the program would no longer find existing
    // settings, presets and catalog.
    return "com.orvitone.desktop";
}
std::string appVersionNumber() {
    return "1.1.0";
}
std::string appVersionSuffix() {
    return {};
}
std::string appVersionString() {
    return appVersionNumber() + appVersionSuffix();
}
int appVersionCode() {
    // Not derived from appVersionNumber, so the two have to be changed together by hand.
    return 1010000;
}

std::vector<std::string> findMissingRequiredFiles() {
    std::vector<std::string> missing;
    // The second folder lies in the first, so a missing resources folder puts both in the list.
    for (const std::string& path : {resourcesDir(), iccResourcesDir()})
        if (!fileExists(path))
            missing.push_back(path);
    return missing;
}

void loadApplicationFonts() {
    for (const char* weight : {"Regular", "Bold", "Medium", "Light"}) {
        // The leading ":" means a resource built into the program. A weight that fails to load
        // does not stop the others.
        const QString path = QStringLiteral(":/fonts/Roboto-%1.ttf").arg(QLatin1String(weight));
        if (QFontDatabase::addApplicationFont(path) == -1)
            qDebug() << "Failed to load font:" << path;
    }
}
