/*
 * Moves files into a trash folder and checks that the file has gone, that its content lies in
 * Trash/files and that the note in Trash/info gives the old path in percent-encoded form. The
 * trash is found through XDG_DATA_HOME, which the last test points at unusable folders and then
 * sets back.
 */
#include "app/RecycleBin.h"

#include "support/TestData.h"

#include <QByteArray>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {
std::string repeated(const char* text, int times) {
    return QByteArray(text).repeated(times).toStdString();
}
} // namespace

TEST(RecycleBin, NotesTellWhereFilesWere) {
    struct Case {
        std::string name;
        std::string inTrash;
        std::string inNote;
    };
    // Each character takes 3 bytes, so with its ending the name has 83 * 3 + 4 = 253 bytes. With
    // .trashinfo it would have 263, more than the 255 that common file systems allow.
    const std::string characters = repeated("漢", 83);
    // The trash isn't emptied between the cases, so a name already taken gets -1: the second
    // photo.jpg, and the .png, whose shortened name equals that of the .jpg.
    for (const auto& [name, inTrash, inNote] : {
             Case{"photo.jpg", "photo.jpg", "photo.jpg"},
             Case{"photo.jpg", "photo.jpg-1", "photo.jpg"},
             Case{"IMG%20A \n.jpg", "IMG%20A \n.jpg", "IMG%2520A%20%0A.jpg"},
             // The note's name is longer than the file's.
             Case{characters + ".jpg", repeated("漢", 76), repeated("%E6%BC%A2", 83) + ".jpg"},
             Case{characters + ".png", repeated("漢", 76) + "-1", repeated("%E6%BC%A2", 83) + ".png"},
         }) {
        const std::filesystem::path file = testDataDir() / "to bin" / name;
        writeFile(file, name);
        EXPECT_TRUE(moveToRecycleBin(file)) << name;
        EXPECT_FALSE(std::filesystem::exists(file));
        EXPECT_EQ(readFile(testDataDir() / "Trash/files" / inTrash), name);
        EXPECT_THAT(readFile(testDataDir() / "Trash/info" / (inTrash + ".trashinfo")),
                    HasSubstr("\nPath=" + testDataDir().string() + "/to%20bin/" + inNote + "\n"));
        EXPECT_FALSE(moveToRecycleBin(file));
    }
}

TEST(RecycleBin, TakesFilesFromFoldersWhoseRealNameIsNoUtf8) {
    const std::filesystem::path link = testDataDir() / "summer";
    writeFile(testDataDir() / "\xE9t\xE9/linked.jpg", "photo");
    // The path handed over is plain ASCII; the bytes that are no UTF-8 appear once the link is
    // resolved.
    std::filesystem::create_directory_symlink("\xE9t\xE9", link);
    EXPECT_TRUE(moveToRecycleBin(link / "linked.jpg"));
    EXPECT_EQ(readFile(testDataDir() / "Trash/files/linked.jpg"), "photo");
}

TEST(RecycleBin, WithoutATrashTheFileStays) {
    const std::filesystem::path file = testDataDir() / "kept.jpg";
    writeFile(file, "photo");
    const std::filesystem::path noFolder = testDataDir() / "no folder";
    // A plain file can't hold a Trash folder.
    writeFile(noFolder, "");
    const std::filesystem::path device = testDataDir() / "device";
    std::filesystem::create_directories(device);
    std::filesystem::create_symlink("/dev/null", device / "Trash");
    const std::filesystem::path noNotes = testDataDir() / "no notes";
    // A plain file stands where the folder of notes belongs, and without a note the file must not
    // move.
    writeFile(noNotes / "Trash/info", "");
    for (const std::filesystem::path& data : {noFolder, device, noNotes}) {
        qputenv("XDG_DATA_HOME", data.c_str());
        EXPECT_FALSE(moveToRecycleBin(file)) << data;
        EXPECT_EQ(readFile(file), "photo");
    }
    // The variable belongs to the whole process, so later tests would otherwise get the last of
    // these folders.
    qputenv("XDG_DATA_HOME", testDataDir().c_str());
}
