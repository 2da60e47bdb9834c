/*
 * Uses the program from inside its own event loop, with weighted random actions on widgets,
 * commands and photo files. act() plans its next call before it does anything, so the actions go
 * on inside the nested loops of dialogs and menus. The choices come from one seeded generator, and
 * lists of files and commands are sorted before a pick, so that a seed leads to similar choices.
 * Edits reported as final are remembered with their hash and compared with the catalog once the
 * command that applies them has run; a mismatch aborts the process.
 */
#include "random_use/RandomUser.h"

#include "app/CommandKeys.h"
#include "app/GuiWait.h"
#include "app/Hash.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "presets/EditDocument.h"

#include <QApplication>
#include <QDropEvent>
#include <QFileDialog>
#include <QFileOpenEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QTest>
#include <QThread>
#include <QTimer>
#include <QUrl>
#include <QWheelEvent>
#include <filesystem>
#include <iostream>
#include <numeric>

namespace fs = std::filesystem;
using namespace std::string_literals;

namespace {
/// Long enough for whatever a dialog does by itself.
constexpr int patienceWithDialogs = 300;
// With more files than this, changeFiles() only deletes, which keeps its copies from piling up.
constexpr std::size_t maxPhotos = 250;

std::string describe(const QWidget& widget) {
    return widget.metaObject()->className() + " "s + widget.objectName().toStdString();
}

// inherits() compares whole class names along the chain of base classes, so "Slider" does not
// match QSlider.
bool isControl(const QWidget& widget) {
    for (const char* name : {"QAbstractButton", "QComboBox", "QLineEdit", "Slider", "BaseListItem", "QMenu"})
        if (widget.inherits(name))
            return true;
    return false;
}

// Sorted because a directory is listed in no fixed order, and a random index would then mean
// another file in each run.
std::vector<fs::path> filesBelow(const std::string& folder) {
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file())
            files.push_back(entry.path());
    std::ranges::sort(files);
    return files;
}
} // namespace

// Appends to the log, since one process after another writes to the same file. The first action
// waits for the event loop.
RandomUser::RandomUser(unsigned seed, std::string photos, const std::string& log)
    : m_random(seed)
    , m_photos(std::move(photos))
    , m_log(log, std::ios::app) {
    m_time.start();
    QTimer::singleShot(0, this, &RandomUser::act);
}

void RandomUser::note(const std::string& text) {
    // std::endl flushes each line, so the last action is in the file even if the process is killed
    // right after it.
    m_log << m_time.elapsed() << ' ' << text << std::endl;
}

void RandomUser::start() {
    // Computes at the time of the report the id that the catalog should hold, since the context
    // may change afterwards. Only modified contexts of the reported path count.
    m_finalizing = EditManager::instance().editFinalized.subscribe([this](const std::string& path) {
        for (const EditContext& context : EditManager::instance().contexts())
            if (context.path == path && context.modified)
                m_finalized.push_back(
                    {path, context.slotId, sha256Hex(serializeEditSettings(context.settings))});
    });
    CommandManager::instance().whenExecuted(ck::editor::CloseEditor_Apply, this,
                                            [this] { checkSavedEdits(); });
}

void RandomUser::checkSavedEdits() {
    for (const SavedEdits& edits : m_finalized)
        if (catalogInstance().savedEditsId(edits.path, edits.slot) != edits.id) {
            std::cerr << "FINDING: edits were reported as saved and are not: " << edits.path << std::endl;
            // Ends the process abnormally, which the process that started it sees as a failure.
            std::abort();
        }
    m_finalized.clear();
}

void RandomUser::act() {
    // Its clicks would reach a window that takes no input from people.
    QTimer::singleShot(below(40), this, [this] { runAfterGuiWait([this] { act(); }); });
    QWidget* const window = UIStateService::instance().mainWindow();
    // The depth of nested event loops, with 0 when none runs. m_actingInLoop is -1 before the
    // first action, 0 between actions, and otherwise the depth at which one is under way. Say a
    // click in loop 1 opens a dialog with loop 2: act() goes on there, as 2 differs from 1, but
    // returns if the action merely handles events within loop 1.
    const int loop = QThread::currentThread()->loopLevel();
    // Dialogs and menus run loops of their own; events that are handled amid an action do not.
    if (!window || !window->isVisible() || loop == 0 || loop == m_actingInLoop)
        return;
    if (m_actingInLoop < 0)
        start();
    const int outerLoop = std::exchange(m_actingInLoop, loop);
    // Limits the comparison to edits reported since the latest action began.
    m_finalized.clear();

    QWidget* const dialog = QApplication::activeModalWidget();
    // Counts the actions under the same modal dialog; a new dialog, or none, starts again at 0.
    m_dialogSteps = dialog && dialog == m_dialog ? m_dialogSteps + 1 : 0;
    m_dialog = dialog;
    // Without an active window there may be no focus window, and pressKey() would do nothing.
    if (!QApplication::activeWindow())
        (dialog ? dialog : window)->activateWindow();

    struct Action {
        int weight;
        void (RandomUser::*run)();
    };
    // The weights are relative and need no fixed sum. They now add up to 903, so a click comes in
    // about 44 of 100 actions.
    constexpr Action actions[] = {
        {400, &RandomUser::click},      {150, &RandomUser::drag},       {80, &RandomUser::turnWheel},
        {150, &RandomUser::pressKey},   {20, &RandomUser::type},        {60, &RandomUser::runCommand},
        {5, &RandomUser::dropFiles},    {5, &RandomUser::openFiles},    {10, &RandomUser::goToPhotos},
        {3, &RandomUser::resizeWindow}, {15, &RandomUser::changeFiles}, {5, &RandomUser::saveEdits},
    };
    // Any dialog is closed after more than 300 steps, so none holds up the run for good. A file
    // dialog is also answered at one step in ten.
    if (dialog && (m_dialogSteps > patienceWithDialogs || (qobject_cast<QFileDialog*>(dialog) && !below(10))))
        answerDialog(*dialog);
    else {
        int chosen =
            below(std::accumulate(std::begin(actions), std::end(actions), 0,
                                  [](int sum, const Action& action) { return sum + action.weight; }));
        const Action* action = actions;
        // Walks along until the weights use up the number. For 420, the click leaves 20 and the
        // drag leaves -130, so it is a drag. The number is below the sum, so the walk can't pass
        // the end.
        while ((chosen -= action->weight) >= 0)
            ++action;
        (this->*action->run)();
    }
    // Gives the outer action its loop back. After the first action -1 becomes 0, so start() runs
    // only once.
    m_actingInLoop = outerLoop < 0 ? 0 : outerLoop;
}

QWidget* RandomUser::pickWidget() {
    // An open popup takes the input first, then a modal dialog; only without either can any
    // visible window be used.
    QWidget* top = QApplication::activePopupWidget();
    if (!top)
        top = QApplication::activeModalWidget();
    if (!top) {
        QWidgetList shown;
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (widget->isVisible())
                shown << widget;
        if (shown.isEmpty())
            return nullptr;
        top = oneOf(shown);
    }
    QWidgetList all = top->findChildren<QWidget*>();
    // Leaves out what a user can't point at: hidden widgets, those scrolled or clipped out of
    // sight, and child windows.
    erase_if(all, [](const QWidget* widget) {
        return !widget->isVisible() || widget->isWindow() || widget->visibleRegion().isEmpty();
    });
    // The window itself is always in the list, so there is something to pick.
    all << top;
    QWidget* widget = oneOf(all);
    // Three picks in four look for a control, with up to 20 further tries, as plain containers
    // would otherwise take many clicks. If none turns up, the last pick is used.
    for (int tries = below(4) ? 20 : 0; tries > 0 && !isControl(*widget); --tries)
        widget = oneOf(all);
    return widget;
}

QPoint RandomUser::placeIn(const QWidget& widget) {
    const QRect seen = widget.visibleRegion().boundingRect();
    // below() needs at least 1, as its range would otherwise end before it begins, hence the max.
    // In a region that isn't a rectangle, the place may lie outside the visible part.
    const QPoint place =
        seen.topLeft() + QPoint(below(std::max(1, seen.width())), below(std::max(1, seen.height())));
    return widget.mapTo(widget.window(), place);
}

Qt::KeyboardModifiers RandomUser::pickModifiers() {
    // NoModifier stands here three times, so half of the picks hold no key.
    constexpr Qt::KeyboardModifier all[] = {Qt::NoModifier,    Qt::NoModifier,      Qt::NoModifier,
                                            Qt::ShiftModifier, Qt::ControlModifier, Qt::AltModifier};
    return oneOf(all);
}

std::vector<std::string> RandomUser::pickPhotos() {
    const auto all = filesBelow(m_photos);
    std::vector<std::string> chosen;
    // One to five photos, possibly the same one twice, or none if the folder has no files, since
    // oneOf() can't pick from an empty list.
    for (int count = all.empty() ? 0 : 1 + below(5); count > 0; --count)
        chosen.push_back(oneOf(all));
    return chosen;
}

void RandomUser::click() {
    QWidget* const widget = pickWidget();
    if (!widget || !widget->window()->windowHandle())
        return;
    const QPoint place = placeIn(*widget);
    const Qt::MouseButton button = below(8) ? Qt::LeftButton : Qt::RightButton;
    const Qt::KeyboardModifiers modifiers = pickModifiers();
    const bool twice = !below(6);
    note((twice                      ? "double click "
          : button == Qt::LeftButton ? "click "
                                     : "right click ") +
         describe(*widget) + " at " + std::to_string(place.x()) + "," + std::to_string(place.y()));
    QWindow* const window = widget->window()->windowHandle();
    // Sent to the window and not the widget, so that Qt finds the receiver itself, as with a real
    // mouse.
    twice ? QTest::mouseDClick(window, button, modifiers, place)
          : QTest::mouseClick(window, button, modifiers, place);
}

void RandomUser::drag() {
    if (!m_dragged) {
        QWidget* const widget = pickWidget();
        if (!widget || !widget->window()->windowHandle())
            return;
        const QPoint place = placeIn(*widget);
        note("press " + describe(*widget));
        // Set before the press, which may run a loop of its own; a drag() in there then moves on
        // with the held button and doesn't press again. The pointer becomes null if the window is
        // destroyed.
        m_dragged = widget->window()->windowHandle();
        QTest::mousePress(m_dragged, Qt::LeftButton, {}, place);
    }
    // Some go on for a while, with other actions amid them.
    for (int moves = 1 + below(6); moves > 0 && m_dragged; --moves)
        QTest::mouseMove(m_dragged, {1 + below(m_dragged->width() - 1), 1 + below(m_dragged->height() - 1)});
    if (m_dragged && below(4)) {
        note("release");
        QWindow* const window = m_dragged;
        // Forgotten before the release, because that may open a dialog, and a drag() in there must
        // start with a new press.
        m_dragged = nullptr;
        QTest::mouseRelease(window, Qt::LeftButton, {},
                            {1 + below(window->width() - 1), 1 + below(window->height() - 1)});
    }
}

void RandomUser::turnWheel() {
    QWidget* const widget = pickWidget();
    if (!widget)
        return;
    note("wheel " + describe(*widget));
    const QPoint place = widget->rect().center();
    // 120 units are one notch of a wheel. below(9) - 4 gives -4 to 4, so from 480 down to 480 up,
    // and now and then no turn at all.
    QWheelEvent event(place, widget->mapToGlobal(place), {}, {0, 120 * (below(9) - 4)}, Qt::NoButton,
                      pickModifiers(), Qt::NoScrollPhase, false);
    QApplication::sendEvent(widget, &event);
}

void RandomUser::pressKey() {
    std::vector<std::pair<int, Qt::KeyboardModifiers>> keys;
    for (const int key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_Return,
                          Qt::Key_Escape, Qt::Key_Space, Qt::Key_Tab, Qt::Key_Delete, Qt::Key_PageDown})
        keys.emplace_back(key, pickModifiers());
    // Adds the hotkeys of all commands, enabled or not, with their modifiers translated into Qt's
    // flags.
    for (const auto& [name, command] : CommandManager::instance().commands()) {
        const Hotkey& hotkey = command->definition.hotkey;
        Qt::KeyboardModifiers modifiers;
        modifiers.setFlag(Qt::ControlModifier, hotkey.modifiers.testFlag(HotkeyModifier::Ctrl));
        modifiers.setFlag(Qt::ShiftModifier, hotkey.modifiers.testFlag(HotkeyModifier::Shift));
        modifiers.setFlag(Qt::AltModifier, hotkey.modifiers.testFlag(HotkeyModifier::Alt));
        if (hotkey.isSet())
            keys.emplace_back(hotkey.key, modifiers);
    }
    std::ranges::sort(keys);
    auto [key, modifiers] = oneOf(keys);
    // Held first, they would close a menu whose window then gets the key.
    if (QApplication::activePopupWidget())
        modifiers = Qt::NoModifier;
    note("key " + QKeySequence(key | modifiers).toString().toStdString());
    // The press may close the window and delete it. The pointer is null then, and the release is
    // left out.
    const QPointer<QWindow> window = QGuiApplication::focusWindow();
    if (window)
        QTest::keyPress(window, static_cast<Qt::Key>(key), modifiers);
    if (window)
        QTest::keyRelease(window, static_cast<Qt::Key>(key), modifiers);
}

void RandomUser::type() {
    if (auto* const field = qobject_cast<QLineEdit*>(QApplication::focusWidget())) {
        // Plain text, numbers with sign, fraction and exponent, a letter outside ASCII, a
        // placeholder and markup.
        constexpr const char* texts[] = {"a", "12", "-0.5", "1e9", "Porträt / 3", "%1 & <b>", ""};
        const char* const text = oneOf(texts);
        note("type "s + text);
        // insert() replaces the selection and respects the field's validator.
        field->selectAll();
        field->insert(QString::fromUtf8(text));
    }
}

void RandomUser::runCommand() {
    std::vector<std::string> keys;
    for (const auto& [key, command] : CommandManager::instance().commands())
        if (command->isEnabled())
            keys.push_back(key);
    std::ranges::sort(keys);
    // A dialog keeps the user from the window's buttons and menus.
    if (keys.empty() || QApplication::activeModalWidget())
        return;
    const std::string key = oneOf(keys);
    note("command " + key);
    CommandManager::instance().execute(key);
}

void RandomUser::dropFiles() {
    QMimeData files;
    QList<QUrl> urls;
    for (const std::string& photo : pickPhotos())
        urls << QUrl::fromLocalFile(QString::fromStdString(photo));
    files.setUrls(urls);
    note("drop " + std::to_string(urls.size()) + " files");
    QWidget* const window = UIStateService::instance().mainWindow();
    if (QApplication::activeModalWidget())
        return;
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
    // The event counts as accepted only if a handler says so. As in a real drag, the drop follows
    // only then.
    enter.ignore();
    QApplication::sendEvent(window, &enter);
    if (!enter.isAccepted())
        return;
    QDropEvent drop({5, 5}, Qt::CopyAction, &files, Qt::LeftButton, Qt::NoModifier);
    QApplication::sendEvent(window, &drop);
}

void RandomUser::openFiles() {
    for (const std::string& photo : pickPhotos()) {
        note("open " + photo);
        QFileOpenEvent event(QString::fromStdString(photo));
        // The way macOS hands files to a running program, one event for each file.
        QApplication::sendEvent(qApp, &event);
    }
}

void RandomUser::goToPhotos() {
    std::vector<std::string> folders{m_photos};
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(m_photos))
        if (entry.is_directory())
            folders.push_back(entry.path());
    std::ranges::sort(folders);
    const std::string folder = oneOf(folders);
    note("go to " + folder);
    UIStateService::instance().change([&](UIState& ui) { ui.browser.directory.current = folder; });
}

void RandomUser::resizeWindow() {
    // From 600x400 to 1899x1079.
    const QSize size(600 + below(1300), 400 + below(680));
    note("resize " + std::to_string(size.width()) + "x" + std::to_string(size.height()));
    UIStateService::instance().mainWindow()->resize(size);
}

void RandomUser::changeFiles() {
    const auto files = filesBelow(m_photos);
    if (files.empty())
        return;
    const fs::path file = oneOf(files);
    // The program works on the same files and may have removed one in the meantime, so failures
    // are passed over.
    std::error_code ignored;
    // One time in eight it deletes, one in eight it cuts off, and otherwise it copies.
    const int chosen = files.size() > maxPhotos ? 0 : below(8);
    if (chosen == 0) {
        note("delete " + file.string());
        fs::remove(file, ignored);
    } else if (chosen == 1) {
        note("cut off " + file.string());
        // Keeps the first half, like a transfer that broke off.
        fs::resize_file(file, fs::file_size(file, ignored) / 2, ignored);
    } else {
        // Keeps the extension, so the copy still looks like a photo. If the number is taken,
        // copy_file() fails and changes nothing.
        const std::string copy =
            file.parent_path() / (std::to_string(below(1'000'000)) + file.extension().string());
        note("copy " + file.string() + " to " + copy);
        fs::copy_file(file, copy, ignored);
    }
}

void RandomUser::saveEdits() {
    if (!UIStateService::instance().isEditorWorkspace() || QApplication::activeModalWidget())
        return;
    note("save edits");
    // The handler registered in start() then compares the catalog with what was reported.
    CommandManager::instance().execute(ck::editor::CloseEditor_Apply);
}

void RandomUser::answerDialog(QWidget& dialog) {
    auto* const files = qobject_cast<QFileDialog*>(&dialog);
    // File dialogs are accepted two times in three; all others are just closed.
    const bool accept = files && below(3);
    note((accept ? "accept " : "close ") + describe(dialog));
    if (accept) {
        // Only nine names to save under, so existing files are soon met again.
        files->selectFile(QString::fromStdString(files->acceptMode() == QFileDialog::AcceptSave
                                                     ? m_photos + "/saved" + std::to_string(below(9))
                                                     : pickPhotos().front()));
        // accept() is protected in QFileDialog but is a slot, so it can be called by name.
        QMetaObject::invokeMethod(files, "accept");
    } else
        dialog.close();
}
