/*
 * Draws the glyphs of the toolbar and panel buttons as vector shapes and ties each button's style
 * sheet selectors to them in one table. Glyph functions work on a grid of 24 units for toolbar
 * buttons and 16 for panel buttons, and several are built from others. A caller takes a face from
 * buttons() and hands it to paintFace with a state. That picks the colours through coloursOf,
 * fills the tile if there is one, and runs the glyph on a transparent layer whose origin has been
 * moved to the corner of the grid. The grid is thereby centred in the image.
 */
#include "Buttons.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {
// Maps x to width - x, so width must be the grid of the glyph: 24 for drawUndo, whose arrow tip at
// x = 4 lands at 20, and 16 for drawForward. The saved state is restored, so the caller can go on
// drawing unmirrored.
void mirrored(const Sketch& s, qreal width, const Glyph& glyph) {
    s.painter.save();
    s.painter.translate(width, 0);
    s.painter.scale(-1, 1);
    glyph(s);
    s.painter.restore();
}

void drawUndo(const Sketch& s) {
    QPainterPath path(QPointF(4, 9));
    path.lineTo(15, 9);
    // The arc starts at the top of its box, (15, 9), where the line before it ends, and a negative
    // span runs clockwise, down the right side to (15, 19). Moving the box without the line would
    // add a joining segment.
    path.arcTo(QRectF(10, 9, 10, 10), 90, -180);
    path.lineTo(8, 19);
    s.stroke(path);
    s.line({{8, 5}, {4, 9}, {8, 13}});
}

void drawRedo(const Sketch& s) {
    mirrored(s, 24, drawUndo);
}

void drawReset(const Sketch& s) {
    // Runs clockwise from 155 degrees to -155, which leaves a gap of 50 degrees centred on nine
    // o'clock. The radius is that of the middle of the line here, not of its outer edge as in
    // ring().
    s.arc(12, 12, 9, 155, -310);
    s.line({{3, 3}, {3, 8.5}, {8.5, 8.5}});
}

// A clock that runs back: the edits of the last session.
void drawLastSettings(const Sketch& s) {
    drawReset(s);
    s.line({{12, 7}, {12, 12.5}, {15.5, 14.5}});
}

void drawWindow(const Sketch& s) {
    s.frame(2, 4, 22, 20, 2);
}

void drawPanelLeft(const Sketch& s) {
    drawWindow(s);
    s.block(5, 7, 9, 17);
}

void drawPanelRight(const Sketch& s) {
    drawWindow(s);
    s.block(15, 7, 19, 17);
}

void drawFilmstrip(const Sketch& s) {
    drawWindow(s);
    for (int x : {5, 10, 15})
        s.block(x, 13, x + 4, 17);
}

void drawLids(const Sketch& s) {
    QPainterPath lids(QPointF(2, 12));
    lids.cubicTo(6, 3.4, 18, 3.4, 22, 12);
    lids.cubicTo(18, 20.6, 6, 20.6, 2, 12);
    s.stroke(lids);
}

void drawEye(const Sketch& s) {
    drawLids(s);
    s.ring(12, 12, 4);
}

void drawClosedEye(const Sketch& s) {
    drawLids(s);
    // The order matters: the lids are drawn, a band 7 wide is rubbed out of them, and the stroke
    // then goes into the band. With the toolbar's line weight of 2 this leaves 2.5 units free on
    // each side of the stroke.
    s.clearLine({3, 3}, {21, 21}, 7);
    s.line({{4, 4}, {20, 20}});
}

void drawFit(const Sketch& s) {
    // One corner bracket is drawn four times, turned about the centre of the grid. Its bend at
    // (-9, -9) lands at (3, 3), then (21, 3), (21, 21) and (3, 21). Each turn needs the saved
    // transform back, or the translations would add up.
    for (int corner = 0; corner < 4; ++corner) {
        s.painter.save();
        s.painter.translate(12, 12);
        s.painter.rotate(90 * corner);
        s.line({{-9, -4}, {-9, -9}, {-4, -9}});
        s.painter.restore();
    }
    s.block(8, 9, 16, 15, 1);
}

void drawZoom(const Sketch& s) {
    s.ring(10.5, 10.5, 8.5);
    s.line({{17, 17}, {21, 21}});
    s.line({{10.5, 7.5}, {10.5, 13.5}});
    s.line({{7.5, 10.5}, {13.5, 10.5}});
}

void drawHistogram(const Sketch& s) {
    int left = 2;
    // Each value is the top of a bar, so a smaller number gives a taller one. Bars are 3 wide with
    // a gap of 1: they start at 2, 6, 10, 14 and 18, and the last ends at 21.
    for (const int top : {15, 9, 3, 7, 12}) {
        s.block(left, top, left + 3, 21, 0.5);
        left += 4;
    }
}

// The zebra pattern with which cameras mark blown highlights.
void drawClipping(const Sketch& s) {
    s.painter.save();
    // The clip ends at 3 and 21, in the middle of the frame's line, which covers 2 to 4 and 20 to
    // 22. The cut ends of the stripes are thus hidden under the frame. The clip has to be gone
    // before the frame is drawn, or its outer half would be cut off.
    s.painter.setClipRect(QRect(3, 3, 18, 18));
    // Each stripe falls from (x, 0) to (x - 24, 24), a slope of 45 degrees. Adding 0.0 makes x a
    // floating-point number, because braces don't accept a narrowing conversion from an int
    // variable.
    for (int x : {12, 18, 24, 30, 36})
        s.line({{x + 0.0, 0.0}, {x - 24.0, 24.0}});
    s.painter.restore();
    s.frame(2, 2, 22, 22, 3);
}

void drawShare(const Sketch& s) {
    s.line({{8, 9}, {5, 9}, {5, 21}, {19, 21}, {19, 9}, {16, 9}});
    s.line({{12, 15}, {12, 3}});
    s.line({{8, 7}, {12, 3}, {16, 7}});
}

void drawHelp(const Sketch& s) {
    s.ring(12, 12, 11);
    QPainterPath hook(QPointF(9, 9.5));
    hook.cubicTo(9, 5.2, 15.2, 5.4, 15.2, 9.3);
    hook.cubicTo(15.2, 11.6, 12, 11.6, 12, 14);
    s.stroke(hook);
    s.dot(12, 17.5, 1.3);
}

void drawSnapshots(const Sketch& s) {
    QPainterPath body(QPointF(3, 9));
    body.quadTo(3, 7, 5, 7);
    body.lineTo(7.5, 7);
    body.lineTo(9, 4);
    body.lineTo(15, 4);
    body.lineTo(16.5, 7);
    body.lineTo(19, 7);
    body.quadTo(21, 7, 21, 9);
    body.lineTo(21, 18);
    body.quadTo(21, 20, 19, 20);
    body.lineTo(5, 20);
    body.quadTo(3, 20, 3, 18);
    body.closeSubpath();
    s.stroke(body);
    s.ring(12, 13, 4.5);
}

void drawThumbs(const Sketch& s) {
    for (int x : {2, 13})
        for (int y : {2, 13})
            s.frame(x, y, x + 9, y + 9, 1);
}

void drawSettings(const Sketch& s) {
    const int teeth = 8;
    QPainterPath gear;
    for (int i = 0; i < teeth; ++i) {
        const std::pair<qreal, qreal> outline[] = {{-0.30, 7.4}, {-0.19, 10}, {0.19, 10}, {0.30, 7.4}};
        for (const auto& [turn, radius] : outline) {
            // An angle of 0 points straight up and turn is a fraction of the 45 degrees between
            // teeth. The first tooth rises from -13.5 degrees at radius 7.4 to about -8.6 at
            // radius 10. It comes back down at 13.5, and the next begins at 31.5, so the valley is
            // 18 degrees wide.
            const qreal angle = 2 * std::numbers::pi * (i + turn) / teeth;
            const QPointF point(12 + radius * std::sin(angle), 12 - radius * std::cos(angle));
            // The first point has to open the path: a lineTo on an empty path would start at (0,
            // 0) and draw a spike from the corner of the grid.
            gear.elementCount() == 0 ? gear.moveTo(point) : gear.lineTo(point);
        }
    }
    gear.closeSubpath();
    s.stroke(gear);
    s.ring(12, 12, 4);
}

void drawSettingsWithDot(const Sketch& s) {
    drawSettings(s);
    QPainterPath gap;
    // Rubs out a disc of radius 6 before the dot of radius 4 goes in, which leaves a transparent
    // ring 2 wide between dot and gear. The dot takes the accent colour instead of the ink, hence
    // the direct fill.
    gap.addEllipse(QPointF(19, 5), 6, 6);
    s.clear(gap);
    QPainterPath dot;
    dot.addEllipse(QPointF(19, 5), 4, 4);
    s.painter.fillPath(dot, s.accent);
}

void drawAdd(const Sketch& s) {
    s.line({{8, 2.5}, {8, 13.5}});
    s.line({{2.5, 8}, {13.5, 8}});
}

void drawClose(const Sketch& s) {
    s.line({{3.5, 3.5}, {12.5, 12.5}});
    s.line({{12.5, 3.5}, {3.5, 12.5}});
}

void drawDelete(const Sketch& s) {
    s.line({{2, 4}, {14, 4}});
    s.line({{6, 4}, {6, 2}, {10, 2}, {10, 4}});
    s.line({{3.5, 4}, {4.25, 14.25}, {11.75, 14.25}, {12.5, 4}});
    s.block(6, 7, 7, 12);
    s.block(9, 7, 10, 12);
}

void drawTray(const Sketch& s) {
    s.line({{2, 10}, {2, 14}, {14, 14}, {14, 10}});
}

void drawExport(const Sketch& s) {
    drawTray(s);
    s.line({{8, 10.5}, {8, 2}});
    s.line({{4.75, 5.25}, {8, 2}, {11.25, 5.25}});
}

void drawImport(const Sketch& s) {
    drawTray(s);
    s.line({{8, 2}, {8, 10.5}});
    s.line({{4.75, 7.25}, {8, 10.5}, {11.25, 7.25}});
}

void drawCrop(const Sketch& s) {
    s.line({{4, 1}, {4, 12}, {15, 12}});
    s.line({{1, 4}, {12, 4}, {12, 15}});
}

void drawCrosshair(const Sketch& s) {
    s.ring(8, 8, 5.5);
    s.line({{8, 1}, {8, 5}});
    s.line({{8, 11}, {8, 15}});
    s.line({{1, 8}, {5, 8}});
    s.line({{11, 8}, {15, 8}});
}

QPainterPath heart() {
    QPainterPath path(QPointF(8, 13.75));
    path.cubicTo(3.5, 10.4, 1.5, 8.3, 1.5, 5.8);
    path.cubicTo(1.5, 2.2, 6.2, 1.2, 8, 4.5);
    path.cubicTo(9.8, 1.2, 14.5, 2.2, 14.5, 5.8);
    path.cubicTo(14.5, 8.3, 12.5, 10.4, 8, 13.75);
    path.closeSubpath();
    return path;
}

void drawLike(const Sketch& s) {
    s.stroke(heart());
}

void drawLiked(const Sketch& s) {
    // The fill alone would stop at the middle of the outline. Stroking it too gives the full heart
    // the same outer size as the hollow one, so it doesn't seem to shrink when the button is
    // checked.
    s.fill(heart());
    s.stroke(heart());
}

void drawLocked(const Sketch& s) {
    QPainterPath shackle(QPointF(5, 8));
    shackle.lineTo(5, 5);
    shackle.arcTo(QRectF(5, 2, 6, 6), 180, -180);
    shackle.lineTo(11, 8);
    s.stroke(shackle);
    s.block(3, 7, 13, 15, 1.5);
}

void drawUnlocked(const Sketch& s) {
    QPainterPath shackle(QPointF(5, 8));
    shackle.lineTo(5, 4);
    // The open shackle sits 1 unit higher than the closed one, and its arc stops 20 degrees short
    // of the right side. The free end hangs at about y = 3, well above the body, whose top is at
    // 7.
    shackle.arcTo(QRectF(5, 1, 6, 6), 180, -160);
    s.stroke(shackle);
    s.frame(3, 7, 13, 15, 1);
}

void drawSmallReset(const Sketch& s) {
    s.arc(8, 8.5, 5.5, 150, -300);
    s.line({{2.5, 2}, {2.5, 6}, {6.5, 6}});
}

void drawRotate(const Sketch& s) {
    s.frame(1, 7, 9, 15, 1);
    QPainterPath path(QPointF(6, 3));
    path.lineTo(9, 3);
    path.quadTo(13, 3, 13, 7);
    path.lineTo(13, 11);
    s.stroke(path);
    s.line({{10.5, 9}, {13, 11.5}, {15.5, 9}});
}

void drawSwap(const Sketch& s) {
    s.line({{2, 5}, {14, 5}});
    s.line({{11, 2}, {14, 5}, {11, 8}});
    s.line({{14, 11}, {2, 11}});
    s.line({{5, 8}, {2, 11}, {5, 14}});
}

void drawPlay(const Sketch& s) {
    QPainterPath path(QPointF(4.5, 2.5));
    path.lineTo(13, 8);
    path.lineTo(4.5, 13.5);
    path.closeSubpath();
    s.fill(path);
    s.stroke(path);
}

void drawPause(const Sketch& s) {
    s.block(4, 2, 7, 14, 0.5);
    s.block(9, 2, 12, 14, 0.5);
}

void drawForward(const Sketch& s) {
    for (qreal x : {2.0, 8.0}) {
        QPainterPath path(QPointF(x, 4));
        path.lineTo(x + 5.5, 8);
        path.lineTo(x, 12);
        path.closeSubpath();
        s.fill(path);
        s.stroke(path);
    }
}

void drawRewind(const Sketch& s) {
    mirrored(s, 16, drawForward);
}

void drawRepeat(const Sketch& s) {
    s.line({{2, 8}, {2, 4}, {13, 4}});
    s.line({{11, 1.5}, {13.5, 4}, {11, 6.5}});
    s.line({{14, 8}, {14, 12}, {3, 12}});
    s.line({{5, 9.5}, {2.5, 12}, {5, 14.5}});
}

void drawSpeaker(const Sketch& s) {
    QPainterPath path(QPointF(1.75, 6));
    path.lineTo(4, 6);
    path.lineTo(7.25, 3);
    path.lineTo(7.25, 13);
    path.lineTo(4, 10);
    path.lineTo(1.75, 10);
    path.closeSubpath();
    s.fill(path);
    s.stroke(path);
}

void drawSound(const Sketch& s) {
    drawSpeaker(s);
    // Both arcs are centred just right of the speaker and run from -50 to 50 degrees, evenly about
    // three o'clock.
    s.arc(7.5, 8, 3.5, -50, 100);
    s.arc(7.5, 8, 6.5, -50, 100);
}

void drawMute(const Sketch& s) {
    drawSpeaker(s);
    s.line({{10.5, 6}, {14.5, 10}});
    s.line({{14.5, 6}, {10.5, 10}});
}

void drawAddSelection(const Sketch& s) {
    s.line({{4, 2}, {1.5, 2}, {1.5, 14}, {4, 14}});
    s.line({{12, 2}, {14.5, 2}, {14.5, 14}, {12, 14}});
    s.line({{8, 5}, {8, 11}});
    s.line({{5, 8}, {11, 8}});
}

struct Colours {
    QColor ink;
    QColor tile; // behind the glyph; invalid for none
};

// An unlit button that is pressed gets the colours of a lit one at rest. Its Pressed image can
// therefore also stand for the checked state, as it does where both faces name the same image.
// Disabled ignores lit and has no tile.
Colours coloursOf(const Palette& palette, bool lit, State state) {
    switch (state) {
    case State::Normal:
        return lit ? Colours{palette["Button_Fg_Normal"], palette["Button_Bg_Normal"]}
                   : Colours{palette["ToolTexts"], {}};
    case State::Hover:
        // White at an alpha of 20 out of 255 only lightens what lies behind the unlit button.
        return {palette["Button_Fg_Hover"], lit ? palette["Button_Bg_Hover"] : QColor(255, 255, 255, 20)};
    case State::Pressed:
        return lit ? Colours{palette["ToolTexts"], palette["Button_Bg_Hover"]}
                   : Colours{palette["Button_Fg_Normal"], palette["Button_Bg_Normal"]};
    case State::Disabled:
        break;
    }
    return {palette["Disabled_Fg"], {}};
}

// Selects a button by its iconId property, so the id has to match the one set on the widget
// exactly.
QString icon(const char* id) {
    return QStringLiteral("IconButton[iconId=\"%1\"]").arg(QLatin1String(id));
}
} // namespace

// The list is built on the first call and lives until the program ends. Callers may keep
// references to its buttons and faces, which a list returned by value would not allow. An entry
// without a second face has a null checked.image and gets no image or rule for the checked state.
const std::vector<Button>& buttons() {
    constexpr bool lit = true;
    static const QString previewOriginal = QStringLiteral("QPushButton.previewOriginalButton");
    static const QString updateAvailable = QStringLiteral("[updateAvailable=\"true\"]");
    static const std::vector<Button> list = {
        {{icon("clippingButton")},
         44,
         true,
         {"btnClippingOff", drawClipping},
         {"btnClippingOn", drawClipping, lit}},
        {{icon("filmstripButton")},
         44,
         false,
         {"btnFilmstrip", drawFilmstrip},
         {"btnFilmstrip", drawFilmstrip}},
        {{icon("helpButton")}, 44, false, {"btnHelp", drawHelp}},
        {{icon("histogramButton")},
         44,
         true,
         {"btnHistogramOff", drawHistogram},
         {"btnHistogramOn", drawHistogram, lit}},
        {{icon("lastSettingsButton")}, 44, true, {"btnLastSettings", drawLastSettings}},
        {{icon("panelLeftButton")},
         44,
         false,
         {"btnPanelLeft", drawPanelLeft},
         {"btnPanelLeft", drawPanelLeft}},
        {{icon("panelRightButton")},
         44,
         false,
         {"btnPanelRight", drawPanelRight},
         {"btnPanelRight", drawPanelRight}},
        {{icon("previewButton"), previewOriginal},
         44,
         true,
         {"btnPreviewOff", drawClosedEye},
         {"btnPreviewOn", drawEye, lit}},
        {{icon("redoButton")}, 44, true, {"btnRedo", drawRedo}},
        {{icon("resetAllButton")}, 44, true, {"btnReset", drawReset}},
        {{icon("settingsButton")}, 44, false, {"icnSettings", drawSettings}},
        {{icon("settingsButton") + updateAvailable}, 44, false, {"icnSettingsBullet", drawSettingsWithDot}},
        {{icon("shareButton")}, 44, true, {"btnShare", drawShare}},
        {{icon("snapshotsButton")}, 44, false, {"btnSnapshots", drawSnapshots}},
        {{icon("thumbsButton")}, 44, false, {"btnThumbs", drawThumbs}},
        {{icon("undoButton")}, 44, true, {"btnUndo", drawUndo}},
        {{icon("zoomButton")}, 44, true, {"btnFit", drawFit}, {"btnZoom", drawZoom}},

        {{icon("addButton")}, 22, false, {"btnAdd", drawAdd}},
        {{icon("addSegmentButton")}, 22, false, {"videoplayer/btnAddSelection", drawAddSelection}},
        {{icon("closeButton")}, 22, false, {"btnClose", drawClose}},
        {{icon("cropButton")}, 22, false, {"btnCropOff", drawCrop}, {"btnCropOn", drawCrop, lit}},
        {{icon("crosshairButton")},
         22,
         false,
         {"btnCrosshairOff", drawCrosshair},
         {"btnCrosshairOn", drawCrosshair, lit}},
        {{icon("deleteButton")}, 22, false, {"btnDelete", drawDelete}},
        {{icon("exportButton")}, 22, false, {"btnExport", drawExport}},
        {{icon("forwardButton")}, 22, false, {"videoplayer/btnForward", drawForward}},
        {{icon("importButton")}, 22, false, {"btnImport", drawImport}},
        {{icon("likeButton")}, 22, false, {"btnLike", drawLike}, {"btnLikeOn", drawLiked, lit}},
        {{icon("lockButton")},
         22,
         false,
         {"btnLockUnlocked", drawUnlocked},
         {"btnLockLocked", drawLocked, lit}},
        {{icon("playButton")},
         22,
         false,
         {"videoplayer/btnPlay", drawPlay},
         {"videoplayer/btnPause", drawPause}},
        {{icon("repeatButton")},
         22,
         false,
         {"videoplayer/btnRepeatOff", drawRepeat},
         {"videoplayer/btnRepeatOn", drawRepeat, lit}},
        {{icon("resetButton")}, 22, false, {"btnResetSmall", drawSmallReset}},
        {{icon("rewindButton")}, 22, false, {"videoplayer/btnRewind", drawRewind}},
        {{icon("rotateButton")}, 22, false, {"btnRotate90", drawRotate}},
        {{icon("soundButton")},
         22,
         false,
         {"videoplayer/btnSoundOff", drawMute},
         {"videoplayer/btnSoundOn", drawSound, lit}},
        {{icon("swapButton")}, 22, false, {"btnSwap", drawSwap}},
    };
    return list;
}

void paintFace(QPainter& painter, const Palette& palette, int size, const Face& face, State state) {
    const Colours colours = coloursOf(palette, face.lit, state);
    // The size alone decides the metrics: any size other than 44 is treated as a panel button.
    const bool toolbar = size == 44;
    if (colours.tile.isValid()) {
        // A toolbar tile is inset and measures 34 by 34 in the image of 44, while a panel tile
        // fills its 22 by 22.
        const qreal gap = toolbar ? 5 : 0;
        const qreal radius = toolbar ? 8 : 4;
        QPainterPath tile;
        tile.addRoundedRect(QRectF(gap, gap, size - 2 * gap, size - 2 * gap), radius, radius);
        painter.fillPath(tile, colours.tile);
    }

    // The glyph is painted on a layer of its own, so that it can rub out parts of itself.
    QImage layer(painter.device()->width(), painter.device()->height(), QImage::Format_ARGB32_Premultiplied);
    // The device's width and height count real pixels, 88 for a toolbar button at scale 2. With
    // the same ratio set, the layer measures 44 logical units like the target, and drawImage
    // copies it pixel for pixel.
    layer.setDevicePixelRatio(painter.device()->devicePixelRatioF());
    layer.fill(Qt::transparent);
    QPainter onLayer(&layer);
    onLayer.setRenderHint(QPainter::Antialiasing);
    // The grid's corner lands at (10, 10) for 44 and (3, 3) for 22. Both differences are even, so
    // the integer division loses nothing and edges on whole units stay on whole pixels.
    const int grid = toolbar ? 24 : 16;
    onLayer.translate((size - grid) / 2, (size - grid) / 2);
    face.glyph(Sketch(onLayer, colours.ink, palette["ListItem_Film_Sel"], toolbar ? 2 : 1.5));
    onLayer.end();
    painter.drawImage(QPointF(0, 0), layer);
}
