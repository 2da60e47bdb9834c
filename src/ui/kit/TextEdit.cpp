/*
 * A line edit that rests read-only and is unlocked with the mouse. Releasing the button or
 * double-clicking makes it writable; Enter, the command or the loss of focus reports the text and
 * locks it again through deactivate. While it is writable, the up and down keys change the text as
 * a number. The border property tells the style sheet which state to draw.
 */
#include "ui/kit/TextEdit.h"

#include "app/CommandKeys.h"
#include "app/StyleSheet.h"
#include "commands/CommandManager.h"

#include <QDoubleValidator>
#include <QKeyEvent>

TextEdit::TextEdit(QWidget* parent)
    : QLineEdit(parent) {
    setReadOnly(true);
    setAttribute(Qt::WA_InputMethodEnabled, false);
    setFocusPolicy(Qt::ClickFocus);
    CommandManager::instance().whenExecuted(ck::global::RemoveEditFocus, this, [this] { commit(); });
}

void TextEdit::deactivate() {
    setBorder(QStringLiteral("inactive"));
    deselect();
    m_doubleClickSelected = false;
    setReadOnly(true);
}

// Every field listens to the command, so the focus decides which one is meant.
void TextEdit::commit() {
    if (!hasFocus())
        return;
    Q_EMIT textEditedByEnterKey();
    deactivate();
}

void TextEdit::mousePressEvent(QMouseEvent* event) {
    // QLineEdit doesn't see a press on a locked field; the release unlocks it.
    if (isReadOnly()) {
        setBorder(QStringLiteral("inactive"));
        return;
    }
    deselect();
    QLineEdit::mousePressEvent(event);
}

void TextEdit::mouseReleaseEvent(QMouseEvent* event) {
    setBorder(QStringLiteral("active"));
    setReadOnly(false);
    QLineEdit::mouseReleaseEvent(event);
}

void TextEdit::mouseDoubleClickEvent(QMouseEvent* event) {
    // The first double click selects the whole text, a further one leaves it to QLineEdit to
    // select a word. deactivate starts this over.
    if (m_doubleClickSelected) {
        QLineEdit::mouseDoubleClickEvent(event);
        return;
    }
    m_doubleClickSelected = true;
    selectAll();
    setReadOnly(false);
    // A field that has the focus already gets no focusInEvent from this; focusInEvent would turn
    // this reason away.
    setFocus(Qt::OtherFocusReason);
}

void TextEdit::keyPressEvent(QKeyEvent* event) {
    if (!isReadOnly()) {
        switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return commit(); // a dialog would press its button
        case Qt::Key_Up:
            step(0.1);
            break;
        case Qt::Key_Down:
            step(-0.1);
            break;
        default:
            break;
        }
    }
    QLineEdit::keyPressEvent(event);
}

void TextEdit::focusInEvent(QFocusEvent* event) {
    // Neither Tab nor the return to the window may enter the field.
    if (event->reason() != Qt::MouseFocusReason) {
        clearFocus();
        return;
    }
    setAttribute(Qt::WA_InputMethodEnabled, false);
    setBorder(QStringLiteral("active"));
    QLineEdit::focusInEvent(event);
}

void TextEdit::focusOutEvent(QFocusEvent* event) {
    // This comes without any typing too, and again after an Enter that has already sent it, so
    // receivers must cope with a text they know.
    Q_EMIT textEditedByEnterKey();
    deactivate();
    QLineEdit::focusOutEvent(event);
}

void TextEdit::setBorder(const QString& state) {
    setProperty("border", state);
    repolish(this);
}

void TextEdit::step(double difference) {
    double value = text().toDouble() + difference;
    if (const auto* range = qobject_cast<const QDoubleValidator*>(validator()))
        value = std::max(std::min(value, range->top()), range->bottom());
    setText(QString::number(value, 'f', 2));
    Q_EMIT textEditedByArrowKeys();
}
