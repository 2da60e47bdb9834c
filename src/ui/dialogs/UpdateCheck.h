#pragma once

#include <QNetworkAccessManager>
#include <QUrl>

/// Asks the download server for the list of releases and tells whether one is newer than this program.
class UpdateCheckService : public QObject {
    Q_OBJECT

public:
    static UpdateCheckService& instance();
    explicit UpdateCheckService(const QUrl& server);

    /// Starts a request; checkCompleted follows, whatever comes of it.
    void check();
    /// The same, at most once a day.
    void checkIfDue();

    bool isChecking() const { return m_runningChecks > 0; }

    /// Whether the user shall be made aware of a newer release.
    bool isUpdateAvailable() const { return m_updateAvailable; }
    /// The user knows. The release itself is still offered.
    void clearUpdateAvailable() { setUpdateAvailable(false); }

    /// Whether the last check has found out nothing.
    bool hasCheckFailed() const { return m_checkFailed; }
    /// What the last successful check has found.
    bool isNewerReleaseKnown() const { return m_newerReleaseKnown; }
    /// Empty when there was no check, and when the last one failed without a newer release known.
    QString latestVersion() const { return m_latestVersion; }
    /// A web page, or empty.
    QUrl downloadUrl() const { return m_downloadUrl; }

Q_SIGNALS:
    void updateStateChanged(bool available);
    void checkCompleted();

private:
    void handleReply(QNetworkReply* reply);
    bool readReleases(const QByteArray& json);
    void setUpdateAvailable(bool available);

    const QUrl m_releaseList;
    QNetworkAccessManager m_network;
    int m_runningChecks = 0;
    bool m_checkFailed = false;
    bool m_updateAvailable = false;
    bool m_newerReleaseKnown = false;
    QString m_latestVersion;
    QUrl m_downloadUrl;
};
