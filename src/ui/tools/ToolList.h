#pragma once

#include "ui/kit/Tool.h"

#include <span>

struct ToolFactory {
    StylingCode place;
    Tool* (*make)(StylingCode place);
};

/// The panels of the film chain in the order of the editor's column, one stack. The RAW settings and the crop
/// stand above it.
std::span<const ToolFactory> filmTools();
