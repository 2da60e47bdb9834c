#pragma once

#include "ui/tools/EditTool.h"

/// Darkens or lightens the picture towards its edges.
class VignetteTool : public EditTool {
    Q_OBJECT

public:
    explicit VignetteTool(StylingCode place);
};
