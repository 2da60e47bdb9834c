// Whatever happens to the program: what it reported as saved is there, and nothing is there by half.

#include "catalog/Catalog.h"
#include "support/TestData.h"

#include <chrono>
#include <csignal>
#include <functional>
#include <future>
#include <grp.h>
#include <random>
#include <set>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {
// The number of the change is stored as the angle, so what is loaded later tells which change it
// came from.
EditSettings editsOf(int change) {
    EditSettings edits;
    edits.crop.rotation = change;
    return edits;
}

int changeOf(const std::optional<EditSettings>& edits) {
    return edits ? static_cast<int>(edits->crop.rotation) : -1;
}

/// What a catalog holds, told by the numbers of the changes that made it so.
struct Content {
    // The defaults describe a catalog in which Work has made its project but no change yet.
    int rating = 0;
    int edits = -1;
    int snapshot = -1;
    int slots = 0;
    // The edits of the first slot stand for all of them.
    int slotEdits = -1;
    std::string projectName = "new";

    bool operator==(const Content&) const = default;
    friend void PrintTo(const Content& content, std::ostream* out) {
        *out << "rating " << content.rating << ", edits " << content.edits << ", snapshot "
             << content.snapshot << ", " << content.slots << " slots, their edits " << content.slotEdits
             << ", project " << content.projectName;
    }
};

/// A catalog of one image and one project, with a change of each kind in turn.
class Work {
public:
    explicit Work(const std::string& directory)
        : m_catalog(directory)
        , m_entry(m_catalog.getOrCreateEntryId("/photos/a.jpg")) {
        // An earlier process may have made the project already, or may have been killed before it
        // could. If it can't be made, the id stays empty.
        if (m_catalog.listProjects().empty())
            m_catalog.createProject("new");
        if (const auto projects = m_catalog.listProjects(); !projects.empty())
            m_project = projects[0].id;
    }

    // The number alone decides what is done: its remainder by 7 gives the kind, and the number
    // itself the value. So 8 saves edits with angle 8, 10 adds slots, 11 edits the first of them
    // and 12 removes them all. Returns whether the catalog reported success.
    bool change(int number) {
        switch (number % 7) {
        case 0:
            return m_catalog.setRating(m_entry, number % 6);
        case 1:
            return m_catalog.saveEditState(m_entry, editsOf(number));
        case 2:
            return !m_catalog.createSnapshot(m_entry, "s", editsOf(number)).empty();
        case 3:
            // Three slots in one call: a count that isn't a multiple of 3 would show a change done
            // by half.
            return !m_catalog.addToProject(m_project, {m_entry, m_entry, m_entry}, true).empty();
        case 4: {
            const auto slots = slotIds();
            return !slots.empty() && m_catalog.saveProjectEditState(slots[0], editsOf(number));
        }
        case 5:
            return m_catalog.removeFromProject(m_project, slotIds());
        default:
            return m_catalog.renameProject(m_project, std::to_string(number));
        }
    }

    // Does to the expected content what change() does to the catalog. The two must be kept in
    // step, case by case.
    static void expect(Content& content, int number) {
        switch (number % 7) {
        case 0:
            content.rating = number % 6;
            break;
        case 1:
            content.edits = number;
            break;
        case 2:
            content.snapshot = number;
            break;
        case 3:
            content.slots += 3;
            // New slots take the image's edits, but the first slot changes only if there was none
            // before. After change 8, change 10 gives a first slot with edits 8.
            if (content.slots == 3)
                content.slotEdits = content.edits;
            break;
        case 4:
            content.slotEdits = number;
            break;
        case 5:
            content.slots = 0;
            content.slotEdits = -1;
            break;
        default:
            content.projectName = std::to_string(number);
        }
    }

    Content content() const {
        Content content;
        content.rating = m_catalog.getEntry(m_entry)->rating;
        content.edits = changeOf(m_catalog.loadEditState(m_entry));
        // There is at most one, as every snapshot gets the same name and replaces the one before.
        for (const CatalogSnapshot& snapshot : m_catalog.listSnapshots(m_entry))
            content.snapshot = changeOf(m_catalog.loadSnapshotEditState(snapshot.id));
        const auto slots = slotIds();
        content.slots = static_cast<int>(slots.size());
        if (!slots.empty())
            content.slotEdits = changeOf(m_catalog.loadProjectEditState(slots[0]));
        content.projectName = m_catalog.getProject(m_project)->name;
        return content;
    }

private:
    std::vector<std::string> slotIds() const {
        std::vector<std::string> ids;
        for (const ProjectEntryRow& row : m_catalog.listProjectEntries(m_project))
            ids.push_back(row.project_entry_id);
        return ids;
    }

    Catalog m_catalog;
    const std::string m_entry;
    std::string m_project;
};

/// Ends the process so long after it has reported so many changes; slow machines get as far as fast ones.
struct Kill {
    // With 0 the delay begins at once, so the process may die while it still opens the catalog.
    std::size_t reports;
    std::chrono::microseconds delay;
};

/// Runs work in a process of its own.
pid_t startProcess(const std::function<void()>& work) {
    // The fork is made in a helper thread, which is the one thread that the new process has.
    // Joining it makes sure that the id is known here before it is returned.
    pid_t child = 0;
    // Other threads don't come along into a new process, and the GUI's would wait for them.
    std::jthread([&] {
        child = fork();
        if (child != 0)
            return;
        work();
        // Ends without the exit handlers and destructors of the test program, which belong to the
        // parent.
        _exit(0);
    }).join();
    return child;
}

/// Makes changes from the given number on in a process of its own, and returns what each one reported.
/// `prepare` brings the trouble there.
std::string runChanges(const std::string& directory, int first, int count,
                       const std::function<void()>& prepare, std::optional<Kill> end = {}) {
    // One character per change goes through this pipe. It is sent after the change has returned,
    // so a '+' that arrives stands for something the catalog called saved.
    int ends[2];
    EXPECT_EQ(pipe(ends), 0);
    const pid_t child = startProcess([&] {
        prepare();
        Work work(directory);
        for (int number = first; number < first + count; ++number) {
            const char report = work.change(number) ? '+' : '-';
            if (write(ends[1], &report, 1) != 1)
                _exit(1);
        }
        // Leaves before the destructor of Work runs, so the catalog isn't closed in an orderly way
        // here either.
        _exit(0);
    });
    // As long as the parent holds a writing end, reading would not end when the child does.
    close(ends[1]);
    std::string reports;
    const auto readReport = [&] {
        char report = 0;
        const bool got = read(ends[0], &report, 1) == 1;
        if (got)
            reports += report;
        return got;
    };
    if (end) {
        // Also stops when the child ends early, as readReport then fails.
        while (reports.size() < end->reports && readReport()) {
        }
        std::this_thread::sleep_for(end->delay);
        kill(child, SIGKILL);
    }
    // Collects what was still in the pipe when the process died. Without this, changes that were
    // reported would be missing from the expected content.
    while (readReport()) {
    }
    close(ends[0]);
    // The process is gone after this, and its locks with it, before the caller opens the catalog.
    waitpid(child, nullptr, 0);
    return reports;
}

// A change reported with '-' is left out: it must not have left a trace.
void expectReported(Content& content, int first, const std::string& reports) {
    for (std::size_t i = 0; i < reports.size(); ++i)
        if (reports[i] == '+')
            Work::expect(content, first + static_cast<int>(i));
}

void dropPrivileges() {
    // Permissions don't stop root, so as root the test would prove nothing.
    if (geteuid() != 0)
        return;
    constexpr int nobody = 65534;
    // The user comes last, since after that the process may no longer change its groups.
    if (setgroups(0, nullptr) != 0 || setgid(nobody) != 0 || setuid(nobody) != 0)
        _exit(1);
}

// Stands in for a full disk: writing beyond this size fails. The signal has to be ignored, or it
// would end the process instead. Pipes aren't limited, so reports still get through. To be called
// in a child, because the limit stays for the rest of the process.
void limitFileSize(rlim_t bytes) {
    std::signal(SIGXFSZ, SIG_IGN);
    const rlimit limit{bytes, bytes};
    if (setrlimit(RLIMIT_FSIZE, &limit) != 0)
        _exit(1);
}
} // namespace

TEST(Survival, KilledAtAnyMoment) {
    // A fixed seed, so the kills are drawn alike in each run; the timing still differs.
    std::mt19937 random(1);
    std::string directory;
    Content expected;
    int changes = 0;
    for (int round = 0; round < 200; ++round) {
        if (round % 10 == 0) {
            // The making of the database is interrupted, too.
            directory = testDataDir() / ("killed" + std::to_string(round));
            // Numbering goes on at the next multiple of 7, so that slots are added before one is
            // edited. From 10 it moves by 7 - 3 = 4 to 14.
            expected = {};
            changes += 7 - changes % 7;
        }
        const Kill end{random() % 7, std::chrono::microseconds(random() % 4'000)};
        // The count is far more than the process gets to; the kill ends it.
        const std::string reports = runChanges(
            directory, changes, 1'000'000, [] {}, end);
        ASSERT_THAT(reports, testing::Each('+'));
        expectReported(expected, changes, reports);
        changes += static_cast<int>(reports.size());

        // The last change may have been done without a report.
        Content oneMore = expected;
        Work::expect(oneMore, changes);
        const Content found = Work(directory).content();
        ASSERT_THAT(found, testing::AnyOf(expected, oneMore)) << "round " << round;
        // The unreported change was done, so its number is used up and the next round begins after
        // it.
        if (found != expected) {
            expected = found;
            ++changes;
        }
    }
}

TEST(Survival, FullDisk) {
    const std::string directory = testDataDir() / "full";
    Content expected;
    int first = 0;
    // Enough for some changes, for documents only, for nothing.
    for (const rlim_t limit : {200'000, 30'000, 100}) {
        // 70 is ten times each kind of change, so every limit begins with the same kind.
        const std::string reports = runChanges(directory, first, 70, [&] {
            limitFileSize(limit);
            // What is stored can still be read.
            if (first > 0 && Work(directory).content() != expected)
                _exit(1);
        });
        // A child that couldn't read the old content has left before its first report, which shows
        // here as a wrong length.
        EXPECT_THAT(reports, testing::SizeIs(70));
        EXPECT_THAT(reports, testing::Contains('-'));
        EXPECT_EQ(reports.find('+') != std::string::npos, limit == 200'000);
        expectReported(expected, first, reports);
        // Read without a limit: the changes that failed must have left nothing behind.
        EXPECT_EQ(Work(directory).content(), expected);
        first += 70;
    }
}

TEST(Survival, FolderWithoutPermission) {
    const std::string directory = testDataDir() / "protected";
    Content expected;
    // Changes 0 to 10 end with the adding of slots, so there is something to edit and remove
    // below.
    expectReported(expected, 0, runChanges(directory, 0, 11, [] {}));
    // Files that exist can still be written, but none can be made in the folder, nor removed from
    // it.
    fs::permissions(directory, fs::perms::owner_write, fs::perm_options::remove);
    // The child may run as another user.
    fs::permissions(testDataDir(), fs::perms::others_exec, fs::perm_options::add);
    // 11 to 17 is one change of each kind, beginning with the edits of a slot.
    const std::string reports = runChanges(directory, 11, 7, [&] {
        dropPrivileges();
        // What is stored can still be read.
        if (Work(directory).content() != expected)
            _exit(1);
    });
    fs::permissions(directory, fs::perms::owner_write, fs::perm_options::add);
    // Seven failures. A child that gave up earlier would have sent fewer characters.
    EXPECT_EQ(reports, "-------");
    EXPECT_EQ(Work(directory).content(), expected);
}

TEST(Survival, LockedByAnotherProgram) {
    const std::string directory = testDataDir() / "locked";
    Catalog catalog(directory);
    const std::string path = "/photos/late.jpg";
    {
        SqliteDatabase other(directory + "/catalog.db", SqliteDatabase::Access::ReadWrite);
        // Keeps the database locked for writing until the end of this block.
        const SqliteTransaction transaction(other);
        // Runs in another thread, where it waits for the lock and in the end gives up with an
        // empty id.
        auto added = std::async(std::launch::async, [&] { return catalog.addEntry(path); });
        int answers = 0;
        // Reads about once a millisecond while the other thread waits. If readers had to wait as
        // well, there would be just a few answers.
        for (; added.wait_for(std::chrono::milliseconds(1)) == std::future_status::timeout; ++answers)
            EXPECT_FALSE(catalog.findEntryByPath(path));
        EXPECT_EQ(added.get(), "");
        EXPECT_GT(answers, 10) << "those who read wait too";
    }
    // The lock is gone, and the same catalog can write again without being reopened.
    EXPECT_NE(catalog.addEntry(path), "");
}

namespace {
/// A catalog in which damage was found, so that the next start renews it. The last change still waits beside
/// the file, as after a crash.
class CatalogToRenew {
public:
    explicit CatalogToRenew(const std::string& name)
        : directory(testDataDir() / name) {
        Catalog catalog(directory);
        catalog.changeTogether([&] {
            for (int i = 0; i < 300; ++i)
                catalog.setRating(catalog.addEntry(m_images.emplace_back("/photos/" + std::to_string(i))), 1);
        });
    }

    // Sets a rating in a process that ends without closing the catalog. The mark that asks for a
    // renewal comes after that, or the process itself would renew the file. The data is sound, so
    // nothing may be missing afterwards, least of all this last rating.
    void crash(int lastRating) {
        m_ratings.assign(m_images.size(), 1);
        m_ratings.back() = lastRating;
        const pid_t child = startProcess([&] {
            Catalog catalog(directory);
            catalog.setRating(catalog.getOrCreateEntryId(m_images.back()), lastRating);
            _exit(0);
        });
        waitpid(child, nullptr, 0);
        writeFile(file + ".damaged", "");
    }
    // Compares all 300 ratings in the order of the images, so one lost row is enough to fail.
    bool isWhole(const Catalog& catalog) const { return catalog.ratings(m_images) == m_ratings; }

    const std::string directory;
    const std::string file = directory + "/catalog.db";

private:
    std::vector<std::string> m_images;
    std::vector<int> m_ratings;
};

// Returns the status as waitpid gives it: 0 after an orderly end with code 0, and another number
// after any other code or a signal.
int exitCode(pid_t child) {
    int status = -1;
    waitpid(child, &status, 0);
    return status;
}
} // namespace

TEST(Survival, RenewalKilledWhileTheNewCatalogTakesThePlace) {
    std::mt19937 random(1);
    CatalogToRenew damaged("renewal_killed");
    for (int round = 0; round < 30; ++round) {
        damaged.crash(round % 6);
        // Its appearance is the signal to strike, so the one from the round before has to go.
        fs::remove(damaged.file + ".bad");
        const pid_t child = startProcess([&] { const Catalog renewing(damaged.directory); });
        // Waits for the damaged file to get its new name, which is when the new one takes its
        // place. Also stops if the process has ended already.
        while (!fs::exists(damaged.file + ".bad") && waitpid(child, nullptr, WNOHANG) == 0) {
        }
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 100));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        // There must be no moment without a catalog file: a start just then would begin an empty
        // one.
        ASSERT_TRUE(fs::exists(damaged.file)) << "round " << round;
        // Opening it finishes or repeats the renewal. The rating differs from round to round, so
        // an older state would be noticed.
        ASSERT_TRUE(damaged.isWhole(Catalog(damaged.directory))) << "round " << round;
    }
}

TEST(Survival, RenewalInSeveralWindowsAtOnce) {
    CatalogToRenew damaged("renewal_shared");
    damaged.crash(5);
    std::vector<pid_t> windows;
    for (int i = 0; i < 4; ++i)
        windows.push_back(startProcess([&] {
            // Several processes find the mark at about the same time. Checks are passed on as exit
            // codes, since a failed expectation in a child wouldn't reach the parent.
            const Catalog catalog(damaged.directory);
            _exit(damaged.isWhole(catalog) ? 0 : 1);
        }));
    EXPECT_THAT(windows, testing::Each(testing::ResultOf(exitCode, 0)));
    EXPECT_TRUE(fs::exists(damaged.file + ".bad"));
    // A second damaged file would mean that two of them had renewed the catalog.
    EXPECT_FALSE(fs::exists(damaged.file + ".bad2"));
}

TEST(Survival, RenewalOnAFullDisk) {
    CatalogToRenew damaged("renewal_full");
    damaged.crash(5);
    const auto names = [&] {
        std::set<std::string> all;
        for (const auto& entry : fs::directory_iterator(damaged.directory))
            all.insert(entry.path().filename());
        return all;
    };
    const auto before = names();
    const pid_t child = startProcess([&] {
        // Too little for the new catalog, so the renewal fails, and the old one has to open and
        // stay readable.
        limitFileSize(100'000);
        Catalog catalog(damaged.directory);
        bool isTold = false;
        // The damage was known before this call, so the callback has to run at once.
        catalog.whenDamaged([&] { isTold = true; });
        _exit(isTold && damaged.isWhole(catalog) ? 0 : 1);
    });
    EXPECT_EQ(exitCode(child), 0);
    // No half-made file is left, and the mark is still there, so the next start tries again.
    EXPECT_EQ(names(), before);

    const Catalog renewed(damaged.directory);
    EXPECT_EQ(renewed.condition(), Catalog::Condition::Renewed);
    EXPECT_TRUE(damaged.isWhole(renewed));
}
