/*
 * Gives plain Qt widgets the properties, class names and sizes that the style sheet works with,
 * and changes how some of them react to mouse, wheel and keys. The button row keeps its current
 * key and derives each button's class from it, for clicks and for calls alike. The combo box
 * measures its entries before its popup opens and corrects its hover state after it has closed.
 * The free functions at the end make a separator and draw a row of stars into an icon.
 */
#include "ui/kit/Controls.h"

#include "app/Files.h"
#include "app/StyleSheet.h"

#include <QLabel>
#include <QPainter>
#include <QVBoxLayout>
#include <QWheelEvent>
#include <algorithm>

namespace {
// The class is the name of a property and not its value, so the style sheet has to ask whether
// that property is true. The constructors set both before the widget is first polished, which
// spares a repolish.
void styleAsIcon(QWidget* widget, const std::string& styleClass, const std::string& iconId) {
    widget->setProperty(styleClass.c_str(), true);
    widget->setProperty("iconId", QString::fromStdString(iconId));
}
} // namespace

// A file name may contain line breaks on some systems; each becomes a space, so the caption keeps
// to one line.
QString captionOf(const std::string& path) {
    return QString::fromStdString(fileNameOf(path)).replace(u'\n', u' ');
}

ButtonRowSwitch::ButtonRowSwitch(const std::vector<Item>& items, int buttonWidth,
                                 const std::string& currentKey, QWidget* parent)
    : QWidget(parent)
    , m_items(items) {
    setFixedWidth(buttonWidth * static_cast<int>(items.size()));
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // By reference, because the new button is stored in the switch's own copy of the item;
    // setValue and buttonFor find it there.
    for (Item& item : m_items) {
        item.button = new QPushButton(QString::fromStdString(item.label), this);
        item.button->setFixedWidth(buttonWidth);
        layout->addWidget(item.button);
        // The value changes before the signal, so a receiver that asks for value() gets the new
        // key. A call of setValue from outside emits nothing.
        connect(item.button, &QPushButton::clicked, this, [this, key = item.key] {
            setValue(key);
            Q_EMIT valueChanged();
        });
    }
    setValue(currentKey);
}

void ButtonRowSwitch::setValue(const std::string& key) {
    m_current = key;
    for (const Item& item : m_items) {
        // The position is found by address, and the first test wins: a single item counts as
        // "Left". With the keys a, b, c and b as the current one, the classes end in LeftOff,
        // MiddleOn and RightOff.
        const char* const place = &item == &m_items.front()  ? "Left"
                                  : &item == &m_items.back() ? "Right"
                                                             : "Middle";
        const char* const state = item.key == key ? "On" : "Off";
        setWidgetClass(item.button,
                       QStringLiteral("rowButtonsSelector") + QLatin1String(place) + QLatin1String(state),
                       QStringLiteral("/* */"));
    }
}

QPushButton* ButtonRowSwitch::buttonFor(const std::string& key) const {
    const auto item = std::ranges::find(m_items, key, &Item::key);
    return item == m_items.end() ? nullptr : item->button;
}

ListView::ListView(QWidget* parent)
    : QListView(parent) {
    setAttribute(Qt::WA_StyledBackground);
}

ComboBox::ComboBox(QWidget* parent)
    : QComboBox(parent) {
    setView(new ListView(this));
}

void ComboBox::setChoices(const Choices& choices) {
    // Emptying and refilling changes the current index, which QComboBox reports with its usual
    // signals.
    clear();
    for (const Choice& choice : choices)
        addItem(choice.text, QString::fromStdString(choice.id));
}

int ComboBox::findId(const std::string& id) const {
    // This flag compares whole strings and ignores case as long as MatchCaseSensitive isn't added:
    // "ab" finds "AB" but not "abc".
    return findData(QString::fromStdString(id), Qt::UserRole, Qt::MatchFixedString);
}

void ComboBox::showPopup() {
    adjustPopupSize();
    // The rows may have been laid out before the style sheet gave them their height.
    view()->ensurePolished();
    // The layout has to be done before the base class opens the popup, since that takes the
    // popup's size from the rows.
    view()->doItemsLayout();
    QComboBox::showPopup();
}

void ComboBox::hidePopup() {
    QComboBox::hidePopup();
    // The mouse left it unnoticed when it chose an entry of the popup.
    setAttribute(Qt::WA_UnderMouse, rect().contains(mapFromGlobal(QCursor::pos())));
    // Setting the attribute alone repaints nothing.
    update();
}

// A text 150 pixels wide gives 150 + 16 + 24 = 190; short entries still get 124. The height counts
// 20 pixels for a row and stops growing at 30 rows, so 3 entries ask for 68 and 50 entries for
// 608.
void ComboBox::adjustPopupSize() {
    int width = 100;
    for (int i = 0; i < count(); ++i)
        width = std::max(width, view()->fontMetrics().horizontalAdvance(itemText(i)) + 16);
    view()->setMinimumSize(width + 24, std::min(count(), 30) * 20 + 8);
}

// Shortens only the text in the style option, so the entry itself and currentText() stay whole.
// The base class has to fill the option first, because the width of the text field is computed
// from it.
void ComboBox::initStyleOption(QStyleOptionComboBox* option) const {
    QComboBox::initStyleOption(option);
    const QRect text =
        style()->subControlRect(QStyle::CC_ComboBox, option, QStyle::SC_ComboBoxEditField, this);
    option->currentText = option->fontMetrics.elidedText(option->currentText, Qt::ElideRight, text.width());
}

void ComboBox::wheelEvent(QWheelEvent* event) {
    // An ignored wheel event goes on to the parent widget.
    event->ignore();
}

NamedComboBox::NamedComboBox(const QString& caption, QWidget* parent)
    : QWidget(parent)
    , comboBox(new ComboBox(this)) {
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(6);
    layout->addWidget(new QLabel(caption));
    layout->addWidget(comboBox);
}

IconButton::IconButton(const std::string& styleClass, const std::string& iconId, QWidget* parent)
    : QPushButton(parent) {
    styleAsIcon(this, styleClass, iconId);
}

IconWidget::IconWidget(const std::string& styleClass, const std::string& iconId, QWidget* parent)
    : QWidget(parent) {
    styleAsIcon(this, styleClass, iconId);
    setAttribute(Qt::WA_StyledBackground);
}

bool ScrollArea::event(QEvent* event) {
    // A key press counts as handled before QScrollArea sees it, so arrow and page keys don't
    // scroll the area.
    return event->type() == QEvent::KeyPress || QScrollArea::event(event);
}

// The line has no parent yet; the layout that it is added to gives it one.
QFrame* makeSeparator() {
    auto* const line = new QFrame;
    line->setObjectName(QStringLiteral("separator"));
    line->setFrameStyle(QFrame::HLine | QFrame::Plain);
    line->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    line->setMaximumHeight(1);
    return line;
}

// Draws the row once for each of the scales 1 to 3, so the icon has a sharp pixmap for each. Five
// stars of 10 with a spacing of 2 are 5 * 10 + 4 * 2 = 58 wide; at scale 2 the pixmap is 116 by 20
// and the second star starts at 24.
void setStarsIcon(QAbstractButton* button, int filled, int total, int starSize, int spacing) {
    const QSize size(total * starSize + (total - 1) * spacing, starSize);
    QIcon icon;
    for (int scale = 1; scale <= 3; ++scale) {
        const QString suffix = scale == 1 ? QString() : QStringLiteral("@%1x").arg(scale);
        const QPixmap lit(QStringLiteral(":/buttons/stars/btnStarOnNormal%1.png").arg(suffix));
        const QPixmap unlit(QStringLiteral(":/buttons/stars/btnStarOffNormal%1.png").arg(suffix));
        QPixmap row(size * scale);
        row.fill(Qt::transparent);
        QPainter painter(&row);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        for (int i = 0; i < total; ++i)
            painter.drawPixmap(QRect(scale * (starSize + spacing) * i, 0, scale * starSize, scale * starSize),
                               i < filled ? lit : unlit);
        painter.end();
        // Only after the painting: the positions above are in the pixmap's own pixels, and a ratio
        // set earlier would scale them a second time.
        row.setDevicePixelRatio(scale);
        icon.addPixmap(row);
    }
    button->setIcon(icon);
    button->setIconSize(size);
}
