#pragma once

#include "ui/tools/EditTool.h"

/// The medium on which the film is printed.
class PrintTool : public EditTool {
    Q_OBJECT

public:
    explicit PrintTool(StylingCode place);

protected:
    void refresh(EditSettings& settings) override;
    void reset(EditSettings& settings, EditSettings& defaults) override;

private:
    void enableTargetWhite();

    ComboBox* m_media;
    SliderTextInput* m_targetWhite;
};
