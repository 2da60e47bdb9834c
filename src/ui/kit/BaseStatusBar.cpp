/*
 * Arranges two nested rows in one bar, so that a subclass only fills the left one and finds the
 * close button already in place.
 */
#include "ui/kit/BaseStatusBar.h"

BaseStatusBar::BaseStatusBar(QWidget* parent)
    : QWidget(parent)
    , mainLayout(new QHBoxLayout(this))
    , leftSection(new QHBoxLayout)
    , rightSection(new QHBoxLayout)
    , closeButton(new IconButton("iconButton22", "closeButton")) {
    setAttribute(Qt::WA_StyledBackground);
    mainLayout->setContentsMargins(0, 0, 0, 0);
    mainLayout->addLayout(leftSection);
    mainLayout->addLayout(rightSection);
    leftSection->setContentsMargins(10, 0, 0, 0);
    leftSection->setSpacing(20);
    rightSection->setContentsMargins(0, 0, 10, 0);
    rightSection->setSpacing(0);
    // The stretch takes the section's spare width and so keeps the button at the end.
    rightSection->addStretch();
    rightSection->addWidget(closeButton);
}
