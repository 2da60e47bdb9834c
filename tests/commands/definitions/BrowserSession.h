#pragma once

#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandArgs.h"
#include "ui/browser/BrowserImageList.h"

#include <QTimer>
#include <filesystem>
#include <gmock/gmock.h>

EditSettings editsWithExposure(float exposure);

/// The program's window on a new folder with a.png, b.png and c.png, of which the first has edits, and the
/// project "Alps" with a and b, of which the first has other edits. Every dialog is recorded and accepted.
class BrowserSession : public testing::Test {
public:
    BrowserSession();
    ~BrowserSession() override;

    /// Begins anew, with other files of the same names.
    void reset();
    void showFolder();
    void showProject(const std::string& id);
    void select(const std::vector<std::size_t>& places);
    /// Waits until commands, dialogs and the reading of folders have ended.
    void settle();

    void run(const std::string& command, const CommandArgs& args = {});
    void press(int key, Qt::KeyboardModifiers modifiers = {});
    /// An entry of the widget's context menu; a slash leads into a submenu.
    void chooseFrom(QWidget* widget, const QString& entry);
    void chooseFromMenuBar(const QString& menu, const QString& entry);
    BaseListItem* tile(std::size_t place) { return grid.findItem(model.visibleItems.at(place)); }

    std::string file(const std::string& name) const { return folder / name; }
    /// What the catalog holds for the file, or for the slot; 0 without edits.
    float exposureOf(const std::string& path, const std::string& slot = {}) const;
    int ratingOf(const std::string& path) const { return catalog.ratings({path})[0]; }
    /// What the user sees or can find later, without names that change from run to run.
    std::string describe() const;

    std::filesystem::path folder;
    std::string alps; ///< the project's id
    std::vector<std::string> slots;

    QWidget& window;
    BrowserImageList& grid;
    Catalog& catalog = catalogInstance();
    BrowserFoldersModel& model = browserFoldersModel();
    QStringList dialogs; ///< title and texts of each
    std::vector<std::string> notices;

    // How the next dialogs are answered.
    QString text;        ///< typed in, or chosen in a file dialog; empty for what they propose
    bool accepts = true; ///< else they are cancelled
    bool ticks = false;  ///< their boxes
    /// Is done in their place, and closes them.
    std::function<void(QWidget&)> inDialog;

private:
    void answer(QWidget& dialog);

    QTimer m_answers;
    Subscription m_notices;
};
