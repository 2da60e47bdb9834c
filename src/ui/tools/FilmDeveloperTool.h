#pragma once

#include "ui/tools/EditTool.h"

/// Contrast and colour, as a developer bath gives them to the film.
class FilmDeveloperTool : public EditTool {
    Q_OBJECT

public:
    explicit FilmDeveloperTool(StylingCode place);
};
