/*
 * Gives each command a compile-time string made of ck, the namespaces and the constant's own name,
 * joined with dots: ck::editor::edit::Undo is "ck.editor.edit.Undo". The compiler checks the
 * spelling of the constant but not that of its text, so a rename has to change both. Callers name
 * the constant and hand on the text, as AppRuntime.cpp does when it passes
 * ck::global::ShowUpdateProfiles to the host. The constants are inline, so all files that include
 * them share one object for each. Two arrays in browser::grid line up the rating commands, so that
 * a number picks the key.
 */
#pragma once

#include <array>

/// Every command of the program by its key. The namespaces follow the parts of the key.
namespace ck {
namespace global {
// Compare keys by their text, with strcmp or std::string_view: == on two character arrays or
// pointers compares addresses.
inline constexpr char RemoveEditFocus[] = "ck.global.RemoveEditFocus";
inline constexpr char ReinitReloadedProfiles[] = "ck.global.ReinitReloadedProfiles";
inline constexpr char ShowSettings[] = "ck.global.ShowSettings";
inline constexpr char ShowHotkeys[] = "ck.global.ShowHotkeys";
inline constexpr char ShowQuickGuide[] = "ck.global.ShowQuickGuide";
// showNoGpuDeviceMessage() runs this when there is a device but no film profiles, and the user
// agrees to the update.
inline constexpr char ShowUpdateProfiles[] = "ck.global.ShowUpdateProfiles";
inline constexpr char CheckForUpdates[] = "ck.global.CheckForUpdates";
inline constexpr char ShowMetadata[] = "ck.global.ShowMetadata";
} // namespace global

namespace browser {
// Only dots mark a namespace, so this key belongs to browser itself and not to
// browser::BatchExport. A prefix test for that namespace has to include its closing dot, or it
// would accept this key too.
inline constexpr char BatchExport_BrowserSelection_OrContext[] =
    "ck.browser.BatchExport_BrowserSelection_OrContext";
} // namespace browser

namespace browser::BatchExport {
// Since BatchExport is a namespace here, browser can't also have a constant with just that name.
inline constexpr char Tree_Directory[] = "ck.browser.BatchExport.Tree_Directory";
inline constexpr char Project_Contextual[] = "ck.browser.BatchExport.Project_Contextual";
} // namespace browser::BatchExport

namespace browser::view {
// FunctionPanel, SwitchMaximizeClient, ShowStatusBar and HideStatusBar exist in editor::view as
// well, with other texts. After using-directives for both namespaces the bare names are ambiguous
// and don't compile, so write the namespace out.
inline constexpr char FunctionPanel[] = "ck.browser.view.FunctionPanel";
inline constexpr char ShowFoldersPanel[] = "ck.browser.view.ShowFoldersPanel";
inline constexpr char ShowProjectsPanel[] = "ck.browser.view.ShowProjectsPanel";
inline constexpr char HideFoldersPanel[] = "ck.browser.view.HideFoldersPanel";
inline constexpr char HideProjectsPanel[] = "ck.browser.view.HideProjectsPanel";
inline constexpr char SwitchMaximizeClient[] = "ck.browser.view.SwitchMaximizeClient";
inline constexpr char ShowStatusBar[] = "ck.browser.view.ShowStatusBar";
inline constexpr char HideStatusBar[] = "ck.browser.view.HideStatusBar";
inline constexpr char SwitchStatusBar[] = "ck.browser.view.SwitchStatusBar";
} // namespace browser::view

namespace browser::tools {
// Inside ck::browser a bare tools:: means this namespace, inside ck::editor the other one, since
// names are looked up from the inside out.
inline constexpr char AddDirToFavorites[] = "ck.browser.tools.AddDirToFavorites";
inline constexpr char RemoveDirFromFavorites[] = "ck.browser.tools.RemoveDirFromFavorites";
inline constexpr char EditProject[] = "ck.browser.tools.EditProject";
inline constexpr char SwitchShowHiddenFolders[] = "ck.browser.tools.SwitchShowHiddenFolders";
} // namespace browser::tools

namespace browser::catalog {
inline constexpr char AddProject[] = "ck.browser.catalog.AddProject";
// The text carries no argument, so the target is part of the name. Mixing up _Selected and
// _Contextual still compiles.
inline constexpr char DeleteProject_Selected[] = "ck.browser.catalog.DeleteProject_Selected";
inline constexpr char DeleteProject_Contextual[] = "ck.browser.catalog.DeleteProject_Contextual";
inline constexpr char RenameProject_Contextual[] = "ck.browser.catalog.RenameProject_Contextual";
inline constexpr char DuplicateProject_Contextual[] = "ck.browser.catalog.DuplicateProject_Contextual";
// Two sources, SelectedFiles and ContextFile, times two targets, ContextProject and NewProject,
// make four keys. Another source or target needs a key for each combination.
inline constexpr char Add_SelectedFiles_To_ContextProject[] =
    "ck.browser.catalog.Add_SelectedFiles_To_ContextProject";
inline constexpr char Add_SelectedFiles_To_NewProject[] =
    "ck.browser.catalog.Add_SelectedFiles_To_NewProject";
inline constexpr char Add_ContextFile_To_ContextProject[] =
    "ck.browser.catalog.Add_ContextFile_To_ContextProject";
inline constexpr char Add_ContextFile_To_NewProject[] = "ck.browser.catalog.Add_ContextFile_To_NewProject";
inline constexpr char Remove_SelectedFiles_FromProject[] =
    "ck.browser.catalog.Remove_SelectedFiles_FromProject";
// ContextFiles is plural here but singular in the Add and Relink keys, in the name and in the text
// alike.
inline constexpr char Remove_ContextFiles_FromProject[] =
    "ck.browser.catalog.Remove_ContextFiles_FromProject";
inline constexpr char Relink_ContextFile[] = "ck.browser.catalog.Relink_ContextFile";
} // namespace browser::catalog

namespace browser::clip {
// Copy is also the beginning of Copy_Contextual, as Paste is of its partner, so compare whole keys
// and not beginnings.
inline constexpr char Copy[] = "ck.browser.clip.Copy";
inline constexpr char Copy_Contextual[] = "ck.browser.clip.Copy_Contextual";
inline constexpr char Paste[] = "ck.browser.clip.Paste";
inline constexpr char Paste_Contextual[] = "ck.browser.clip.Paste_Contextual";
} // namespace browser::clip

namespace browser::grid {
inline constexpr char Edit[] = "ck.browser.grid.Edit";
inline constexpr char Edit_Contextual[] = "ck.browser.grid.Edit_Contextual";
inline constexpr char Variants_Contextual[] = "ck.browser.grid.Variants_Contextual";
inline constexpr char SelectAll[] = "ck.browser.grid.SelectAll";
inline constexpr char InvertSelection[] = "ck.browser.grid.InvertSelection";
inline constexpr char RefreshBrowserImages[] = "ck.browser.grid.RefreshBrowserImages";
inline constexpr char ShowEditHistory[] = "ck.browser.grid.ShowEditHistory";
inline constexpr char ClearEditHistory[] = "ck.browser.grid.ClearEditHistory";
inline constexpr char ClearEditHistory_Ctx[] = "ck.browser.grid.ClearEditHistory_Ctx";
// SetRating below holds pointers to these constants, so SetRating[3] is SetRating_3. Its indexes
// run from 0 to 5 and operator[] need not check them, so a rating has to be in that range
// beforehand.
inline constexpr char SetRating_1[] = "ck.browser.grid.SetRating_1";
inline constexpr char SetRating_2[] = "ck.browser.grid.SetRating_2";
inline constexpr char SetRating_3[] = "ck.browser.grid.SetRating_3";
inline constexpr char SetRating_4[] = "ck.browser.grid.SetRating_4";
inline constexpr char SetRating_5[] = "ck.browser.grid.SetRating_5";
// Has to stay first in the array, at index 0. At the end it would shift the others, and
// SetRating[1] would give SetRating_2.
inline constexpr char ResetRating[] = "ck.browser.grid.ResetRating";
/// By the rating that they set.
inline constexpr std::array SetRating{ResetRating, SetRating_1, SetRating_2,
                                      SetRating_3, SetRating_4, SetRating_5};
// FilterRating has the same layout as SetRating, so one rating number is an index into both. A
// further rating needs a constant and a last entry in each.
inline constexpr char FilterRating_1[] = "ck.browser.grid.FilterRating_1";
inline constexpr char FilterRating_2[] = "ck.browser.grid.FilterRating_2";
inline constexpr char FilterRating_3[] = "ck.browser.grid.FilterRating_3";
inline constexpr char FilterRating_4[] = "ck.browser.grid.FilterRating_4";
inline constexpr char FilterRating_5[] = "ck.browser.grid.FilterRating_5";
// The key at index 0 of FilterRating. FilterRating itself is the array and not a command, so no
// key ends in just that word.
inline constexpr char FilterRatingReset[] = "ck.browser.grid.FilterRatingReset";
/// By the rating that they show or hide.
inline constexpr std::array FilterRating{FilterRatingReset, FilterRating_1, FilterRating_2,
                                         FilterRating_3,    FilterRating_4, FilterRating_5};
inline constexpr char PreviewImage[] = "ck.browser.grid.PreviewImage";
// The four arrow names come back in editor::tools and fs_preview. Only the full text tells them
// apart, such as ck.browser.grid.ArrowUp and ck.fs_preview.ArrowUp.
inline constexpr char ArrowUp[] = "ck.browser.grid.ArrowUp";
inline constexpr char ArrowDown[] = "ck.browser.grid.ArrowDown";
inline constexpr char ArrowLeft[] = "ck.browser.grid.ArrowLeft";
inline constexpr char ArrowRight[] = "ck.browser.grid.ArrowRight";
// Not an alias of ArrowUp: the texts differ, so code that means both has to name both. The same
// goes for the next three.
inline constexpr char Key_ArrowUpCmd[] = "ck.browser.grid.Key_ArrowUpCmd";
inline constexpr char Key_ArrowDownCmd[] = "ck.browser.grid.Key_ArrowDownCmd";
inline constexpr char Key_ArrowLeftCmd[] = "ck.browser.grid.Key_ArrowLeftCmd";
inline constexpr char Key_ArrowRightCmd[] = "ck.browser.grid.Key_ArrowRightCmd";
inline constexpr char Key_Return[] = "ck.browser.grid.Key_Return";
inline constexpr char SetSquareGrid[] = "ck.browser.grid.SetSquareGrid";
inline constexpr char SetProportionalGrid[] = "ck.browser.grid.SetProportionalGrid";
inline constexpr char ShowDescription[] = "ck.browser.grid.ShowDescription";
inline constexpr char MoveToTrash_Contextual[] = "ck.browser.grid.MoveToTrash_Contextual";
} // namespace browser::grid

namespace editor {
inline constexpr char CloseEditor_Apply[] = "ck.editor.CloseEditor_Apply";
inline constexpr char CloseEditor_Cancel[] = "ck.editor.CloseEditor_Cancel";
// Here the verb stands in front, while the editor and crop keys end in _Apply or _Cancel. A search
// for those endings misses this pair.
inline constexpr char ApplyPluginEdits[] = "ck.editor.ApplyPluginEdits";
inline constexpr char CancelPluginEdits[] = "ck.editor.CancelPluginEdits";
inline constexpr char DeactivateCrop_Apply[] = "ck.editor.DeactivateCrop_Apply";
inline constexpr char DeactivateCrop_Cancel[] = "ck.editor.DeactivateCrop_Cancel";
inline constexpr char BatchExport_CurrentEditorContext[] = "ck.editor.BatchExport_CurrentEditorContext";
inline constexpr char BatchExport_AllEditorContexts[] = "ck.editor.BatchExport_AllEditorContexts";
} // namespace editor

namespace editor::edit {
// Case counts in C++ and in the text: this namespace is edit, while browser::grid has a constant
// Edit.
inline constexpr char ResetAll[] = "ck.editor.edit.ResetAll";
inline constexpr char Undo[] = "ck.editor.edit.Undo";
inline constexpr char Redo[] = "ck.editor.edit.Redo";
inline constexpr char RestoreLastSession[] = "ck.editor.edit.RestoreLastSession";
} // namespace editor::edit

namespace editor::tools {
inline constexpr char AddNewPreset[] = "ck.editor.tools.AddNewPreset";
inline constexpr char DeletePreset[] = "ck.editor.tools.DeletePreset";
inline constexpr char ImportPreset[] = "ck.editor.tools.ImportPreset";
inline constexpr char ExportPreset[] = "ck.editor.tools.ExportPreset";
inline constexpr char RenamePreset[] = "ck.editor.tools.RenamePreset";
inline constexpr char RewritePreset[] = "ck.editor.tools.RewritePreset";
// editor::strip has an AddSnapshot too, a separate command with a text of its own.
inline constexpr char AddSnapshot[] = "ck.editor.tools.AddSnapshot";
inline constexpr char ApplySnapshot[] = "ck.editor.tools.ApplySnapshot";
inline constexpr char DeleteSnapshot_Selected[] = "ck.editor.tools.DeleteSnapshot_Selected";
inline constexpr char DeleteSnapshot_Contextual[] = "ck.editor.tools.DeleteSnapshot_Contextual";
inline constexpr char SaveEditsToSnapshot_Contextual[] = "ck.editor.tools.SaveEditsToSnapshot_Contextual";
inline constexpr char SwitchLargeThumbnails[] = "ck.editor.tools.SwitchLargeThumbnails";
inline constexpr char ApplyPresetToFilmstrip[] = "ck.editor.tools.ApplyPresetToFilmstrip";
inline constexpr char ApplySnapshotToFilmstrip[] = "ck.editor.tools.ApplySnapshotToFilmstrip";
inline constexpr char ToggleLikePreset[] = "ck.editor.tools.ToggleLikePreset";
inline constexpr char ArrowUp[] = "ck.editor.tools.ArrowUp";
inline constexpr char ArrowDown[] = "ck.editor.tools.ArrowDown";
inline constexpr char ArrowLeft[] = "ck.editor.tools.ArrowLeft";
inline constexpr char ArrowRight[] = "ck.editor.tools.ArrowRight";
} // namespace editor::tools

namespace editor::view {
inline constexpr char FixedZoom[] = "ck.editor.view.FixedZoom";
inline constexpr char ShowPreview[] = "ck.editor.view.ShowPreview";
inline constexpr char FunctionPanel[] = "ck.editor.view.FunctionPanel";
inline constexpr char ToolsPanel[] = "ck.editor.view.ToolsPanel";
inline constexpr char ShowPresetsPanel[] = "ck.editor.view.ShowPresetsPanel";
inline constexpr char HidePresetsPanel[] = "ck.editor.view.HidePresetsPanel";
// The doubled Show stands in both name and text, here and in HideShowSnapshotsPanel. Shortening
// only the text would compile, but whatever still holds the old text would no longer match.
inline constexpr char ShowShowSnapshotsPanel[] = "ck.editor.view.ShowShowSnapshotsPanel";
inline constexpr char HideShowSnapshotsPanel[] = "ck.editor.view.HideShowSnapshotsPanel";
inline constexpr char SwitchMaximizeClient[] = "ck.editor.view.SwitchMaximizeClient";
inline constexpr char ActivatePreviewOriginalPanel[] = "ck.editor.view.ActivatePreviewOriginalPanel";
inline constexpr char DeactivatePreviewOriginalPanel[] = "ck.editor.view.DeactivatePreviewOriginalPanel";
inline constexpr char SwitchInspector[] = "ck.editor.view.SwitchInspector";
inline constexpr char SwitchClipping[] = "ck.editor.view.SwitchClipping";
inline constexpr char SwitchCrop[] = "ck.editor.view.SwitchCrop";
// The inspector and the filmstrip have Hide and Switch keys but no Show key. The status bar has
// Show and Hide, but no Switch key as in browser::view.
inline constexpr char HideInspector[] = "ck.editor.view.HideInspector";
inline constexpr char HideFilmstrip[] = "ck.editor.view.HideFilmstrip";
inline constexpr char SwitchFilmstrip[] = "ck.editor.view.SwitchFilmstrip";
inline constexpr char SwitchUtilityPanel[] = "ck.editor.view.SwitchUtilityPanel";
inline constexpr char ShowStatusBar[] = "ck.editor.view.ShowStatusBar";
inline constexpr char HideStatusBar[] = "ck.editor.view.HideStatusBar";
} // namespace editor::view

namespace editor::clip {
inline constexpr char CopyCurrentEdits[] = "ck.editor.clip.CopyCurrentEdits";
inline constexpr char PasteToCurrentEdits[] = "ck.editor.clip.PasteToCurrentEdits";
// Keys that end in ToFilmstrip are spread over three namespaces: this one, editor::strip and
// editor::tools. A change to what they share has to look at all of them.
inline constexpr char ApplyCurrentToFilmstrip[] = "ck.editor.clip.ApplyCurrentToFilmstrip";
} // namespace editor::clip

namespace editor::strip {
inline constexpr char CopyEdits[] = "ck.editor.strip.CopyEdits";
inline constexpr char PasteEdits[] = "ck.editor.strip.PasteEdits";
inline constexpr char ApplyEditsToFilmstrip[] = "ck.editor.strip.ApplyEditsToFilmstrip";
inline constexpr char AddSnapshot[] = "ck.editor.strip.AddSnapshot";
// Allowed as a name, since the C++ keyword export is in lower case.
inline constexpr char Export[] = "ck.editor.strip.Export";
} // namespace editor::strip

namespace fs_preview {
// The namespace has a single level, so the key has three parts where ck.editor.tools.ArrowUp has
// four. Code that splits keys at the dots can't count on four.
inline constexpr char ArrowUp[] = "ck.fs_preview.ArrowUp";
inline constexpr char ArrowDown[] = "ck.fs_preview.ArrowDown";
inline constexpr char ArrowLeft[] = "ck.fs_preview.ArrowLeft";
inline constexpr char ArrowRight[] = "ck.fs_preview.ArrowRight";
} // namespace fs_preview

namespace variants {
// Through its namespace this stays apart from editor::CloseEditor_Cancel and
// editor::CancelPluginEdits.
inline constexpr char Cancel[] = "ck.variants.Cancel";
} // namespace variants
} // namespace ck
