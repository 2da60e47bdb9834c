#pragma once

#include "ui/tools/EditTool.h"

/// The colour filters of the enlarger, and a toning for shadows, middle and lights.
class ColorHeadTool : public EditTool {
    Q_OBJECT

public:
    explicit ColorHeadTool(StylingCode place);

protected:
    void handleChange(const QWidget* control) override;
    void write(EditSettings& settings, const QWidget* control) override;

private:
    std::array<SliderTextInput*, 3> m_filters;
    QCheckBox* m_gang;
};
