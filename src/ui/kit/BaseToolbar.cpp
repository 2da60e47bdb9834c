/*
 * Lays three rows side by side without gaps in a bar of fixed height, for subclasses to fill.
 */
#include "ui/kit/BaseToolbar.h"

BaseToolbar::BaseToolbar(QWidget* parent)
    : QWidget(parent)
    , leftSection(new QHBoxLayout)
    , centerSection(new QHBoxLayout)
    , rightSection(new QHBoxLayout) {
    setAttribute(Qt::WA_StyledBackground);
    setProperty("class", QStringLiteral("toolbarPanel"));
    setFixedHeight(60);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);

    auto* const main = new QHBoxLayout(this);
    main->setContentsMargins(0, 0, 0, 0);
    // The sections join the layout while they are empty; widgets that are added later become
    // children of the toolbar through it.
    for (QHBoxLayout* section : {leftSection, centerSection, rightSection}) {
        section->setSpacing(0);
        main->addLayout(section);
    }
    // The outer edges get 14 pixels, the sides towards the centre only 5.
    leftSection->setContentsMargins(14, 0, 5, 0);
    rightSection->setContentsMargins(5, 0, 14, 0);
    leftSection->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    centerSection->setAlignment(Qt::AlignJustify | Qt::AlignVCenter);
    rightSection->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
}
