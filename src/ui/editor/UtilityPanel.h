#pragma once

#include "app/UIState.h"
#include "ui/editor/FilmstripUtility.h"
#include "ui/editor/InspectorUtility.h"
#include "ui/editor/PanelResizer.h"

/// The strip below the canvas: scopes on the left, filmstrip on the right.
class UtilityPanel final : public QWidget {
    Q_OBJECT

public:
    explicit UtilityPanel(QWidget* parent = nullptr);

    // Which of both there are to show.
    static bool showsFilmstrip(const UIState& state);
    static bool showsInspector(const UIState& state);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void showState(const UIState& state);

    InspectorUtility* const m_inspector = new InspectorUtility;
    FilmstripUtility* const m_filmstrip = new FilmstripUtility;
    VerticalPanelResizer* const m_resizer;
    Subscriptions m_subscriptions;
};
