/*
 * Shows the shortcuts in groups and narrows them as the user types. makeSheet() builds the widgets
 * once from buildHotkeySheet() and keeps each row in m_groups with a text to search; filter() then
 * only shows and hides those widgets. The pointers in m_groups own nothing, as the widgets belong
 * to the sheet in the scroll area.
 */
#include "ui/dialogs/HotkeySheetDialog.h"

#include "app/StyleSheet.h"
#include "commands/HotkeySheet.h"

#include <QLineEdit>
#include <QScrollArea>

namespace {
/// A label of the sheet's look.
QLabel* makeLabel(const QString& text, const char* look) {
    auto* const label = new QLabel(text);
    label->setTextFormat(Qt::PlainText);
    // The look is the name of a property set to true, which a style sheet selector can match.
    label->setProperty(look, true);
    return label;
}

QWidget* makeRow(const HotkeySheetItem& item) {
    auto* const row = new QWidget;
    auto* const layout = new QHBoxLayout(row);
    layout->setContentsMargins(12, 2, 0, 2);
    layout->setSpacing(4);
    layout->addWidget(makeLabel(item.description, "hkHint"));
    layout->addStretch();
    for (const QString& key : item.keys) {
        QLabel* const cap = makeLabel(key, "hkKeycap");
        cap->setAlignment(Qt::AlignCenter);
        layout->addWidget(cap);
    }
    return row;
}
} // namespace

HotkeySheetDialog::HotkeySheetDialog(QWidget* parent)
    : QDialog(parent) {
    setWindowTitle(tr("Keyboard Shortcuts"));
    setObjectName(QStringLiteral("HotkeySheetDialog"));
    setStyleSheet(appStyleSheet());
    setProperty("utilityToolBody", true);
    setMinimumSize(420, 360);
    resize(540, 640);

    auto* const search = new QLineEdit;
    search->setPlaceholderText(tr("Search shortcuts…"));
    search->setClearButtonEnabled(true);
    connect(search, &QLineEdit::textChanged, this, &HotkeySheetDialog::filter);
    auto* const scrollArea = new QScrollArea;
    scrollArea->setWidgetResizable(true);
    scrollArea->setFrameShape(QFrame::NoFrame);
    scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    scrollArea->setWidget(makeSheet());

    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(20, 20, 20, 20);
    layout->setSpacing(12);
    layout->addWidget(search);
    layout->addWidget(scrollArea, 1);
}

QWidget* HotkeySheetDialog::makeSheet() {
    auto* const sheet = new QWidget;
    auto* const sheetLayout = new QVBoxLayout(sheet);
    sheetLayout->setContentsMargins(0, 0, 12, 0);
    sheetLayout->setSpacing(0);
    for (const HotkeySheetGroup& group : buildHotkeySheet()) {
        const QString name = QString::fromStdString(group.name);
        auto* const widget = new QWidget;
        auto* const layout = new QVBoxLayout(widget);
        layout->setContentsMargins(0, 0, 0, 16);
        layout->setSpacing(2);
        layout->addWidget(makeLabel(name, "hkGroupHeader"));
        // This reference lasts only until the next emplace_back(), which may move the groups, so
        // it must not be used past this round of the loop.
        Group& shown = m_groups.emplace_back(widget);
        for (const HotkeySheetItem& item : group.items) {
            QWidget* const row = makeRow(item);
            layout->addWidget(row);
            // Group "View", item "Zoom in" and keys "Ctrl" and "+" become "view zoom in ctrl +",
            // so the group's name finds all its rows.
            const QStringList texts = QStringList{name, item.description} + item.keys;
            shown.rows.push_back({row, texts.join(u' ').toLower()});
        }
        sheetLayout->addWidget(widget);
    }
    // Takes up the free height, so that the groups left by a search stay together at the top.
    sheetLayout->addStretch();
    return sheet;
}

void HotkeySheetDialog::filter(const QString& text) {
    // An empty search is contained in every text, so clearing the field brings back all rows.
    const QString wanted = text.trimmed().toLower();
    for (const Group& group : m_groups) {
        bool any = false;
        for (const Row& row : group.rows) {
            const bool matches = row.searchText.contains(wanted);
            row.widget->setVisible(matches);
            any |= matches;
        }
        // Hides the header too, as it lies in the group's widget.
        group.widget->setVisible(any);
    }
}
