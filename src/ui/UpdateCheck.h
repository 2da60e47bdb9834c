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

    bool isUpdateAvailable() const { return m_updateAvailable; }
    void clearUpdateAvailable() { setUpdateAvailable(false); }
    QString latestVersion() const { return m_latestVersion; }
    QString downloadUrl() const { return m_downloadUrl; }

Q_SIGNALS:
    void updateStateChanged(bool available);
    void checkCompleted();

private:
    void handleReply(QNetworkReply* reply);
    void readReleases(const QByteArray& json);
    void setUpdateAvailable(bool available);

    const QUrl m_releaseList;
    QNetworkAccessManager m_network;
    bool m_updateAvailable = false;
    QString m_latestVersion;
    QString m_downloadUrl;
};
