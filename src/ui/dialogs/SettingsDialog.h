#pragma once

#include <QDialog>

class QListWidget;
class QStackedWidget;
class SettingsSection;

/// In the order of the dialog's list.
enum class SettingsPage { FilmProfiles, Processing, Interface, Maintenance, SoftwareUpdate };

/// The "Preferences": a list of pages, and the one that is chosen. What the user changes holds at once.
class SettingsDialog : public QDialog {
    Q_OBJECT

public:
    explicit SettingsDialog(QWidget* parent = nullptr, SettingsPage page = SettingsPage::FilmProfiles);

private:
    void addSection(SettingsSection* section);

    QListWidget* const m_sectionList;
    QStackedWidget* const m_pages;
};

/// Shows the Preferences over the main window and returns when they are closed.
void showPreferences(SettingsPage page = SettingsPage::FilmProfiles);
