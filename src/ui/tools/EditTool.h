#pragma once

#include "app/UIState.h"
#include "edit/EditSettings.h"
#include "ui/kit/SliderTextInput.h"
#include "ui/kit/Tool.h"

#include <functional>

/// Where a value lies in an image's settings; most lie in its processing state.
template <class Value>
class Field : public std::function<Value(EditSettings&)> {
    using Function = std::function<Value(EditSettings&)>;

public:
    template <class Find>
    requires std::is_invocable_r_v<Value, Find, EditSettings&> Field(Find find)
        : Function(find) {}
    template <class Find>
    requires std::is_invocable_r_v<Value, Find, orvitone::State&> Field(Find find)
        : Function([find](EditSettings& settings) -> Value { return find(settings.state); }) {}
};

/// A number with its bounds.
struct Adjustable {
    template <class Record>
    Adjustable(Record& record)
        : Adjustable(record.value, record.min, record.max) {}
    Adjustable(float& number, float minimum, float maximum)
        : value(number)
        , min(minimum)
        , max(maximum) {}

    float& value;
    float min;
    float max;
};

/// A panel that edits a part of the current image's settings. It is a list of controls, each bound to one
/// value; the settings are read, shown, written and reset here. What a panel does beyond that stands in its
/// overrides.
class EditTool : public Tool {
    Q_OBJECT

protected:
    /// `level` says what its changes make anew.
    EditTool(StylingCode place, const QString& title, std::string name, ChangeLevel level = RENDER_STATE);

    void addSwitch(Field<bool&> field);
    /// The coloured line runs from `zero` to the handle.
    SliderTextInput* addSlider(const QString& caption, Field<Adjustable> field, float zero = 0);
    QCheckBox* addCheckBox(const QString& caption, Field<bool&> field);

    /// What a list shows for a stored id that it doesn't have.
    enum class Unknown { PreviousEntry, FirstEntry, NoEntry };
    ComboBox* addList(const QString& caption, const Choices& choices, Field<std::string&> field,
                      Unknown unknown = Unknown::PreviousEntry);
    ComboBox* addList(const QString& caption, const Choices& choices, Field<std::int32_t&> field,
                      Unknown unknown = Unknown::PreviousEntry);
    /// One that the panel itself fills, shows and reads.
    ComboBox* addList(const QString& caption, const Choices& choices = {});
    /// Keeps the panel's part of the image when a film preset is applied.
    void addLock(bool UIState::Editor::Tools::*flag);

    /// Shows the settings of the image; called for every change that doesn't come from a panel.
    virtual void refresh(EditSettings& settings);
    void refreshFromCurrent();
    /// The user has changed this control. Writes and publishes.
    virtual void handleChange(const QWidget* control);
    /// Brings the panel's values into the settings. A list only writes what the user chooses in it, so that
    /// an id that it doesn't have stays.
    virtual void write(EditSettings& settings, const QWidget* control);
    /// Gives all values their defaults, but leaves the panel on or off.
    virtual void reset(EditSettings& settings, EditSettings& defaults);

    /// Changes the current image, if there is one, and publishes.
    void edit(const std::function<void(EditSettings&)>& change);

    /// The controls added from here on can be hidden together.
    QWidget* addGroup();

    QVBoxLayout* column; ///< takes the next controls

private:
    struct Binding {
        const QWidget* control;
        std::function<void(EditSettings&)> show;
        std::function<void(EditSettings&)> write;
        std::function<void(EditSettings& to, EditSettings& from)> copy;
    };
    static void select(ComboBox& list, const std::string& id, Unknown unknown);
    template <class Value, class Show, class Read>
    void bind(const QWidget* control, const Field<Value&>& field, Show show, Read read);

    const ChangeLevel m_level;
    std::vector<Binding> m_bindings;
};
