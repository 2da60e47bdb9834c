#pragma once

#include "app/Subject.h"
#include "ui/kit/Controls.h"

#include <QCheckBox>
#include <QLabel>
#include <QVBoxLayout>

/// A panel's place in its stack, of which only the outer corners are round.
enum class StylingCode { Top, Middle, Bottom, Single };

class ToolHeader : public QWidget {
    Q_OBJECT

public:
    ToolHeader(StylingCode place, bool collapsible, QWidget* parent);

    void setExpanded(bool expanded);
    /// Left of the header's own buttons.
    void insertWidget(QWidget* widget);

    QLabel* const titleLabel;
    // Hidden until a panel needs them.
    IconButton* const crosshairButton;
    IconButton* const cropButton;
    IconButton* const rotateButton;
    IconButton* const lockButton;
    // Shown until a panel hides them.
    IconButton* const resetButton;
    QCheckBox* const onOffSwitch;

Q_SIGNALS:
    void clicked();

protected:
    void mousePressEvent(QMouseEvent* event) override;

private:
    QLabel* const m_arrow;
    QHBoxLayout* const m_buttons;
};

/// A panel of a side column: a header, and a body that a click on the header folds away. Panels fill the body
/// in their constructors.
class Tool : public QWidget {
    Q_OBJECT

public:
    /// Whether the panel is open is remembered under its name. One that can't be folded shows its header
    /// alone.
    Tool(StylingCode place, const QString& title, std::string name, bool collapsible = true);

    const std::string& toolName() const { return m_name; }
    bool isOpen() const;

    ToolHeader* const header;

protected:
    /// The body of a panel that is switched off is faded, and takes no clicks.
    void setEnabledLook(bool on);

    QWidget* const body;
    QVBoxLayout* const bodyLayout;
    Subscriptions subscriptions;

private:
    void applyOpenState();

    const std::string m_name;
    const bool m_collapsible;
};
