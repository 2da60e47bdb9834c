#pragma once

#include "app/Choice.h"

#include <QComboBox>
#include <QFrame>
#include <QListView>
#include <QPushButton>
#include <QScrollArea>

// The small controls of every screen. Their look is the style sheet's, which selects on class names and
// properties.

/// The name of a file or folder on one line, whatever it holds.
QString captionOf(const std::string& path);

/// A row of buttons of which one is on.
class ButtonRowSwitch : public QWidget {
    Q_OBJECT

public:
    struct Item {
        std::string key;
        std::string label;
        QPushButton* button = nullptr; ///< made by the switch
    };
    ButtonRowSwitch(const std::vector<Item>& items, int buttonWidth, const std::string& currentKey,
                    QWidget* parent = nullptr);

    /// A key that names no item switches every button off.
    void setValue(const std::string& key);
    const std::string& value() const { return m_current; }
    /// Null for an unknown key.
    QPushButton* buttonFor(const std::string& key) const;

Q_SIGNALS:
    /// After a click, also on the button that was on.
    void valueChanged();

private:
    std::vector<Item> m_items;
    std::string m_current;
};

/// The popup of a ComboBox.
class ListView : public QListView {
    Q_OBJECT

public:
    explicit ListView(QWidget* parent = nullptr);
};

/// Its popup is as wide as its entries need; the wheel scrolls the panel around it instead of its selection.
class ComboBox : public QComboBox {
    Q_OBJECT

public:
    explicit ComboBox(QWidget* parent = nullptr);

    /// The first entry becomes the current one.
    void setChoices(const Choices& choices);
    /// What the current entry stands for; empty without one.
    std::string currentId() const { return currentData().toString().toStdString(); }
    /// -1 when no entry stands for this. Case doesn't matter: stored edits spell some ids in two ways.
    int findId(const std::string& id) const;

    void showPopup() override;
    void hidePopup() override;

public Q_SLOTS:
    void adjustPopupSize();

protected:
    /// A long entry ends with dots.
    void initStyleOption(QStyleOptionComboBox* option) const override;
    void wheelEvent(QWheelEvent* event) override;
};

class NamedComboBox : public QWidget {
    Q_OBJECT

public:
    explicit NamedComboBox(const QString& caption, QWidget* parent = nullptr);

    ComboBox* const comboBox;
};

/// A button that is an image: "iconButton22" or "iconButton44", and the name of the icon.
class IconButton : public QPushButton {
    Q_OBJECT

public:
    IconButton(const std::string& styleClass, const std::string& iconId, QWidget* parent = nullptr);
};

class IconWidget : public QWidget {
    Q_OBJECT

public:
    IconWidget(const std::string& styleClass, const std::string& iconId, QWidget* parent = nullptr);
};

/// Leaves the keyboard to the commands.
class ScrollArea : public QScrollArea {
    Q_OBJECT

public:
    using QScrollArea::QScrollArea;

protected:
    bool event(QEvent* event) override;
};

/// A thin line across a layout.
QFrame* makeSeparator();

/// Shows stars on the button, the first `filled` of them lit.
void setStarsIcon(QAbstractButton* button, int filled, int total, int starSize, int spacing);
