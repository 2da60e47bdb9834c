/*
 * Builds the Preferences window from a list of titles on the left and a stack of pages on the
 * right, and runs it as a modal dialog. The list drives the stack by row number, so each section
 * must be added to both in the same order. A section refreshes itself when it is shown, so nothing
 * is loaded here.
 */
#include "ui/dialogs/SettingsDialog.h"

#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/dialogs/SettingsPages.h"

#include <QListWidget>
#include <QScrollArea>
#include <QStackedWidget>

SettingsDialog::SettingsDialog(QWidget* parent, SettingsPage page)
    : QDialog(parent)
    , m_sectionList(new QListWidget)
    , m_pages(new QStackedWidget) {
    setStyleSheet(appStyleSheet());
    setProperty("utilityToolBody", true);
    setWindowTitle(tr("Preferences"));
    setFixedSize(800, 600);

    auto* const layout = new QHBoxLayout(this);
    layout->addWidget(m_sectionList);
    layout->addWidget(m_pages);
    m_sectionList->setFixedWidth(200);
    connect(m_sectionList, &QListWidget::currentRowChanged, m_pages, &QStackedWidget::setCurrentIndex);
    // A click beside the entries leaves the page, so it leaves the entry marked.
    connect(m_sectionList, &QListWidget::itemSelectionChanged, this, [this] {
        if (QListWidgetItem* const shown = m_sectionList->currentItem())
            shown->setSelected(true);
    });

    auto* const filmProfiles = new Section_FilmProfiles;
    connect(filmProfiles, &Section_FilmProfiles::updateStarts, this, &QDialog::close);
    // This order has to match SettingsPage, whose values are used as row numbers:
    // SettingsPage::Interface is 2 and must find Section_UI in row 2.
    for (SettingsSection* const section :
         std::initializer_list<SettingsSection*>{filmProfiles, new Section_GPU, new Section_UI,
                                                 new Section_Maintenance, new Section_SoftwareUpdate})
        addSection(section);
    // Comes after the sections are added, as the row must exist, and after the connect, so that
    // the stack follows.
    m_sectionList->setCurrentRow(static_cast<int>(page));
}

// The scroll area takes ownership of the section, and the stack that of the area.
void SettingsDialog::addSection(SettingsSection* section) {
    m_sectionList->addItem(section->title);
    auto* const area = new QScrollArea;
    area->setWidget(section);
    area->setWidgetResizable(true);
    area->setFrameShape(QFrame::NoFrame);
    m_pages->addWidget(area);
}

void showPreferences(SettingsPage page) {
    // The fullscreen preview would hide the dialog, and be blocked by it.
    if (uiState().workspace == workspace::fullscreenPreview)
        return;
    QWidget* const window = UIStateService::instance().mainWindow();
    SettingsDialog dialog(window, page);
    centerWidgetOver(&dialog, window);
    dialog.exec();
}
