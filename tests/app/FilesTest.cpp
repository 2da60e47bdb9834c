/*
 * Tests the file helpers on real files below the test data folder: atomic writes, reading with
 * limits, listing of folders, and the splitting of paths. Each test that needs files first calls
 * folder with a name of its own, so nothing from an earlier run can change the result. Failures
 * are checked twice where it matters, by the returned value and by what is left on disk or in the
 * log.
 */
#include "app/Files.h"

#include "app/Paths.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

namespace {
// Removes the folder and returns its path, but doesn't create it again.
std::string folder(const char* name) {
    const std::filesystem::path path = testDataDir() / name;
    std::filesystem::remove_all(path);
    return path.string();
}
} // namespace

TEST(Files, WritesWholeFilesAndLeavesNothingBeside) {
    const std::string root = folder("write");
    const std::string path = root + "/new/ü.json";
    EXPECT_TRUE(atomicWriteText(path, "long text\r\n"));
    // Shorter than the first text, so any rest of the old content would show.
    EXPECT_TRUE(atomicWriteText(path, "short"));
    EXPECT_EQ(readFile(path), "short");
    // The file alone; a temporary one left behind would make it two.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(root + "/new"), {}), 1);
}

TEST(Files, AFailedWriteKeepsTheOldFile) {
    const LogCapture log;
    const std::string root = folder("fail");
    writeFile(root + "/file", "old");
    // A file stands where the path needs a folder, so nothing can be created there.
    EXPECT_FALSE(atomicWriteText(root + "/file/inside", "new"));
    EXPECT_EQ(readFile(root + "/file"), "old");
    EXPECT_THAT(log.text(),
                HasSubstr("atomicWriteText: cannot open temp file for: " + root + "/file/inside "));

    writeFile(root + "/folder/held", "old");
    // The target is a folder with something in it, which a file can't replace.
    EXPECT_FALSE(atomicWriteText(root + "/folder", "new"));
    EXPECT_EQ(readFile(root + "/folder/held"), "old");
}

TEST(Files, PipesAndDevicesAreNoFiles) {
    const std::string root = folder("special");
    ensureDirectory(root);
    ASSERT_EQ(mkfifo((root + "/pipe").c_str(), 0600), 0);
    // The link's target is relative to the link, so it leads to the pipe beside it.
    std::filesystem::create_symlink("pipe", root + "/link to pipe");
    std::filesystem::create_symlink("/dev/zero", root + "/endless");
    // Each would wait, or take all memory.
    for (const char* name : {"/pipe", "/link to pipe", "/endless", ""})
        EXPECT_EQ(readFile(root + name), "") << name;
    EXPECT_THAT(listSubdirectories(root, true), testing::IsEmpty());
}

TEST(Files, TakesNoFileForADocumentThatFillsTheMemory) {
    const std::string path = folder("large") + "/preset";
    writeFile(path, "{}");
    // Growing a file this way writes no data, so even the 2^40 bytes below take hardly any disk
    // space. The limit itself is still allowed.
    std::filesystem::resize_file(path, largestDocument);
    EXPECT_EQ(readDocument(path).size(), largestDocument);
    std::filesystem::resize_file(path, std::uintmax_t(1) << 40);
    EXPECT_EQ(readDocument(path), "");
}

TEST(Files, EnsureDirectoryReportsAFileInTheWay) {
    const LogCapture log;
    const std::string root = folder("ensure");
    writeFile(root + "/file", "x");
    // The file is left as it is and the log tells of it; no exception is expected.
    ensureDirectory(root + "/file");
    ensureDirectory(root + "/a/b");
    EXPECT_TRUE(isDirectory(root + "/a/b"));
    EXPECT_EQ(readFile(root + "/file"), "x");
    EXPECT_THAT(log.text(), HasSubstr("[Filesystem] Path exists but is not a directory: " + root + "/file"));
}

TEST(Files, PathPieces) {
    struct Case {
        const char* path;
        const char* name;
        const char* parent;
        const char* extension;
    };
    // The extension starts at a dot anywhere in the path, a folder's name included, and only ASCII
    // letters are made lowercase: "JPÉ" gives "jpÉ". A path that ends in a slash has an empty
    // name.
    for (const Case& c : {Case{"/Photos/IMG_0001.CR3", "IMG_0001.CR3", "/Photos", "cr3"},
                          Case{"/my.photos/IMG_1", "IMG_1", "/my.photos", "photos/img_1"},
                          Case{"/Photos/", "", "/Photos", ""}, Case{"É.JPÉ", "É.JPÉ", "", "jpÉ"}}) {
        EXPECT_EQ(fileNameOf(c.path), c.name);
        EXPECT_EQ(parentDirOf(c.path), c.parent);
        EXPECT_EQ(lowerExtensionOf(c.path), c.extension);
    }
}

TEST(Files, SubdirectoriesAreSortedWithoutRegardToCase) {
    const std::string root = folder("list");
    for (const char* name : {"beta", "Alpha", "gamma", ".hidden"})
        ensureDirectory(root + "/" + name);
    writeFile(root + "/file", "x");
    EXPECT_THAT(listSubdirectories(root, false),
                ElementsAre(root + "/Alpha", root + "/beta", root + "/gamma"));
    // The three visible folders and .hidden; the file is not counted.
    EXPECT_EQ(listSubdirectories(root, true).size(), 4U);
    EXPECT_TRUE(listSubdirectories(root + "/none", true).empty());
    // Here the one subfolder is hidden, so the answer depends on the flag alone.
    ensureDirectory(root + "/outer/.hidden");
    writeFile(root + "/outer/file", "");
    EXPECT_TRUE(hasSubdirectories(root, false));
    EXPECT_FALSE(hasSubdirectories(root + "/outer", false));
    EXPECT_TRUE(hasSubdirectories(root + "/outer", true));
    EXPECT_FALSE(hasSubdirectories(root + "/none", true));
}

TEST(Files, TimeTexts) {
    EXPECT_THAT(nowTimestampText(),
                MatchesRegex("[0-9]{4}-[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2}:[0-9]{2}\\.[0-9]{3}"));
    // Thirteen digits that begin with 1 are milliseconds since 1970 for times from 2001 to 2033.
    EXPECT_THAT(nowMillisText(), MatchesRegex("1[0-9]{12}"));
}

TEST(Paths, UserFoldersAreMadeAgain) {
    std::filesystem::remove_all(presetsDir());
    // Asking for the path is enough to create the folder, with its parent that was just removed.
    EXPECT_TRUE(isDirectory(importedPresetsDir()));
    EXPECT_THAT(userDataDir(), testing::StartsWith(testDataDir().string() + "/orvitone/"));
}
