#pragma once

#include "app/UIState.h"
#include "ui/kit/Tool.h"

#include <array>
#include <functional>

/// Which images are listed, and in what order.
class FiltersTool : public Tool {
    Q_OBJECT

public:
    explicit FiltersTool(StylingCode place);

private:
    using FilterPart = std::function<bool&(UIState::Browser::Filter&)>;
    /// A box that shows a part of the filter and changes it.
    QCheckBox* addBox(const FilterPart& part);
    /// Shrinks in a low window, so that the folders below the tool stay in view.
    void addGap(int height);
    void showCounts();

    ComboBox* const m_sorting;
    QCheckBox* m_raster;
    QCheckBox* m_raw;
    std::array<QCheckBox*, 6> m_ratings;
};
