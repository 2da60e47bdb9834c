/*
 * Declares the grain panel, whose reset differs from the base by sparing its lists.
 */
#pragma once

#include "ui/tools/ProfileTool.h"

/// The grain of the film.
class FilmGrainTool : public ProfileTool<orvitone::states::Grain> {
    Q_OBJECT

public:
    explicit FilmGrainTool(StylingCode place);

protected:
    void reset(EditSettings& settings, EditSettings& defaults) override;
};
