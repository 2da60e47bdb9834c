/*
 * Declares the sections that the Preferences dialog stacks up. Those that override refresh have
 * something to show beyond their check boxes.
 */
#pragma once

#include "ui/dialogs/SettingsSection.h"

class ComboBox;

// The pages of the Preferences.

class Section_FilmProfiles : public SettingsSection {
    Q_OBJECT

public:
    Section_FilmProfiles();

Q_SIGNALS:
    // Sent before the update command is executed, so that the dialog can close first.
    void updateStarts();
};

class Section_GPU : public SettingsSection {
    Q_OBJECT

public:
    Section_GPU();
    void refresh() override;

private:
    void chooseDevice();

    ComboBox* const m_devices;
};

class Section_UI : public SettingsSection {
    Q_OBJECT

public:
    Section_UI();
};

class Section_Maintenance : public SettingsSection {
    Q_OBJECT

public:
    Section_Maintenance();
    void refresh() override;

private:
    // Kept because refresh enables it only while the log is on.
    QCheckBox* m_debugLog;
};

class Section_SoftwareUpdate : public SettingsSection {
    Q_OBJECT

public:
    Section_SoftwareUpdate();
    void refresh() override;

private:
    QLabel* m_status;
    QPushButton* m_download;
};
