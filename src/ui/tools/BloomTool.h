/*
 * Declares the bloom panel, which adds to its profile base a reset of its own.
 */
#pragma once

#include "ui/tools/ProfileTool.h"

/// The glow around lights.
class BloomTool : public ProfileTool<orvitone::states::Bloom> {
    Q_OBJECT

public:
    explicit BloomTool(StylingCode place);

protected:
    void reset(EditSettings& settings, EditSettings& defaults) override;
};
