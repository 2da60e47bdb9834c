/*
 * Tests what the app asks of the desktop: the ICC profiles of the displays and opening a folder in
 * the file manager. The first test needs a real X11 connection and puts a profile on the root
 * window itself. The last one puts its own xdg-open in front of the system's and reads back what
 * it was given.
 */
#include "app/Platform.h"

#include "app/Files.h"
#include "support/LogCapture.h"

#include <QGuiApplication>
#include <QScreen>
#include <gmock/gmock.h>
#include <unistd.h>
#include <xcb/xcb.h>

using testing::HasSubstr;

TEST(DisplayProfiles, ReadsThePropertyOfTheRootWindow) {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    ASSERT_TRUE(x11);
    xcb_connection_t* connection = x11->connection();
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    const std::string name = "_ICC_PROFILE";
    // xcb replies are allocated with malloc, so the caller must release them with free.
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
        xcb_intern_atom_reply(
            connection,
            xcb_intern_atom(connection, false, static_cast<std::uint16_t>(name.size()), name.c_str()),
            nullptr),
        &std::free);
    // 9 characters, a null and 11 more make 21. The length is given because the null would
    // otherwise end the text.
    const QByteArray profile("a profile\0with a null", 21);
    xcb_change_property(connection, XCB_PROP_MODE_REPLACE, root, atom->atom, XCB_ATOM_CARDINAL, 8,
                        static_cast<std::uint32_t>(profile.size()), profile.constData());
    const auto profiles = findDisplayIccProfiles();
    // Deleted before the checks, so that a failed one leaves no profile on the root window. The
    // last check relies on it too.
    xcb_delete_property(connection, root, atom->atom);

    ASSERT_EQ(profiles.size(), 1);
    EXPECT_EQ(profiles[0].name, QGuiApplication::primaryScreen()->name());
    EXPECT_EQ(profiles[0].data, profile);
    EXPECT_TRUE(findDisplayIccProfiles().isEmpty());
}

TEST(DisplayProfiles, LeavesOutUnusableSizes) {
    const LogCapture log;
    // The limit lies between 19,999,999 and 20,000,000 bytes: the first is taken, the second
    // refused. An empty profile is refused with a message of its own.
    const auto profiles = findDisplayIccProfiles({{QStringLiteral("none"), {}},
                                                  {QStringLiteral("largest"), QByteArray(19'999'999, 'x')},
                                                  {QStringLiteral("larger"), QByteArray(20'000'000, 'x')}});
    ASSERT_EQ(profiles.size(), 1);
    EXPECT_EQ(profiles[0].name, QStringLiteral("largest"));
    EXPECT_THAT(log.text(), HasSubstr("No ICC profile assigned to display: none"));
    EXPECT_THAT(log.text(), HasSubstr("Invalid ICC profile file size for display: larger"));
}

TEST(RevealInExplorer, OpensTheFolderWithoutAShell) {
    // A shell would split this name at the spaces and run what is in the brackets.
    const std::filesystem::path folder = testDataDir() / "a $(folder) 'of' mine";
    writeFile(folder / "photo.jpg", "");
    const std::filesystem::path opener = testDataDir() / "bin/xdg-open";
    const std::filesystem::path opened = testDataDir() / "opened";
    // The script writes to another name and then renames, so the loop below can't find a
    // half-written file.
    writeFile(opener, "#!/bin/sh\nprintf %s \"$*\" > '" + opened.string() + ".part'\nmv '" + opened.string() +
                          ".part' '" + opened.string() + "'\n");
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);

    const QByteArray path = qgetenv("PATH");
    // The first folder in PATH wins, so this opener is found before an installed one.
    qputenv("PATH", (opener.parent_path().string() + ":").c_str() + path);
    revealInExplorer((folder / "photo.jpg").string());
    qputenv("PATH", path);
    // The opener runs in a process of its own; this waits up to 500 times 10 ms, or 5 seconds.
    for (int i = 0; i < 500 && !std::filesystem::exists(opened); ++i)
        usleep(10'000);
    // The opener was given the folder, not the photo, and as it stands.
    EXPECT_EQ(readFile(opened), folder.string());
}
