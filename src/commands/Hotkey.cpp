#include "commands/Hotkey.h"

#include <Qt>

std::optional<HotkeyModifier> modifierBitForKey(int key) {
    switch (key) {
    case Qt::Key_Control:
        return HotkeyModifier::Ctrl;
    case Qt::Key_Shift:
        return HotkeyModifier::Shift;
    case Qt::Key_Alt:
        return HotkeyModifier::Alt;
    case Qt::Key_Meta:
        return HotkeyModifier::Win;
    default:
        return std::nullopt;
    }
}
