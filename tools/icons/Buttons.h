#pragma once

#include "Sketch.h"

#include <QStringList>
#include <vector>

/// What a button shows: an image for each state, and the glyph on it.
struct Face {
    const char* image = nullptr; // without the state and ".png"
    Glyph glyph;
    bool lit = false; // white on a dark tile, as checked buttons are
};

struct Button {
    QStringList selectors; // of its style sheet rules
    int size;              // 44 in toolbars, 22 in panels
    bool canBeDisabled;
    Face face;
    Face checked = {}; // where it is the same one again, the button stays pressed while checked
};

const std::vector<Button>& buttons();

void paintFace(QPainter& painter, const Palette& palette, int size, const Face& face, State state);
