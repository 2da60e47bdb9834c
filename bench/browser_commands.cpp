/*
 * Measures commands in a real browser window, each from its start until its act signal has come
 * and one more round of events is done. Browser opens a folder of links to a single photograph and
 * offers a selection, a key press and a direct call; the bench functions select pictures and then
 * repeat one command, with fresh input where a repetition would otherwise change nothing. They
 * share the catalog, so benchBin first removes the projects that benchProjects left.
 */
#include "Bench.h"
#include "Photo.h"
#include "app/CommandKeys.h"
#include "catalog/BrowserFoldersModel.h"
#include "engine/EditManager.h"
#include "program/OrvitoneApp.h"
#include "support/Program.h"
#include "ui/MainWindow.h"
#include "ui/browser/BrowserWorkspace.h"
#include "ui/dialogs/Dialogs.h"

#include <QKeyEvent>
#include <filesystem>

// What the browser's commands take in a folder of 10,000 photographs, from the key to the end of the GUI
// thread's work. It needs a display: xvfb-run will do.

using namespace ck::browser;

namespace {
constexpr int photoCount = 10'000;

class Browser {
public:
    explicit Browser(const QTemporaryDir& folder) {
        const std::string photo = writePhoto(folder, {1500, 1000});
        const std::string photos = folder.filePath(QStringLiteral("photos")).toStdString();
        std::filesystem::create_directory(photos);
        for (int i = 0; i < photoCount; ++i)
            std::filesystem::create_symlink(photo, photos + "/" + std::to_string(i) + ".jpg");

        m_window.show();
        m_window.addScreen(new BrowserWorkspace, {workspace::browser});
        m_window.initialize();
        m_window.activateWindow();
        UIStateService::instance().change([&](UIState& ui) { ui.browser.directory.current = photos; });
        // The listing is ready only if all links are there and the reading is over; before that a
        // selection could ask for items that don't exist yet.
        while (!m_window.isActiveWindow() || m_model.visibleItems.size() < photoCount || m_model.isReading())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    // The count must not exceed the visible items, or the copy would run past their end. It
    // returns the paths in the order shown.
    std::vector<std::string> select(std::ptrdiff_t count) {
        std::vector<std::string> selected(m_model.visibleItems.begin(), m_model.visibleItems.begin() + count);
        m_model.setSelection(selected);
        // Work that follows from the selection is done here, so that it doesn't count for the
        // command measured next.
        QCoreApplication::processEvents();
        return selected;
    }
    // The name must be that of the command which the key triggers, since the wait ends only with
    // that command's signal.
    void press(int key, Qt::KeyboardModifiers modifiers, const char* command) {
        awaitEnd(command, [&] {
            QKeyEvent event(QEvent::KeyPress, key, modifiers);
            QCoreApplication::sendEvent(&m_window, &event);
        });
    }
    void run(const char* command, const CommandArgs& args) {
        awaitEnd(command, [&] { CommandManager::instance().execute(command, args); });
    }

private:
    template <class Start>
    void awaitEnd(const char* command, Start start) {
        bool ended = false;
        // Connected before the start, as the command may act within the call that starts it.
        const auto connection =
            QObject::connect(CommandManager::instance().find(command), &Command::act, [&] { ended = true; });
        // Starts once; if the command has ended by then, the loop body doesn't run at all.
        for (start(); !ended;)
            QCoreApplication::processEvents();
        QCoreApplication::processEvents(); // paints
        // The connected function refers to a local variable, so it must not outlive this call.
        QObject::disconnect(connection);
    }

    MainWindow m_window;
    BrowserFoldersModel& m_model = browserFoldersModel();
};

void benchRatings(const Bench& bench, Browser& browser) {
    const auto rate = [&, stars = 0]() mutable {
        // Goes 1, 2, 3, 4, 5 and back to 1, so each run gives another rating than the one before
        // and has something to store.
        stars = stars % 5 + 1;
        browser.press(Qt::Key_0 + stars, Qt::ControlModifier,
                      grid::SetRating.at(static_cast<std::size_t>(stars)));
    };
    browser.select(1);
    bench.run("rate one picture", rate);
    browser.select(1000);
    bench.run("rate 1,000 pictures", rate);
    browser.select(1);
    bench.run("switch a rating filter",
              [&] { browser.press(Qt::Key_3, Qt::ControlModifier | Qt::AltModifier, grid::FilterRating_3); });
}

void benchEdits(const Bench& bench, Browser& browser) {
    EditSettings edits;
    EditManager::instance().copySettings(edits);
    browser.select(1000); // lets the command know
    bench.run("paste edits to 1,000 pictures", [&] {
        // Another rotation each time, or the pictures would already have the settings that are
        // pasted.
        ++edits.crop.rotation;
        EditManager::instance().copySettings(edits);
        browser.press(Qt::Key_V, Qt::ControlModifier | Qt::ShiftModifier, clip::Paste);
    });
}

void benchProjects(const Bench& bench, Browser& browser) {
    Catalog& catalog = catalogInstance();
    browser.select(1000);
    std::string project;
    // Also runs untimed after each measurement, so every run adds to a project that doesn't have
    // the pictures yet.
    const auto addProject = [&] {
        project = catalog.createProject("Project");
        // The first pictures of a project would open its panel.
        catalog.addToProject(project, {catalog.getOrCreateEntryId("/photo.jpg")}, false);
    };
    addProject();
    bench.run(
        "add 1,000 pictures to a project",
        [&] { browser.run(catalog::Add_SelectedFiles_To_ContextProject, {.project = project}); }, addProject);
}

/// Cancels the question as soon as it is shown.
class Refusal : public QObject {
    // Installed on the application, so it sees the events of all its objects. It runs before the
    // dialog handles its own Show event; the queued call rejects the dialog only when the event
    // loop gets to it, and returning false lets the event through.
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (auto* const dialog = qobject_cast<ConfirmDialog*>(watched);
            dialog && event->type() == QEvent::Show)
            QMetaObject::invokeMethod(dialog, &QDialog::reject, Qt::QueuedConnection);
        return false;
    }
};

void benchBin(const Bench& bench, Browser& browser) {
    Catalog& catalog = catalogInstance();
    std::vector<std::string> entries;
    for (const std::string& path : browser.select(1000))
        entries.push_back(catalog.getOrCreateEntryId(path));
    // Afterwards the pictures are in exactly the 20 projects created below.
    for (const ProjectListItem& project : catalog.listProjects())
        catalog.deleteProject(project.id);
    for (int i = 0; i < 20; ++i)
        catalog.addToProject(catalog.createProject("Project " + std::to_string(i)), entries, false);
    // The first 200 of the 1,000 that were added, so each of them is in all 20 projects. As the
    // question is refused, they stay for the next run.
    browser.select(200);
    Refusal refusal;
    qApp->installEventFilter(&refusal);
    bench.run("ask before 200 pictures of 20 projects go to the bin", [&] {
        browser.run(grid::MoveToTrash_Contextual, {.selection = BrowserSelection::fromModel()});
    });
}
} // namespace

int main(int argc, char** argv) {
    const TestProgram<OrvitoneApp> program(argc, argv);
    const QTemporaryDir folder;
    Browser browser(folder);
    // A kilobyte for each photograph, 10,240,000 bytes in all.
    const Bench bench(photoCount * 1024);
    benchRatings(bench, browser);
    benchEdits(bench, browser);
    benchProjects(bench, browser);
    benchBin(bench, browser);
}
