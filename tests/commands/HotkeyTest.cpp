/*
 * Checks how a Hotkey is spelled, as one string for tips and as parts for the sheet, and which key
 * codes and modifiers it accepts.
 */
#include "commands/Hotkey.h"

#include <QKeyEvent>
#include <gmock/gmock.h>

using enum HotkeyModifier;

TEST(Hotkey, IsWrittenForTipsAndForTheSheet) {
    const auto written = [](const Hotkey& hotkey) {
        return (hotkey.text() + QStringLiteral(" = ") + hotkey.parts().join(u' ')).toStdString();
    };
    EXPECT_EQ(written({Qt::Key_Z, {Ctrl, Shift}}), "Ctrl+Shift+Z = Ctrl Shift Z");
    // The modifiers are written in a fixed order, not the given one: {Alt, Win} becomes Win+Alt.
    EXPECT_EQ(written({Qt::Key_F, {Alt, Win}}), "Win+Alt+F = Win Alt F");
    EXPECT_EQ(written({Qt::Key_Left, {Ctrl}}), "Ctrl+Left = Ctrl ←");
    EXPECT_EQ(written({0, {Ctrl}}), " = ");
}

TEST(Hotkey, MatchesTheKeyOnAnyLayoutAndExactlyItsModifiers) {
    const auto matches = [](const Hotkey& hotkey, std::vector<int> keys) {
        std::erase_if(keys, [&](int key) { return !hotkey.matchesKey(key); });
        return keys;
    };
    // Q accepts 81 and also 81 + 32 = 113, but Space doesn't take 32 + 32 = 64, and a hotkey on
    // 1049 doesn't match 81 in return.
    EXPECT_THAT(matches({Qt::Key_Q}, {81, 113, 1049, 1081}), testing::ElementsAre(81, 113, 1049));
    EXPECT_THAT(matches({1049}, {81, 1049}), testing::ElementsAre(1049));
    EXPECT_THAT(matches({Qt::Key_Space}, {32, 64}), testing::ElementsAre(32));

    const Hotkey undo{Qt::Key_Z, {Ctrl}};
    EXPECT_TRUE(undo.matchesPress(Qt::Key_Z, {Ctrl}));
    EXPECT_FALSE(undo.matchesPress(Qt::Key_Z, {Ctrl, Shift}));
    EXPECT_FALSE(undo.matchesPress(Qt::Key_Z, {}));
}
