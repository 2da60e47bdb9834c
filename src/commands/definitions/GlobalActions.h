#pragma once

/// What the commands of the whole program do. The answer is whether there was something to do and all of it
/// was done.
namespace actions {
/// At the page of updates while the user is being made aware of one.
void openPreferences();
void checkForUpdates();
void showHotkeySheet();
/// The page "/manual" of the web site that the environment names, as in ORVITONE_WEBSITE=https://example.org.
bool openOnlineManual();
/// After the films were loaded anew: the open image gets the default film if its own is gone.
bool reloadFilmProfiles();
/// Whether one image is looked at: that in the editor, or the only one selected in the browser.
bool canShowMetadata();
bool showMetadata();
} // namespace actions
