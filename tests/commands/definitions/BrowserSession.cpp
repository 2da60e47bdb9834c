/*
 * Plays a user at the browser window: it sets up a known folder, catalog and UI state, presses
 * keys, chooses from menus and answers dialogs. Keys, commands and menu choices end in settle(),
 * so the caller meets a model that has caught up. A timer started in the constructor hands modal
 * dialogs to answer(), which can thus work while the action that opened them is still waiting.
 * describe() turns the outcome into a text that can be compared across resets.
 */
#include "commands/definitions/BrowserSession.h"

#include "app/BackgroundWorkers.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "states/Profiles.h"
#include "support/ProgramWindow.h"
#include "support/TestData.h"
#include "support/UIState.h"
#include "support/UserActions.h"

#include <QCheckBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <opencv2/imgcodecs.hpp>
#include <sstream>

using namespace std::chrono_literals;

namespace {
/// The entry at the end of a path such as "Set Rating/★★".
QAction* findEntry(const QWidget& menu, const QString& path) {
    // Takes the path apart from the left: "Set Rating" is found in this menu, then the rest is
    // looked up in its submenu. Titles have to match in full, so "Edit" doesn't find "Edit 2
    // Images". The result is null if a title is missing.
    const QString title = path.section(u'/', 0, 0);
    for (QAction* entry : menu.actions())
        if (entry->text() == title)
            return path.contains(u'/') ? findEntry(*entry->menu(), path.section(u'/', 1)) : entry;
    return nullptr;
}

// A missing entry ends this function alone, so chooseFrom() still closes its menu afterwards. The
// state is checked too, because triggering a disabled action does nothing and would go unnoticed
// here.
void trigger(const QWidget& menu, const QString& path) {
    QAction* const entry = findEntry(menu, path);
    ASSERT_TRUE(entry) << path.toStdString() << " is not in " << entriesOf(menu).join(u", ").toStdString();
    EXPECT_TRUE(entry->isEnabled() && entry->isVisible()) << path.toStdString();
    entry->trigger();
}

std::string nameOf(const std::string& path) {
    return std::filesystem::path(path).filename();
}
} // namespace

// The exposure serves as a mark by which the tests tell one set of edits from another.
EditSettings editsWithExposure(float exposure) {
    EditSettings edits;
    edits.state = orvitone::makeDefaultState();
    edits.state.vignette_options.exposure.value = exposure;
    return edits;
}

BrowserSession::BrowserSession()
    : window(programWindow())
    , grid(*window.findChild<BrowserImageList*>()) {
    m_notices = UIStateService::instance().notificationSubject.subscribe(
        [this](const std::string& notice) { notices.push_back(notice); });
    // A modal dialog runs its own event loop and holds up the code that opened it. The timer still
    // fires in that loop, so the dialog gets its answer from there.
    QObject::connect(&m_answers, &QTimer::timeout, [this] {
        if (QWidget* const dialog = QApplication::activeModalWidget())
            answer(*dialog);
    });
    m_answers.start(2);
    showActive(window);
    reset();
}

BrowserSession::~BrowserSession() {
    if (!EditManager::instance().contexts().empty())
        EditManager::instance().finalizeEdit(false);
    UIStateService::instance().switchToBrowser();
    // Background work must not reach into the next test, so the session ends when the workers are
    // idle, or fails after a minute.
    EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
}

void BrowserSession::reset() {
    if (!EditManager::instance().contexts().empty())
        EditManager::instance().finalizeEdit(false);
    // Counts across all sessions of the process, so each reset gets a folder, and with it picture
    // paths, that the catalog hasn't met in this run.
    static int number = 0;
    folder = testDataDir() / ("photos " + std::to_string(++number));
    std::filesystem::create_directories(folder);
    // cv::Mat takes rows before columns, so the pictures are 60 wide and 40 high.
    for (const char* name : {"a.png", "b.png", "c.png"})
        cv::imwrite(file(name), cv::Mat(40, 60, CV_8UC3, cv::Scalar(60, 90, 180)));

    for (const ProjectListItem& project : catalog.listProjects())
        catalog.deleteProject(project.id);
    // Gives each place for edits its own value: a.png has 0.1 in the folder and 0.2 in Alps, and
    // the copied settings have 0.3. b.png has none and reads as 0. A wrong source or target of a
    // command thus shows in the numbers.
    const std::string a = catalog.getOrCreateEntryId(file("a.png"));
    catalog.saveEditState(a, editsWithExposure(0.1F));
    alps = catalog.createProject("Alps");
    slots = catalog.addToProject(alps, {a, catalog.getOrCreateEntryId(file("b.png"))}, false);
    catalog.saveProjectEditState(slots[0], editsWithExposure(0.2F));
    EditManager::instance().copySettings(editsWithExposure(0.3F));

    UIState& ui = writableUiState();
    // Wipes the current folder as well, so showFolder() has to come after this.
    ui = {};
    ui.browser.directory.foldersMode = foldersMode::all;
    ui.browser.sorting.mode = sortingMode::nameAscending;
    showFolder();
    // Cleared after showFolder(), so that nothing raised during the setup appears in describe().
    dialogs.clear();
    notices.clear();
    text.clear();
    accepts = true;
    ticks = false;
}

void BrowserSession::showFolder() {
    UIStateService::instance().change([this](UIState& ui) {
        ui.browser.panels.function = functionPage::folders;
        ui.browser.directory.current = folder;
    });
    settle();
}

void BrowserSession::showProject(const std::string& id) {
    UIStateService::instance().change([&](UIState& ui) {
        ui.browser.panels.function = functionPage::projects;
        ui.browser.projects.selectedId = id;
    });
    settle();
}

// Needs a settled list: at() throws if an index lies beyond the pictures listed now.
void BrowserSession::select(const std::vector<std::size_t>& places) {
    std::vector<std::string> keys;
    for (const std::size_t place : places)
        keys.push_back(model.visibleItems.at(place));
    model.setSelection(keys);
}

void BrowserSession::settle() {
    // Lets queued events run first, as the model might otherwise look current before it has heard
    // of the change. The wait at the end does the same for what follows from the finished reading.
    QTest::qWait(1);
    EXPECT_TRUE(QTest::qWaitFor([&] { return model.isCurrent() && !model.isReading(); }, 60'000));
    QTest::qWait(1);
}

void BrowserSession::run(const std::string& command, const CommandArgs& args) {
    CommandManager::instance().execute(command, args);
    settle();
}

void BrowserSession::press(int key, Qt::KeyboardModifiers modifiers) {
    showActive(window); // a dialog may have had the keyboard
    QTest::keyClick(&window, static_cast<Qt::Key>(key), modifiers);
    settle();
}

void BrowserSession::chooseFrom(QWidget* widget, const QString& entry) {
    ASSERT_TRUE(widget);
    // Set up before the event is sent, because a menu may hold sendEvent() until it closes.
    // Triggering an entry from code doesn't close the menu, so that is done by hand.
    whenOpened([&](QWidget& menu) {
        trigger(menu, entry);
        menu.close();
    });
    const QPoint place = widget->rect().center();
    QContextMenuEvent event(QContextMenuEvent::Mouse, place, widget->mapToGlobal(place));
    QApplication::sendEvent(widget, &event);
    settle();
}

void BrowserSession::chooseFromMenuBar(const QString& menu, const QString& entry) {
    QMenu* const opened = findEntry(*window.findChild<QMenuBar*>(), menu)->menu();
    // The menu isn't really opened, so the signal is sent in its place for anything that brings
    // the entries up to date just before they show.
    Q_EMIT opened->aboutToShow();
    trigger(*opened, entry);
    settle();
}

void BrowserSession::answer(QWidget& dialog) {
    // Used for one dialog and emptied before the call, so the function may set a successor for the
    // next dialog. A dialog handled this way isn't recorded in dialogs.
    if (inDialog)
        return std::exchange(inDialog, nullptr)(dialog);
    QStringList texts{dialog.windowTitle().isEmpty() ? dialog.objectName() : dialog.windowTitle()};
    // A file dialog gets its name through selectFile(), and its own labels and fields are left out
    // of the record.
    if (auto* const files = qobject_cast<QFileDialog*>(&dialog)) {
        files->selectFile(text);
    } else {
        for (const QLabel* label : dialog.findChildren<QLabel*>())
            if (label->isVisible() && !label->text().isEmpty())
                texts << label->text();
        for (QCheckBox* box : dialog.findChildren<QCheckBox*>()) {
            texts << box->text();
            box->setChecked(ticks);
        }
        for (QLineEdit* line : dialog.findChildren<QLineEdit*>()) {
            // Records the proposed text before it is replaced. With an empty text the proposal
            // stays.
            texts << line->text();
            if (!text.isEmpty())
                line->setText(text);
        }
    }
    dialogs << texts.join(u'|');
    // Called by name, as the dialog is known here just as a QWidget. It comes after the record is
    // complete, since the dialog may be gone afterwards.
    QMetaObject::invokeMethod(&dialog, accepts ? "accept" : "reject");
}

// Gives 0 without saved edits, so a picture with no edits and one with an exposure of 0 look
// alike.
float BrowserSession::exposureOf(const std::string& path, const std::string& slot) const {
    const auto edits = catalog.loadSavedEdits(path, slot);
    return edits ? edits->state.vignette_options.exposure.value : 0;
}

std::string BrowserSession::describe() const {
    std::ostringstream out;
    const UIState::Browser& ui = uiState().browser;
    // Whatever changes from one reset to the next must stay out of the text, or equal outcomes
    // would differ. So the current folder appears as 0 or 1, for whether it is the session's own,
    // and projects appear by name and not by id.
    out << uiState().workspace << "\npanel " << ui.panels.function << ", last " << ui.panels.lastFunction
        << ", status bar " << ui.panels.statusBar << "\nfolder " << (ui.directory.current == folder)
        << ", hidden folders " << ui.directory.hiddenFolders << "\nfavorites";
    // Cuts off the running number of the folder: "photos 12" and "photos 13" both become "photos".
    for (const std::string& favorite : ui.directory.favorites)
        out << ' ' << nameOf(favorite).substr(0, 6);
    out << "\nsquare " << ui.grid.square << ", info " << ui.grid.showInfo << ", edits " << ui.previewEdits
        << "\nratings";
    for (const bool shown : ui.filter.ratingFilter)
        out << ' ' << shown;

    const auto describeItems = [&](const char* name, const std::vector<std::string>& keys) {
        // A key that the model can't resolve appears as "?", so a stale selection shows up in the
        // comparison.
        out << '\n' << name;
        for (const std::string& key : keys)
            out << ' ' << nameOf(model.findItem(key) ? model.findItem(key)->path : "?");
    };
    describeItems("listed", model.visibleItems);
    describeItems("selected", model.selection);
    // d.png is missing in most scenes, but it is asked for in all of them, so that a file that
    // turns up or vanishes is noticed.
    for (const char* name : {"a.png", "b.png", "c.png", "d.png"})
        out << '\n'
            << name << ' ' << std::filesystem::exists(file(name)) << ", rating " << ratingOf(file(name))
            << ", edits " << exposureOf(file(name));
    for (const ProjectListItem& project : catalog.listProjects()) {
        out << "\nproject " << project.name << (project.id == ui.projects.selectedId ? " (selected)" : "");
        for (const ProjectEntryRow& row : catalog.listProjectEntries(project.id))
            out << ' ' << row.filename << ' ' << exposureOf({}, row.project_entry_id);
    }
    EditManager& editor = EditManager::instance();
    // Stands at 0.3 after a reset, so a copy command shows here as another value.
    out << "\ncopied " << editor.copiedSettings().state.vignette_options.exposure.value << "\nin the editor";
    for (const EditContext& context : editor.contexts())
        out << ' ' << nameOf(context.path) << ' ' << context.settings.state.vignette_options.exposure.value;
    out << "\ndialogs " << dialogs.join(u"; ").toStdString() << "\nnotices";
    for (const std::string& notice : notices)
        out << ' ' << notice;
    return out.str();
}
