/*
 * Declares the damage panel, which overrides write, reset and apply to set the fixed values again;
 * reset and apply also keep the seed.
 */
#pragma once

#include "ui/tools/ProfileTool.h"

/// Dust, scratches and hairs on the film.
class FilmDamageTool : public ProfileTool<orvitone::states::FilmDamage> {
    Q_OBJECT

public:
    explicit FilmDamageTool(StylingCode place);

protected:
    void write(EditSettings& settings, const QWidget* control) override;
    void reset(EditSettings& settings, EditSettings& defaults) override;
    void apply(orvitone::states::FilmDamage& damage, const Profile& profile) override;
};
