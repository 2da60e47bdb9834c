#pragma once

#include "ui/editor/UtilityTool.h"

/// The filmstrip, below the name of the project that is being edited.
class FilmstripUtility final : public UtilityTool {
    Q_OBJECT

public:
    FilmstripUtility();

private:
    void updateTitle();
};
