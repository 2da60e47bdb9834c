#pragma once

#include <QString>
#include <QWidget>

// The look of the program: one style sheet of named colours, sizes and images, which each window and dialog
// sets on itself.

/// Builds the application style sheet anew from the program's resources.
void loadQss();

/// Empty until `loadQss` has run.
const QString& appStyleSheet();

/// Replaces each name that the text defines between VARIABLES_BEGIN and VARIABLES_END by its value.
QString applyQssVariables(const QString& qss);

/// Makes the style sheet's rules apply anew, after a property changed that they select on.
void repolish(QWidget* widget);

/// Sets the property "class" and the widget's own style sheet.
void setWidgetClass(QWidget* widget, const QString& className, const QString& ownStyleSheet);
