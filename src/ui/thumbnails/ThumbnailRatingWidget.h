#pragma once

#include <QTimer>
#include <QWidget>

/// Five stars that show a rating and set it with the mouse.
class ThumbnailRatingWidget : public QWidget {
    Q_OBJECT

public:
    ThumbnailRatingWidget(int starSize, int starSpacing, QWidget* parent = nullptr);

    /// Values outside 0 to 5 are ignored.
    void setRating(int rating);
    QSize sizeHint() const override;

Q_SIGNALS:
    /// After each click, also when the rating stayed the same.
    void ratingChanged(int rating);

public Q_SLOTS:
    void stopBlink();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    /// Counted from 1.
    int starAt(const QMouseEvent& event) const;

    int m_rating = 0;
    int m_hoveredStar = 0;  // counted from 1
    int m_pressedStar = -1; // counted from 0
    const int m_starSize;
    const int m_starSpacing;
    bool m_mouseInside = true;
    bool m_hoverSuppressed = false;
    QTimer m_blinkTimer;
};
