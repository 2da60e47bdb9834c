/*
 * Offers the settings of RAW development in two groups, one for orv_raw and one for apple_raw, and
 * shows the one that belongs to the decoder in use. Both groups are built once, in the
 * constructor, and refresh switches between them by asking EditManager. Their white balance rows
 * share addWhiteBalance, which gets its fields through accessors and so works on either struct. A
 * reset touches just the struct of the decoder in use.
 */
#include "ui/tools/RawSettingsTool.h"

#include "engine/EditManager.h"

RawSettingsTool::RawSettingsTool(StylingCode place)
    : EditTool(place, tr("Raw Settings"), "RawSettingsTool", RAW_PROCESS) {
    // The only decoder on this system.
    ComboBox* const decoder = addList(tr("Raw Processor"), {{"ov", QStringLiteral("LibRaw")}});
    // The decoder is a mode of EditManager, not a value this panel writes into the settings.
    connect(decoder, &ComboBox::activated, this,
            [=] { EditManager::instance().setRawMode(decoder->currentId()); });
    // The calls that add controls name no group, so each group is opened right before its own
    // controls are added.
    m_orvPanel = addGroup();
    addOrvControls();
    m_applePanel = addGroup();
    m_applePanel->hide();
    addAppleControls();
}

void RawSettingsTool::addOrvControls() {
    using E = EditSettings;
    // The orv_raw fields convert to Adjustable as they are, while the apple_raw ones are given
    // their limits in the accessors.
    addSlider(tr("Pre-Gain"), [](E& e) -> Adjustable { return e.orv_raw.gain; });
    addSlider(tr("Preserve Highlights"), [](E& e) -> Adjustable { return e.orv_raw.gain_preserve_hl; });
    addWhiteBalance(
        {{"camera", tr("As Shot")}, {"auto", tr("Auto")}, {"custom", tr("Custom")}},
        [](E& e) -> std::string& { return e.orv_raw.white_balance; },
        [](E& e) -> Adjustable { return e.orv_raw.wb_warmth; },
        [](E& e) -> Adjustable { return e.orv_raw.wb_tint; });
    QCheckBox* const automatic =
        addCheckBox(tr("Auto Exposure"), [](E& e) -> bool& { return e.orv_raw.auto_bright; });
    automatic->setLayoutDirection(Qt::LeftToRight);
    SliderTextInput* const exposure = addSlider(
        tr("Exposure"), [](E& e) -> Adjustable { return e.orv_raw.brightness; }, 1);
    // With automatic exposure the slider can't be moved. The signal reports changes only, so the
    // line after it sets the first state.
    connect(automatic, &QCheckBox::toggled, exposure, [=](bool on) { exposure->setControlsEnabled(!on); });
    exposure->setControlsEnabled(!automatic->isChecked());
}

void RawSettingsTool::addAppleControls() {
    using E = EditSettings;
    addWhiteBalance(
        {{"camera", tr("As Shot")}, {"custom", tr("Custom")}},
        [](E& e) -> std::string& { return e.apple_raw.white_balance; },
        [](E& e) -> Adjustable {
            return {e.apple_raw.ci_temperature, 2000, 10000};
        },
        [](E& e) -> Adjustable {
            return {e.apple_raw.ci_tint, -150, 150};
        });
    addSlider(tr("Exposure"), [](E& e) -> Adjustable { return {e.apple_raw.ci_exposure, -4, 4}; });
    addSlider(tr("Shadow Bias"), [](E& e) -> Adjustable { return {e.apple_raw.ci_shadow_bias, -1, 1}; });
    addSlider(
        tr("Boost"),
        [](E& e) -> Adjustable {
            return {e.apple_raw.ci_boost, 0, 1};
        },
        1);
    addSlider(tr("Local Contrast"), [](E& e) -> Adjustable { return {e.apple_raw.ci_contrast, 0, 1}; });
    addSlider(
        tr("Local Tone Map"),
        [](E& e) -> Adjustable {
            return {e.apple_raw.ci_local_tone_map, 0, 1};
        },
        1);
    addSlider(tr("Sharpness"), [](E& e) -> Adjustable { return {e.apple_raw.ci_sharpness, 0, 1}; });
}

/// Temperature and tint are the user's only with custom white balance.
void RawSettingsTool::addWhiteBalance(const Choices& choices, const Field<std::string&>& mode,
                                      const Field<Adjustable>& temperature, const Field<Adjustable>& tint) {
    // Both decoders must use the id "custom" for the user's own values, since the sliders are
    // enabled by it.
    ComboBox* const list = addList(tr("White Balance"), choices, mode, Unknown::FirstEntry);
    // An accessor needs settings to read from; fresh ones give the default temperature of
    // whichever decoder the row is for.
    EditSettings defaults;
    SliderTextInput* const first = addSlider(tr("Temperature"), temperature, temperature(defaults).value);
    SliderTextInput* const second = addSlider(tr("Tint"), tint);
    first->setIntegerMode(true);
    // Copies the three pointers, because it runs again long after this method has returned.
    const auto enable = [=] {
        for (SliderTextInput* const slider : {first, second})
            slider->setControlsEnabled(list->currentId() == "custom");
    };
    // Unlike activated, this signal also comes when the code selects another entry, so the sliders
    // follow a refresh too.
    connect(list, &ComboBox::currentIndexChanged, this, enable);
    enable();
}

void RawSettingsTool::refresh(EditSettings& settings) {
    EditTool::refresh(settings);
    const bool platform = EditManager::instance().usesPlatformDecoder();
    m_orvPanel->setVisible(!platform);
    m_applePanel->setVisible(platform);
}

void RawSettingsTool::reset(EditSettings& settings, EditSettings& defaults) {
    // The struct is replaced whole, white balance mode included, and the other decoder's settings
    // keep their values. The base class's reset is not called.
    if (EditManager::instance().usesPlatformDecoder())
        settings.apple_raw = defaults.apple_raw;
    else
        settings.orv_raw = defaults.orv_raw;
}
