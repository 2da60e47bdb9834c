/*
 * Declares the RAW panel, which keeps a group of controls for each of two decoders and shows one
 * at a time.
 */
#pragma once

#include "ui/tools/EditTool.h"

/// How a camera RAW file is developed.
class RawSettingsTool : public EditTool {
    Q_OBJECT

public:
    explicit RawSettingsTool(StylingCode place);

protected:
    void refresh(EditSettings& settings) override;
    void reset(EditSettings& settings, EditSettings& defaults) override;

private:
    void addOrvControls();
    void addAppleControls();
    // The accessors decide which decoder's fields the row edits.
    void addWhiteBalance(const Choices& choices, const Field<std::string&>& mode,
                         const Field<Adjustable>& temperature, const Field<Adjustable>& tint);

    QWidget* m_orvPanel;
    QWidget* m_applePanel;
};
