/*
 * Provides what the pages of the Preferences share: a column of controls, and check boxes bound to
 * a pair of read and write functions. Each check box leaves a function in m_reload, and refresh
 * runs them all, whenever the page is shown and after each click.
 */
#include "ui/dialogs/SettingsSection.h"

#include "app/SettingsStore.h"

SettingsSection::SettingsSection(const QString& title_)
    : title(title_)
    , contentLayout(new QVBoxLayout(this)) {
    contentLayout->setAlignment(Qt::AlignTop);
    contentLayout->setContentsMargins(20, 8, 20, 20);
    addText(title)->setProperty("class", QStringLiteral("pageTitle"));
    contentLayout->addSpacing(30);
}

void SettingsSection::refresh() {
    for (const auto& reload : m_reload)
        reload();
}

void SettingsSection::showEvent(QShowEvent*) {
    refresh();
}

QCheckBox* SettingsSection::addCheckBox(const QString& text, const std::function<bool()>& read,
                                        const std::function<void(bool)>& write) {
    auto* const box = new QCheckBox(text);
    contentLayout->addWidget(box);
    // setChecked doesn't send clicked, so a refresh never writes a setting back.
    m_reload.emplace_back([box, read] { box->setChecked(read()); });
    connect(box, &QCheckBox::clicked, this, [this, write](bool checked) {
        write(checked);
        SettingsStore::instance().saveAll();
        // The virtual refresh lets a page adjust controls that depend on this one.
        refresh();
    });
    return box;
}

QPushButton* SettingsSection::addButton(const QString& text) {
    auto* const button = new QPushButton(text);
    button->setFixedWidth(140);
    // Otherwise the Enter key could press the button, as it stands in a dialog.
    button->setAutoDefault(false);
    contentLayout->addWidget(button);
    return button;
}

QLabel* SettingsSection::addText(const QString& text) {
    auto* const label = new QLabel(text);
    // Keeps text from elsewhere, such as a version number, from being read as markup.
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    contentLayout->addWidget(label);
    return label;
}

void SettingsSection::addNote(const QString& text) {
    addText(text)->setProperty("settingsNote", true);
}
