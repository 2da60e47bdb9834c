/*
 * Fetches a list of releases as JSON, picks the newest that fits this program and remembers
 * whether it is newer than the running one. A check runs from check through the network to
 * handleReply, which has readReleases update the state before checkCompleted is sent, so listeners
 * find the new result. updateStateChanged is separate and sent only when the mark for an available
 * update changes.
 */
#include "ui/dialogs/UpdateCheck.h"

#include "app/Paths.h"
#include "app/SettingsStore.h"

#include <QDateTime>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkReply>

namespace {
constexpr qint64 secondsOfADay = 86'400;

struct Release {
    qint64 number = 0;
    QString version;
    QString url;
};

/// Other schemes would start other programs.
QUrl webPage(const QString& address) {
    const QUrl url(address);
    return url.scheme() == QLatin1String("https") || url.scheme() == QLatin1String("http") ? url : QUrl();
}

/// The newest release for this program; the first of several equal ones.
Release newestRelease(const QJsonArray& list) {
    // A build with a version suffix is offered betas whatever the setting says.
    const bool betaAllowed =
        !appVersionSuffix().empty() || SettingsStore::instance().settings.system.checkForBetaUpdates;
    Release newest;
    for (const QJsonValue& element : list) {
        const QJsonObject release = element.toObject();
        const auto text = [&release](const char* key) { return release[QLatin1String(key)].toString(); };
        const auto number = release[QLatin1String("v")].toInteger();
        // The number must exceed the starting 0, so entries with a missing or zero "v" are never
        // taken.
        if (text("appId").toStdString() == appIdentifier() && text("os") == QLatin1String("windows") &&
            (betaAllowed || text("releaseType") != QLatin1String("beta")) && number > newest.number)
            newest = {number, text("version"), text("url")};
    }
    return newest;
}
} // namespace

UpdateCheckService& UpdateCheckService::instance() {
    static UpdateCheckService service(QUrl(QStringLiteral("https://download.orvitone.example")));
    return service;
}

UpdateCheckService::UpdateCheckService(const QUrl& server)
    : m_releaseList(server.resolved(QUrl(QStringLiteral("/version-flat.json")))) {
    connect(&m_network, &QNetworkAccessManager::finished, this, &UpdateCheckService::handleReply);
}

void UpdateCheckService::check() {
    // A count rather than a flag, since a check can start while another still awaits its reply.
    ++m_runningChecks;
    m_network.get(QNetworkRequest(m_releaseList));
}

void UpdateCheckService::checkIfDue() {
    SettingsStore& store = SettingsStore::instance();
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    if (now - store.settings.system.lastUpdateCheckTime < secondsOfADay)
        return;
    // Stored before the reply is known, so a failed check isn't repeated within the day either.
    store.settings.system.lastUpdateCheckTime = now;
    store.saveAll();
    check();
}

void UpdateCheckService::handleReply(QNetworkReply* reply) {
    // The reply is ours to delete, but not while its own signal is being handled.
    reply->deleteLater();
    --m_runningChecks;
    m_checkFailed = reply->error() != QNetworkReply::NoError || !readReleases(reply->readAll());
    // A newer release found earlier outlasts a failed check. Otherwise the version is cleared, so
    // an old result doesn't pass for a current one.
    if (m_checkFailed && !m_newerReleaseKnown)
        m_latestVersion.clear();
    Q_EMIT checkCompleted();
}

bool UpdateCheckService::readReleases(const QByteArray& json) {
    const Release newest = newestRelease(QJsonDocument::fromJson(json).array());
    // Broken JSON, something other than a list and a list without a fitting release all end here,
    // with the earlier results untouched.
    if (newest.version.isEmpty())
        return false;
    m_latestVersion = newest.version;
    m_newerReleaseKnown = appVersionCode() < newest.number;
    m_downloadUrl = m_newerReleaseKnown ? webPage(newest.url) : QUrl();
    setUpdateAvailable(m_newerReleaseKnown);
    return true;
}

void UpdateCheckService::setUpdateAvailable(bool available) {
    if (available == m_updateAvailable)
        return;
    m_updateAvailable = available;
    Q_EMIT updateStateChanged(available);
}
