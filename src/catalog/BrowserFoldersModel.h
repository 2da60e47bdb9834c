#pragma once

#include "app/Choice.h"
#include "app/Files.h"
#include "app/Mailbox.h"
#include "app/Names.h"
#include "app/Subject.h"
#include "app/UIState.h"
#include "catalog/Catalog.h"

#include <QString>
#include <array>
#include <filesystem>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

/// Of all images of a folder or project, whatever the filters hide.
struct FolderStats {
    int rasterCount = 0;
    int rawCount = 0;
    std::array<int, 6> ratingCounts{};
    int totalCount = 0;
    int leftOutCount = 0; ///< images that can't be listed, since their names aren't UTF-8
    int selectedCount = 0;
    int selectedMegabytes = 0;
    int totalMegabytes = 0;
};

/// An image of the folder or project, with all that it can be filtered and sorted by.
struct ListedImage : ProjectEntryRow {
    /// By which the browser knows it: its slot in a project, else its path.
    const std::string& key() const { return project_entry_id.empty() ? path : project_entry_id; }

    bool isRaw = false;
    std::uintmax_t bytes = 0;
    std::filesystem::file_time_type changed; ///< the minimum when the file is gone
    std::uint64_t stamp = 0;                 ///< of the file as it is now
    QString sortName;

    bool operator==(const ListedImage&) const = default;
};

/// What the browser shows: the images of the folder or project that UIState names, filtered and sorted as it
/// says, and the selection among them. An item is known by its absolute path, in a project by the id of its
/// slot. For the GUI thread, like its subjects.
///
/// A worker reads the folder or project, whenever UIState names another one or a rescan is requested. Until
/// it is done, the images before stay listed; then UIState is published, unless they are the same.
class BrowserFoldersModel {
public:
    /// Display name and root path of each.
    using Volumes = std::vector<std::pair<std::string, std::string>>;

    explicit BrowserFoldersModel(Catalog& catalog, Volumes (*mountedVolumes)() = listVolumes);

    /// Whether the items are slots of a project. That follows the function page shown, and stays while the
    /// panel is hidden.
    bool listsProject() const { return m_listing->source.isProject; }
    /// Whether the items are those of the folder or project that UIState names now.
    bool isCurrent() const { return m_listing->source == currentSource(); }
    bool isReading() const { return m_finishedReading != m_startedReading; }

    /// Reads the files or slots anew, in the background.
    void refreshListing();
    /// Reads anew, too, when images that were changed a short while ago are other ones by now, and stand
    /// still. False when there are no such images.
    bool lookAtYoungImages();
    /// Filters and sorts what was read as UIState says now, and drops from the selection what is no longer
    /// visible.
    void sortedListing();
    /// Null for an item that isn't listed.
    const ListedImage* findItem(const std::string& item) const;
    /// The file of a project's slot; empty for all other items, which are paths themselves.
    std::string pathForItem(const std::string& item) const;
    // Read at once, and filtered and sorted like what is shown.
    std::vector<ProjectEntryRow> filteredProjectRows(const std::string& projectId) const;
    std::vector<ProjectEntryRow> filteredFolderRows(const std::string& folder) const;

    bool isSelected(const std::string& item) const { return m_selected.contains(item); }
    /// The selected items that the user can see: none until the folder or project is read that was chosen.
    const std::vector<std::string>& usableSelection() const;
    /// Does nothing until then, as invertSelection.
    void selectAll();
    void clearSelection() { setSelection({}); }
    void invertSelection();
    void setSelection(std::vector<std::string> items);

    void updateStats();

    void notifyItemChanged(const std::string& item) { itemChanged.publish(item); }
    /// After the catalog has got another rating for the file.
    void notifyRatingChanged(const std::string& path);
    void requestRescan(bool presentationChanged);

    /// Whether other volumes are mounted than before.
    bool refreshVolumes();
    std::string volumeName(const std::string& root) const;

    // To be read only.
    std::vector<std::string> visibleItems;
    std::vector<std::string> selection;
    FolderStats stats;
    Volumes volumes;
    std::set<std::string> volumeRoots;

    Subject<std::string> itemChanged;   ///< the stored data of this item
    Subject<std::string> ratingChanged; ///< of the file with this path
    Subject<std::string> pictureLoaded; ///< of this item: what its file tells is known from now on
    Subject<int> statsChanged;
    Subject<int> rescanRequested; ///< 1 when only the presentation has changed

    /// The image that the Variants workspace shows.
    std::string variantsImagePath;

    static const Choices sortModes;

private:
    /// What is listed: a folder's path, or a project's id.
    struct Source {
        bool isProject = false;
        std::string id;
        bool operator==(const Source&) const = default;
    };
    /// All that was read of it. The indices refer to the images.
    struct Listing {
        Source source;
        std::vector<ListedImage> images;
        int leftOut = 0; ///< whose names aren't UTF-8
        std::unordered_map<std::string_view, ListedImage*> byKey;
        std::unordered_multimap<std::string_view, ListedImage*> byPath;
    };
    /// How the images are filtered and sorted.
    struct Arrangement {
        UIState::Browser::Filter filter;
        std::string sorting;
        bool operator==(const Arrangement&) const = default;
    };

    static std::vector<ListedImage> readFolder(const Catalog& catalog, const std::string& path, int& leftOut);
    static std::vector<ListedImage> readProject(const Catalog& catalog, const std::string& id);
    static std::shared_ptr<Listing> read(const Catalog& catalog, const Source& source);
    static std::vector<const ListedImage*> arrange(const std::vector<ListedImage>& images,
                                                   const Arrangement& arrangement);
    static std::vector<ProjectEntryRow> arrangedRows(const std::vector<ListedImage>& images);
    Source currentSource() const;
    void onUIState();
    void takeListing(int reading, std::shared_ptr<Listing> listing);
    void select(std::vector<std::string> items);

    Catalog& m_catalog;
    Volumes (*const m_mountedVolumes)();
    Source m_wanted;
    std::shared_ptr<Listing> m_listing;
    int m_startedReading = 0;
    int m_finishedReading = 0;
    bool m_ratedWhileReading = false; ///< what comes may hold the ratings before
    bool m_looksAtYoung = false;
    std::vector<ListedImage> m_young;           ///< as they were at the last look
    std::optional<Arrangement> m_arrangement;   ///< of the visible items; nothing when it may be outdated
    std::unordered_set<std::string> m_selected; ///< the selection once more, to be searched
    Subscriptions m_subscriptions;
    Mailbox m_mailbox;
};

BrowserFoldersModel& browserFoldersModel();
