/*
 * Checks a panel made of a header that is clicked and a body that folds away or fades. Clicks go
 * to the header, and the result is read from the body's visibility, the header's property and the
 * animations found among the tool's children. Whether a tool is folded outlives the object, so
 * tools of the same name affect one another.
 */
#include "ui/kit/Tool.h"

#include <QGraphicsOpacityEffect>
#include <QPropertyAnimation>
#include <QTest>
#include <gmock/gmock.h>

namespace {
// Makes the protected members reachable for the tests and takes over the constructors.
struct TestTool : Tool {
    using Tool::body;
    using Tool::setEnabledLook;
    using Tool::Tool;
};
} // namespace

TEST(Tool, AClickOnTheHeaderFoldsItForGood) {
    TestTool tool(StylingCode::Middle, QStringLiteral("Test"), "Test Tool");
    EXPECT_FALSE(tool.body->isHidden());
    QTest::mouseClick(tool.header, Qt::RightButton);
    EXPECT_TRUE(tool.body->isHidden());
    EXPECT_EQ(tool.header->property("expanded"), QStringLiteral("false"));
    // The second tool has another caption but the same name, so the folded state is kept under the
    // name.
    EXPECT_TRUE(TestTool(StylingCode::Middle, {}, "Test Tool").body->isHidden());
    QTest::mouseClick(tool.header, Qt::LeftButton);
    EXPECT_FALSE(tool.body->isHidden());
}

TEST(Tool, OneThatCannotBeFoldedIsOnlyAHeader) {
    TestTool tool(StylingCode::Single, QStringLiteral("Snapshots"), "Snapshots Tool", false);
    QTest::mouseClick(tool.header, Qt::LeftButton);
    EXPECT_TRUE(tool.body->isHidden());
    EXPECT_TRUE(tool.header->findChild<QLabel*>(QStringLiteral("arrowLabel"))->isHidden());
}

TEST(Tool, TheLastFadeWins) {
    TestTool tool(StylingCode::Single, {}, "Test Tool");
    tool.setEnabledLook(false);
    EXPECT_FALSE(tool.body->isEnabled());
    EXPECT_TRUE(tool.header->isEnabled());
    tool.setEnabledLook(true);
    tool.setEnabledLook(false);
    const auto animations = tool.findChildren<QPropertyAnimation*>();
    EXPECT_EQ(std::ranges::count(animations, QAbstractAnimation::Running, &QPropertyAnimation::state), 1);
    // Taken before the wait, so the fades have to go on using this effect and not replace it.
    const auto* const effect = qobject_cast<QGraphicsOpacityEffect*>(tool.body->graphicsEffect());
    // Finished and replaced animations have to leave the tool's children, or they would pile up
    // with every change.
    EXPECT_TRUE(QTest::qWaitFor([&] { return tool.findChildren<QPropertyAnimation*>().isEmpty(); }));
    EXPECT_FLOAT_EQ(effect->opacity(), 0.4F);
}
