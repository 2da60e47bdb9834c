/*
 * Makes ICC profiles in memory, embeds them in JPEGs and shows these to IccProfileManager objects,
 * to pin how profiles are named, kept, recalled and refused. A profile is named by its description
 * unless different bytes already hold that name. A chosen one is also written to disk under its
 * hash, and a new manager, standing for a new start of the program, finds it there. Displays and
 * screen names come from callbacks given to the constructor, so the tests don't depend on the real
 * screens.
 */
#include "imageio/IccProfiles.h"

#include "app/Files.h"
#include "app/Paths.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <gmock/gmock.h>
#include <lcms2.h>

using testing::ElementsAre;

namespace {
enum class Kind { Rgb, Grey };

// Little CMS puts the creation time into the header, so two calls with the same description may
// return different bytes. Tests that need equal bytes keep one result and copy it.
QByteArray profileBytes(const char* description, Kind kind = Kind::Rgb) {
    cmsToneCurve* curve = cmsBuildGamma(nullptr, 2.2);
    cmsHPROFILE profile =
        kind == Kind::Rgb ? cmsCreate_sRGBProfile() : cmsCreateGrayProfile(cmsD50_xyY(), curve);
    // The grey profile keeps its own copy of the curve, and cmsWriteTag copies the text, so both
    // can be freed before the profile is saved.
    cmsFreeToneCurve(curve);
    cmsMLU* text = cmsMLUalloc(nullptr, 1);
    cmsMLUsetASCII(text, "en", "US", description);
    cmsWriteTag(profile, cmsSigProfileDescriptionTag, text);
    cmsMLUfree(text);
    cmsUInt32Number size = 0;
    // Without a buffer this call only reports the size needed; the second one fills the buffer.
    cmsSaveProfileToMem(profile, nullptr, &size);
    QByteArray bytes(size, 0);
    cmsSaveProfileToMem(profile, bytes.data(), &size);
    cmsCloseProfile(profile);
    return bytes;
}

std::string pictureWith(const QByteArray& profile) {
    const std::string path = writePicture("profile.jpg", gradient({8, 8}, CV_8UC3));
    embedProfile(path, profile);
    return path;
}

// Has no displays and no screen names, which leaves the built-in profiles and those met in
// pictures.
IccProfileManager managerWithout() {
    const auto nothing = [] { return std::string(); };
    return IccProfileManager({[] { return QList<DisplayIccProfile>(); }, nothing, nothing});
}
// ElementsAre compares in sequence, so this pins the order of the list too.
const auto builtinNames =
    ElementsAre("sRGB IEC61966-2.1", "Adobe RGB (1998)", "ProPhoto RGB", "Display P3", "Beta RGB");
} // namespace

TEST(IccProfiles, BuiltInOnesAreDescribedAsListed) {
    const IccProfileManager manager = managerWithout();
    EXPECT_THAT(manager.profileNames(), builtinNames);
    for (const std::string& name : manager.profileNames()) {
        char description[64] = {};
        // Reads the description out of the profile itself, so that a listed name can't drift from
        // the file behind it.
        cmsGetProfileInfoASCII(manager.findProfile(name).get(), cmsInfoDescription, "en", "US", description,
                               64);
        EXPECT_EQ(description, name);
    }
    EXPECT_EQ(manager.defaultProfile(), manager.findProfile(IccProfileManager::defaultProfileName()));
}

TEST(IccProfiles, AnImagesProfileIsKeptOnceByItsDescription) {
    IccProfileManager manager = managerWithout();
    const std::string path = pictureWith(profileBytes("My Scanner"));
    // With false the profile is only read and named; the manager doesn't take it into its list.
    EXPECT_EQ(manager.profileFromImage(path, false).name, "My Scanner");
    EXPECT_FALSE(manager.findProfile("My Scanner"));

    manager.profileFromImage(path, true);
    const IccProfile kept = manager.findProfile("My Scanner");
    ASSERT_TRUE(kept);
    manager.profileFromImage(path, true);
    // The same handle must come back, not a second copy opened from the same bytes. Five built-in
    // names and this one make six.
    EXPECT_EQ(manager.findProfile("My Scanner"), kept);
    EXPECT_EQ(manager.profileNames().size(), 6U);
    EXPECT_EQ(manager.profileNames().front(), "My Scanner");

    // This profile has sRGB colours under a built-in name. It counts as the built-in one and adds
    // no entry, unlike the pictures' own profiles in the next test.
    EXPECT_EQ(manager.profileFromImage(pictureWith(profileBytes("Beta RGB")), true).name, "Beta RGB");
    EXPECT_EQ(manager.profileNames().size(), 6U);
}

TEST(IccProfiles, OtherProfilesOfTheSameDescriptionAreKeptApart) {
    IccProfileManager manager = managerWithout();
    const QByteArray first = profileBytes("Monitor");
    // Differs from the first in one header byte, with the same colours and description, so only a
    // comparison of the bytes can tell the two apart.
    QByteArray second = first;
    second[24] = static_cast<char>(second[24] + 1); // the year it was made in
    EXPECT_EQ(manager.profileFromImage(pictureWith(first), true).name, "Monitor");
    const ImageProfile other = manager.profileFromImage(pictureWith(second), true);
    EXPECT_EQ(other.description, "Monitor");
    EXPECT_TRUE(manager.findProfile(other.name));
    EXPECT_NE(manager.findProfile(other.name), manager.findProfile("Monitor"));
    // The first bytes still lead to the first name after the second profile has come in. Five
    // built-in ones and two of these make seven.
    EXPECT_EQ(manager.profileFromImage(pictureWith(first), true).name, "Monitor");
    EXPECT_EQ(manager.profileNames().size(), 7U);
}

TEST(IccProfiles, AChosenOneIsFoundByItsContentAfterAStart) {
    const std::string name = "Scanner";
    const QByteArray chosen = profileBytes(name.c_str());
    QByteArray other = chosen;
    other[24] = static_cast<char>(other[24] + 1);
    // Shows the manager a picture with this profile and returns the name it is kept under.
    const auto meet = [](IccProfileManager& manager, const QByteArray& bytes) {
        return manager.profileFromImage(pictureWith(bytes), true).name;
    };
    const auto describe = [](IccProfileManager& manager, const std::string& profile) {
        std::array<cmsUInt8Number, 16> id{};
        // Stores the digest of the content in the header, where the next call reads it; in the
        // other order the ID would not be computed yet.
        cmsMD5computeID(manager.findProfile(profile).get());
        cmsGetHeaderProfileID(manager.findProfile(profile).get(), id.data());
        return id;
    };

    IccProfileManager first = managerWithout();
    const SourceSettings stored = first.chooseProfile(meet(first, chosen));
    EXPECT_EQ(stored.icc_profile, name);
    const std::string kept = chosenIccProfilesDir() + "/" + stored.icc_hash + ".icc";
    EXPECT_EQ(readFile(kept), chosen.toStdString());
    // A built-in profile is stored by name alone, without a hash.
    EXPECT_EQ(first.chooseProfile("Display P3"), SourceSettings{"Display P3"});

    // Whatever is met before it.
    IccProfileManager second = managerWithout();
    // The other profile takes the plain name first, so the recalled one has to be kept under a
    // different name. The IDs below show that it has the chosen content.
    EXPECT_EQ(meet(second, other), name);
    SourceSettings recalled = stored;
    second.recallProfile(recalled);
    EXPECT_EQ(recalled.icc_hash, stored.icc_hash);
    EXPECT_EQ(describe(second, recalled.icc_profile), describe(first, name));
    EXPECT_NE(describe(second, recalled.icc_profile), describe(second, name));

    // Neither a damaged one nor another of its name takes its place, until an image brings it again.
    writeFile(kept, other.toStdString());
    // The kept file now holds bytes that don't match the hash in its name. Recalling must report a
    // fault and find nothing, although a profile called Scanner is present.
    IccProfileManager third = managerWithout();
    meet(third, other);
    recalled = stored;
    third.recallProfile(recalled);
    EXPECT_FALSE(third.findProfile(recalled.icc_profile));
    EXPECT_NE(third.faultOf(recalled.icc_profile), "");
    meet(third, chosen);
    third.recallProfile(recalled);
    EXPECT_EQ(third.faultOf(recalled.icc_profile), "");
    // By now the right bytes have replaced the damaged ones on disk.
    EXPECT_EQ(readFile(kept), chosen.toStdString());

    // Old edits have the name alone.
    IccProfileManager fourth = managerWithout();
    SourceSettings old{name};
    fourth.recallProfile(old);
    // Without a hash and with no such profile met, the settings stay as they were. Once a picture
    // brings the profile, recalling adds the hash, as if it had been chosen now.
    EXPECT_EQ(old, SourceSettings{name});
    meet(fourth, chosen);
    fourth.recallProfile(old);
    EXPECT_EQ(old, stored);
}

TEST(IccProfiles, ProfilesThatDoNotFitAnRgbPictureCountAsNone) {
    IccProfileManager manager = managerWithout();
    // Among these are a valid profile for grey pictures and 200 bytes that are no profile at all.
    // None may enter the list.
    for (const QByteArray& bytes :
         {profileBytes("Dot Gain", Kind::Grey), profileBytes(""), QByteArray(200, 'x')})
        EXPECT_EQ(manager.profileFromImage(pictureWith(bytes), true).name, "");
    EXPECT_EQ(manager.profileFromImage(writePicture("none.jpg", gradient({8, 8}, CV_8UC3)), true).name, "");
    EXPECT_THAT(manager.profileNames(), builtinNames);
}

TEST(IccProfiles, TheMainWindowsScreenChoosesTheDisplayProfile) {
    QList<DisplayIccProfile> displays = {{QStringLiteral("DP-1"), profileBytes("a")},
                                         {QStringLiteral("damaged HDMI"), "x"},
                                         {QStringLiteral("HDMI-1"), profileBytes("b")},
                                         {QStringLiteral("HDMI-2"), profileBytes("c")}};
    // Matches only part of a display's name. The damaged entry contains it as well and comes
    // earlier, but has no usable profile and must be passed over.
    std::string screen = "HDMI";
    int asked = 0;
    IccProfileManager manager({[&] {
                                   ++asked;
                                   return displays;
                               },
                               [] { return "DP-1"; }, [&] { return screen; }});
    // Until the first reload the default profile stands in, and the displays aren't asked.
    EXPECT_EQ(manager.currentDisplayProfile(), manager.defaultProfile());
    EXPECT_EQ(asked, 0);

    manager.reloadDisplayProfiles();
    const IccProfile first = manager.currentDisplayProfile();
    EXPECT_NE(first, manager.defaultProfile());
    screen = "DP";
    const IccProfile primary = manager.currentDisplayProfile();
    EXPECT_NE(primary, first);
    screen = "unknown";
    // A screen that matches no display falls back to the primary one, DP-1.
    EXPECT_EQ(manager.currentDisplayProfile(), primary);
    // Changes of screen are answered from the profiles already loaded; only a reload asks the
    // displays again.
    EXPECT_EQ(asked, 1);

    // A conversion may still run with a profile whose display is gone.
    displays.clear();
    manager.reloadDisplayProfiles();
    EXPECT_EQ(manager.currentDisplayProfile(), manager.defaultProfile());
    // The copy held here keeps the handle open after the manager has dropped it.
    EXPECT_EQ(cmsGetColorSpace(first.get()), cmsSigRgbData);
}
