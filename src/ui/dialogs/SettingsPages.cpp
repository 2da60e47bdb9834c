/*
 * Fills the pages of the Preferences with controls and ties each to the place where its value
 * lives: the settings store, the UI state, the device manager or the update service. Check boxes
 * go through addCheckBox, which is given one function to read the value and one to write it, and
 * which saves and refreshes after a click. Pages with more to show than check boxes override
 * refresh and call the base version first. Constructors only build the controls; values appear
 * with the first refresh.
 */
#include "ui/dialogs/SettingsPages.h"

#include "app/CommandKeys.h"
#include "app/Files.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "engine/DeviceManager.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/dialogs/UpdateCheck.h"
#include "ui/kit/Controls.h"

#include <QDesktopServices>

namespace {
// Refers to the live settings, so a write takes effect in memory at once; saving is left to
// addCheckBox.
SystemSettings& systemSettings() {
    return SettingsStore::instance().settings.system;
}

/// A check box for one of the system settings.
template <auto member>
struct SystemSetting {
    // The setting is a template argument, so both functions need no state and can be handed to
    // addCheckBox as they are.
    static bool read() { return systemSettings().*member; }
    static void write(bool on) { systemSettings().*member = on; }
};
} // namespace

Section_FilmProfiles::Section_FilmProfiles()
    : SettingsSection(tr("Film Profiles")) {
    connect(addButton(tr("Update Film Profiles")), &QPushButton::clicked, this, [this] {
        // The signal closes the dialog first. Its exec returns only after this handler has ended,
        // so the page still exists while the command is executed.
        Q_EMIT updateStarts();
        CommandManager::instance().execute(ck::global::ShowUpdateProfiles, {});
    });
}

Section_GPU::Section_GPU()
    : SettingsSection(tr("Processing"))
    , m_devices(new ComboBox) {
    addText(tr("GPU Device: "));
    m_devices->setFixedWidth(370);
    contentLayout->addWidget(m_devices);
    // QComboBox sends activated only for a choice by the user, so the setCurrentIndex in refresh
    // doesn't lead back into chooseDevice.
    connect(m_devices, &QComboBox::activated, this, &Section_GPU::chooseDevice);
    contentLayout->addSpacing(40);

    using Prefer8Bit = SystemSetting<&SystemSettings::prefer8BitProcessing>;
    addCheckBox(tr("Prefer 8-bit processing for RAW and high-bit-depth images"), Prefer8Bit::read,
                Prefer8Bit::write);
    contentLayout->addSpacing(20);
    using SharedMemory = SystemSetting<&SystemSettings::preferSharedMemory>;
    addCheckBox(tr("Prefer shared memory instead of GPU RAM"), SharedMemory::read, SharedMemory::write);
}

// Lists the devices anew, with their names serving as ids as well. While no device is selected, an
// extra entry with an empty id is added and made current, so the box doesn't seem to show a device
// in use; it is gone at the first refresh after one is selected.
void Section_GPU::refresh() {
    SettingsSection::refresh();
    const DeviceManager& manager = DeviceManager::instance();
    Choices choices;
    for (const DeviceEntry& device : manager.devices())
        choices.push_back({device.name, QString::fromStdString(device.name)});
    if (!manager.hasSelectedDevice())
        choices.push_back({"", tr("No Device selected")});
    m_devices->setChoices(choices);
    m_devices->setCurrentIndex(
        m_devices->findId(manager.hasSelectedDevice() ? manager.selectedDevice()->name : ""));
}

// An empty id belongs to the "No Device selected" entry, and choosing that changes nothing. The
// refresh follows in each case: after a failure the box returns to what the manager reports as
// selected, not to what was clicked.
void Section_GPU::chooseDevice() {
    const std::string device = m_devices->currentId();
    if (!device.empty() && !DeviceManager::instance().setDevice(device))
        showErrorMessage(tr("This device can't run the film effects. The log tells why."));
    refresh();
}

Section_UI::Section_UI()
    : SettingsSection(tr("Interface")) {
    UIStateService& service = UIStateService::instance();
    addCheckBox(
        tr("Show Tooltips"), [] { return uiState().settings.tooltips; },
        [&](bool on) { service.store([&](UIState& ui) { ui.settings.tooltips = on; }); });
    contentLayout->addSpacing(20);
    addCheckBox(
        tr("Large Thumbnails"), [] { return uiState().editor.tools.largeThumbnails; },
        [&](bool on) {
            // The rebuild flags are set in the same change as the size, so that whoever sees the
            // new size also finds both lists marked.
            service.change([&](UIState& ui) {
                ui.editor.tools.largeThumbnails = on;
                ui.editor.presetListRebuild = ui.editor.snapshotListRebuild = true;
            });
        });
    contentLayout->addSpacing(20);
    addCheckBox(
        tr("Show Last Edits in Films list"), [] { return uiState().settings.lastEditsInList; },
        [&](bool on) { service.change([&](UIState& ui) { ui.settings.lastEditsInList = on; }); });
    contentLayout->addSpacing(20);
    addCheckBox(
        tr("Show Original in Films list"), [] { return uiState().settings.originalInList; },
        [&](bool on) { service.change([&](UIState& ui) { ui.settings.originalInList = on; }); });
}

Section_Maintenance::Section_Maintenance()
    : SettingsSection(tr("Maintenance")) {
    // Sets the stored value and the running logger together, so that the two don't drift apart
    // until the next start.
    const auto setDebugLog = [](bool on) {
        systemSettings().enableDebugLog = on;
        Logger::instance().debugEnabled = on;
    };
    using Log = SystemSetting<&SystemSettings::enableLog>;
    addCheckBox(tr("Enable Orvitone Log"), Log::read, [=](bool on) {
        Log::write(on);
        // The debug log can't stay on without the log. With both on, clearing this box turns off
        // both settings, and the refresh that follows unticks the second box and greys it out.
        // Turning the log on again doesn't bring the debug log back.
        if (!on)
            setDebugLog(false);
    });
    contentLayout->addSpacing(10);
    m_debugLog = addCheckBox(tr("Enable Detailed Debug Log"),
                             SystemSetting<&SystemSettings::enableDebugLog>::read, setDebugLog);
    addNote(tr("Produces extensive logging output and may affect performance. Enable only when experiencing "
               "issues to help developers trace a possible bug."));
    contentLayout->addSpacing(10);
    connect(addButton(tr("Open Log Folder")), &QPushButton::clicked, this,
            [] { revealInExplorer(logsDir()); });
    addNote(tr("If you experience issues, you can open this folder and send the log file to developers for "
               "diagnosis."));
}

// Runs after every click on a check box of this page too, which is how the debug box follows the
// log box.
void Section_Maintenance::refresh() {
    SettingsSection::refresh();
    m_debugLog->setEnabled(systemSettings().enableLog);
}

Section_SoftwareUpdate::Section_SoftwareUpdate()
    : SettingsSection(tr("Software Update")) {
    addText(tr("Current version: %1").arg(QString::fromStdString(appVersionString())));
    contentLayout->addSpacing(20);
    m_status = addText();
    contentLayout->addSpacing(10);
    connect(addButton(tr("Check Now")), &QPushButton::clicked, this, [this] {
        UpdateCheckService::instance().check();
        // Shows "Checking for updates..." at once; the result comes later through checkCompleted,
        // connected below.
        refresh();
    });
    m_download = addButton(tr("Download"));
    connect(m_download, &QPushButton::clicked, this,
            [] { QDesktopServices::openUrl(UpdateCheckService::instance().downloadUrl()); });
    contentLayout->addSpacing(20);

    using Automatic = SystemSetting<&SystemSettings::checkForUpdatesAutomatically>;
    addCheckBox(tr("Check for updates automatically"), Automatic::read, Automatic::write);
    using Betas = SystemSetting<&SystemSettings::checkForBetaUpdates>;
    addCheckBox(tr("Check for beta updates"), Betas::read, Betas::write);
    // The service outlives the page; with the page as receiver, the connection ends when the page
    // is destroyed.
    connect(&UpdateCheckService::instance(), &UpdateCheckService::checkCompleted, this,
            &Section_SoftwareUpdate::refresh);
}

void Section_SoftwareUpdate::refresh() {
    SettingsSection::refresh();
    UpdateCheckService& service = UpdateCheckService::instance();
    // A check may end while another page is in front. The mark is then kept, and cleared only when
    // this page is really seen.
    if (isVisible())
        service.clearUpdateAvailable();
    // The order decides what is told. A failed check leaves a newer release found earlier known,
    // so that release is still announced instead of the failure. The last branch stays empty as
    // long as no version has been read.
    if (service.isChecking())
        m_status->setText(tr("Checking for updates..."));
    else if (service.isNewerReleaseKnown())
        m_status->setText(tr("A new version is available: %1").arg(service.latestVersion()));
    else if (service.hasCheckFailed())
        m_status->setText(tr("The check for updates failed. Please try again later."));
    else
        m_status->setText(service.latestVersion().isEmpty() ? QString() : tr("You are up to date."));
    // An empty label would still take up room in the layout.
    m_status->setVisible(!m_status->text().isEmpty());
    m_download->setVisible(!service.isChecking() && !service.downloadUrl().isEmpty());
}
