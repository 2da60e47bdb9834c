/*
 * Puts a caption and a number above a slider and passes on what the user does with it. The
 * slider's three signals all lead to publish, which updates the number and emits valueAction if
 * the value differs from the last one known. setRange and setValue record their value as known, so
 * the owner doesn't hear of its own changes.
 */
#include "ui/kit/SliderTextInput.h"

#include "app/StyleSheet.h"

#include <QEvent>
#include <QVBoxLayout>
#include <cmath>

SliderTextInput::SliderTextInput(const QString& caption, QWidget* parent)
    : QWidget(parent)
    , m_caption(new QLabel(caption))
    , m_text(new QLabel(QStringLiteral("0.00")))
    , m_slider(new Slider) {
    m_text->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(2);
    auto* const texts = new QHBoxLayout;
    texts->addWidget(m_caption);
    texts->addWidget(m_text);
    layout->addLayout(texts);
    layout->addWidget(m_slider);

    connect(m_slider, &Slider::sliderMoved, this, [this] { publish(false); });
    connect(m_slider, &Slider::sliderReleased, this, [this] { publish(true); });
    connect(m_slider, &Slider::valueChanged, this, [this] { publish(true); });
    m_slider->installEventFilter(this);
}

void SliderTextInput::setRange(float minimum, float maximum, float defaultValue, float zeroValue) {
    m_slider->setRange(minimum, maximum, defaultValue, zeroValue);
    // The slider has just taken the default as its value.
    m_lastPublished = m_slider->value();
}

void SliderTextInput::setValue(float value) {
    m_slider->setValue(value);
    m_lastPublished = m_slider->value();
    showText(value);
}

// Changes only the text: a value of 12.5 reads 13 instead of 12.50, while value() stays 12.5.
void SliderTextInput::setIntegerMode(bool on) {
    m_integerMode = on;
    showText(value());
}

bool SliderTextInput::eventFilter(QObject* watched, QEvent* event) {
    const bool pressed = event->type() == QEvent::MouseButtonPress;
    if (watched == m_slider && (pressed || event->type() == QEvent::MouseButtonRelease))
        for (QLabel* label : {m_caption, m_text}) {
            // The style sheet doesn't notice a changed property by itself, hence the repolish.
            label->setProperty("pressed", pressed);
            repolish(label);
        }
    // The slider still has to receive the event.
    return false;
}

void SliderTextInput::showText(float value) {
    m_text->setText(m_integerMode ? QString::number(std::lround(value)) : QString::number(value, 'f', 2));
}

void SliderTextInput::publish(bool saveForUndo) {
    const float value = m_slider->value();
    showText(value);
    // Before the first setRange or setValue the known value is NaN, which differs from everything,
    // so any value counts as new.
    if (value != m_lastPublished)
        Q_EMIT valueAction(true, saveForUndo);
    m_lastPublished = value;
}
