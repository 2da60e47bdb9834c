#pragma once

#include "ui/editor/UtilityTool.h"

/// The scopes, with the choice of one and the colour under the cursor in the header.
class InspectorUtility final : public UtilityTool {
    Q_OBJECT

public:
    InspectorUtility();
};
