/*
 * Operates the crop panel and the crop editor beside it as a user would, and checks what reaches
 * the settings of the current image. Input in the panel changes the crop settings and opens the
 * editor; drags in the editor change the same settings. Apart from the last test, each opens a
 * photo of 180 x 120 first, and the expected numbers follow from that size. Cropping ends with
 * leave(), the crop button, a reset, a cancel or a switch to another image, and these differ in
 * what they keep, publish and add to the undo history.
 */
#include "ui/crop/CropTool.h"
#include "support/EngineTest.h"
#include "support/UIState.h"
#include "support/UserActions.h"
#include "ui/crop/CropWrapper.h"

#include <gmock/gmock.h>

namespace {
/// The crop panel and the place of the crop editor beside it.
class CropToolTest : public EngineTest {
protected:
    CropToolTest() {
        // The UI state outlives a single test, so it is reset before it is declared ready.
        writableUiState() = {};
        UIStateService::instance().setReady();
        auto* const layout = new QHBoxLayout(&window);
        wrapper.setFixedSize(440, 320);
        // The layout hands both widgets to the window, which deletes them; the references to them
        // own nothing.
        layout->addWidget(&wrapper);
        layout->addWidget(&tool);
        showActive(window);
        subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings&) { ++published; });
    }

    const CropSettings& crop() { return settings().crop; }
    std::pair<float, float> proportion() { return {crop().proportion_x, crop().proportion_y}; }
    CropEditor* overlay() {
        // processEvents() alone doesn't run deferred deletions, so without this an editor that is
        // already given up could still be found. Null means that no editor is open.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QCoreApplication::processEvents(); // gives it its size
        return wrapper.findChild<CropEditor*>();
    }
    static bool isCropping() { return uiState().editor.cropMode; }
    static void leave() { UIStateService::instance().setEditorFlag(false, true); }
    // Qt emits activated() only for a choice by the user, not for setCurrentText(), so it is sent
    // by hand.
    void chooseRatio(const char* name) {
        ratio.setCurrentText(QString::fromLatin1(name));
        Q_EMIT ratio.activated(ratio.currentIndex());
    }
    std::string shownRatio() const { return ratio.currentText().toStdString(); }
    std::string shownWidth() const { return fields[0]->text().toStdString(); }
    // Both texts are in place before Return is pressed, so the two numbers are taken over as a
    // pair.
    void type(const char* width, const char* height) {
        fields[0]->setText(QString::fromLatin1(width));
        fields[1]->setText(QString::fromLatin1(height));
        QTest::keyClick(fields[1], Qt::Key_Return);
    }
    /// Drags the top left corner from one fraction of the picture to another; it is shown at (40, 40) in
    /// twice its size.
    void dragCorner(double from, double to) {
        // The fraction 0.5 lies at (40 + 180, 40 + 120) = (220, 160).
        const auto placeOf = [](double fraction) { return QPoint(40, 40) + QPoint(360, 240) * fraction; };
        QTest::mousePress(overlay(), Qt::LeftButton, {}, placeOf(from));
        QTest::mouseMove(overlay(), placeOf(to));
        QTest::mouseRelease(overlay(), Qt::LeftButton, {}, placeOf(to));
    }

    QWidget window;
    CropWrapper& wrapper = *new CropWrapper;
    CropTool& tool = *new CropTool(StylingCode::Single);
    // Members are initialised in the order of declaration, so the controls looked up in the tool
    // have to stand after it.
    ComboBox& ratio = *tool.findChild<ComboBox*>();
    QList<QLineEdit*> fields = tool.findChildren<QLineEdit*>();
    QList<SliderTextInput*> sliders = tool.findChildren<SliderTextInput*>();
    int published = 0;
};
} // namespace

TEST_F(CropToolTest, AnOpenedImageGetsItsOwnProportionSilently) {
    manager.initiateEdit({makePhoto("crop original.png")});
    // Taken before the pictures arrive, so that a publication caused by the late proportion would
    // be noticed.
    const int atStart = published;
    awaitPictures();
    EXPECT_EQ(proportion(), std::pair(180.0F, 120.0F));
    EXPECT_EQ(shownRatio(), "Original");
    EXPECT_EQ(shownWidth(), "180");
    // Who only looks at the crop changes nothing either.
    UIStateService::instance().setEditorFlag(true, true);
    EXPECT_TRUE(overlay());
    leave();
    EXPECT_FALSE(manager.currentContext().modified);
    EXPECT_EQ(published, atStart);
    EXPECT_FALSE(isCropping());

    const std::vector files{manager.currentContext().path};
    manager.finalizeEdit(true);
    manager.initiateEdit(files);
    awaitPictures();
    EXPECT_EQ(shownRatio(), "Original");
}

TEST_F(CropToolTest, StoresEveryRatioAndShowsItAgain) {
    manager.initiateEdit({makePhoto("crop ratios.png")});
    awaitPictures();
    struct Case {
        const char* chosen;
        std::pair<float, float> stored;
        const char* width;
        const char* shownLater;
    };
    // After leaving, the name follows from the stored numbers: Custom starts as 1:1 and therefore
    // comes back as Square. Freeform is stored as -1:-1 and leaves the field empty.
    for (const Case& each :
         {Case{"Freeform", {-1, -1}, "", "Freeform"}, Case{"Custom", {1, 1}, "1", "Square"},
          Case{"2.35:1", {2.35F, 1}, "2.35", "2.35:1"}, Case{"6:4.5", {6, 4.5F}, "6", "6:4.5"},
          Case{"Original", {180, 120}, "180", "Original"}}) {
        SCOPED_TRACE(each.chosen);
        chooseRatio(each.chosen);
        EXPECT_TRUE(isCropping());
        EXPECT_TRUE(crop().enabled);
        EXPECT_EQ(proportion(), each.stored);
        EXPECT_EQ(shownWidth(), each.width);
        EXPECT_EQ(shownRatio(), each.chosen);
        leave();
        EXPECT_EQ(shownRatio(), each.shownLater);
        EXPECT_EQ(proportion(), each.stored);
    }

    chooseRatio("3:2");
    auto* const swap = tool.findChildren<IconButton*>().last();
    swap->click();
    EXPECT_EQ(proportion(), std::pair(2.0F, 3.0F));
    EXPECT_EQ(shownRatio(), "Custom");
    type("1.5", "2.5");
    EXPECT_EQ(proportion(), std::pair(1.5F, 2.5F));
    // One bad number voids the pair: the valid height 2 isn't stored either, and the width goes
    // back to 1.50.
    for (const char* const wrong : {"0", "-1", "inf", "nan", "wide", ""}) {
        type(wrong, "2");
        EXPECT_EQ(proportion(), std::pair(1.5F, 2.5F)) << wrong;
        EXPECT_EQ(shownWidth(), "1.50");
    }
    // Swapping 1:1 would change nothing.
    chooseRatio("Square");
    EXPECT_FALSE(swap->isEnabled());
}

TEST_F(CropToolTest, AProportionIsTypedInOneGo) {
    manager.initiateEdit({makePhoto("crop keys.png")});
    awaitPictures();
    fields[0]->setFocus();
    fields[0]->selectAll();
    QTest::keyClicks(fields[0], QStringLiteral("16"));
    // Tab stays within the pair and must not commit it, as the height still holds the 120 of the
    // photo.
    QTest::keyClick(fields[0], Qt::Key_Tab);
    EXPECT_FALSE(isCropping()) << "16:120 is not what the user wants";
    ASSERT_EQ(QApplication::focusWidget(), fields[1]);
    QTest::keyClicks(fields[1], QStringLiteral("9"));
    QTest::keyClick(fields[1], Qt::Key_Return);
    EXPECT_TRUE(isCropping());
    EXPECT_EQ(proportion(), std::pair(16.0F, 9.0F));
    EXPECT_FALSE(fields[1]->hasFocus());

    // Or half of it, when the user goes elsewhere.
    fields[0]->setFocus();
    fields[0]->selectAll();
    QTest::keyClicks(fields[0], QStringLiteral("18"));
    QTest::keyClick(fields[0], Qt::Key_Tab);
    // The 18 waits in its field until the focus has left both fields, and is then stored with the
    // old height as 18:9.
    EXPECT_EQ(proportion().first, 16);
    overlay()->setFocus();
    EXPECT_EQ(proportion(), std::pair(18.0F, 9.0F));

    // The crop editor takes no keys from a field.
    fields[0]->setFocus();
    overlay()->hide();
    overlay()->show();
    EXPECT_TRUE(fields[0]->hasFocus());

    // What is left with a field open stays left.
    fields[1]->setFocus();
    // A field commits when it loses the focus, as seen above; here that must not start cropping
    // again.
    leave();
    EXPECT_FALSE(fields[1]->hasFocus());
    EXPECT_FALSE(isCropping());
}

TEST_F(CropToolTest, TurnsAndStraightens) {
    manager.initiateEdit({makePhoto("crop turns.png")});
    awaitPictures();
    // Each click turns by -90. The third would make -270, which is stored as 90.
    for (const double expected : {-90, -180, 90, 0}) {
        tool.header->rotateButton->click();
        EXPECT_EQ(crop().rotation, expected);
    }
    const auto set = [&](int slider, float value) {
        sliders[slider]->setValue(value);
        Q_EMIT sliders[slider]->valueAction(true, true);
    };
    set(0, 50);
    set(1, -20);
    using testing::DoubleNear, testing::ElementsAre, testing::Pair;
    const auto at = [](double x, double y) { return Pair(DoubleNear(x, 1e-7), DoubleNear(y, 1e-7)); };
    EXPECT_TRUE(crop().perspective.enabled);
    // The points run clockwise from the top left, as fractions of the picture. A slider unit is
    // worth 1/1000: 50 moves both top corners inwards by 0.05, -20 moves both right corners
    // inwards by 0.02.
    EXPECT_THAT(crop().perspective.points, ElementsAre(at(0.05, 0), at(0.95, 0.02), at(1, 0.98), at(0, 1)));
    EXPECT_EQ(overlay()->cropSettings().perspective, crop().perspective);
    leave();
    EXPECT_NEAR(sliders[0]->value(), 50, 1e-4);
    EXPECT_NEAR(sliders[1]->value(), -20, 1e-4);
    set(0, 0);
    set(1, 0);
    // With both sliders at 0 the corners are those of the whole picture, and the perspective is
    // switched off as well.
    EXPECT_FALSE(crop().perspective.enabled);
    EXPECT_THAT(crop().perspective.points, ElementsAre(at(0, 0), at(1, 0), at(1, 1), at(0, 1)));
}

TEST_F(CropToolTest, WhatTheOverlayMakesIsOneStepOfItsImage) {
    const std::vector files{makePhoto("crop a.png"), makePhoto("crop b.png")};
    manager.initiateEdit(files);
    awaitPictures();
    const Pictures whole = pictures();
    tool.header->cropButton->click();
    ASSERT_TRUE(overlay());
    EXPECT_FALSE(tool.header->onOffSwitch->isEnabled());
    // Counted with the editor already open: the drag stores its crop without publishing, and only
    // leaving publishes, once.
    const int before = published;
    dragCorner(0, 0.5);
    EXPECT_TRUE(crop().enabled);
    EXPECT_NEAR(crop().crop.x, 0.5, 1e-6);
    EXPECT_EQ(published, before);
    tool.header->cropButton->click();
    EXPECT_FALSE(overlay());
    EXPECT_EQ(published, before + 1);
    // Half of 180 x 120 is left, and a single undo brings back the whole.
    EXPECT_EQ(pictures().viewport.size(), QSize(90, 60));
    UndoHistory::instance().undo();
    EXPECT_EQ(pictures(), whole);
    UndoHistory::instance().redo();

    // Another image is chosen in the midst of cropping.
    tool.header->cropButton->click();
    // The corner now lies where the first crop left it, so the drag has to start at 0.5.
    dragCorner(0.5, 0.75);
    manager.switchToContext(1);
    awaitPictures();
    EXPECT_FALSE(overlay());
    EXPECT_EQ(crop().crop, CropParams());
    EXPECT_FALSE(manager.currentContext().modified);
    // The unfinished crop stays with the image it was made on.
    EXPECT_NEAR(manager.contexts()[0].settings.crop.crop.x, 0.75, 1e-6);

    // The defaults win over what the overlay has.
    tool.header->cropButton->click();
    dragCorner(0, 0.5);
    // Clicked with the editor still open, whose crop must not be written over the defaults when it
    // closes.
    tool.header->resetButton->click();
    EXPECT_FALSE(overlay());
    EXPECT_EQ(crop().crop, CropParams());
    EXPECT_FALSE(crop().enabled);
}

TEST_F(CropToolTest, AQuarterTurnKeepsTheWholePicture) {
    manager.initiateEdit({makePhoto("crop quarter.png")});
    const Pictures whole = pictures();
    // Each turn swaps the sides, and the proportion has to follow: a 180:120 frame would cut a
    // picture of 120 x 180.
    for (const QSize size : {QSize(120, 180), QSize(180, 120), QSize(120, 180), QSize(180, 120)}) {
        tool.header->rotateButton->click();
        EXPECT_EQ(shownRatio(), "Original");
        EXPECT_EQ(shownWidth(), std::to_string(size.width()));
        leave();
        EXPECT_EQ(pictures().viewport.size(), size);
        EXPECT_EQ(crop().crop, CropParams());
    }
    EXPECT_EQ(pictures(), whole);
}

TEST_F(CropToolTest, CancellingPutsTheCropBack) {
    manager.initiateEdit({makePhoto("crop cancelled.png")});
    const Pictures whole = pictures();
    tool.header->cropButton->click();
    dragCorner(0, 0.5);
    manager.cancelCrop();
    EXPECT_FALSE(overlay());
    EXPECT_EQ(pictures(), whole);
    EXPECT_FALSE(manager.currentContext().modified);
    // Cancelling is a step of its own in the history, so undoing it brings the cancelled crop
    // back.
    UndoHistory::instance().undo();
    const Pictures half = pictures();
    EXPECT_EQ(half.viewport.size(), QSize(90, 60));

    tool.header->rotateButton->click();
    manager.cancelCrop();
    EXPECT_EQ(pictures(), half);
    // Cancelling the turn leads back to the half crop, not to the file as it was opened, so the
    // image still counts as modified.
    EXPECT_TRUE(manager.currentContext().modified);
}

TEST_F(CropToolTest, TheOverlayWaitsForTheFile) {
    manager.initiateEdit({makePhoto("crop early.png")});
    // The editor opens before the pictures are there and has to receive the image and its
    // proportion later.
    tool.header->cropButton->click();
    ASSERT_TRUE(overlay());
    awaitPictures();
    EXPECT_TRUE(overlay()->hasImage());
    EXPECT_EQ(overlay()->cropSettings().proportion_x, 180);
}

TEST_F(CropToolTest, WithoutAnImageNothingHappens) {
    // With no file open, each control has to return to its idle state after being used.
    chooseRatio("3:2");
    EXPECT_EQ(shownRatio(), "Original");
    tool.header->rotateButton->click();
    tool.header->onOffSwitch->click();
    EXPECT_FALSE(tool.header->onOffSwitch->isChecked());
    tool.header->cropButton->click();
    EXPECT_FALSE(tool.header->cropButton->isChecked());
    tool.header->resetButton->click();
    type("3", "2");
    EXPECT_EQ(shownWidth(), "");
    EXPECT_FALSE(isCropping());
}
