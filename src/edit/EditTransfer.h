#pragma once

#include "edit/EditSettings.h"

/// The edits of another image for this one. How a file is decoded and which colours it holds belongs to the
/// file: a RAW file is not developed as a JPEG is.
inline EditSettings editsFor(const EditSettings& target, EditSettings edits) {
    edits.source = target.source;
    edits.raw_mode = target.raw_mode;
    edits.changeLevel = target.raw_mode == "none" ? CROP : RAW_PROCESS;
    return edits;
}
