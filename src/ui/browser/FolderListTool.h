#pragma once

#include "ui/kit/Tool.h"

/// Switches between all folders and the favourite ones, and makes the current folder a favourite.
class FolderListTool : public Tool {
    Q_OBJECT

public:
    explicit FolderListTool(StylingCode place);
};
