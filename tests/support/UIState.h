#pragma once

#include "app/UIStateService.h"

/// The published state, for tests that set the scene without a publication.
inline UIState& writableUiState() {
    UIState* state = nullptr;
    UIStateService::instance().store([&](UIState& ui) { state = &ui; });
    return *state;
}
