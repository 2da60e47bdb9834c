#pragma once

#include "ui/kit/Slider.h"

#include <QLabel>
#include <limits>

/// A slider below its name and its value.
class SliderTextInput : public QWidget {
    Q_OBJECT

public:
    explicit SliderTextInput(const QString& caption, QWidget* parent = nullptr);

    /// Shown with the next setValue.
    void setRange(float minimum, float maximum, float defaultValue, float zeroValue);
    void setValue(float value);
    float value() const { return m_slider->value(); }

    void setControlsEnabled(bool enabled) { m_slider->setEnabled(enabled); }
    /// Shows whole numbers.
    void setIntegerMode(bool on);

Q_SIGNALS:
    /// The user chose another value; saveForUndo is false while the mouse still moves it.
    void valueAction(bool changed, bool saveForUndo);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void showText(float value);
    void publish(bool saveForUndo);

    QLabel* const m_caption;
    QLabel* const m_text;
    Slider* const m_slider;
    /// What the owner knows: the value that it has set or heard of last.
    float m_lastPublished = std::numeric_limits<float>::quiet_NaN();
    bool m_integerMode = false;
};
