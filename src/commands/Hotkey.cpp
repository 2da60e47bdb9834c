/*
 * Compares key codes with hotkeys and spells hotkeys out. Held modifiers are first reduced to the
 * four of HotkeyModifier, so that matchesPress() can compare the sets for equality; text() and
 * parts() share the modifiers' names and order.
 */
#include "commands/Hotkey.h"

#include <QKeySequence>
#include <string_view>

namespace {
// Letters at the same place of the keyboard.
constexpr std::u16string_view latinLetters = u"QWRAZLUISCVEF";
constexpr std::u16string_view russianLetters = u"ЙЦКФЯДГШЫСМУА";
// Letters are paired by index, so both strings have to grow together.
static_assert(latinLetters.size() == russianLetters.size());

QString keyName(int key) {
    return QKeySequence(key).toString(QKeySequence::PortableText);
}

QStringList modifierNames(ModifierSet modifiers) {
    QStringList names;
    for (const auto& [modifier, name] : {std::pair{HotkeyModifier::Win, "Win"},
                                         {HotkeyModifier::Ctrl, "Ctrl"},
                                         {HotkeyModifier::Alt, "Alt"},
                                         {HotkeyModifier::Shift, "Shift"}})
        if (modifiers.testFlag(modifier))
            names << QString::fromLatin1(name);
    return names;
}
} // namespace

ModifierSet modifiersOf(Qt::KeyboardModifiers held) {
    ModifierSet modifiers;
    modifiers.setFlag(HotkeyModifier::Ctrl, held.testFlag(Qt::ControlModifier));
    modifiers.setFlag(HotkeyModifier::Shift, held.testFlag(Qt::ShiftModifier));
    modifiers.setFlag(HotkeyModifier::Alt, held.testFlag(Qt::AltModifier));
    modifiers.setFlag(HotkeyModifier::Win, held.testFlag(Qt::MetaModifier));
    // Other flags, such as the one for the number pad, are left out and can't spoil the comparison
    // with a hotkey.
    return modifiers;
}

bool Hotkey::matchesKey(int pressed) const {
    // A lower-case code is raised first: 'z' gives 122 - 97 + 65 = 90, the code of Z.
    if (pressed == key || (pressed >= 'a' && pressed <= 'z' && pressed - 'a' + 'A' == key))
        return true;
    // S stands at index 8, where the other string has Ы, so a hotkey on S takes that code too. A
    // key without a pair matches by its own code alone.
    const std::size_t place = latinLetters.find(static_cast<char16_t>(key));
    return place != std::u16string_view::npos && pressed == russianLetters[place];
}

QString Hotkey::text() const {
    return isSet() ? (modifierNames(modifiers) << keyName(key)).join(u'+') : QString();
}

QStringList Hotkey::parts() const {
    if (!isSet())
        return {};
    QString name;
    switch (key) {
    case Qt::Key_Left:
        name = QStringLiteral("←");
        break;
    case Qt::Key_Up:
        name = QStringLiteral("↑");
        break;
    case Qt::Key_Right:
        name = QStringLiteral("→");
        break;
    case Qt::Key_Down:
        name = QStringLiteral("↓");
        break;
    default:
        name = keyName(key);
    }
    return modifierNames(modifiers) << name;
}
