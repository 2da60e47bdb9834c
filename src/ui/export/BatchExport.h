#pragma once

#include "commands/CommandArgs.h"

// Each asks how to export its images and then does it, with the edits that the images would have in the
// editor. Returns when the user has closed the last dialog. False when there is nothing to export, or when
// not all was.

bool exportCurrentEditorContext();
bool exportAllEditorContexts();
/// By path or, in a project, by slot.
bool exportFilmstripItem(const std::string& imageFile);

bool exportBrowserSelection(const BrowserSelection& selection);
/// What the Browser would show in the folder.
bool exportFolder(const std::string& folder);
bool exportProject(const std::string& projectId);
