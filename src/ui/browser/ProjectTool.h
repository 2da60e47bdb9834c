#pragma once

#include "ui/kit/Tool.h"

/// The header above the list of projects.
class ProjectTool : public Tool {
    Q_OBJECT

public:
    explicit ProjectTool(StylingCode place);
};
