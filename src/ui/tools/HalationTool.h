#pragma once

#include "ui/tools/ProfileTool.h"

/// The red halo that lights leave in the film.
class HalationTool : public ProfileTool<orvitone::states::Halation> {
    Q_OBJECT

public:
    explicit HalationTool(StylingCode place);

protected:
    const Profile* matchingProfile(const orvitone::states::Halation& record) const override;
};
