#pragma once

#include "ui/tools/EditTool.h"

/// Holds the lights of the picture within what the film can show.
class FilmCompressionTool : public EditTool {
    Q_OBJECT

public:
    explicit FilmCompressionTool(StylingCode place);
};
