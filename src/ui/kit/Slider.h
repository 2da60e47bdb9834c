#pragma once

#include "ui/kit/Controls.h"

#include <optional>

/// Sets a value within a range. Two quick presses bring the default back.
class Slider : public QWidget {
    Q_OBJECT

public:
    explicit Slider(QWidget* parent = nullptr);

    /// The coloured line runs from the zero value to the handle. Takes effect with the next setValue.
    void setRange(float minimum, float maximum, float defaultValue, float zeroValue);
    void setValue(float value);
    float value() const { return m_value; }

Q_SIGNALS:
    void sliderMoved();
    void sliderReleased();
    /// The default was brought back.
    void valueChanged();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

private:
    QWidget* makePart(const char* property);
    int length() const;
    /// A player has no range until it knows its film.
    bool hasExtent() const;
    float positionOf(float value) const;
    void follow(const QMouseEvent& event);
    void placeParts();

    QWidget* const m_rangeLine;
    QWidget* const m_defaultMarker;
    QWidget* const m_offsetLine;
    QWidget* const m_zeroMarker;
    IconWidget* const m_handle;
    float m_minimum = 0;
    float m_maximum = 100;
    float m_default = 50;
    float m_zero = 50;
    float m_value = 50;
    bool m_dragging = false;
    std::optional<quint64> m_lastPress;
};
