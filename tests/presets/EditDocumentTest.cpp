/*
 * Checks the JSON text in which EditSettings are stored: its exact form, the versions of its
 * records, and what the reader accepts, repairs or refuses. Most tests serialize the default
 * settings, change the parsed JSON and hand it to deserializeEditSettings. That returns an empty
 * optional for a refused text. A read result is often serialized again, because comparing texts
 * covers the members at once.
 */
#include "presets/EditDocument.h"

#include "support/LogCapture.h"
#include "support/TestData.h"

#include <cmath>
#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

using Json = nlohmann::ordered_json;
using testing::HasSubstr;

namespace {

// Comes from the serializer itself, so the tests start from the current format without a copy of
// it.
Json defaultDocument() {
    return Json::parse(serializeEditSettings({}));
}

/// Reads the default document after a change to its edits.
template <class Change>
std::optional<EditSettings> readChanged(Change change) {
    Json document = defaultDocument();
    // The change gets the object below edit_settings, so the paths used in the tests start there.
    change(document["edit_settings"]);
    return deserializeEditSettings(document.dump());
}

// Walks depth first in the order of the document, which ordered_json preserves; a sorted map would
// give another sequence.
void collectVersions(const Json& value, std::vector<int>& versions) {
    if (!value.is_structured())
        return;
    for (const auto& [key, member] : value.items())
        if (key == "cereal_class_version")
            versions.push_back(member);
        else
            collectVersions(member, versions);
}

/// Gives every value of a document another one that it can hold.
void changeValues(Json& value, const std::string& key, int& counter) {
    // Counts containers too, so the numbers and texts written differ from one another and a mix-up
    // of two members shows. At count 12 a floating-point number becomes 12.25, which float and
    // double both hold exactly, so narrowing cannot change it.
    ++counter;
    // A changed version would make the reader expect other members, so versions stay.
    if (key == "cereal_class_version")
        return;
    if (value.is_structured())
        for (const auto& [name, member] : value.items())
            changeValues(member, value.is_array() ? "" : name, counter);
    else if (value.is_boolean())
        value = !value.get<bool>();
    else if (value.is_string())
        value = "Text \"" + std::to_string(counter) + "\" – ä\n";
    else if (value.is_number_float())
        value = counter + 0.25;
    else
        value = counter;
}

} // namespace

TEST(EditDocument, HasItsExactText) {
    // The stored file ends with a line break, which the serializer does not write.
    EXPECT_EQ(serializeEditSettings({}) + "\n", readFile(testFile("presets/default_edits.json")));
}

TEST(EditDocument, NamesEachVersionOnce) {
    std::vector<int> versions;
    collectVersions(defaultDocument(), versions);
    // The sequence is that of the document, so adding, moving or raising a versioned record
    // changes this list. It has to change together with the cases in ReadsOlderVersions.
    EXPECT_THAT(versions, testing::ElementsAre(2, 7, 8, 2, 0, 1, 1, 2, 3, 2, 1, 5, 2, 0, 2, 5, 2, 3, 2, 2, 0,
                                               2, 4, 3, 1, 4, 1, 4, 2, 2, 2, 1, 3, 2, 3, 1, 2));
}

TEST(EditDocument, KeepsEveryValue) {
    EditSettings settings;
    // Gives the list two points, so that its numbers are changed and read back too.
    settings.crop.perspective.points = {{0, 0}, {1, 0}};
    Json changed = Json::parse(serializeEditSettings(settings));
    int counter = 0;
    changeValues(changed, "", counter);

    // What a grain record reads are values only, and hashes follow their texts.
    const auto comparable = [](Json document) {
        // Works on a copy, so the documents compared keep their own form.
        Json& state = document["edit_settings"]["state"];
        for (const auto* value : {"scale", "resolution_factor"})
            state["grain_options"][value] = state["grain_options"][value]["value"];
        // The counters written into these hashes cannot survive, as reading derives the hashes
        // from the paths again.
        for (Json* profile : {&state["input"]["camera"]["profile"], &state["film"]["profile"],
                              &state["print_options"]["print_media"]["profile"]})
            for (const auto* hash : {"path_hash", "cache_dir_hash", "storage_dir_hash"})
                profile->erase(hash);
        return document;
    };
    const auto read = deserializeEditSettings(changed.dump());
    ASSERT_TRUE(read);
    const std::string text = serializeEditSettings(*read);
    EXPECT_EQ(comparable(Json::parse(text)), comparable(changed));
    // Once read and written, a document must be stable: another round gives the same text.
    EXPECT_EQ(serializeEditSettings(*deserializeEditSettings(text)), text);
}

TEST(EditDocument, ReadsOlderVersions) {
    // Each line: a record, a version of it, and the members that it didn't have yet.
    const struct {
        // A JSON pointer, starting at the edits.
        const char* record;
        int version;
        // Keys, not paths: "enabled.overscan" is a single key with a dot in it.
        std::vector<std::string> missing;
    } cases[] = {
        {"", 1, {"raw_mode"}},
        {"/state", 6, {"overscan"}},
        {"/state", 5, {"film_damage", "overscan"}},
        {"/state", 1, {"film_compression", "film_damage", "overscan"}},
        {"/state/input", 7, {"developer"}},
        {"/state/input", 3, {"space_active", "developer"}},
        {"/state/input", 2, {"precision_half", "space_active", "developer"}},
        {"/state/input", 1, {"wb", "precision_half", "space_active", "developer"}},
        {"/state/film", 1, {"compensate_paper"}},
        {"/state/print_options", 3, {"toning"}},
        {"/state/print_options", 2, {"print_media", "toning"}},
        {"/state/print_options", 1, {"cineon_print_space", "print_media", "toning"}},
        {"/state/grain_options", 2, {"type"}},
        {"/state/grain_options", 1, {"resolution_factor", "resolution_type", "type"}},
        {"/state/halation_options", 1, {"smoothness"}},
        {"/state/output", 2, {"clipping_colors"}},
        {"/state/output", 1, {"space_active", "clipping_colors"}},
        {"/state/output/false_colors", 1, {"scale_enabled"}},
        {"/state/export_options", 3, {"enabled.overscan"}},
        {"/state/export_options",
         2,
         {"enabled.film_damage", "enabled.film_compression", "enabled.developer", "enabled.overscan"}},
        {"/state/film_damage", 3, {"seed"}},
        {"/state/film_damage", 2, {"freeze", "seed"}},
        {"/state/film_damage", 1, {"amount_jitter", "freeze", "seed"}},
        {"/state/overscan", 1, {"lens_zoom", "offset_x", "offset_y", "film_orientation"}},
        {"/source", 1, {"icc_hash", "from_file"}},
        {"/crop", 2, {"perspective"}},
        {"/orv_raw", 1, {"auto_bright", "brightness", "wb_warmth", "wb_tint"}},
    };
    const std::string current = serializeEditSettings({});
    for (const auto& [record, version, missing] : cases) {
        SCOPED_TRACE(std::string(record) + " version " + std::to_string(version));
        const auto readWith = [&](int stored) {
            return readChanged([&](Json& edits) {
                Json& changed = edits[Json::json_pointer(record)];
                // Makes the record claim an older version and drops what that version lacked; the
                // rest of the document stays current.
                changed["cereal_class_version"] = stored;
                for (const std::string& member : missing)
                    changed.erase(member);
            });
        };
        const auto read = readWith(version);
        ASSERT_TRUE(read);
        // Missing members must take their defaults, and the text is written with the current
        // versions, so it equals the default document.
        EXPECT_EQ(serializeEditSettings(*read), current);
        // The same gaps under the next version must be refused, which pins down where a member
        // became required. A state without film_damage and overscan is fine as version 5, but
        // version 6 needs film_damage.
        EXPECT_FALSE(readWith(version + 1));
    }
}

TEST(EditDocument, TranslatesReplacedMembers) {
    // Rebuilds a version 2 record, which holds wb_temperature where the current one has wb_warmth.
    const auto oldRaw = [](Json& edits, bool withTemperature) {
        Json& raw = edits["orv_raw"];
        raw["cereal_class_version"] = 2;
        raw.erase("wb_warmth");
        raw["wb_tint"] = 10.0;
        if (withTemperature)
            raw["wb_temperature"] = 6500.0;
    };
    const auto read = readChanged([&](Json& edits) { oldRaw(edits, true); });
    ASSERT_TRUE(read);
    // The old tint of 10 is not taken over, and the new one stays at 0.
    EXPECT_EQ(read->orv_raw.wb_tint.value, 0);
    // Within version 2 the temperature is required, even though a newer record has no such member.
    EXPECT_FALSE(readChanged([&](Json& edits) { oldRaw(edits, false); }));

    // Adds the old name beside the current build member. Version 1 obeys include and so reads
    // false; version 2 ignores it as an unknown key and keeps the default true.
    const auto withBuildSwitch = [](int version) {
        return readChanged([=](Json& edits) {
            Json& developer = edits["state"]["input"]["developer"];
            developer["cereal_class_version"] = version;
            developer["include"] = false;
        });
    };
    EXPECT_FALSE(withBuildSwitch(1)->state.input.developer.build);
    EXPECT_TRUE(withBuildSwitch(2)->state.input.developer.build);
}

TEST(EditDocument, ForgivesWhatIsOptional) {
    const auto read = readChanged([](Json& edits) {
        Json& film = edits["state"]["film"]["profile"];
        // A wrong type here and a missing member next to it must not stop the reader from taking
        // storage_dir_path after them.
        film["local_path"] = 5;
        film.erase("cache_dir_path");
        film["storage_dir_path"] = "kept";
        Json& damage = edits["state"]["film_damage"];
        // A number instead of a boolean reads as false and is not converted to true. In
        // RefusesDamagedTexts the same mistake in "enabled" refuses the whole text.
        damage["period_jitter"] = 1;
        // The member is read even from a record that claims version 0.
        edits["state"]["print_options"]["print_media"]["cereal_class_version"] = 0;
        edits["state"]["print_options"]["print_media"]["compensate_paper"] = true;
        edits["unknown"] = 1;
        // Points are stored as a flat list, two numbers each. The third number has no partner and
        // is dropped, leaving the single point (0.1, 0.2).
        edits["crop"]["perspective"]["points"] = {0.1, 0.2, 0.3};
    });
    ASSERT_TRUE(read);
    EXPECT_EQ(read->state.film.profile.storage_dir_path, "kept");
    EXPECT_FALSE(read->state.film_damage.period_jitter);
    EXPECT_TRUE(read->state.print_options.print_media.compensate_paper);
    EXPECT_EQ(read->crop.perspective.points, (std::vector{std::pair(0.1, 0.2)}));
}

TEST(EditDocument, DamageTypesKeepWhatTheirKindFixes) {
    const auto read = readChanged([](Json& edits) {
        Json& types = edits["state"]["film_damage"]["damage_types"];
        Json scratches = types[1];
        // As the sole element, the copied entry must state the version by which it is read.
        scratches["cereal_class_version"] = 2;
        types = Json::array({scratches});
    });
    ASSERT_TRUE(read);
    // The list that was read replaces the default damage types and is not added to them.
    ASSERT_EQ(read->state.film_damage.damage_types.size(), 1U);
    EXPECT_EQ(read->state.film_damage.damage_types[0].scale.hi, 1);
    EXPECT_FALSE(read->state.film_damage.damage_types[0].warp);
}

TEST(EditDocument, NumbersHaveTheirShortestText) {
    // The text is the shortest that gives back the same double. A widened 0.1F therefore needs 17
    // digits, being a different double from 0.1. Plain notation reaches from 0.000001 up to 1e20,
    // exponents take over at 1e-7 and 1e21, and whole numbers in plain notation get ".0".
    const std::pair<double, const char*> cases[] = {
        {0.1F, "0.10000000149011612"},
        {0.001F, "0.0010000000474974514"},
        {1e-7, "1e-7"},
        {0.000001, "0.000001"},
        {1e20, "100000000000000000000.0"},
        {1e21, "1e21"},
        {5000, "5000.0"},
        {std::nan(""), "NaN"},
        {-std::numeric_limits<double>::infinity(), "-Infinity"},
    };
    for (const auto& [number, text] : cases) {
        EditSettings settings;
        settings.crop.rotation = number;
        const std::string document = serializeEditSettings(settings);
        // The comma ends the number, so a longer text with the same beginning does not pass.
        EXPECT_THAT(document, HasSubstr("\"rotation\": " + std::string(text) + ","));
        const double read = deserializeEditSettings(document)->crop.rotation;
        // NaN never equals itself and needs a check of its own.
        EXPECT_TRUE(read == number || (std::isnan(read) && std::isnan(number)));
    }
}

TEST(EditDocument, LimitsThatAreNoNumbersAreTheUsualOnes) {
    EditSettings settings;
    settings.state.overscan.scale.value = 30;
    settings.state.overscan.scale.min = std::nanf("");
    settings.state.overscan.scale.max = std::numeric_limits<float>::infinity();
    // Limits that are NaN or infinite come back as 0 and 100, while the value of 30 stays.
    // Comparisons with a NaN limit would always be false, so clamping to it could not work.
    const auto read = deserializeEditSettings(serializeEditSettings(settings));
    EXPECT_EQ(read->state.overscan.scale.value, 30);
    EXPECT_EQ(read->state.overscan.scale.min, 0);
    EXPECT_EQ(read->state.overscan.scale.max, 100);
}

TEST(EditDocument, RefusesDamagedTexts) {
    const std::string good = serializeEditSettings({});
    // Replaces the first occurrence. If the text is not found, replace throws, so a renamed member
    // cannot silently turn a case into the good document.
    const auto replaced = [&](std::string_view what, std::string_view with) {
        std::string text = good;
        return text.replace(text.find(what), what.size(), with);
    };
    // Besides broken structure, these are numbers of the wrong kind or range: 3000000000 exceeds
    // the 2147483647 of a signed 32-bit integer. The rotations leave the range of a double: 1 with
    // 100 zeros and e308 is 1e408, and 40 zeros before 1e-320 give about 1e-361. The long rows of
    // brackets would exhaust the stack of a reader that recurses without a limit on depth.
    const std::string texts[] = {
        "",
        "{}",
        "[]",
        "5",
        good.substr(0, good.size() / 2),
        good + "x",
        replaced("\"count\": 0", "\"count\": 1.0"),
        replaced("\"enabled\": true", "\"enabled\": 1"),
        replaced("\"id_hash\": 0", "\"id_hash\": -1"),
        replaced("\"print_model\": 200", "\"print_model\": 3000000000"),
        replaced("\"hue\"", "\"Hue\""),
        replaced("\"rotation\": 0.0", "\"rotation\": 0." + std::string(340, '0') + "18446744073709551615"),
        replaced("\"rotation\": 0.0", "\"rotation\": 0." + std::string(40, '0') + "1e-320"),
        replaced("\"rotation\": 0.0", "\"rotation\": 1" + std::string(100, '0') + "e308"),
        replaced("\"rotation\": 0.0", "\"rotation\": 1" + std::string(100, '0') + "e+308"),
        replaced("\"rotation\": 0.0", "\"rotation\": 1e-99999999999999999999"),
        replaced("\"cereal_class_version\": 7,", ""),
        std::string(150000, '[') + std::string(150000, ']'),
        "{\"edit_settings\":" + std::string(150000, '['),
    };
    for (const std::string& text : texts) {
        // A new capture for each text, so an earlier message cannot stand in for a missing one.
        LogCapture log;
        // The message shows 80 characters at most, since some of the texts have 150000 and more.
        EXPECT_FALSE(deserializeEditSettings(text)) << text.substr(0, 80);
        EXPECT_THAT(log.text(), HasSubstr("*ERROR* [Catalog] Failed to deserialize edit settings: "));
    }
}
