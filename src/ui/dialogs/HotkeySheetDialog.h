#pragma once

#include <QDialog>

class QVBoxLayout;

/// The keyboard shortcuts of all commands, which can be searched.
class HotkeySheetDialog : public QDialog {
    Q_OBJECT

public:
    explicit HotkeySheetDialog(QWidget* parent = nullptr);

private:
    struct Row {
        QWidget* widget;
        QString searchText; ///< in lower case
    };
    struct Group {
        QWidget* widget;
        std::vector<Row> rows;
    };

    QWidget* makeSheet();
    void filter(const QString& text);

    std::vector<Group> m_groups;
};
