/*
 * Edits State::input, that is exposure, white balance and defringing, and the colour profile in
 * the settings' source. The sliders and the check box are bound to their fields by accessors,
 * while the profile list is filled and read by hand. showProfiles rebuilds it on each refresh and
 * again when EditManager reports the source through gotSource_JustCropped. The user's choice goes
 * the other way, through IccProfileManager into changeSettings.
 */
#include "ui/tools/SourceTool.h"

#include "engine/EditManager.h"
#include "imageio/IccProfiles.h"

using orvitone::State;

SourceTool::SourceTool(StylingCode place)
    : EditTool(place, tr("Source"), "Source Tool") {
    addLock(&UIState::Editor::Tools::sourceLocked);
    m_profile = addList(tr("Color Profile"));
    column->addSpacing(12);
    addSlider(tr("Exposure Comp."), [](State& s) -> Adjustable {
        // The limits are read from the image's own state, so they may differ between images.
        auto& exposure = s.input.camera.exposure;
        return {exposure.compensation, exposure.min, exposure.max};
    });
    addSlider(tr("Temperature Comp."), [](State& s) -> Adjustable { return s.input.wb.temperature; });
    addSlider(tr("Tint Comp."), [](State& s) -> Adjustable { return s.input.wb.tint; });
    addSlider(tr("Defringe"), [](State& s) -> Adjustable { return s.input.ca_reduction.amount; });
    addSlider(tr("Defringe Radius"), [](State& s) -> Adjustable { return s.input.ca_reduction.details; });
    column->addSpacing(12);
    addCheckBox(tr("Defringe Enabled"), [](State& s) -> bool& { return s.input.ca_reduction.enabled; });

    EditManager& manager = EditManager::instance();
    connect(m_profile, &ComboBox::activated, this, [&manager, this] {
        const std::string chosen = m_profile->currentId();
        const EditSettings* const current = manager.currentEditSettings();
        // Picking the profile already in use makes no edit.
        if (!current || chosen == current->source.icc_profile)
            return;
        // chooseProfile yields a complete SourceSettings, which then replaces the old one as a
        // whole.
        const SourceSettings source = IccProfileManager::instance().chooseProfile(chosen);
        manager.changeSettings(
            RASTER_SOURCE, [&](EditSettings& settings) { settings.source = source; }, true);
    });
    // Only now the profile is known that the file itself names.
    subscriptions += manager.gotSource_JustCropped.subscribe([this](int) { showProfiles(); });
}

void SourceTool::refresh(EditSettings& settings) {
    EditTool::refresh(settings);
    showProfiles();
}

/// RAW files are developed into the default profile; the user can't choose another one.
void SourceTool::showProfiles() {
    EditManager& manager = EditManager::instance();
    // Must come before the renderer is used below; without one the list stays as it was.
    if (!manager.hasActiveRenderer())
        return;
    const EditContext& image = manager.currentContext();
    const ImageFileKind kind = image.renderer->sourceKind();
    Choices choices;
    // An unsupported file gets no names here. Not being raster, it then shows the default profile,
    // which is added below as the sole entry.
    if (kind != ImageFileKind::Unsupported)
        for (const std::string& name : IccProfileManager::instance().profileNames())
            choices.push_back({name, QString::fromStdString(name)});
    const bool raster = kind == ImageFileKind::Raster;
    const std::string& shown =
        raster ? image.settings.source.icc_profile : IccProfileManager::defaultProfileName();
    // A chosen one may be missing, or not be read yet.
    if (!shown.empty() && std::ranges::find(choices, shown, &Choice::id) == choices.end())
        choices.push_back({shown, QString::fromStdString(shown)});
    m_profile->setChoices(choices);
    // A name that isn't found gives a negative index, which becomes the first entry.
    m_profile->setCurrentIndex(std::max(0, m_profile->findId(shown)));
    // Disabling the parent disables the list with it.
    m_profile->parentWidget()->setEnabled(raster);
}

/// The sliders alone.
void SourceTool::reset(EditSettings& settings, EditSettings& defaults) {
    // The present state of the check box is written into the defaults, so the base class's reset
    // puts back the same value: if it is off now, it is off afterwards. The caller's defaults are
    // changed by this.
    defaults.state.input.ca_reduction.enabled = settings.state.input.ca_reduction.enabled;
    EditTool::reset(settings, defaults);
}
