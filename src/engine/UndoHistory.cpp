#include "engine/UndoHistory.h"

UndoHistory& UndoHistory::instance() {
    static UndoHistory history;
    return history;
}
