#pragma once

#include "ui/tools/EditTool.h"

/// How the picture enters the film: its colour profile, and corrections.
class SourceTool : public EditTool {
    Q_OBJECT

public:
    explicit SourceTool(StylingCode place);

protected:
    void refresh(EditSettings& settings) override;
    void reset(EditSettings& settings, EditSettings& defaults) override;

private:
    void showProfiles();

    ComboBox* m_profile;
};
