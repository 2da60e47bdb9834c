#pragma once

#include "edit/EditSettings.h"

/// The edits of another image for one that has those of `own`, whose crop stays. How a file is decoded and
/// which colours it holds belongs to the file, too; RAW settings come along from another RAW file. Dust lies
/// elsewhere on each film.
EditSettings editsButCropFor(const EditSettings& own, EditSettings edits);

/// The same with the crop, as the crop editor would show it for the picture in this file.
EditSettings editsFor(const std::string& file, const EditSettings& own, const EditSettings& edits);

/// What an image with the state `own` gets from a preset.
orvitone::State presetFor(const orvitone::State& own, orvitone::State preset);
