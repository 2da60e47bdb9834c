/*
 * Saves a preset, opens it again and compares both the values and the text of the file. The second
 * test provokes failures in opening, reading and creating a file and checks the code and message
 * of each. Saving returns an error that is false on success, while opening returns either a preset
 * or an error.
 */
#include "states/Preset.h"

#include "support/TestData.h"

#include <gmock/gmock.h>

using namespace orvitone;
using testing::HasSubstr;
using testing::StartsWith;

TEST(Preset, IsSavedAndOpened) {
    const std::string path = testDataDir() / "a.ovpreset";
    Preset preset;
    preset.caption = "Späte Sonne";
    preset.film.caption = "Film";
    preset.print.caption = "Paper";
    preset.state.film.iso_index = 0.5F;
    ASSERT_FALSE(preset.save(path));
    const auto opened = Preset::open(path);
    ASSERT_TRUE(opened) << opened.error().message();
    EXPECT_EQ(opened->caption, preset.caption);
    EXPECT_EQ(opened->print.caption, "Paper");
    EXPECT_EQ(opened->state.film.iso_index, 0.5F);
    // Fixes key order, indentation and class versions, and that umlauts are written as they are.
    // The text stops inside the state, so its later fields may change freely.
    EXPECT_THAT(readFile(path), StartsWith(R"({
    "preset": {
        "cereal_class_version": 3,
        "caption": "Späte Sonne",
        "creator": "",
        "time": "",
        "image": "",
        "film": {
            "cereal_class_version": 1,
            "caption": "Film"
        },
        "print": {
            "caption": "Paper"
        },
        "state": {
            "cereal_class_version": 7,)"));
}

TEST(Preset, TellsWhyItFails) {
    const auto missing = Preset::open("/none.ovpreset");
    EXPECT_EQ(missing.error().code(), ErrorCode::failed);
    EXPECT_EQ(missing.error().message(), "Preset file /none.ovpreset could not be opened");

    const std::string path = testDataDir() / "b.ovpreset";
    // The version can be read but the caption is missing, so the error must name that field.
    writeFile(path, "{\"preset\": {\"cereal_class_version\": 3}}");
    const auto damaged = Preset::open(path);
    EXPECT_EQ(damaged.error().code(), ErrorCode::unreadableContent);
    EXPECT_THAT(damaged.error().message(), HasSubstr("(caption) not found"));

    // The path is a file by now, so nothing can be created beneath it.
    const auto error = Preset().save(path + "/c");
    EXPECT_EQ(error.code(), ErrorCode::failed);
    EXPECT_EQ(error.message(), "Preset file " + path + "/c could not be created");
}
