#pragma once

#include "presets/PresetEntry.h"
#include "ui/kit/BaseListItem.h"

/// A film preset on the Variants picture, with the names of both the preset and its author below.
class VariantsItem final : public BaseListItem {
    Q_OBJECT

public:
    VariantsItem(const PresetEntry& preset, QSize size);

    std::string key() const override { return m_id; }

private:
    void addCaption(int line, const QString& text, const char* style);

    const std::string m_id;
};
