#pragma once

#include "ui/tools/EditTool.h"

/// How strongly the whole film look is applied.
class OutputTool : public EditTool {
    Q_OBJECT

public:
    explicit OutputTool(StylingCode place);
};
