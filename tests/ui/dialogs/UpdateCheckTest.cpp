/*
 * Tests the update check against a small local web server that returns whatever list of releases a
 * test has prepared. check() sets the answer, starts the request and waits for its completion,
 * which is signalled for failures too. The tests then look at the version, the download address
 * and the signals for a changed state.
 */
#include "ui/dialogs/UpdateCheck.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"

#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <gtest/gtest.h>

namespace {
/// Answers every request with the same text.
struct ReleaseServer {
    QTcpServer server;
    QByteArray body;
    QByteArray request;

    ReleaseServer() {
        // No port is given, so the system picks a free one, which url() reads back.
        server.listen(QHostAddress::LocalHost);
        QObject::connect(&server, &QTcpServer::newConnection, [this] {
            QTcpSocket* socket = server.nextPendingConnection();
            QObject::connect(socket, &QTcpSocket::readyRead, [this, socket] {
                request = socket->readAll();
                // The body is read only when a request arrives, so a test can change it between
                // two checks.
                socket->write("HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " +
                              QByteArray::number(body.size()) + "\r\n\r\n" + body);
                socket->disconnectFromHost();
            });
        });
    }
    QUrl url() const { return QUrl(QStringLiteral("http://127.0.0.1:%1").arg(server.serverPort())); }
};

// Builds one entry of the list. The number goes in without quotes, so a caller can pass a quoted
// one to get a string, and further fields have to begin with a comma.
QByteArray release(const char* number, const char* version, const char* more = "",
                   const char* os = "windows") {
    return QByteArray(R"({"appId": ")") + appIdentifier().c_str() + R"(", "os": ")" + os + R"(", "v": )" +
           number + R"(, "version": ")" + version + R"(", "url": "https://get/)" + version + "\"" + more +
           "}";
}

struct UpdateCheck : testing::Test {
    // Has to stand before the service, which needs the port of the listening server.
    ReleaseServer server;
    UpdateCheckService service{server.url()};
    QSignalSpy changes{&service, &UpdateCheckService::updateStateChanged};

    void check(const QByteArray& answer) {
        server.body = answer;
        // The spy exists before the check starts, so the signal can't be missed.
        QSignalSpy completed(&service, &UpdateCheckService::checkCompleted);
        service.check();
        ASSERT_TRUE(completed.wait());
    }
};
} // namespace

TEST_F(UpdateCheck, PicksTheNewestReleaseForThisProgram) {
    // Only the entries 1.1.0 and 1.2.0 qualify. Skipped are another system, a number given as a
    // string, a beta, a negative number and an element that is no object. Of the two entries with
    // 1020000 the first wins.
    check("[" + release("1010000", "1.1.0") + "," + release("1020000", "1.2.0") + "," +
          release("1020000", "1.2.0 again") + "," + release("9000000", "9.0", "", "macos") + "," +
          release("\"9000000\"", "9.1") + "," + release("9000000", "9.2", R"(, "releaseType": "beta")") +
          "," + release("-1", "a negative number") + ", 7]");
    EXPECT_TRUE(server.request.startsWith("GET /version-flat.json "));
    EXPECT_TRUE(service.isUpdateAvailable());
    EXPECT_EQ(service.latestVersion(), QStringLiteral("1.2.0"));
    EXPECT_EQ(service.downloadUrl(), QUrl(QStringLiteral("https://get/1.2.0")));
    // Clearing withdraws the offer, but the newer release remains known.
    service.clearUpdateAvailable();
    EXPECT_TRUE(service.isNewerReleaseKnown());

    check("[" + release("1010000", "1.1.0") + "]");
    // 1.1.0 is no update for this program, so its version is reported without a download address.
    EXPECT_FALSE(service.isUpdateAvailable());
    EXPECT_EQ(service.latestVersion(), QStringLiteral("1.1.0"));
    EXPECT_TRUE(service.downloadUrl().isEmpty());
    EXPECT_EQ(changes.size(), 2);
}

TEST_F(UpdateCheck, KeepsItsResultWhenTheAnswerHoldsNone) {
    check("[" + release("2000000", "2.0") + "]");
    // The last but one has a higher number but lacks the fields that tie it to this program.
    for (const char* useless : {"", "{}", "[]", "[{\"v\": 3000000}]", "no json"})
        check(useless);
    // With the server closed the connection itself fails, and that must not lose the known update
    // either.
    server.server.close();
    check("");
    EXPECT_TRUE(service.isUpdateAvailable());
    EXPECT_EQ(service.latestVersion(), QStringLiteral("2.0"));
    EXPECT_EQ(changes.size(), 1);
}

TEST_F(UpdateCheck, AFailureNeverSaysThatTheProgramIsUpToDate) {
    check("[" + release("1010000", "1.1.0") + "]");
    EXPECT_EQ(service.latestVersion(), QStringLiteral("1.1.0"));
    check("no json");
    // A known update survives a failure, but the finding that there is none doesn't: the version
    // is emptied.
    EXPECT_EQ(service.latestVersion(), QString());
}

TEST_F(UpdateCheck, OpensWebPagesOnly) {
    for (const char* url : {"file:///etc/passwd", "steam://run/1", "setup.exe", ""}) {
        // Swaps the address in the entry and wraps the entry in a list. The release still counts
        // as newer; only its address is dropped.
        check(release("2000000", "2.0").replace("https://get/2.0", url).prepend('[').append(']'));
        EXPECT_TRUE(service.isNewerReleaseKnown());
        EXPECT_TRUE(service.downloadUrl().isEmpty()) << url;
    }
}

TEST_F(UpdateCheck, OffersBetasOnlyWhenAsked) {
    bool& betas = SettingsStore::instance().settings.system.checkForBetaUpdates;
    const QByteArray beta = "[" + release("2000000", "2.0", R"(, "releaseType": "beta")") + "]";
    check(beta);
    EXPECT_FALSE(service.isUpdateAvailable());
    // The setting is read at each check, so the same service now accepts the entry it refused
    // before.
    betas = true;
    check(beta);
    // Reset before the expectation, as the settings are shared with other tests.
    betas = false;
    EXPECT_TRUE(service.isUpdateAvailable());
}

TEST_F(UpdateCheck, RunsByItselfOnceADay) {
    auto& last = SettingsStore::instance().settings.system.lastUpdateCheckTime;
    last = 0;
    QSignalSpy completed(&service, &UpdateCheckService::checkCompleted);
    service.checkIfDue();
    // The time is noted when the check starts, not when it completes, so the next call does
    // nothing even while the first is still running.
    EXPECT_GT(last, 0);
    service.checkIfDue();
    ASSERT_TRUE(completed.wait());
    // A day in seconds, 24 * 60 * 60, which makes the check due again.
    last -= 86'400;
    service.checkIfDue();
    ASSERT_TRUE(completed.wait());
    // Three calls, but only two checks.
    EXPECT_EQ(completed.size(), 2);
}
