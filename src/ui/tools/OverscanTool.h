#pragma once

#include "ui/tools/EditTool.h"

/// The frame of the film around the picture.
class OverscanTool : public EditTool {
    Q_OBJECT

public:
    explicit OverscanTool(StylingCode place);
};
