/*
 * One executable in two roles, told apart by an environment variable. Without it, main() makes a
 * folder with photos and user data, points the environment there and lets Session start the same
 * executable again and again. With it, the process restricts its own writing and runs the program
 * with a RandomUser inside. The two share only the folder: the parent reads the action log to
 * notice a standstill, and the catalog before and after a kill to find losses. The environment
 * must be complete before the first child starts, since children inherit it.
 */
#include "app/Files.h"
#include "app/Hash.h"
#include "app/Paths.h"
#include "app/Sqlite.h"
#include "random_use/RandomUser.h"
#include "random_use/WriteProtection.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <csignal>
#include <deque>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <opencv2/imgcodecs.hpp>
#include <random>
#include <sstream>

// random_use [minutes [seed [seconds]]]
//
// Uses the program at random, kills it after so many seconds on average (0 for never), and starts it again on
// the same catalog. All it reads and writes lies in a folder of its own, which stays after a finding.

namespace fs = std::filesystem;

/// The program's own main function.
int programMain(int argc, char** argv);

namespace {
// Its presence alone makes a process the child.
constexpr char folderVariable[] = "ORVITONE_RANDOM_FOLDER";
constexpr char seedVariable[] = "ORVITONE_RANDOM_SEED";
// Three minutes without a new line in the action log count as a hang.
constexpr int patienceMs = 180'000;

void beTheUser() {
    const std::string folder = qgetenv(folderVariable).toStdString();
    // Lives as long as the process, like the program's services.
    new RandomUser(qgetenv(seedVariable).toUInt(), folder + "/photos", folder + "/actions.log");
}

void makePhotos(const fs::path& folder) {
    fs::create_directories(folder / "more/Ümlaut & Co");
    fs::create_directories(folder / "empty");
    int number = 0;
    for (const fs::path& place : {folder, folder / "more", folder / "more/Ümlaut & Co"})
        for (const char* const suffix : {".jpg", ".png", ".tif", ".dng", ".jpg"}) {
            ++number;
            const std::string file = place / ("photo" + std::to_string(number) + suffix);
            // From 280x760 for the first photo to 840x200 for the fifteenth, so both portrait and
            // landscape occur.
            const cv::Size size(240 + 40 * number, 800 - 40 * number);
            if (suffix == std::string(".dng"))
                writeFile(file, dngFile(size / 4 * 4, number % 2 ? 1 : 6));
            else
                cv::imwrite(file, gradient(size, suffix == std::string(".tif") ? CV_16UC3 : CV_8UC3));
        }
    const std::string whole = readFile(folder / "photo1.jpg");
    // Files that can't be read whole: a JPEG that ends after a third, a DNG without any structure,
    // and a file of no bytes.
    writeFile(folder / "cut off.jpg", whole.substr(0, whole.size() / 3));
    writeFile(folder / "broken.dng", std::string(5000, 'x'));
    writeFile(folder / "empty.png", "");
}

/// A user's data folder with films, and nothing that leads out of it.
void makeUser(const fs::path& folder) {
    for (const char* const name : {"data", "config", "cache", "run", "tmp", "bin"})
        fs::create_directories(folder / name);
    // A runtime directory must be open to its owner only, as the XDG rules demand.
    fs::permissions(folder / "run", fs::perms::owner_all);
    const fs::path cache = CACHE_DIR;
    fs::copy(cache / "profiles", folder / "data", fs::copy_options::recursive);
    // Kernels that were compiled earlier need not be compiled again in each run.
    if (fs::exists(cache / "pocl"))
        fs::copy(cache / "pocl", folder / "cache/pocl", fs::copy_options::recursive);
    else
        fs::create_directories(folder / "cache/pocl");
    // What the program would open elsewhere.
    fs::create_symlink("/bin/true", folder / "bin/xdg-open");
}

void set(const char* variable, const std::string& value) {
    qputenv(variable, QByteArray::fromStdString(value));
}

// Changes the environment of this process, which the children inherit. The folder's own bin comes
// first in PATH, so its xdg-open is found before the system's.
void workIn(const std::string& folder) {
    set("XDG_DATA_HOME", folder + "/data");
    set("XDG_CONFIG_HOME", folder + "/config");
    set("XDG_CACHE_HOME", folder + "/cache");
    set("XDG_RUNTIME_DIR", folder + "/run");
    set("POCL_CACHE_DIR", folder + "/cache/pocl");
    set("TMPDIR", folder + "/tmp");
    set("DBUS_SESSION_BUS_ADDRESS", "disabled:");
    set("PATH", folder + "/bin:" + qgetenv("PATH").toStdString());
    set(folderVariable, folder);
    qunsetenv("ORVITONE_WEBSITE");
}

/// What anybody sees who opens the catalog: each row's edits and rating.
std::map<std::string, std::string> readCatalog(const std::string& file) {
    std::map<std::string, std::string> rows;
    // A process killed early may not have created the catalog yet, so nothing can be lost.
    if (!fs::exists(file))
        return rows;
    // Opened for writing because SQLite may first have to recover what a killed process left
    // behind.
    const SqliteDatabase database(file, SqliteDatabase::Access::ReadWrite);
    // The three tables share one map, so a row is known by its id alone. Missing edits become an
    // empty text and can be compared like any others.
    SqliteStatement all(database, "SELECT id, ifnull(edit_blob_id, ''), rating FROM entries UNION ALL "
                                  "SELECT id, ifnull(edit_blob_id, ''), 0 FROM project_entries UNION ALL "
                                  "SELECT id, edit_blob_id, 0 FROM snapshots");
    while (all.step())
        rows[all.text(0)] = all.text(1) + " " + all.text(2);
    return rows;
}

/// The edits' files are named by their content.
std::string findDamagedBlob(const std::string& catalog) {
    // Returns the first file whose name differs from the SHA-256 of its content, or an empty text
    // if all agree.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(catalog))
        if (entry.path().extension() == ".json" && sha256Hex(readFile(entry.path())) != entry.path().stem())
            return entry.path();
    return {};
}

// Runs one life of the program after another in the same folder until the time is up. The catalog
// is carried over, so each life begins with what the last one left. One generator yields the seeds
// and the lengths of all lives, so the first seed settles the whole series.
class Session {
public:
    Session(std::string folder, unsigned seed, int killSeconds)
        : m_folder(std::move(folder))
        , m_killSeconds(killSeconds)
        , m_random(seed) {}

    /// The number of findings.
    int run(qint64 forMs) {
        int findings = 0;
        m_time.start();
        // A finding ends only that life; the next one goes on with the same folder.
        while (m_time.elapsed() < forMs)
            findings += !live(forMs);
        return findings;
    }

private:
    /// From a start of the program to its end; false after a finding.
    bool live(qint64 untilMs) {
        const unsigned seed = m_random();
        ++m_life;
        std::cout << "life " << m_life << ", seed " << seed << std::endl;
        QProcess program;
        program.setProcessChannelMode(QProcess::ForwardedChannels);
        set(seedVariable, std::to_string(seed));
        // Starts this same executable. The folder variable, set by workIn(), makes it take the
        // other role, and the seed must be set before the start to be inherited.
        program.start(QCoreApplication::applicationFilePath(), {});
        // A new life gets the full patience, however long the last one was silent.
        m_lastAction = m_time.elapsed();

        // Most lives are short, some are long.
        const double share = std::exponential_distribution()(m_random);
        // The share is 1 on average: with 60 seconds, a share of 0.5 gives 30 seconds and one of 3
        // gives three minutes, cut off at the end of the session. With 0 there is a single kill,
        // when the time is up.
        const qint64 end = m_killSeconds
                               ? std::min(untilMs, m_time.elapsed() + qint64(1000 * share * m_killSeconds))
                               : untilMs;
        while (m_time.elapsed() < end)
            if (program.waitForFinished(200)) {
                // The random user may well quit the program, so a normal end with code 0 is no
                // finding.
                if (program.exitStatus() == QProcess::NormalExit && program.exitCode() == 0)
                    return true;
                return fail("the program ended with " + std::to_string(program.exitCode()));
            } else if (!watch(program))
                return false;
        return kill(program);
    }

    /// What was in the catalog before must be there after it, and nothing may be half written.
    bool kill(QProcess& program) {
        const auto id = static_cast<pid_t>(program.processId());
        const std::string catalog = catalogDir();
        ::kill(id, SIGSTOP);
        // The process is stopped by now, so nothing can be written between this look and the kill.
        // Every row seen here must therefore survive.
        const auto before = readCatalog(catalog + "/catalog.db");
        ::kill(id, SIGKILL);
        // Waits without limit, since the catalog may be read again only when the process is gone.
        program.waitForFinished(-1);
        const auto after = readCatalog(catalog + "/catalog.db");
        std::cout << "killed; the catalog has " << after.size() << " rows" << std::endl;
        // A row with other edits or another rating counts as lost, just like a missing one.
        for (const auto& [row, edits] : before)
            if (const auto found = after.find(row); found == after.end() || found->second != edits)
                return fail("lost with the process: " + row + " " + edits);
        const std::string damaged = findDamagedBlob(catalog);
        return damaged.empty() || fail("half written: " + damaged);
    }

    /// Tells the memory every minute, and ends a program that does nothing any more.
    bool watch(QProcess& program) {
        if (m_time.elapsed() >= m_nextReport) {
            m_nextReport += 60'000;
            report(program.processId());
        }
        const std::string log = m_folder + "/actions.log";
        std::error_code none;
        // As long as there is no log, this yields the same largest number each time, so it counts
        // as one change and not as steady activity.
        const auto size = fs::file_size(log, none);
        if (size != std::exchange(m_logSize, size))
            m_lastAction = m_time.elapsed();
        if (m_time.elapsed() - m_lastAction < patienceMs)
            return true;
        ::kill(static_cast<pid_t>(program.processId()), SIGABRT); // sanitizers then tell where it is
        program.waitForFinished();
        return fail("the program hangs");
    }

    void report(qint64 process) const {
        std::ifstream status("/proc/" + std::to_string(process) + "/status");
        std::cout << m_time.elapsed() / 60'000 << " min, life " << m_life;
        // Resident memory and the number of threads, as Linux lists them; if the process is gone,
        // there are just no such lines.
        for (std::string line; std::getline(status, line);)
            if (line.starts_with("VmRSS") || line.starts_with("Threads"))
                std::cout << ", " << line;
        std::cout << std::endl;
    }

    // Always returns false, so that callers can report and leave in one statement.
    bool fail(const std::string& what) const {
        std::cout << "FINDING: " << what << "\nThe last actions:\n";
        std::istringstream actions(readFile(m_folder + "/actions.log"));
        std::deque<std::string> last;
        // Keeps the last 40 lines: the oldest goes before a new one is added.
        for (std::string line; std::getline(actions, line); last.push_back(line))
            if (last.size() == 40)
                last.pop_front();
        for (const std::string& line : last)
            std::cout << line << '\n';
        return false;
    }

    const std::string m_folder;
    const int m_killSeconds;
    std::mt19937 m_random;
    QElapsedTimer m_time;
    int m_life = 0;
    qint64 m_nextReport = 60'000;
    qint64 m_lastAction = 0;
    std::uintmax_t m_logSize = 0;
};
} // namespace

int main(int argc, char** argv) {
    if (const char* const folder = std::getenv(folderVariable)) {
        // Comes before any code of the program, so that all it does later is bound by the
        // restriction.
        if (!keepFilesOutside(folder)) {
            std::cerr << "This system can't protect the files outside of " << folder << std::endl;
            return 1;
        }
        // Qt calls this while the application object is constructed. Queued, the user appears only
        // once the program's event loop runs.
        qAddPreRoutine([] { QMetaObject::invokeMethod(qApp, beTheUser, Qt::QueuedConnection); });
        return programMain(argc, argv);
    }

    const QCoreApplication application(argc, argv);
    // A missing argument gives the default; one that is not a number gives 0.
    const auto argument = [](int index, int otherwise) {
        return QCoreApplication::arguments().value(index, QString::number(otherwise)).toInt();
    };
    const int minutes = argument(1, 10);
    // Printed below, so that a run can be repeated with the same seed.
    const auto seed = static_cast<unsigned>(argument(2, static_cast<int>(std::random_device()() % 100'000)));
    const int killSeconds = argument(3, 60);
    std::string folder = fs::temp_directory_path() / "orvitone-random-XXXXXX";
    // mkdtemp() replaces the X's in place, so from here on the string holds the real name.
    if (!mkdtemp(folder.data()))
        return 1;
    std::cout << "seed " << seed << ", folder " << folder << std::endl;
    makePhotos(folder + "/photos");
    makeUser(folder);
    workIn(folder);
    const int findings = Session(folder, seed, killSeconds).run(60'000LL * minutes);
    std::cout << findings << " findings" << std::endl;
    // A compiler that the killed program had started may still write there.
    std::error_code remainder;
    // After a finding the folder stays, with its log and catalog.
    if (findings == 0)
        fs::remove_all(folder, remainder);
    return findings == 0 ? 0 : 1;
}
