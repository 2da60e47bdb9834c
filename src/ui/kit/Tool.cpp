/*
 * Builds a panel with a header strip and a body that can fold away. A press on the header is
 * emitted as a click; the panel answers by flipping the open flag in the settings store and then
 * setting the arrow and the body from what the store says. The widgets keep no open flag of their
 * own, so the store decides after every change.
 */
#include "ui/kit/Tool.h"

#include "app/SettingsStore.h"
#include "app/StyleSheet.h"
#include "ui/kit/Fade.h"

namespace {
constexpr int fadeMs = 250;
constexpr float fadedOpacity = 0.4F;

// The names stand in the order of the enumerators: Middle has the value 1 and gives "middle". A
// new enumerator needs a name here, or at() throws.
QString nameOf(StylingCode place) {
    constexpr std::array names{"top", "middle", "bottom", "single"};
    return QString::fromLatin1(names.at(static_cast<std::size_t>(place)));
}

IconButton* makeButton(const char* iconId, const QString& toolTip) {
    auto* const button = new IconButton("iconButton22", iconId);
    button->setToolTip(toolTip);
    return button;
}

/// One that stays pressed, for panels that show it.
IconButton* makeSwitch(const char* iconId, const QString& toolTip) {
    IconButton* const button = makeButton(iconId, toolTip);
    button->setCheckable(true);
    button->hide();
    return button;
}
} // namespace

ToolHeader::ToolHeader(StylingCode place, bool collapsible, QWidget* parent)
    : QWidget(parent)
    , titleLabel(new QLabel)
    , crosshairButton(makeSwitch("crosshairButton", tr("Set Vignette Position")))
    , cropButton(makeSwitch("cropButton", tr("Crop")))
    , rotateButton(makeButton("rotateButton", tr("Rotate 90 degrees")))
    , lockButton(makeSwitch("lockButton", tr("Prevent applying Film Preset Settings")))
    , resetButton(makeButton("resetButton", tr("Reset tool settings to the defaults")))
    , onOffSwitch(new QCheckBox)
    , m_arrow(new QLabel)
    , m_buttons(new QHBoxLayout) {
    setObjectName(QStringLiteral("toolHeader"));
    // Without this attribute a subclass of QWidget does not paint the background its style sheet
    // gives it.
    setAttribute(Qt::WA_StyledBackground);
    setProperty("position", nameOf(place));
    setFixedHeight(40);
    m_arrow->setObjectName(QStringLiteral("arrowLabel"));
    rotateButton->hide();
    onOffSwitch->setToolTip(tr("Tool On/Off"));

    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(8, 0, 8, 0);
    layout->setSpacing(8);
    layout->addWidget(m_arrow);
    layout->addWidget(titleLabel);
    layout->addStretch();
    layout->addLayout(m_buttons);
    m_buttons->setSpacing(8);
    // m_buttons already belongs to the header's layout, so each button gets the header as its
    // parent and owner here.
    for (QWidget* const button : std::initializer_list<QWidget*>{crosshairButton, cropButton, rotateButton,
                                                                 resetButton, lockButton, onOffSwitch})
        m_buttons->addWidget(button);
    // Must follow addWidget, which gave the label a parent; a visible widget without one would
    // open as a window of its own.
    m_arrow->setVisible(collapsible);
}

// A changed property does not by itself make Qt match the style rules again, hence the
// repolishing. The arrow has its own call because a rule for it may depend on the header's
// property.
void ToolHeader::setExpanded(bool expanded) {
    setProperty("expanded", expanded ? QStringLiteral("true") : QStringLiteral("false"));
    repolish(this);
    repolish(m_arrow);
}

void ToolHeader::insertWidget(QWidget* widget) {
    // Index 0 puts each new widget leftmost, so the one inserted last comes first in the row.
    m_buttons->insertWidget(0, widget);
}

// Presses on the title arrive here too, as a plain label passes them on to its parent.
void ToolHeader::mousePressEvent(QMouseEvent* /*event*/) {
    Q_EMIT clicked();
}

// bodyLayout is built on body, so body must stay declared before it in the class.
Tool::Tool(StylingCode place, const QString& title, std::string name, bool collapsible)
    : header(new ToolHeader(place, collapsible, this))
    , body(new QWidget(this))
    , bodyLayout(new QVBoxLayout(body))
    , m_name(std::move(name))
    , m_collapsible(collapsible) {
    setAttribute(Qt::WA_StyledBackground);
    setProperty("position", nameOf(place));
    header->titleLabel->setText(title);
    body->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Minimum);
    bodyLayout->setAlignment(Qt::AlignTop);
    bodyLayout->setContentsMargins(25, 25, 25, 25);
    bodyLayout->setSpacing(10);

    auto* const layout = new QVBoxLayout(this);
    layout->setAlignment(Qt::AlignTop);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(header);
    layout->addWidget(body);

    connect(header, &ToolHeader::clicked, this, [this] {
        if (!m_collapsible)
            return;
        // Written first, because applyOpenState reads the flag back from the store.
        SettingsStore::instance().setToolOpen(m_name, !isOpen());
        applyOpenState();
    });
    applyOpenState();
}

bool Tool::isOpen() const {
    // A panel that can't be folded counts as closed whatever the store holds, which keeps its body
    // hidden.
    return m_collapsible && SettingsStore::instance().isToolOpen(m_name);
}

void Tool::applyOpenState() {
    header->setExpanded(isOpen());
    body->setVisible(isOpen());
}

void Tool::setEnabledLook(bool on) {
    // Looks at the body's own flag, not at that of a disabled parent of the panel. A repeated call
    // returns here and starts no second fade.
    if (body->isEnabledTo(this) == on)
        return;
    body->setEnabled(on);
    // Switching on passes 0.4 and then 1, switching off 1 and then 0.4.
    fade(body, fadeMs, this, on ? fadedOpacity : 1, on ? 1 : fadedOpacity);
}
