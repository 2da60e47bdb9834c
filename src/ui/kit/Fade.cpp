/*
 * Animates a widget's opacity through a graphics effect that stays on the widget and serves later
 * fades too. fade takes an animation from createFadeAnimation, stops the owner's others on that
 * effect, then starts it.
 */
#include "ui/kit/Fade.h"

#include <QDebug>
#include <QGraphicsOpacityEffect>
#include <algorithm>

void fade(QWidget* widget, int durationMs, QObject* owner, float from, float to) {
    QPropertyAnimation* const animation = createFadeAnimation(widget, durationMs, owner, from, to);
    if (!animation)
        return;
    // Animations are matched by their effect, which works because it is reused. Those of another
    // owner aren't found and would go on changing the same opacity.
    for (auto* const earlier : owner->findChildren<QPropertyAnimation*>(Qt::FindDirectChildrenOnly))
        if (earlier != animation && earlier->targetObject() == animation->targetObject())
            earlier->stop();
    QObject::connect(animation, &QPropertyAnimation::finished, widget, qOverload<>(&QWidget::update));
    animation->start(QAbstractAnimation::DeleteWhenStopped);
}

QPropertyAnimation* createFadeAnimation(QWidget* widget, int durationMs, QObject* owner, float from,
                                        float to) {
    if (!widget) {
        qWarning() << "createFadeAnimation: widget is nullptr.";
        return nullptr;
    }
    if (durationMs < 0)
        qWarning() << "createFadeAnimation: duration is negative, setting to 0.";

    auto* effect = qobject_cast<QGraphicsOpacityEffect*>(widget->graphicsEffect());
    // An effect of another kind is replaced, as a widget holds only one.
    if (!effect) {
        effect = new QGraphicsOpacityEffect(widget);
        effect->setOpacity(1);
        widget->setGraphicsEffect(effect);
    }
    auto* const animation = new QPropertyAnimation(effect, "opacity", owner);
    animation->setDuration(std::max(durationMs, 0));
    animation->setStartValue(std::clamp(from, 0.0F, 1.0F));
    animation->setEndValue(std::clamp(to, 0.0F, 1.0F));
    // This curve runs past the end value and returns, so a fade from 0 to 0.5 is briefly above
    // 0.5; the effect itself keeps the opacity within 0 and 1.
    animation->setEasingCurve(QEasingCurve::OutBack);
    return animation;
}
