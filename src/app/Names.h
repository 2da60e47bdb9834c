/*
 * Defines fixed strings as inline arrays, grouped by namespace, so that the files which include
 * them share one object for each. Compare them by content, for example through std::string or
 * std::string_view: == between two arrays compares addresses.
 */
#pragma once

// Names that the user-interface state holds and compares; the saved ones also stand in settings.json.

namespace workspace {
inline constexpr char browser[] = "Browser Workspace";
inline constexpr char editor[] = "Editor Workspace";
inline constexpr char variants[] = "Variants Workspace";
// Lacks the blank and the ending " Workspace" of the three above, so no code can count on that
// ending.
inline constexpr char fullscreenPreview[] = "FullscreenPreview";
} // namespace workspace

namespace sortingMode {
inline constexpr char nameAscending[] = "sorting_mode_name_asc";
// The descending modes end in "des", not "desc"; a comparison with the longer form fails.
inline constexpr char nameDescending[] = "sorting_mode_name_des";
inline constexpr char timeAscending[] = "sorting_mode_time_asc";
inline constexpr char timeDescending[] = "sorting_mode_time_des";
inline constexpr char ratingAscending[] = "sorting_mode_rating_asc";
inline constexpr char ratingDescending[] = "sorting_mode_rating_des";
} // namespace sortingMode

namespace functionPage {
inline constexpr char presets[] = "Function Presets";
inline constexpr char snapshots[] = "Function Snapshots";
inline constexpr char folders[] = "Function Folders";
inline constexpr char projects[] = "Function Projects";
} // namespace functionPage

namespace foldersMode {
inline constexpr char all[] = "folders_mode_all";
inline constexpr char favorites[] = "folders_mode_favorites";
} // namespace foldersMode

namespace toolName {
inline constexpr char filmProfiles[] = "Film Profiles Tool";
inline constexpr char filmCompression[] = "Film Compression Tool";
inline constexpr char filmDeveloper[] = "Film Developer Tool";
inline constexpr char filmDamage[] = "Film Damage Tool";
inline constexpr char folderList[] = "Folder List Tool";
} // namespace toolName
