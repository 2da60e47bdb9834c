#pragma once

#include <QStringList>

enum class HotkeyModifier { Ctrl = 1, Shift = 2, Alt = 4, Win = 8 };

using ModifierSet = QFlags<HotkeyModifier>;

ModifierSet modifiersOf(Qt::KeyboardModifiers held);

/// The key that runs a command.
struct Hotkey {
    int key = 0; ///< Qt's key code; 0 for none
    ModifierSet modifiers = {};

    bool isSet() const { return key != 0; }
    /// Whether this key is meant, whatever else is held; a letter also by what the Russian layout puts there.
    bool matchesKey(int pressed) const;
    bool matchesPress(int pressed, ModifierSet held) const {
        return matchesKey(pressed) && held == modifiers;
    }

    /// For tool tips, such as "Ctrl+Shift+Z".
    QString text() const;
    /// The caption of each key.
    QStringList parts() const;
};
