/*
 * Keeps a value within a range and places its child widgets by hand to show it. A press or a drag
 * goes through follow, which turns the mouse position into a value and emits sliderMoved; letting
 * go emits sliderReleased. A second press soon after the first restores the default and emits
 * valueChanged instead, and no drag starts. setValue, resizing and showing all end in placeParts,
 * which works out every position anew.
 */
#include "ui/kit/Slider.h"

#include <QMouseEvent>
#include <algorithm>
#include <cmath>

namespace {
constexpr int margin = 5;
constexpr int handleSize = 22;
constexpr quint64 resetIntervalMs = 300;

void placeAround(QWidget& part, float x, int y, int width, int height) {
    part.setGeometry(static_cast<int>(x - static_cast<float>(width / 2)), y - height / 2, width, height);
}
} // namespace

// Children that are made later lie above earlier ones, so the handle covers the lines and markers.
Slider::Slider(QWidget* parent)
    : QWidget(parent)
    , m_rangeLine(makePart("sliderRangeLine"))
    , m_defaultMarker(makePart("sliderDefaultMarker"))
    , m_offsetLine(makePart("sliderVzOffsetLine"))
    , m_zeroMarker(makePart("sliderVzMarker"))
    , m_handle(new IconWidget("iconButton22", "SliderMarker", this)) {
    setFixedHeight(10);
}

QWidget* Slider::makePart(const char* property) {
    auto* const part = new QWidget(this);
    part->setProperty(property, true);
    return part;
}

// value() returns the default from here on, though the parts haven't moved yet.
void Slider::setRange(float minimum, float maximum, float defaultValue, float zeroValue) {
    m_minimum = minimum;
    m_maximum = maximum;
    m_default = defaultValue;
    m_zero = zeroValue;
    m_value = defaultValue;
}

void Slider::setValue(float value) {
    // Unlike std::clamp, this is defined for a maximum below the minimum; it then gives the
    // maximum.
    m_value = std::min(m_maximum, std::max(m_minimum, value));
    placeParts();
}

void Slider::mousePressEvent(QMouseEvent* event) {
    // The second press of a double click arrives here too, since QWidget passes double clicks on
    // to this function. The time is renewed with every press, so a third quick one resets again.
    const bool again = m_lastPress && event->timestamp() - *m_lastPress < resetIntervalMs;
    m_lastPress = event->timestamp();
    m_dragging = !again;
    if (again) {
        setValue(m_default);
        Q_EMIT valueChanged();
    } else
        follow(*event);
}

void Slider::mouseMoveEvent(QMouseEvent* event) {
    if (m_dragging)
        follow(*event);
}

void Slider::mouseReleaseEvent(QMouseEvent*) {
    // The press that restored the default left no drag, so its release is silent.
    if (std::exchange(m_dragging, false))
        Q_EMIT sliderReleased();
}

void Slider::resizeEvent(QResizeEvent*) {
    placeParts();
}

void Slider::showEvent(QShowEvent*) {
    placeParts();
}

void Slider::follow(const QMouseEvent& event) {
    const auto x = static_cast<float>(event.position().x()) - margin;
    // With a range of 0 to 100 and a width of 210, the length is 200 and a press at 55 gives 100 *
    // 50 / 200 = 25. A mouse beyond the ends gives values outside the range, which setValue
    // limits.
    setValue(hasExtent() ? (m_maximum - m_minimum) * x / static_cast<float>(length()) + m_minimum
                         : m_minimum);
    Q_EMIT sliderMoved();
}

int Slider::length() const {
    return width() - 2 * margin;
}

bool Slider::hasExtent() const {
    return m_maximum > m_minimum && length() > 0;
}

float Slider::positionOf(float value) const {
    // Also protects the clamp and the division below, which need a maximum above the minimum.
    if (!hasExtent())
        return margin;
    const float share = (std::clamp(value, m_minimum, m_maximum) - m_minimum) / (m_maximum - m_minimum);
    return share * static_cast<float>(length()) + margin;
}

void Slider::placeParts() {
    const int middle = height() / 2;
    const float zero = positionOf(m_zero);
    const float handle = positionOf(m_value);
    const float standard = positionOf(m_default);
    m_rangeLine->setGeometry(margin, middle - 1, length(), 2);
    m_offsetLine->setGeometry(static_cast<int>(std::min(zero, handle)), middle - 1,
                              static_cast<int>(std::abs(zero - handle)), 2);
    placeAround(*m_handle, handle, middle, handleSize, handleSize);
    placeAround(*m_defaultMarker, standard, middle, 2, 8);
    // Where default and zero coincide, the zero marker alone is shown.
    m_defaultMarker->setVisible(zero != standard);
    placeAround(*m_zeroMarker, zero, middle, 4, 4);
}
