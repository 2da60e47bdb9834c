#pragma once

#include "app/Files.h"
#include "app/Names.h"
#include "app/Subject.h"
#include "catalog/Catalog.h"

#include <array>
#include <map>
#include <set>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

/// Of all images of a folder or project, whatever the filters hide. Each file's size is rounded down to whole
/// megabytes before it is added.
struct FolderStats {
    int rasterCount = 0;
    int rawCount = 0;
    std::array<int, 6> ratingCounts{};
    int totalCount = 0;
    int selectedCount = 0;
    int selectedMegabytes = 0;
    int totalMegabytes = 0;
};

/// What the browser shows: the images of the folder or project that UIState names, filtered and sorted as it
/// says, and the selection among them. An item is known by its absolute path, in a project by the id of its
/// slot. For the GUI thread, like its subjects.
class BrowserFoldersModel {
public:
    /// Display name and root path of each.
    using Volumes = std::vector<std::pair<std::string, std::string>>;

    explicit BrowserFoldersModel(Catalog& catalog, Volumes (*mountedVolumes)() = listVolumes);

    /// Whether the items are slots of a project. That follows the function page shown, and stays while the
    /// panel is hidden.
    bool listsProject() const { return m_listsProject; }

    /// Reads the files or slots anew.
    void refreshListing();
    /// The same, and drops from the selection what is no longer visible.
    void sortedListing();
    /// The file of a project's slot; empty for all other items, which are paths themselves.
    std::string pathForItem(const std::string& item) const;
    /// The project's slots, filtered and sorted like those shown.
    std::vector<ProjectEntryRow> filteredProjectRows(const std::string& projectId) const;

    bool isSelected(const std::string& item) const { return m_selected.contains(item); }
    void selectAll() { setSelection(visibleItems); }
    void clearSelection() { setSelection({}); }
    void invertSelection();
    void setSelection(std::vector<std::string> items);

    void updateStats();

    void notifyItemChanged(const std::string& item) { itemChanged.publish(item); }
    void notifyRatingChanged(const std::string& path) { ratingChanged.publish(path); }
    void notifyStatsChanged() { statsChanged.publish(0); }
    void requestRescan(bool presentationChanged) { rescanRequested.publish(presentationChanged); }

    /// Whether other volumes are mounted than before.
    bool refreshVolumes();
    std::string volumeName(const std::string& root) const;

    // To be read only.
    std::vector<std::string> allItems; ///< paths of all images
    std::vector<std::string> visibleItems;
    std::vector<std::string> selection;
    FolderStats stats;
    std::map<std::string, std::string> slotPaths;
    Volumes volumes;
    std::set<std::string> volumeRoots;

    Subject<std::string> itemChanged;   ///< the stored data of this item
    Subject<std::string> ratingChanged; ///< of the file with this path
    Subject<int> statsChanged;
    Subject<int> rescanRequested; ///< 1 when only the presentation has changed

    /// The image that the Variants workspace shows.
    std::string variantsImagePath;

    struct SortMode {
        const char* key;
        const char* label;
    };
    static constexpr std::array sortModes{
        SortMode{sortingMode::nameAscending, "By Name A-Z"},
        SortMode{sortingMode::nameDescending, "By Name Z-A"},
        SortMode{sortingMode::timeAscending, "Newer First"},
        SortMode{sortingMode::timeDescending, "Older First"},
        SortMode{sortingMode::ratingAscending, "By Rating 0-5"},
        SortMode{sortingMode::ratingDescending, "By Rating 5-0"},
    };

private:
    void list();
    void listFolder();
    void listProject();
    void select(std::vector<std::string> items);

    Catalog& m_catalog;
    Volumes (*const m_mountedVolumes)();
    bool m_listsProject = false;
    std::unordered_set<std::string> m_selected; ///< the selection once more, to be searched
};

BrowserFoldersModel& browserFoldersModel();
