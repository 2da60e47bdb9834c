/*
 * Paints slider handles, check boxes, stars, chevrons and cursors, and lists them as pictures.
 * controlPictures lets three functions append to one vector, each entry pairing a file name, size
 * and number of scales with a callable that does the painting later. Slider and check box entries
 * look up their colours only when painted, through a reference to the palette, while stars and
 * chevrons hold a copy of theirs. Several painting functions move or turn the painter and don't
 * undo it, so each call needs a fresh one.
 */
#include "Pictures.h"

#include <cmath>
#include <numbers>

namespace {
// The handle lies in a slider that is 10 px high: only the middle rows of the image are ever visible.
void paintSliderHandle(QPainter& painter, const Palette& palette, State state) {
    const QColor colour = state == State::Disabled  ? palette["Text_Muted"]
                          : state == State::Hover   ? palette["Button_Fg_Hover"]
                          : state == State::Pressed ? palette["ListItem_Film_Sel"]
                                                    : palette["ContextTarget_Border"];
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    // A radius of 5 about the middle of the 22 px image covers rows 6 to 16, exactly the height of
    // the slider.
    painter.drawEllipse(QPointF(11, 11), 5, 5);
}

enum class Check { Off, On, Mixed };

// On and Mixed share one filled box and differ only in the mark on it. Disabled would come out
// with the colours of Normal; addControls asks only for the other three states.
void paintCheckBox(QPainter& painter, const Palette& palette, Check check, State state) {
    const bool set = check != Check::Off;
    const QRectF box(3, 3, 16, 16);
    const bool hover = state == State::Hover;
    const bool pressed = state == State::Pressed;

    painter.setPen(Qt::NoPen);
    if (set) {
        painter.setBrush(palette[hover ? "ButtonOff_Fg_Normal" : pressed ? "Disabled_Fg" : "Text_Muted"]);
        painter.drawRoundedRect(box, 4, 4);
    } else {
        painter.setBrush(hover ? palette["ToolTexts"] : palette["Text_Muted"]);
        painter.drawRoundedRect(box, 4, 4);
        // The smaller box on top leaves 1 px of the first one showing as a border. Its corner
        // radius is 3 instead of 4 so that the border keeps its width round the corners.
        painter.setBrush(pressed ? palette["Button_Bg_Hover"] : palette["Button_Bg_Normal"]);
        painter.drawRoundedRect(box.adjusted(1, 1, -1, -1), 3, 3);
    }

    const Sketch sketch(painter, palette["Button_Fg_Hover"], palette["Accent"], 2);
    if (check == Check::On)
        sketch.line({{7, 11.25}, {10, 14}, {15, 8}});
    if (check == Check::Mixed)
        sketch.block(7, 10, 15, 12, 0.5);
}

void paintChevron(QPainter& painter, QColor colour, qreal turn) {
    painter.translate(8, 8);
    // Unturned, the chevron points down; -90 turns it counter-clockwise to point right.
    painter.rotate(turn);
    Sketch(painter, colour, colour, 1.5).line({{-3.5, -1.75}, {0, 1.75}, {3.5, -1.75}});
}

void paintStar(QPainter& painter, QColor colour) {
    QPainterPath star;
    for (int i = 0; i < 10; ++i) {
        // Even points are tips and odd ones notches, 36 degrees apart, starting straight up. With
        // the centre at y = 5.4 the top tip lies at 0.2 and the lower two at about 9.6, so the
        // star just fits its 10 px.
        const qreal radius = i % 2 == 0 ? 5.2 : 2.3;
        const qreal angle = std::numbers::pi * i / 5;
        const QPointF point(5 + radius * std::sin(angle), 5.4 - radius * std::cos(angle));
        i == 0 ? star.moveTo(point) : star.lineTo(point);
    }
    star.closeSubpath();
    painter.fillPath(star, colour);
}

const QColor cursorOutline(0, 0, 0, 210);

// Cursors are white with a dark outline, so that they show on any picture. All are drawn around the origin,
// which is their hot spot.
void paintCursor(QPainter& painter, const QPainterPath& lines, const QPainterPath& solid = {}) {
    painter.translate(12, 12);
    const auto pen = [](QColor colour, qreal width) {
        return QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
    };
    // Both dark outlines come before any white; otherwise the outline of an arrow head would cut
    // across the white shaft it joins. The line is 4 wide under a white one of 2, and the fill
    // covers the inner half of the solid's outline, so both show 1 px of dark edge.
    painter.strokePath(lines, pen(cursorOutline, 4));
    painter.strokePath(solid, pen(cursorOutline, 2));
    painter.strokePath(lines, pen(Qt::white, 2));
    painter.fillPath(solid, Qt::white);
}

QPainterPath arrowHead(QPointF tip, qreal turn) {
    QPainterPath head;
    head.moveTo(0, 0);
    head.lineTo(-4, 5);
    head.lineTo(4, 5);
    head.closeSubpath();
    // QTransform applies the call written last first: the head turns about its tip at the origin
    // and is then moved. In the other order the tip itself would swing away from the given point.
    return QTransform().translate(tip.x(), tip.y()).rotate(turn).map(head);
}

void paintResizeCursor(QPainter& painter, qreal turn) {
    QPainterPath shaft(QPointF(0, -5));
    shaft.lineTo(0, 5);
    // The heads are 5 long, so with tips at -10 and 10 their bases meet the ends of the shaft at
    // -5 and 5. A turn of 45 makes the cursor run from upper right to lower left, -45 from upper
    // left to lower right.
    QPainterPath heads = arrowHead({0, -10}, 0);
    heads.addPath(arrowHead({0, 10}, 180));
    const QTransform rotate = QTransform().rotate(turn);
    paintCursor(painter, rotate.map(shaft), rotate.map(heads));
}

void paintRotateCursor(QPainter& painter) {
    QPainterPath arc;
    const QRectF box(-7, -7, 14, 14);
    arc.arcMoveTo(box, 20);
    arc.arcTo(box, 20, 140);
    QPainterPath heads = arrowHead({7.5, 3.5}, 180);
    heads.addPath(arrowHead({-7.5, 3.5}, 180));
    // The drawing reaches from y = -7 to 3.5; moving it down by 2 brings it close to the middle of
    // the image.
    painter.translate(0, 2);
    paintCursor(painter, arc, heads);
}

// Fine lines that leave the measured pixel, the one at the hot spot, free.
void paintCrosshairCursor(QPainter& painter) {
    QPainterPath lines;
    for (const QPointF& direction : {QPointF(1, 0), QPointF(-1, 0), QPointF(0, 1), QPointF(0, -1)}) {
        lines.moveTo(direction * 3);
        lines.lineTo(direction * 10);
    }
    painter.translate(12.5, 12.5);
    painter.strokePath(lines, QPen(cursorOutline, 3, Qt::SolidLine, Qt::SquareCap));
    painter.strokePath(lines, QPen(Qt::white, 1, Qt::SolidLine, Qt::FlatCap));
}

void paintHandCursor(QPainter& painter) {
    QPainterPath hand(QPointF(-4.5, 9));
    hand.lineTo(4.5, 9);
    hand.cubicTo(4.5, 6.5, 7, 5, 7, 1);
    hand.lineTo(7, -4);
    hand.cubicTo(7, -6, 4.4, -6, 4.4, -4);
    hand.lineTo(4.4, -6);
    hand.cubicTo(4.4, -8.2, 1.6, -8.2, 1.6, -6);
    hand.lineTo(1.6, -7.4);
    hand.cubicTo(1.6, -9.6, -1.2, -9.6, -1.2, -7.4);
    hand.lineTo(-1.2, -6);
    hand.cubicTo(-1.2, -8, -4, -8, -4, -6);
    hand.lineTo(-4, 1.5);
    hand.cubicTo(-5.5, -0.5, -8.6, -1, -8, 1.4);
    hand.cubicTo(-7.4, 3.4, -4.5, 6, -4.5, 9);
    hand.closeSubpath();
    QPainterPath fingers;
    // Each line starts at the notch between two fingers in the outline above, so these points have
    // to move with it. They are drawn last because the white fill would cover them.
    for (const auto& [x, top] : {std::pair<qreal, qreal>{-1.2, -6}, {1.6, -6}, {4.4, -4}}) {
        fingers.moveTo(x, top);
        fingers.lineTo(x, 0);
    }
    paintCursor(painter, {}, hand);
    painter.strokePath(fingers, QPen(cursorOutline, 1, Qt::SolidLine, Qt::RoundCap));
}

using Named = std::pair<const char*, const char*>;

// Names are put together from the parts in the loops, such as controls/CheckboxPanelOnHover; a
// check box at rest has no suffix. The callables run after the loops are over, so they take check
// and state by value.
void addControls(std::vector<Picture>& all, const Palette& palette) {
    for (const auto& [state, suffix] : {std::pair{State::Normal, "Normal"},
                                        {State::Hover, "Hover"},
                                        {State::Pressed, "Pressed"},
                                        {State::Disabled, "Disabled"}})
        all.push_back({QStringLiteral("controls/btnSlider") + QLatin1String(suffix), 22, 2,
                       [&palette, state = state](QPainter& p) { paintSliderHandle(p, palette, state); }});

    for (const auto& [check, name] :
         {std::pair{Check::Off, "Off"}, {Check::On, "On"}, {Check::Mixed, "Mixed"}})
        for (const auto& [state, suffix] :
             {std::pair{State::Normal, ""}, {State::Hover, "Hover"}, {State::Pressed, "Active"}})
            all.push_back(
                {QStringLiteral("controls/CheckboxPanel") + QLatin1String(name) + QLatin1String(suffix), 22,
                 2, [&palette, check = check, state = state](QPainter& p) {
                     paintCheckBox(p, palette, check, state);
                 }});

    for (const auto& [name, token] : {Named{"OnNormal", "Text_Primary"},
                                      {"OnHover", "Button_Fg_Hover"},
                                      {"OnPressed", "ListItem_Film_Sel"},
                                      {"OffNormal", "Disabled_Fg"},
                                      {"OffHover", "Text_Muted"},
                                      {"OffPressed", "ListItem_Film_Sel"}})
        all.push_back({QStringLiteral("buttons/stars/btnStar") + QLatin1String(name), 10, 3,
                       [colour = palette[token]](QPainter& p) { paintStar(p, colour); }});
}

void addChevrons(std::vector<Picture>& all, const Palette& palette) {
    const auto add = [&](const QString& name, const char* token, qreal turn) {
        all.push_back({QStringLiteral("icons/") + name, 16, 2,
                       [colour = palette[token], turn](QPainter& p) { paintChevron(p, colour, turn); }});
    };
    add(QStringLiteral("ArrowDown"), "ToolTexts", 0);
    add(QStringLiteral("ArrowRight"), "ToolTexts", -90);
    for (const auto& [state, token] :
         {Named{"Normal", "ToolTexts"}, {"Hover", "Button_Fg_Hover"}, {"Pressed", "ListItem_Film_Sel"}}) {
        // A closed folder has the arrow that points right, an open one the same arrow turned down.
        add(QStringLiteral("icnListArrow") + QLatin1String(state), token, -90);
        add(QStringLiteral("icnFolderClosed") + QLatin1String(state), token, -90);
        add(QStringLiteral("icnFolderOpen") + QLatin1String(state), token, 0);
    }
}

void addCursors(std::vector<Picture>& all) {
    const auto add = [&](const char* name, const std::function<void(QPainter&)>& paint) {
        all.push_back({QStringLiteral("cursors/cursor") + QLatin1String(name), 24, 3, paint});
    };
    add("Crosshair", paintCrosshairCursor);
    add("Hand", paintHandCursor);
    add("Rotate", paintRotateCursor);
    // The turn is copied into the callable, which outlives the loop variable.
    for (const auto& [name, turn] :
         {std::pair{"ResizeHeight", 0}, {"ResizeWidth", 90}, {"ResizeA", 45}, {"ResizeB", -45}})
        add(name, [turn = turn](QPainter& p) { paintResizeCursor(p, turn); });
}
} // namespace

std::vector<Picture> controlPictures(const Palette& palette) {
    std::vector<Picture> all;
    addControls(all, palette);
    addChevrons(all, palette);
    addCursors(all);
    return all;
}
