/*
 * Builds the frame of a panel: a header row on top and a body around the given content below. The
 * close button is handed to the command manager under the name of a command.
 */
#include "ui/editor/UtilityTool.h"

#include "commands/CommandManager.h"

#include <QVBoxLayout>

UtilityToolHeader::UtilityToolHeader(QWidget* parent)
    : QWidget(parent)
    , leftSection(new QHBoxLayout)
    , titleLabel(new QLabel)
    , closeButton(new IconButton("iconButton22", "closeButton")) {
    // Without this attribute a plain QWidget subclass doesn't paint the background of its style
    // sheet.
    setAttribute(Qt::WA_StyledBackground);
    // Titles are shown literally, even if they contain something that looks like markup.
    titleLabel->setTextFormat(Qt::PlainText);
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(10, 0, 10, 0);
    layout->setSpacing(0);
    layout->addLayout(leftSection);
    layout->addStretch();
    layout->addWidget(closeButton);
    leftSection->addWidget(titleLabel);
}

UtilityToolBody::UtilityToolBody(QWidget* content) {
    setAttribute(Qt::WA_StyledBackground);
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(4, 4, 4, 4);
    layout->addWidget(content);
    content->setProperty("utilityToolBody", true);
}

UtilityTool::UtilityTool(QWidget* content, const char* closeCommand)
    : header(new UtilityToolHeader) {
    setAttribute(Qt::WA_StyledBackground);
    auto* const layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(header);
    // The stretch of 1 gives the body all the height that the header leaves.
    layout->addWidget(new UtilityToolBody(content), 1);
    CommandManager::instance().addControl(closeCommand, header->closeButton);
}
