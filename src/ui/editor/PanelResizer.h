#pragma once

#include <QWidget>

/// A bar at the edge of a panel, with which the user drags the edge.
class BasePanelResizer : public QWidget {
    Q_OBJECT

Q_SIGNALS:
    /// The user has let go of the bar: the panel is that high or wide now.
    void resizeFinished(int length);

protected:
    BasePanelResizer(QWidget* target, Qt::Orientation resized, QWidget* parent);

    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

    int targetLength() const;
    void setTargetLength(int length);
    virtual int bounded(int length) const = 0;

private:
    /// Along the way in which the panel grows.
    int placeOf(const QMouseEvent& event) const;

    QWidget* const m_target;
    const bool m_vertical;
    bool m_dragging = false;
    int m_pressPlace = 0;
    int m_pressLength = 0;
};

/// Changes the height of the widget below it.
class PanelResizer final : public BasePanelResizer {
    Q_OBJECT

public:
    PanelResizer(QWidget* target, int minimumHeight, int maximumHeight, QWidget* parent);

private:
    int bounded(int height) const override;

    const int m_minimum;
    const int m_maximum;
};

/// Changes the width of the widget to its left, which takes no more than a share of the parent's width.
class VerticalPanelResizer final : public BasePanelResizer {
    Q_OBJECT

public:
    VerticalPanelResizer(QWidget* target, int minimumWidth, int maximumWidth, double maximumShare,
                         QWidget* parent);

    /// For after the parent's width has changed.
    void applyLimits() { setTargetLength(targetLength()); }

private:
    int bounded(int width) const override;

    const int m_minimum;
    const int m_maximum;
    const double m_maximumShare;
};
