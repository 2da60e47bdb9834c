/*
 * Runs the installed program as a child process and judges it by its exit code and the files it
 * leaves. runAndClose() waits in short steps and, between them, lets closeWindowsOf() ask each
 * visible window of that process to close, over the X11 connection of the test itself. The tests
 * write the settings before the start, because the child reads them on its own.
 */
#include "app/Paths.h"
#include "support/TestData.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QProcess>
#include <cstring>
#include <gmock/gmock.h>
#include <memory>
#include <xcb/xcb.h>

// Starts the real program on the test's display and closes its windows as a user does.

using testing::HasSubstr;

namespace {
// XCB hands out replies allocated with malloc that the caller must free. A null reply is fine, as
// the deleter is not called for it.
template <class Reply>
std::unique_ptr<Reply, decltype(&std::free)> owned(Reply* reply) {
    return {reply, &std::free};
}

xcb_atom_t atom(xcb_connection_t* x, const char* name) {
    const auto request = xcb_intern_atom(x, false, static_cast<std::uint16_t>(std::strlen(name)), name);
    return owned(xcb_intern_atom_reply(x, request, nullptr))->atom;
}

bool belongsTo(xcb_connection_t* x, xcb_window_t window, qint64 process) {
    const auto attributes =
        owned(xcb_get_window_attributes_reply(x, xcb_get_window_attributes(x, window), nullptr));
    const auto request = xcb_get_property(x, false, window, atom(x, "_NET_WM_PID"), XCB_ATOM_CARDINAL, 0, 1);
    const auto id = owned(xcb_get_property_reply(x, request, nullptr));
    // A window can vanish between the query and the answers, which then are null. One 32-bit unit
    // was asked for, so any length but 4 means there is no usable process id.
    return attributes && attributes->map_state == XCB_MAP_STATE_VIEWABLE && id &&
           xcb_get_property_value_length(id.get()) == 4 &&
           *static_cast<std::uint32_t*>(xcb_get_property_value(id.get())) == process;
}

void closeWindowsOf(qint64 process) {
    xcb_connection_t* x = qGuiApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(x)).data->root;
    const auto tree = owned(xcb_query_tree_reply(x, xcb_query_tree(x, root), nullptr));
    // Looks only at direct children of the root, where top-level windows are unless a window
    // manager puts frames around them.
    for (int i = 0; i < xcb_query_tree_children_length(tree.get()); ++i) {
        const xcb_window_t window = xcb_query_tree_children(tree.get())[i];
        if (!belongsTo(x, window, process))
            continue;
        // Asks the program to close the window, as a title bar button does, so that its normal
        // shutdown runs.
        xcb_client_message_event_t close{};
        close.response_type = XCB_CLIENT_MESSAGE;
        close.format = 32;
        close.window = window;
        close.type = atom(x, "WM_PROTOCOLS");
        close.data.data32[0] = atom(x, "WM_DELETE_WINDOW");
        xcb_send_event(x, false, window, 0, reinterpret_cast<const char*>(&close));
    }
    xcb_flush(x);
}

/// The exit code, or -1 when the program crashed or had to be killed.
int runAndClose(const QString& program) {
    QProcess process;
    process.setProcessChannelMode(QProcess::ForwardedChannels);
    auto environment = QProcessEnvironment::systemEnvironment();
    // Without a GPU there is nothing to compile at start-up.
    environment.insert(QStringLiteral("OCL_ICD_VENDORS"), QStringLiteral("/none"));
    process.setProcessEnvironment(environment);
    process.start(program, {});
    QElapsedTimer time;
    // Repeated every 200 ms, as windows may appear late or one after another. A program still
    // running after a minute gives -1, and the destructor of QProcess kills it.
    for (time.start(); time.elapsed() < 60'000 && !process.waitForFinished(200);)
        closeWindowsOf(process.processId());
    return process.state() == QProcess::NotRunning && process.exitStatus() == QProcess::NormalExit
               ? process.exitCode()
               : -1;
}

QString installedProgram() {
    return QCoreApplication::applicationDirPath() + QStringLiteral("/orvitone");
}
} // namespace

TEST(StartUp, KeepsWhatItCouldNotReadAndSavesTheRest) {
    const std::string damaged = R"({"orvitone preferences": {"cereal_class_version": 1, "ui": {}}})";
    writeFile(settingsFilePath(), damaged);
    ASSERT_EQ(runAndClose(installedProgram()), 0);
    // The unreadable file is kept byte for byte under another name, and a new one takes its place.
    EXPECT_EQ(readFile(settingsFilePath() + ".bad"), damaged);
    EXPECT_THAT(readFile(settingsFilePath()), HasSubstr("\"preset sorting\": \"name_ascending\""));
    EXPECT_THAT(readFile(lifecycleFilePath()), HasSubstr("\"1.1.0\""));
}

TEST(StartUp, MissingResourcesEndItAndLeaveTheSettings) {
    const std::string stored = "not even settings";
    writeFile(settingsFilePath(), stored);
    const std::filesystem::path copy = testDataDir() / "installed/orvitone";
    std::filesystem::create_directories(copy.parent_path() / "Contents/Resources");
    // The copy has a resources folder beside it, but an empty one.
    std::filesystem::copy_file(installedProgram().toStdString(), copy);
    EXPECT_EQ(runAndClose(QString::fromStdString(copy)), 1);
    // Not even moved aside: the program ended before it touched them.
    EXPECT_EQ(readFile(settingsFilePath()), stored);
}

TEST(StartUp, AnUnwritableHomeDoesNotKeepItFromStarting) {
    const QByteArray home = qgetenv("XDG_DATA_HOME");
    // Not a folder, so nothing can be created below it, whatever rights the user has.
    qputenv("XDG_DATA_HOME", "/dev/null");
    EXPECT_EQ(runAndClose(installedProgram()), 0);
    // Put back because later children inherit this environment.
    qputenv("XDG_DATA_HOME", home);
}
