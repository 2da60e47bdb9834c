/*
 * Shows a row of stars and lets the mouse set a rating from 0 to 5. A press sets the rating, emits
 * ratingChanged and makes the star blink until a timer ends it; a double click clears the rating.
 * While the mouse hovers, the stars preview the rating it would give. Ratings and hovered stars
 * count from 1, with 0 for none, but m_pressedStar is an index from 0, with -1 for none.
 */
#include "ui/thumbnails/ThumbnailRatingWidget.h"

#include <QIcon>
#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <array>

namespace {
constexpr int stars = 5;
constexpr int iconsOfLitStars = 3;
constexpr std::array<const char*, 6> iconNames = {"OffNormal", "OffHover", "OffPressed",
                                                  "OnNormal",  "OnHover",  "OnPressed"};

/// Shared, since grids make many of these widgets at once. They last beyond the application object.
const std::array<QIcon, 6>& starIcons() {
    static const auto& icons = *[] {
        auto* const made = new std::array<QIcon, 6>;
        std::ranges::transform(iconNames, made->begin(), [](const char* name) {
            return QIcon(QStringLiteral(":/buttons/stars/btnStar%1.png").arg(QLatin1String(name)));
        });
        return made;
    }();
    return icons;
}
} // namespace

ThumbnailRatingWidget::ThumbnailRatingWidget(int starSize, int starSpacing, QWidget* parent)
    : QWidget(parent)
    , m_starSize(starSize)
    , m_starSpacing(starSpacing) {
    // Without tracking, move events would come only while a button is held, and hovering would
    // show nothing.
    setMouseTracking(true);
    setMinimumSize(sizeHint());
    m_blinkTimer.setInterval(200);
    connect(&m_blinkTimer, &QTimer::timeout, this, &ThumbnailRatingWidget::stopBlink);
}

void ThumbnailRatingWidget::setRating(int rating) {
    // A press to the right of the last star gives 6 or more and so leaves the rating as it is.
    if (rating < 0 || rating > stars || rating == m_rating)
        return;
    m_rating = rating;
    update();
}

QSize ThumbnailRatingWidget::sizeHint() const {
    return {stars * m_starSize + (stars - 1) * m_starSpacing, m_starSize};
}

void ThumbnailRatingWidget::stopBlink() {
    m_blinkTimer.stop();
    m_pressedStar = -1;
    update();
}

int ThumbnailRatingWidget::starAt(const QMouseEvent& event) const {
    // The gap belongs to the star on its left. With stars of 20 and gaps of 4, x = 22 gives 1 and
    // x = 30 gives 2.
    return static_cast<int>(event.position().x() / (m_starSize + m_starSpacing) + 1);
}

void ThumbnailRatingWidget::mousePressEvent(QMouseEvent* event) {
    // The widget may have moved below a resting mouse.
    m_hoveredStar = starAt(*event);
    m_hoverSuppressed = false;
    m_pressedStar = m_hoveredStar - 1;
    // A press on the star that equals the present rating takes the rating back to 0.
    setRating(m_rating == m_hoveredStar ? 0 : m_hoveredStar);
    Q_EMIT ratingChanged(m_rating);
    m_blinkTimer.start();
    update();
}

void ThumbnailRatingWidget::mouseDoubleClickEvent(QMouseEvent*) {
    stopBlink();
    // The mouse still rests on a star, whose preview would hide the cleared rating. The next move
    // brings the preview back.
    m_hoverSuppressed = true;
    setRating(0);
    Q_EMIT ratingChanged(m_rating);
}

void ThumbnailRatingWidget::mouseMoveEvent(QMouseEvent* event) {
    if (!m_mouseInside)
        return;
    const int star = starAt(*event);
    // update only schedules the painting, which therefore sees the values set below.
    if (star != m_hoveredStar || m_hoverSuppressed)
        update();
    m_hoveredStar = star;
    m_hoverSuppressed = false;
}

void ThumbnailRatingWidget::enterEvent(QEnterEvent*) {
    m_mouseInside = true;
}

void ThumbnailRatingWidget::leaveEvent(QEvent*) {
    m_hoveredStar = 0;
    m_mouseInside = false;
    update();
}

void ThumbnailRatingWidget::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    const int top = (height() - m_starSize) / 2;
    const bool hover = m_hoveredStar > 0 && m_mouseInside && !m_hoverSuppressed;
    const int lit = hover ? m_hoveredStar : m_rating;
    for (int i = 0; i < stars; ++i) {
        // The look is an offset into iconNames, in which pressed wins over hover. A lit star that
        // is pressed gets 3 + 2 = 5, "OnPressed".
        const int look = i == m_pressedStar ? 2 : hover ? 1 : 0;
        const QIcon& icon = starIcons()[static_cast<size_t>((i < lit ? iconsOfLitStars : 0) + look)];
        painter.drawPixmap(i * (m_starSize + m_starSpacing), top,
                           icon.pixmap(QSize(m_starSize, m_starSize), devicePixelRatioF()));
    }
}
