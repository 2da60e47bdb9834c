#pragma once

#include "app/Host.h"

/// The undo and redo steps of the open images.
class UndoHistory {
public:
    static UndoHistory& instance();

    void configure(const UndoSettings& settings) { m_settings = settings; }

private:
    UndoHistory() = default;

    UndoSettings m_settings;
};
