#pragma once

#include "app/UIState.h"
#include "ui/kit/Tool.h"

/// Chooses which film presets are listed, and one of them, and offers what can be done with it.
class PresetsTool final : public Tool {
    Q_OBJECT

public:
    explicit PresetsTool(StylingCode place);

private:
    ComboBox* addList(const Choices& choices);
    void addFilter(const Choices& choices, std::string UIState::Editor::Selection::*value);
    void addButtons();
    void showPresets();
    void showFavorite();

    ComboBox* m_presets;
    Choices m_shownPresets;
    IconButton* m_likeButton;
};
