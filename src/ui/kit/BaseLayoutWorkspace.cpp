/*
 * Builds nested layouts for derived screens to fill: a top row, and below it three columns side by
 * side. Adding them to the main layout also hands over their ownership.
 */
#include "ui/kit/BaseLayoutWorkspace.h"

BaseLayoutWorkspace::BaseLayoutWorkspace(QWidget* parent)
    : QWidget(parent)
    , topSection(new QHBoxLayout)
    , leftColumn(new QVBoxLayout)
    , centerColumn(new QVBoxLayout)
    , rightColumn(new QVBoxLayout) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    auto* const main = new QVBoxLayout(this);
    auto* const middleRow = new QHBoxLayout;
    main->setContentsMargins(0, 0, 0, 0);
    main->setSpacing(6);
    main->addLayout(topSection);
    main->addLayout(middleRow);
    middleRow->setContentsMargins(6, 0, 6, 0);
    middleRow->setSpacing(6);
    for (QVBoxLayout* column : {leftColumn, centerColumn, rightColumn})
        middleRow->addLayout(column);
    // The outer row has no bottom margin, so the middle column brings its own.
    centerColumn->setContentsMargins(0, 0, 0, 6);
    centerColumn->setSpacing(0);
}
