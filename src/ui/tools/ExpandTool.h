#pragma once

#include "ui/tools/EditTool.h"

/// Sets the picture's black and white points.
class ExpandTool : public EditTool {
    Q_OBJECT

public:
    explicit ExpandTool(StylingCode place);

protected:
    void write(EditSettings& settings, const QWidget* control) override;
    void reset(EditSettings& settings, EditSettings& defaults) override;

private:
    ComboBox* m_mode;
};
