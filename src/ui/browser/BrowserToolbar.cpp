/*
 * Builds the browser's toolbar and keeps its buttons in step with the UI state. Clicks go out
 * through the command manager, to which the buttons are added as controls, except that the preview
 * button changes the state directly. The state comes back through subscriptions that set the shown
 * page and the checked marks, so changes made elsewhere show up here too.
 */
#include "ui/browser/BrowserToolbar.h"

#include "app/CommandKeys.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "ui/dialogs/UpdateCheck.h"

BrowserToolbar::BrowserToolbar(QWidget* parent)
    : BaseToolbar(parent)
    , m_pages(new ButtonRowSwitch({{functionPage::folders, tr("Folders").toStdString()},
                                   {functionPage::projects, tr("Projects").toStdString()}},
                                  116, {}))
    , m_settings(addButton("settingsButton", "prefsButton", ck::global::ShowSettings))
    , m_leftPanel(addButton("panelLeftButton", "showHidePanelButton", ck::browser::view::FunctionPanel))
    , m_export(addButton("shareButton", "", ck::browser::BatchExport_BrowserSelection_OrContext))
    , m_previewEdits(
          addButton("previewButton", "previewOriginalButton", ck::browser::grid::ShowEditHistory)) {
    leftSection->addWidget(m_pages);
    leftSection->addSpacing(4);
    leftSection->addWidget(m_settings);
    leftSection->addWidget(m_leftPanel);
    leftSection->addStretch();
    rightSection->addStretch();
    rightSection->addWidget(m_export);
    rightSection->addWidget(m_previewEdits);

    CommandManager& commands = CommandManager::instance();
    // The switch makes its own buttons, so they are bound to their commands here and not by
    // addButton.
    commands.addControl(ck::browser::view::ShowFoldersPanel, m_pages->buttonFor(functionPage::folders));
    commands.addControl(ck::browser::view::ShowProjectsPanel, m_pages->buttonFor(functionPage::projects));

    UIStateService& service = UIStateService::instance();
    m_leftPanel->setCheckable(true);
    subscriptions += service.follow([](const UIState& ui) { return ui.browser.panels.function; },
                                    [this](const std::string& page) {
                                        m_pages->setValue(page);
                                        // An empty page name means that the panel is closed. The
                                        // button is checked for every other page.
                                        m_leftPanel->setChecked(!page.empty());
                                    });
    m_previewEdits->setCheckable(true);
    subscriptions += service.follow([](const UIState& ui) { return ui.browser.previewEdits; },
                                    [this](bool shown) { m_previewEdits->setChecked(shown); });
    // The signal clicked isn't emitted by setChecked, so the subscription above can update the
    // button without changing the state again.
    connect(m_previewEdits, &QAbstractButton::clicked, this, [](bool shown) {
        UIStateService::instance().change([&](UIState& ui) { ui.browser.previewEdits = shown; });
    });

    connect(&UpdateCheckService::instance(), &UpdateCheckService::updateStateChanged, this,
            &BrowserToolbar::showUpdateMark);
}

// Runs in the constructor's initializer list, so it must not use members that are set up there.
IconButton* BrowserToolbar::addButton(const char* iconId, const char* styleClass, const char* command) {
    auto* const button = new IconButton("iconButton44", iconId, this);
    button->setProperty("class", QString::fromUtf8(styleClass));
    CommandManager::instance().addControl(command, button);
    return button;
}

void BrowserToolbar::showUpdateMark(bool available) {
    m_settings->setProperty("updateAvailable", available);
    // Style sheet rules that depend on a property take effect only when the widget is polished
    // again.
    repolish(m_settings);
}
