/*
 * Ties panel controls to values in the image's settings and carries changes both ways. The add
 * methods that take a field create a control, connect its signal to handleChange and store a
 * Binding whose functions show, write and copy one value. A user's change goes through
 * handleChange, edit and write to EditManager; settings published from elsewhere come back through
 * the subscription and refresh.
 */
#include "ui/tools/EditTool.h"

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "states/Profiles.h"

namespace {
// The defaults are built once, and each caller gets its own copy, which a reset may alter.
EditSettings defaultSettings() {
    static const EditSettings defaults = [] {
        EditSettings settings;
        settings.state = orvitone::makeDefaultState();
        return settings;
    }();
    return defaults;
}
} // namespace

EditTool::EditTool(StylingCode place, const QString& title, std::string name, ChangeLevel level)
    : Tool(place, title, std::move(name))
    , column(bodyLayout)
    , m_level(level) {
    header->onOffSwitch->hide();
    connect(header->resetButton, &QPushButton::clicked, this, [this] {
        edit([this](EditSettings& settings) {
            EditSettings defaults = defaultSettings();
            reset(settings, defaults);
        });
        // The subscription skips changes that come from a tool, so the controls must be brought up
        // to date here.
        refreshFromCurrent();
    });
    subscriptions +=
        EditManager::instance().subject_EditSettings.subscribe([this](const EditSettings& published) {
            if (published.fromTool)
                return;
            // A copy, because fields need settings they can write to; finding a value may even add
            // a missing record.
            EditSettings settings = published;
            refresh(settings);
        });
}

// Stores copies of the field and of both functions, so they outlive the caller's locals, and shows
// the default at once. A list must therefore have its choices before it is bound.
template <class Value, class Show, class Read>
void EditTool::bind(const QWidget* control, const Field<Value&>& field, Show show, Read read) {
    m_bindings.push_back({control, [=](EditSettings& settings) { show(field(settings)); },
                          [=](EditSettings& settings) { field(settings) = read(); },
                          [=](EditSettings& to, EditSettings& from) { field(to) = field(from); }});
    EditSettings defaults = defaultSettings();
    m_bindings.back().show(defaults);
}

QWidget* EditTool::addGroup() {
    auto* const group = new QWidget;
    bodyLayout->addWidget(group);
    column = new QVBoxLayout(group);
    // Without margins and with the body's spacing, the group's controls line up with those outside
    // it.
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(bodyLayout->spacing());
    return group;
}

void EditTool::addSwitch(Field<bool&> field) {
    QCheckBox* const box = header->onOffSwitch;
    box->show();
    box->setChecked(true); // as the body is so far
    // toggled also comes when refresh changes the box, so the look follows the settings; clicked
    // comes only from the user, so a refresh doesn't write.
    connect(box, &QCheckBox::toggled, this, &EditTool::setEnabledLook);
    connect(box, &QCheckBox::clicked, this, [=, this] { handleChange(box); });
    bind(
        box, field, [=](bool on) { box->setChecked(on); }, [=] { return box->isChecked(); });
}

SliderTextInput* EditTool::addSlider(const QString& caption, Field<Adjustable> field, float zero) {
    auto* const slider = new SliderTextInput(caption);
    column->addWidget(slider);
    EditSettings defaults = defaultSettings();
    const Adjustable standard = field(defaults);
    slider->setRange(standard.min, standard.max, standard.value, zero);
    connect(slider, &SliderTextInput::valueAction, this, [=, this] { handleChange(slider); });
    // The Adjustable is a temporary, but its value refers to the number in the settings, so the
    // returned reference stays valid.
    bind(
        slider, Field<float&>([=](EditSettings& settings) -> float& { return field(settings).value; }),
        [=](float value) { slider->setValue(value); }, [=] { return slider->value(); });
    return slider;
}

QCheckBox* EditTool::addCheckBox(const QString& caption, Field<bool&> field) {
    auto* const box = new QCheckBox(caption);
    box->setLayoutDirection(Qt::RightToLeft); // the box stands below the sliders' values
    column->addWidget(box);
    connect(box, &QCheckBox::clicked, this, [=, this] { handleChange(box); });
    bind(
        box, field, [=](bool on) { box->setChecked(on); }, [=] { return box->isChecked(); });
    return box;
}

ComboBox* EditTool::addList(const QString& caption, const Choices& choices) {
    auto* const list = new NamedComboBox(caption);
    column->addWidget(list);
    // Long names must not widen the panel.
    list->comboBox->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    list->comboBox->setChoices(choices);
    return list->comboBox;
}

ComboBox* EditTool::addList(const QString& caption, const Choices& choices, Field<std::string&> field,
                            Unknown unknown) {
    ComboBox* const list = addList(caption, choices);
    connect(list, &ComboBox::activated, this, [=, this] { handleChange(list); });
    bind(
        list, field, [=](const std::string& id) { select(*list, id, unknown); },
        [=] { return list->currentId(); });
    return list;
}

ComboBox* EditTool::addList(const QString& caption, const Choices& choices, Field<std::int32_t&> field,
                            Unknown unknown) {
    ComboBox* const list = addList(caption, choices);
    connect(list, &ComboBox::activated, this, [=, this] { handleChange(list); });
    // Ids must be numbers, since std::stoi throws on text without one: 1 is looked up as "1" and
    // read back as 1.
    bind(
        list, field, [=](std::int32_t number) { select(*list, std::to_string(number), unknown); },
        [=] { return std::stoi(list->currentId()); });
    return list;
}

// With entries "0" and "1", a stored "7" isn't found: NoEntry clears the selection, FirstEntry
// takes index 0 and PreviousEntry changes nothing.
void EditTool::select(ComboBox& list, const std::string& id, Unknown unknown) {
    if (const int index = list.findId(id); index >= 0 || unknown == Unknown::NoEntry)
        list.setCurrentIndex(index);
    else if (unknown == Unknown::FirstEntry)
        list.setCurrentIndex(0);
}

void EditTool::addLock(bool UIState::Editor::Tools::*flag) {
    IconButton* const lock = header->lockButton;
    lock->show();
    connect(lock, &IconButton::clicked, this, [=](bool locked) {
        UIStateService::instance().change([=](UIState& ui) {
            ui.editor.tools.*flag = locked;
            ui.editor.presetsRefresh = true;
        });
    });
    // Sets the button from the stored flag, so a change made elsewhere shows here too.
    subscriptions +=
        UIStateService::instance().follow([=](const UIState& ui) { return ui.editor.tools.*flag; },
                                          [=](bool locked) { lock->setChecked(locked); });
}

void EditTool::refresh(EditSettings& settings) {
    for (const Binding& binding : m_bindings)
        binding.show(settings);
}

void EditTool::refreshFromCurrent() {
    if (const EditSettings* const current = EditManager::instance().currentEditSettings()) {
        EditSettings settings = *current;
        refresh(settings);
    }
}

void EditTool::handleChange(const QWidget* control) {
    edit([=, this](EditSettings& settings) { write(settings, control); });
}

void EditTool::write(EditSettings& settings, const QWidget* control) {
    // Boxes and sliders are all written on each change, which lets a handleChange override move
    // several of them before one write.
    for (const Binding& binding : m_bindings)
        if (binding.control == control || !qobject_cast<const ComboBox*>(binding.control))
            binding.write(settings);
}

void EditTool::reset(EditSettings& settings, EditSettings& defaults) {
    for (const Binding& binding : m_bindings)
        if (binding.control != header->onOffSwitch)
            binding.copy(settings, defaults);
}

void EditTool::edit(const std::function<void(EditSettings&)>& change) {
    EditManager::instance().changeSettings(m_level, change, true);
}
