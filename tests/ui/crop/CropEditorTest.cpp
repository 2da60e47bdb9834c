/*
 * Checks cropping by mouse and context menu, with view pixels going in and fractions of the
 * picture coming out. show() loads settings and picture, drag() makes one whole gesture, and the
 * tests compare the resulting settings, the number of change signals and grabbed pixels. Several
 * results are also put through applyAllTransforms, since a frame that the editor allows must be
 * one that a picture can be cut to.
 */
#include "ui/crop/CropEditor.h"
#include "commands/CommandManager.h"
#include "imageio/ImageTransforms.h"
#include "support/UIState.h"
#include "support/UserActions.h"

#include <QSignalSpy>
#include <gmock/gmock.h>

namespace {
/// A picture of 2000 x 1000 pixels: it is shown at half its size, from (40, 150) on.
class CropEditorTest : public testing::Test {
protected:
    CropEditorTest() {
        writableUiState() = {};
        editor.resize(1080, 800);
        editor.show();
    }
    void show(const CropSettings& settings, cv::Size size = {2000, 1000}) {
        editor.setCropSettings(settings);
        editor.setImage(cv::Mat(size, CV_8UC3, cv::Scalar::all(200)),
                        IccProfileManager::instance().defaultProfile());
        // Cleared last, so that signals sent while loading aren't counted.
        changes.clear();
    }
    void drag(QPoint from, QPoint to, Qt::MouseButton button = Qt::LeftButton) {
        QTest::mousePress(&editor, button, {}, from);
        // QTest::mouseMove() takes no button, so the move with the button held is made by hand. No
        // signal may come before the release: a gesture is one change.
        QMouseEvent move(QEvent::MouseMove, QPointF(to), editor.mapToGlobal(QPointF(to)), button, button,
                         Qt::NoModifier);
        QApplication::sendEvent(&editor, &move);
        EXPECT_TRUE(changes.isEmpty());
        QTest::mouseRelease(&editor, button, {}, to);
    }
    void pickFromMenu(const QString& entry) {
        whenOpened([=](QWidget& menu) { choose(menu, entry); });
        QContextMenuEvent event(QContextMenuEvent::Mouse, {500, 400}, editor.mapToGlobal(QPoint(500, 400)));
        QApplication::sendEvent(&editor, &event);
    }
    void expectCrop(const CropParams& expected) {
        const CropParams& crop = editor.cropSettings().crop;
        EXPECT_NEAR(crop.x, expected.x, 1e-6);
        EXPECT_NEAR(crop.y, expected.y, 1e-6);
        EXPECT_NEAR(crop.w, expected.w, 1e-6);
        EXPECT_NEAR(crop.h, expected.h, 1e-6);
    }
    QRgb colorAt(int x, int y) { return editor.grab().toImage().pixel(x, y); }

    CropEditor editor;
    QSignalSpy changes{&editor, &CropEditor::settingsChanged};
};

CropSettings cropped(const CropParams& crop, float width = 0, float height = 0) {
    CropSettings settings;
    settings.crop = crop;
    settings.proportion_x = width;
    settings.proportion_y = height;
    return settings;
}
// In the view this frame runs from (290, 275) to (790, 525), which is where the drags in the table
// take hold of it.
constexpr CropParams middle{0.25, 0.25, 0.5, 0.5};
} // namespace

TEST_F(CropEditorTest, TheMouseResizesTheFrameAndSlidesThePicture) {
    struct Case {
        const char* what;
        CropSettings start;
        QPoint from, to;
        CropParams expected;
        bool shift = false;
    };
    // One view pixel is 1/1000 of the width and 1/500 of the height. In the 2:1 case 50 pixels
    // down take 0.1 off the height; the remaining 200 pixels ask for 400 in width, or 0.4, around
    // the same middle. The smallest frame is 20 pixels high, 0.04, and 20 * 16 / 9 = 35.6 wide.
    // Sliding moves the picture under the frame, so 50 pixels to the right lower x by 0.05.
    const Case cases[] = {
        {"corner, 3:2", cropped({}, 3, 2), {40, 150}, {140, 350}, {0.55, 0.4, 0.45, 0.6}},
        {"corner, free", cropped(middle), {290, 275}, {240, 225}, {0.2, 0.15, 0.55, 0.6}},
        {"beyond the picture", cropped(middle), {790, 525}, {1070, 790}, {0.25, 0.25, 0.75, 0.75}},
        {"edge with both sides", cropped(middle), {790, 400}, {840, 420}, {0.2, 0.25, 0.6, 0.5}, true},
        {"edge, 2:1", cropped(middle, 2, 1), {540, 275}, {540, 325}, {0.3, 0.35, 0.4, 0.4}},
        {"smallest", cropped(middle, 16, 9), {540, 525}, {540, 276}, {0.4822222, 0.25, 0.0355556, 0.04}},
        {"slide", cropped(middle), {540, 400}, {590, 400}, {0.2, 0.25, 0.5, 0.5}},
        {"slide away", cropped(middle), {540, 400}, {-460, 400}, {0.99, 0.25, 0.01, 0.5}},
        {"click", cropped(middle), {540, 400}, {540, 400}, middle},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        show(each.start);
        if (each.shift)
            CommandManager::instance().setPressedModifiers(HotkeyModifier::Shift);
        drag(each.from, each.to);
        CommandManager::instance().setPressedModifiers({});
        EXPECT_EQ(changes.count(), 1);
        expectCrop(each.expected);
        EXPECT_NO_THROW(applyAllTransforms(cv::Mat::ones(100, 200, CV_8U), editor.cropSettings(), true));
    }
    changes.clear();
    drag({540, 400}, {640, 400}, Qt::RightButton);
    EXPECT_TRUE(changes.isEmpty());
}

TEST_F(CropEditorTest, ThePictureTurnsWithTheMouseInItsFullImagesGeometry) {
    show(cropped({}, 2000, 1000));
    drag({1060, 400}, {540, 790}); // a quarter clockwise around the middle
    EXPECT_NEAR(editor.cropSettings().rotation, -90, 1e-9);
    // Now 360 x 720 pixels of the view, and still whole.
    EXPECT_NE(colorAt(540, 60), qRgb(0, 0, 0));
    // Turned, the picture is 2000 high and shrinks to the 720 pixels between the margins; it spans
    // 360 to 720 across, so 300 is background.
    EXPECT_EQ(colorAt(300, 60), qRgb(0, 0, 0));
    expectCrop({});
    // A quarter turn swaps the sides of the proportion, 2000:1000 to 1000:2000.
    EXPECT_EQ(editor.cropSettings().proportion_x, 1000);

    pickFromMenu(QStringLiteral("Reset Rotation"));
    EXPECT_EQ(editor.cropSettings().rotation, 0);
    EXPECT_EQ(changes.count(), 2);
    pickFromMenu(QStringLiteral("Reset Crop Frame"));
    expectCrop({});
    EXPECT_EQ(editor.cropSettings().proportion_x, 2000);
}

TEST_F(CropEditorTest, DrawsTheChosenGrid) {
    show({});
    // The picture is an even 200, so only a line brightens it beyond 230.
    const auto isLine = [&](int x) { return qRed(colorAt(x, 180)) > 230; };
    const int third = 40 + 1000 / 3, ninth = 40 + 1000 / 9;
    EXPECT_TRUE(isLine(third));
    EXPECT_FALSE(isLine(ninth));
    pickFromMenu(QStringLiteral("Grid 9x9"));
    EXPECT_TRUE(isLine(third) && isLine(ninth));
    pickFromMenu(QStringLiteral("No Grid"));
    EXPECT_FALSE(isLine(third) || isLine(ninth));
}

TEST_F(CropEditorTest, DamagedSettingsLeaveItUsable) {
    for (const PerspectiveParams& damaged : {PerspectiveParams{true, {}},
                                             {true, {{0, 0}, {2, 0}, {1, 1}, {0, 1}}},
                                             {true, {{0, 0}, {0, 0}, {0, 0}, {0, 0}}}}) {
        // The frame starts at the right edge and is 7 times as high as the picture.
        CropSettings settings = cropped({1, 0, 0.01, 7});
        settings.perspective = damaged;
        show(settings);
        EXPECT_EQ(colorAt(60, 170), qRgb(100, 100, 100)); // outside of the frame
        // Begins below the picture, which ends at 650, where a drag turns it.
        drag({540, 760}, {500, 760});
        EXPECT_NO_THROW(applyAllTransforms(cv::Mat::ones(100, 200, CV_8U), editor.cropSettings(), true));
    }
}

TEST_F(CropEditorTest, ThePictureHasTheColorsOfItsProfile) {
    const cv::Mat green(200, 100, CV_8UC3, cv::Scalar(60, 180, 60));
    editor.setImage(green, IccProfileManager::instance().findProfile("Adobe RGB (1998)"));
    // Without the profile, red would stay at 60; converted to sRGB it comes out negative and is
    // cut to 0.
    EXPECT_EQ(qRed(colorAt(540, 400)), 0); // sRGB has no such green
}
