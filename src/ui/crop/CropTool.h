#pragma once

#include "edit/CropSettings.h"
#include "ui/kit/SliderTextInput.h"
#include "ui/kit/Tool.h"

#include <QLineEdit>

/// The geometry of the image. Whoever touches it gets the crop editor along with it.
class CropTool final : public Tool {
    Q_OBJECT

public:
    explicit CropTool(StylingCode place);

protected:
    /// Tab leads from one field of the proportion to the other.
    bool focusNextPrevChild(bool next) override;

private:
    using Edit = std::function<void(CropSettings&)>;

    void addProportion();
    void addPerspective();
    void subscribe();

    // What the user does.
    /// Opens the crop editor, switches the crop on and stores. False when there is no image.
    bool edit(const Edit& change);
    void chooseProportion(int index);
    void swapProportion();
    void enterProportion();
    void forgetTyping();
    void leaveFields();
    void setPerspective();
    void reset();

    void refresh();
    void showProportion(const CropSettings& crop);
    void showSwap(const CropSettings& crop);
    /// "Original" is stored as the size of the picture, as soon as that is known.
    void resolveOriginal(CropSettings& crop);

    NamedComboBox* const m_ratio;
    QLineEdit* const m_width;
    QLineEdit* const m_height;
    IconButton* const m_swap;
    SliderTextInput* const m_perspectiveH;
    SliderTextInput* const m_perspectiveV;
};
