#pragma once

#include <QPropertyAnimation>
#include <QWidget>

/// Fades the widget between two opacities; the animation belongs to the owner and deletes itself at the end.
/// It replaces one that the owner has started for the same widget.
void fade(QWidget* widget, int durationMs, QObject* owner, float from, float to);

/// The same, not started; null without a widget.
QPropertyAnimation* createFadeAnimation(QWidget* widget, int durationMs, QObject* owner, float from,
                                        float to);
