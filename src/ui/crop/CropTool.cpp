/*
 * Lets the user set proportion, quarter turns and perspective of the crop that EditManager holds.
 * These choices go through edit(), which opens the crop editor, alters a copy of the settings,
 * switches the crop on and stores it. In the other direction refresh() reads the stored settings
 * and sets the widgets; subscriptions call it when the crop changes elsewhere or the source
 * arrives. The tool keeps no crop of its own: currentCrop() is asked anew and gives null without
 * an image.
 */
#include "ui/crop/CropTool.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "imageio/ImageTransforms.h"

#include <QApplication>
#include <algorithm>
#include <array>
#include <cmath>

namespace {
/// Of width and height. Free is stored as -1 in both, and the original one, until it is known, as 0.
struct Proportion {
    float x = 0;
    float y = 0;

    bool operator==(const Proportion&) const = default;
    // False for both markers, free and unresolved, so their numbers are not used as a ratio.
    bool isFixed() const { return x > 0 && y > 0; }
};
constexpr Proportion freeProportion{-1, -1};
constexpr Proportion unresolvedOriginal{0, 0};

// Positions in the combo box, so addProportion() has to add its items in this order. The fixed
// ratios follow from 3 on: "3:2", at 1 in the array, is item 4.
enum RatioIndex { Freeform, Original, Custom, FirstFixed };
constexpr std::array fixedRatios{
    std::pair{"Square", Proportion{1, 1}},   std::pair{"3:2", Proportion{3, 2}},
    std::pair{"4:3", Proportion{4, 3}},      std::pair{"5:4", Proportion{5, 4}},
    std::pair{"6:4.5", Proportion{6, 4.5F}}, std::pair{"7:6", Proportion{7, 6}},
    std::pair{"16:9", Proportion{16, 9}},    std::pair{"2.35:1", Proportion{2.35F, 1}},
};

Proportion proportionOf(const CropSettings& crop) {
    return {crop.proportion_x, crop.proportion_y};
}

void setProportion(CropSettings& crop, Proportion proportion) {
    crop.proportion_x = proportion.x;
    crop.proportion_y = proportion.y;
}

// Points to the manager's own settings, hence the callers copy them before they change anything.
const CropSettings* currentCrop() {
    const EditSettings* const settings = EditManager::instance().currentEditSettings();
    return settings ? &settings->crop : nullptr;
}

/// Of the uncropped image, as it lies now. Not fixed before the file is read.
Proportion originalProportion() {
    EditManager& manager = EditManager::instance();
    if (!manager.hasActiveRenderer())
        return {};
    const cv::Size size =
        quarterTurnedSize(manager.currentContext().renderer->loadedSourceSize(), currentCrop()->rotation);
    return {static_cast<float>(size.width), static_cast<float>(size.height)};
}

int ratioIndexOf(Proportion proportion) {
    if (proportion == freeProportion)
        return Freeform;
    if (proportion == unresolvedOriginal)
        return Original;
    // Compared number by number, not as a quotient: a typed 6:4 is not "3:2". It ends as Custom,
    // or as Original if the image itself has that ratio.
    const auto fixed =
        std::ranges::find(fixedRatios, proportion, &std::pair<const char*, Proportion>::second);
    if (fixed != fixedRatios.end())
        return FirstFixed + static_cast<int>(fixed - fixedRatios.begin());
    // The original is stored as a size in pixels, so here the quotients count, with some tolerance
    // for rounding.
    const Proportion original = originalProportion();
    const bool isOriginal = original.isFixed() && proportion.isFixed() &&
                            std::abs(proportion.x / proportion.y - original.x / original.y) < 0.001F;
    return isOriginal ? Original : Custom;
}

/// A tenth of the image is the most that a slider at 100 pulls its corners inwards.
constexpr double fullPull = 1000;

// The points are fractions of the image, clockwise from the top left. The sign of a slider chooses
// which of two opposite sides is pulled in: a horizontal 100 gives (0.1, 0), (0.9, 0), (1, 1), (0,
// 1), while -100 moves the lower two corners instead.
PerspectiveParams makePerspective(double horizontal, double vertical) {
    const auto pull = [](double amount) { return std::max(0.0, amount) / fullPull; };
    const double top = pull(horizontal);
    const double bottom = pull(-horizontal);
    const double left = pull(vertical);
    const double right = pull(-vertical);
    return {horizontal != 0 || vertical != 0,
            {{top, left}, {1 - top, right}, {1 - bottom, 1 - right}, {bottom, 1 - left}}};
}

/// What the sliders show for it.
std::pair<float, float> slidersOf(const PerspectiveParams& perspective) {
    const auto& points = perspective.points;
    if (points.size() != 4)
        return {};
    // Reverses makePerspective(), which pulls at one of two opposite sides at a time. A pull of
    // 0.04 at the top reads as 40, the same at the bottom as -40.
    const auto amount = [](double pulled, double opposite) {
        return static_cast<float>(fullPull * (pulled > 0 ? pulled : -std::max(0.0, opposite)));
    };
    return {amount(points[0].first, points[3].first), amount(points[0].second, points[1].second)};
}

// Whole numbers go without decimals, others get two: 3 becomes "3" and 4.5 becomes "4.50".
QString textOf(float value) {
    return QString::number(value, 'f', value == std::floor(value) ? 0 : 2);
}

std::optional<float> readPositive(const QLineEdit& field) {
    bool isNumber = false;
    const float value = field.text().toFloat(&isNumber);
    return isNumber && std::isfinite(value) && value > 0 ? std::optional(value) : std::nullopt;
}

void setCropMode(bool on) {
    UIStateService::instance().setEditorFlag(on, true);
}
} // namespace

CropTool::CropTool(StylingCode place)
    : Tool(place, tr("Crop"), "CropTool")
    , m_ratio(new NamedComboBox(tr("Ratio")))
    , m_width(new QLineEdit)
    , m_height(new QLineEdit)
    , m_swap(new IconButton("iconButton22", "swapButton"))
    , m_perspectiveH(new SliderTextInput(tr("Perspective H")))
    , m_perspectiveV(new SliderTextInput(tr("Perspective V"))) {
    header->cropButton->show();
    header->rotateButton->show();
    connect(header->cropButton, &QPushButton::clicked, this, [this](bool on) {
        // The click has already toggled the button; without an image refresh() puts it back to the
        // real state.
        if (currentCrop())
            setCropMode(on);
        else
            refresh();
    });
    connect(header->rotateButton, &QPushButton::clicked, this, [this] {
        // edit() updates just the switch and the swap button, so the other widgets are read again
        // after the turn.
        if (edit([](CropSettings& crop) { crop = turnedClockwise(crop); }))
            refresh();
    });
    connect(header->resetButton, &QPushButton::clicked, this, &CropTool::reset);
    connect(header->onOffSwitch, &QCheckBox::clicked, this, [this](bool on) {
        // Does not use edit(), which would open the crop editor and always switch the crop on.
        if (const CropSettings* const present = currentCrop()) {
            CropSettings crop = *present;
            crop.enabled = on;
            EditManager::instance().setCropSettings(crop, false, true, true);
        } else
            refresh();
    });
    // The combo box has to be filled before refresh() at the end can select an item in it.
    addProportion();
    bodyLayout->addSpacing(12);
    addPerspective();
    subscribe();
    refresh();
}

void CropTool::addProportion() {
    m_ratio->comboBox->addItems({tr("Freeform"), tr("Original"), tr("Custom")});
    for (const auto& [name, proportion] : fixedRatios)
        m_ratio->comboBox->addItem(tr(name));
    bodyLayout->addWidget(m_ratio);
    // Qt emits activated for a choice by the user only, so setCurrentIndex() in refresh() does not
    // lead back into chooseProportion().
    connect(m_ratio->comboBox, &QComboBox::activated, this, &CropTool::chooseProportion);

    auto* const row = new QHBoxLayout;
    row->setSpacing(4);
    row->addWidget(m_width);
    row->addWidget(m_swap);
    row->addWidget(m_height);
    row->addStretch();
    bodyLayout->addLayout(row);
    for (QLineEdit* const field : {m_width, m_height}) {
        field->setFixedWidth(50);
        field->setAlignment(Qt::AlignCenter);
        field->setFocusPolicy(Qt::ClickFocus);
        connect(field, &QLineEdit::returnPressed, this, [this, field] {
            // Comes before clearFocus(): it resets the modified flags, so the change of focus does
            // not enter the same numbers a second time.
            enterProportion();
            field->clearFocus(); // the next Return applies the crop
        });
    }
    // Typed numbers are taken over when the focus leaves the pair, not when it goes from one field
    // to the other. So both can be typed before anything is stored. Qt sets the modified flag on
    // typing and clears it in setText(), thus just looking into a field changes nothing.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget* left, const QWidget* entered) {
        const auto isField = [this](const QWidget* widget) {
            return widget == m_width || widget == m_height;
        };
        const bool isTyped = m_width->isModified() || m_height->isModified();
        if (isTyped && isField(left) && !isField(entered))
            enterProportion();
    });
    m_swap->setToolTip(tr("Swap proportions"));
    connect(m_swap, &QPushButton::clicked, this, &CropTool::swapProportion);
}

void CropTool::addPerspective() {
    for (SliderTextInput* const slider : {m_perspectiveH, m_perspectiveV}) {
        slider->setRange(-100, 100, 0, 0);
        slider->setIntegerMode(true);
        bodyLayout->addWidget(slider);
        // Both sliders share one slot, since the four points depend on both values.
        connect(slider, &SliderTextInput::valueAction, this, &CropTool::setPerspective);
    }
}

void CropTool::subscribe() {
    EditManager& manager = EditManager::instance();
    subscriptions += manager.subject_EditSettings.subscribe([this](const EditSettings& settings) {
        // Changes marked as coming from a tool are passed over, unless the crop editor made them.
        if (!settings.fromTool || settings.crop.fromCropEditor)
            refresh();
    });
    subscriptions += manager.subject_CropSettings.subscribe([this](const CropSettings& crop) {
        header->onOffSwitch->setChecked(crop.enabled);
        if (crop.fromCropEditor)
            refresh();
    });
    // Only now the size is known that "Original" stands for.
    subscriptions += manager.gotSource_JustCropped.subscribe([this](int) { refresh(); });
    subscriptions += UIStateService::instance().follow([](const UIState& ui) { return ui.editor.cropMode; },
                                                       [this](bool cropping) {
                                                           header->cropButton->setChecked(cropping);
                                                           header->onOffSwitch->setEnabled(!cropping);
                                                           if (!cropping)
                                                               leaveFields();
                                                       });
}

bool CropTool::edit(const Edit& change) {
    if (!currentCrop()) {
        refresh();
        return false;
    }
    // The mode is switched before the settings are copied, so whatever is stored in response to
    // the switch is part of the copy.
    setCropMode(true);
    CropSettings crop = *currentCrop();
    change(crop);
    crop.enabled = true;
    EditManager::instance().setCropSettings(crop, false, true, true);
    header->onOffSwitch->setChecked(true);
    showSwap(crop);
    return true;
}

void CropTool::chooseProportion(int index) {
    const bool isDone = edit([index](CropSettings& crop) {
        const Proportion present = proportionOf(crop);
        const Proportion original = originalProportion();
        // Original leaves the proportion alone while the size is unknown. Custom goes on from a
        // fixed proportion, or starts at 1:1 if there is none.
        if (index == Freeform)
            setProportion(crop, freeProportion);
        else if (index == Original)
            setProportion(crop, original.isFixed() ? original : present);
        else if (index == Custom)
            setProportion(crop, present.isFixed() ? present : Proportion{1, 1});
        else
            setProportion(crop, fixedRatios.at(static_cast<std::size_t>(index - FirstFixed)).second);
    });
    // Not refresh(), which would look up the index again: Custom chosen at 16:9 would jump back to
    // "16:9".
    if (isDone)
        showProportion(*currentCrop());
}

void CropTool::swapProportion() {
    // Swaps the stored numbers, not the texts, which are rounded to two decimals. The button is
    // off unless both numbers are positive and differ.
    if (!edit([](CropSettings& crop) { std::swap(crop.proportion_x, crop.proportion_y); }))
        return;
    m_ratio->comboBox->setCurrentIndex(Custom);
    showProportion(*currentCrop());
}

void CropTool::enterProportion() {
    // First of all, as what follows may move the focus, and the handler of focusChanged would then
    // come back here.
    forgetTyping();
    const auto width = readPositive(*m_width);
    const auto height = readPositive(*m_height);
    // If either field is empty, not a number or not above zero, both return to the stored
    // proportion.
    if (!width || !height)
        return refresh();
    if (edit([=](CropSettings& crop) { setProportion(crop, {*width, *height}); }))
        m_ratio->comboBox->setCurrentIndex(Custom);
}

// With two fields, forwards and backwards lead to the same one. Returning true tells Qt that the
// focus has been placed, which keeps Tab within the pair.
bool CropTool::focusNextPrevChild(bool /*next*/) {
    (m_width->hasFocus() ? m_height : m_width)->setFocus(Qt::TabFocusReason);
    return true;
}

void CropTool::forgetTyping() {
    for (QLineEdit* const field : {m_width, m_height})
        field->setModified(false);
}

void CropTool::leaveFields() {
    // Else they would open the crop editor again as soon as something else is clicked.
    forgetTyping();
    for (QLineEdit* const field : {m_width, m_height})
        field->clearFocus();
}

void CropTool::setPerspective() {
    edit([this](CropSettings& crop) {
        crop.perspective = makePerspective(m_perspectiveH->value(), m_perspectiveV->value());
    });
}

void CropTool::reset() {
    setCropMode(false); // the crop editor stores what it has, so this comes first
    EditManager::instance().setCropSettings({}, false, true, true);
    refresh();
}

void CropTool::refresh() {
    // Without an image the defaults are shown. It is a copy, which resolveOriginal() may change
    // for the lines below.
    CropSettings crop = currentCrop() ? *currentCrop() : CropSettings();
    m_ratio->comboBox->setCurrentIndex(ratioIndexOf(proportionOf(crop)));
    resolveOriginal(crop);
    header->cropButton->setChecked(uiState().editor.cropMode);
    header->onOffSwitch->setChecked(crop.enabled);
    const auto [horizontal, vertical] = slidersOf(crop.perspective);
    m_perspectiveH->setValue(horizontal);
    m_perspectiveV->setValue(vertical);
    showProportion(crop);
    showSwap(crop);
}

void CropTool::resolveOriginal(CropSettings& crop) {
    const Proportion original = originalProportion();
    // Replaces only the marker 0:0, and only once the size is there: for 6000 by 4000 pixels it
    // stores 6000 and 4000, turned by a quarter 4000 and 6000.
    if (proportionOf(crop) != unresolvedOriginal || !original.isFixed())
        return;
    setProportion(crop, original);
    // Stored before it is published, so that a subscriber who asks for the current crop finds the
    // size and not the marker.
    EditManager::instance().setCropSettings(crop, false, true, false);
    if (uiState().editor.cropMode) // the crop editor was open before the file was read
        EditManager::instance().subject_CropSettings.publish(crop);
}

void CropTool::showProportion(const CropSettings& crop) {
    // A free or unresolved proportion leaves the fields empty. Setting the text also drops what
    // was typed but not entered.
    const Proportion proportion = proportionOf(crop);
    m_width->setText(proportion.isFixed() ? textOf(proportion.x) : QString());
    m_height->setText(proportion.isFixed() ? textOf(proportion.y) : QString());
}

void CropTool::showSwap(const CropSettings& crop) {
    const Proportion proportion = proportionOf(crop);
    // Equal sides would look the same after a swap, and the markers are no ratio to swap.
    m_swap->setEnabled(proportion.isFixed() && proportion.x != proportion.y);
}
