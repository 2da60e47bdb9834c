/*
 * Damages a catalog of 2000 images in several ways, renews it and counts what came back. The sound
 * catalog is built once and kept as a string; a test writes a copy to a folder of its own, damaged
 * or not, and opens a Catalog there after the renewal. To play a failing disk, read and pread64
 * are replaced for the whole program: they refuse one page of one file, named by badBlock, and
 * pass other requests on to the kernel.
 */
#include "catalog/CatalogRescue.h"

#include "catalog/Catalog.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {
// Damage is placed by offsets counted in pages of this size, so it has to equal the page size of
// the database.
constexpr std::size_t pageSize = 4096;
constexpr int imageCount = 2000;
// The most rows that the loss of one page may cost: 1980 of the 2000 have to survive.
constexpr int mostOnAPage = 20;

const std::vector<std::string>& images() {
    static const auto all = [] {
        std::vector<std::string> paths;
        for (int i = 0; i < imageCount; ++i)
            paths.push_back("/photos/" + std::to_string(i) + ".jpg");
        return paths;
    }();
    return all;
}

/// The bytes of a catalog whose images all have ratings, edits and a place in a project.
const std::string& soundCatalog() {
    static const std::string bytes = [] {
        const std::string folder = testDataDir() / "sound";
        {
            // Closed at the end of this block, before the file is read below.
            Catalog catalog(folder);
            const std::vector<std::string> entries = catalog.getOrCreateEntryIds(images());
            const EditSettings edits;
            std::vector<EditsToSave> all;
            for (const std::string& entry : entries)
                all.push_back({entry, {}, edits});
            catalog.saveEditStates(all);
            catalog.changeTogether([&] {
                for (const std::string& entry : entries)
                    catalog.setRating(entry, 3);
            });
            catalog.addToProject(catalog.createProject("Holidays"), entries, true);
            // Its pages stay, without a use.
            const std::string deleted = catalog.createProject("Deleted");
            catalog.addToProject(deleted, entries, true);
            // A rescue that reads those pages must not bring this project back: the test of the
            // damages expects a single one.
            catalog.deleteProject(deleted);
        }
        return readFile(folder + "/catalog.db");
    }();
    return bytes;
}

/// The page of the table that holds an image: the name follows the path there, but not in the indexes.
std::size_t pageOf(const std::string& bytes, int image) {
    // A match at byte 10000 gives 10000 / 4096 * 4096 = 8192, the start of its page. The index
    // into images() is also the number in the file name.
    const std::string& path = images()[static_cast<std::size_t>(image)];
    return bytes.find(path + fileNameOf(path)) / pageSize * pageSize;
}

void overwrite(std::string& bytes, std::size_t start, std::size_t size) {
    // As many bytes go in as come out, so later pages keep their offsets.
    bytes.replace(start, size, size, 'x');
}

struct Damage {
    const char* name;
    void (*act)(std::string& bytes);
    // The name expected after the renewal. It differs where the damage hits the names themselves.
    const char* project = "Holidays";
};

constexpr Damage damages[] = {
    {"sector", [](std::string& bytes) { overwrite(bytes, pageOf(bytes, 1000) + 1024, 512); }},
    {"page", [](std::string& bytes) { overwrite(bytes, pageOf(bytes, 1000), pageSize); }},
    {"first page", [](std::string& bytes) { overwrite(bytes, 0, pageSize); }},
    // Who follows the row ids comes back to it again and again.
    {"page twice",
     [](std::string& bytes) {
         // Rows of image 500's page are now there twice, and those of image 1000's page are gone.
         bytes.replace(pageOf(bytes, 1000), pageSize, bytes.substr(pageOf(bytes, 500), pageSize));
     }},
    {"end", [](std::string& bytes) { bytes.resize(bytes.size() - pageSize); }},
    {"names of projects",
     [](std::string& bytes) { overwrite(bytes, bytes.find("Holidays") / pageSize * pageSize, pageSize); },
     "Restored Project"},
};

/// The one page that the disk refuses to read.
struct {
    // The inode, because the calls below get a descriptor and no path. It stays with a file that
    // is renamed. 0 turns the refusal off.
    ino_t file = 0;
    off_t start = 0;
} badBlock;

bool isRefused(int file, off_t start, std::size_t size) {
    struct stat state {};
    // Refused is what overlaps the page. With a page at 8192, 4096 bytes from 4096 end just before
    // it and pass, while 2 bytes from 8191 are refused.
    if (badBlock.file == 0 || fstat(file, &state) != 0 || state.st_ino != badBlock.file ||
        start >= badBlock.start + off_t{pageSize} || start + static_cast<off_t>(size) <= badBlock.start)
        return false;
    errno = EIO;
    return true;
}
} // namespace

// They take the place of the system's calls, for SQLite too.
extern "C" ssize_t read(int file, void* to, std::size_t size) {
    // The offset has to be asked for, as read goes on from the current position. The kernel is
    // called directly, since a call of read would end up here again.
    return isRefused(file, lseek(file, 0, SEEK_CUR), size) ? -1 : syscall(SYS_read, file, to, size);
}
extern "C" ssize_t pread64(int file, void* to, std::size_t size, off_t start) {
    return isRefused(file, start, size) ? -1 : syscall(SYS_pread64, file, to, size, start);
}

TEST(CatalogRescue, BringsBackAllButTheDamagedRows) {
    for (const Damage& damage : damages) {
        SCOPED_TRACE(damage.name);
        const std::string folder = testDataDir() / damage.name;
        const std::string path = folder + "/catalog.db";
        std::string bytes = soundCatalog();
        damage.act(bytes);
        writeFile(path, bytes);
        renewCatalogDatabase(path);
        // Compared outside the macro, so that a failure doesn't print the whole database.
        EXPECT_TRUE(readFile(path + ".bad") == bytes);

        const Catalog renewed(folder);
        // The indexes have the ratings too.
        EXPECT_EQ(std::ranges::count(renewed.ratings(images()), 3), imageCount);
        const auto isEdited = [&](const std::string& image) {
            return !renewed.savedEditsId(image, {}).empty();
        };
        EXPECT_GE(std::ranges::count_if(images(), isEdited), imageCount - mostOnAPage);
        const auto projects = renewed.listProjects();
        ASSERT_THAT(projects, testing::SizeIs(1));
        EXPECT_EQ(projects[0].name, damage.project);
        EXPECT_GE(projects[0].entry_count, imageCount - mostOnAPage);
    }
}

TEST(CatalogRescue, RenewsACatalogOfWhichTheDiskRefusesABlock) {
    for (const std::size_t start : {std::size_t{0}, pageOf(soundCatalog(), 1000)}) {
        const std::string folder = testDataDir() / ("bad block " + std::to_string(start));
        const std::string path = folder + "/catalog.db";
        writeFile(path, soundCatalog());
        struct stat state {};
        ASSERT_EQ(stat(path.c_str(), &state), 0);
        badBlock = {state.st_ino, static_cast<off_t>(start)};
        // This catalog is closed again at the end of the statement, so the next one can renew the
        // file.
        Catalog(folder).savedEditsId(images()[1000], {}); // the start that finds it

        const Catalog renewed(folder);
        EXPECT_TRUE(fileExists(path + ".bad")) << start;
        EXPECT_EQ(std::ranges::count(renewed.ratings(images()), 3), imageCount) << start;
        // The variable is global and would go on refusing this file after the test.
        badBlock = {};
    }
}
