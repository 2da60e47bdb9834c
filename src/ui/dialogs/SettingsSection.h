#pragma once

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>
#include <functional>
#include <vector>

/// A page of the Preferences. Its controls show the settings anew each time the page is shown, and store at
/// once what the user changes.
class SettingsSection : public QWidget {
    Q_OBJECT

public:
    explicit SettingsSection(const QString& title);

    const QString title;

    /// Shows the settings as they are now.
    virtual void refresh();

protected:
    void showEvent(QShowEvent* event) override;

    QCheckBox* addCheckBox(const QString& text, const std::function<bool()>& read,
                           const std::function<void(bool)>& write);
    QPushButton* addButton(const QString& text);
    QLabel* addText(const QString& text = {});
    void addNote(const QString& text);

    QVBoxLayout* const contentLayout;

private:
    std::vector<std::function<void()>> m_reload;
};
