#pragma once

#include <QHash>
#include <QPainter>
#include <QPainterPath>
#include <functional>
#include <initializer_list>

/// The colours that the style sheets name, so that a changed token recolours the images too.
class Palette {
public:
    explicit Palette(const QString& tokens);
    QColor operator[](const char* token) const;

private:
    QHash<QString, QColor> m_colours;
};

/// A pen for line icons. Shapes are given by their outer edges on whole pixels, and the line runs inside
/// them, so that the outline stays sharp at a scale of 1.
class Sketch {
public:
    Sketch(QPainter& onPainter, QColor inkColour, QColor accentColour, qreal lineWeight)
        : painter(onPainter)
        , ink(inkColour)
        , accent(accentColour)
        , weight(lineWeight) {}

    QPainter& painter;
    const QColor ink;
    const QColor accent;
    const qreal weight;

    void stroke(const QPainterPath& path) const {
        painter.strokePath(path, QPen(ink, weight, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }

    void fill(const QPainterPath& path) const { painter.fillPath(path, ink); }

    void line(std::initializer_list<QPointF> points) const {
        QPainterPath path(*points.begin());
        for (const QPointF& point : points)
            path.lineTo(point);
        stroke(path);
    }

    void frame(qreal left, qreal top, qreal right, qreal bottom, qreal radius) const {
        const qreal inset = weight / 2;
        QPainterPath path;
        path.addRoundedRect(
            QRectF(QPointF(left, top), QPointF(right, bottom)).adjusted(inset, inset, -inset, -inset), radius,
            radius);
        stroke(path);
    }

    void block(qreal left, qreal top, qreal right, qreal bottom, qreal radius = 0) const {
        QPainterPath path;
        path.addRoundedRect(QRectF(QPointF(left, top), QPointF(right, bottom)), radius, radius);
        fill(path);
    }

    void ring(qreal x, qreal y, qreal outerRadius) const {
        QPainterPath path;
        path.addEllipse(QPointF(x, y), outerRadius - weight / 2, outerRadius - weight / 2);
        stroke(path);
    }

    void dot(qreal x, qreal y, qreal radius) const {
        QPainterPath path;
        path.addEllipse(QPointF(x, y), radius, radius);
        fill(path);
    }

    /// Angles in degrees, counter-clockwise from three o'clock.
    void arc(qreal x, qreal y, qreal radius, qreal from, qreal span) const {
        const QRectF box(x - radius, y - radius, 2 * radius, 2 * radius);
        QPainterPath path;
        path.arcMoveTo(box, from);
        path.arcTo(box, from, span);
        stroke(path);
    }

    /// Rubs out a shape, so that what is drawn next stands free of what lies below it.
    void clear(const QPainterPath& path) const {
        painter.save();
        painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
        painter.fillPath(path, Qt::black);
        painter.restore();
    }

    void clearLine(QPointF from, QPointF to, qreal width) const {
        QPainterPath path(from);
        path.lineTo(to);
        QPainterPathStroker stroker(QPen(Qt::black, width, Qt::SolidLine, Qt::FlatCap));
        clear(stroker.createStroke(path));
    }
};

using Glyph = std::function<void(const Sketch&)>;

enum class State { Normal, Hover, Pressed, Disabled };
