#include "catalog/BrowserFoldersModel.h"

#include "app/Log.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "imageio/ImageKinds.h"

#include <QDir>
#include <QStandardPaths>
#include <algorithm>
#include <atomic>
#include <filesystem>
#include <functional>
#include <opencv2/core/utility.hpp>

namespace fs = std::filesystem;

namespace {
/// What a first start offers.
void proposeFavorites(UIState::Browser::Directory& directory) {
    const auto location = [](QStandardPaths::StandardLocation which) {
        return QStandardPaths::writableLocation(which).toStdString();
    };
    for (const auto which :
         {QStandardPaths::DesktopLocation, QStandardPaths::PicturesLocation,
          QStandardPaths::DocumentsLocation, QStandardPaths::HomeLocation, QStandardPaths::DownloadLocation})
        directory.favorites.push_back(location(which));
    directory.current = location(QStandardPaths::PicturesLocation);
}

/// All six off filter as little as all six on.
bool filtersRatings() {
    const auto& shown = uiState().browser.filter.ratingFilter;
    return std::ranges::count(shown, shown[0]) != std::ssize(shown);
}

bool sortsByRating() {
    const std::string& mode = uiState().browser.sorting.mode;
    return mode == sortingMode::ratingAscending || mode == sortingMode::ratingDescending;
}

bool passesFilters(const ProjectEntryRow& row) {
    const UIState::Browser::Filter& filter = uiState().browser.filter;
    const bool kindShown =
        (filter.showRaster && isRasterFile(row.path)) || (filter.showRaw && isRawFile(row.path));
    const auto rating = static_cast<std::size_t>(row.rating);
    return kindShown &&
           (!filtersRatings() || (rating < filter.ratingFilter.size() && filter.ratingFilter[rating]));
}

/// Asks for each key once: a file that changes meanwhile must not upset the order.
template <class KeyOf>
void sortBy(std::vector<ProjectEntryRow>& rows, bool descending, KeyOf keyOf) {
    std::vector<std::pair<decltype(keyOf(rows[0])), ProjectEntryRow>> keyed;
    keyed.reserve(rows.size());
    for (ProjectEntryRow& row : rows) {
        auto key = keyOf(row);
        keyed.emplace_back(std::move(key), std::move(row));
    }
    std::ranges::stable_sort(keyed, [&](const auto& a, const auto& b) {
        return descending ? b.first < a.first : a.first < b.first;
    });
    std::ranges::transform(keyed, rows.begin(), [](auto& pair) { return std::move(pair.second); });
}

void sortRows(std::vector<ProjectEntryRow>& rows) {
    const std::string& mode = uiState().browser.sorting.mode;
    if (mode == sortingMode::nameAscending || mode == sortingMode::nameDescending)
        sortBy(rows, mode == sortingMode::nameDescending, [](const ProjectEntryRow& row) {
            return QString::fromStdString(row.filename).toCaseFolded();
        });
    else if (mode == sortingMode::timeAscending || mode == sortingMode::timeDescending)
        // The newest are the first ones to go up.
        sortBy(rows, mode == sortingMode::timeAscending, [](const ProjectEntryRow& row) {
            std::error_code ignored;
            return fs::last_write_time(row.path, ignored);
        });
    else if (sortsByRating())
        sortBy(rows, mode == sortingMode::ratingDescending,
               [](const ProjectEntryRow& row) { return row.rating; });
}

void filterAndSort(std::vector<ProjectEntryRow>& rows) {
    std::erase_if(rows, std::not_fn(passesFilters));
    sortRows(rows);
}

/// Asks for many files at once: the wait for the file system is most of what a click costs in a large folder.
template <class PathOf>
int megabytes(const std::vector<std::string>& items, PathOf pathOf) {
    std::atomic<int> sum = 0;
    cv::parallel_for_({0, static_cast<int>(items.size())}, [&](const cv::Range& range) {
        for (int i = range.start; i < range.end; ++i) {
            std::error_code error;
            const std::uintmax_t size = fs::file_size(pathOf(items[static_cast<std::size_t>(i)]), error);
            if (!error)
                sum += static_cast<int>(size / 1'048'576);
        }
    });
    return sum;
}
} // namespace

BrowserFoldersModel::BrowserFoldersModel(Catalog& catalog, Volumes (*mountedVolumes)())
    : volumes(mountedVolumes())
    , m_catalog(catalog)
    , m_mountedVolumes(mountedVolumes) {
    for (const auto& [name, root] : volumes)
        volumeRoots.insert(root);

    UIStateService::instance().store([](UIState& ui) {
        UIState::Browser& browser = ui.browser;
        if (!SettingsStore::instance().settingsLoaded && browser.directory.favorites.empty())
            proposeFavorites(browser.directory);
        if (browser.directory.foldersMode.empty())
            browser.directory.foldersMode = foldersMode::all;
        if (browser.sorting.mode.empty())
            browser.sorting.mode = sortingMode::nameAscending;
    });
    refreshListing();
}

void BrowserFoldersModel::refreshListing() {
    list();
    updateStats();
}

void BrowserFoldersModel::sortedListing() {
    list();
    const std::unordered_set<std::string> visible(visibleItems.begin(), visibleItems.end());
    std::erase_if(selection, [&](const std::string& item) { return !visible.contains(item); });
    select(std::move(selection));
    updateStats();
}

void BrowserFoldersModel::list() {
    allItems.clear();
    visibleItems.clear();
    slotPaths.clear();
    const std::string& page = uiState().browser.panels.function;
    m_listsProject = page == functionPage::projects || (m_listsProject && page != functionPage::folders);
    if (m_listsProject)
        listProject();
    else
        listFolder();
}

void BrowserFoldersModel::listFolder() {
    const std::string& current = uiState().browser.directory.current;
    if (current.empty())
        return;
    const QDir folder(QString::fromStdString(current));
    if (!folder.exists()) {
        Logger::log(LogLevel::Warning, LogCategory::Browser, "Directory does not exist:", current);
        return;
    }

    std::vector<ProjectEntryRow> rows;
    for (const QFileInfo& file : folder.entryInfoList(QDir::Files, QDir::Name | QDir::IgnoreCase)) {
        ProjectEntryRow row;
        row.path = file.absoluteFilePath().toStdString();
        row.filename = file.fileName().toStdString();
        if (!isSupportedImageFile(row.path))
            continue;
        allItems.push_back(row.path);
        rows.push_back(std::move(row));
    }
    if (filtersRatings() || sortsByRating()) {
        const std::vector<std::int32_t> ratings = m_catalog.ratings(allItems);
        for (std::size_t i = 0; i < rows.size(); ++i)
            rows[i].rating = ratings[i];
    }
    filterAndSort(rows);
    for (ProjectEntryRow& row : rows)
        visibleItems.push_back(std::move(row.path));
}

void BrowserFoldersModel::listProject() {
    std::vector<ProjectEntryRow> rows = m_catalog.listProjectEntries(uiState().browser.projects.selectedId);
    for (const ProjectEntryRow& row : rows)
        allItems.push_back(row.path);
    filterAndSort(rows);
    for (ProjectEntryRow& row : rows) {
        visibleItems.push_back(row.project_entry_id);
        slotPaths.emplace(std::move(row.project_entry_id), std::move(row.path));
    }
}

std::string BrowserFoldersModel::pathForItem(const std::string& item) const {
    const auto slot = slotPaths.find(item);
    return slot == slotPaths.end() ? std::string() : slot->second;
}

std::vector<ProjectEntryRow> BrowserFoldersModel::filteredProjectRows(const std::string& projectId) const {
    std::vector<ProjectEntryRow> rows = m_catalog.listProjectEntries(projectId);
    filterAndSort(rows);
    return rows;
}

void BrowserFoldersModel::select(std::vector<std::string> items) {
    selection = std::move(items);
    m_selected = {selection.begin(), selection.end()};
}

void BrowserFoldersModel::setSelection(std::vector<std::string> items) {
    select(std::move(items));
    updateStats();
    UIStateService::instance().publish();
}

void BrowserFoldersModel::invertSelection() {
    std::vector<std::string> others;
    std::ranges::copy_if(visibleItems, std::back_inserter(others),
                         [&](const std::string& item) { return !isSelected(item); });
    setSelection(std::move(others));
}

void BrowserFoldersModel::updateStats() {
    stats = {};
    for (const std::string& path : allItems) {
        stats.rasterCount += isRasterFile(path);
        stats.rawCount += isRawFile(path);
    }
    for (const std::int32_t rating : m_catalog.ratings(allItems))
        if (const auto i = static_cast<std::size_t>(rating); i < stats.ratingCounts.size())
            ++stats.ratingCounts[i];
    stats.totalCount = static_cast<int>(allItems.size());
    stats.selectedCount = static_cast<int>(selection.size());
    stats.totalMegabytes = megabytes(allItems, std::identity());
    stats.selectedMegabytes = megabytes(selection, [&](const std::string& item) {
        const std::string path = pathForItem(item);
        return path.empty() ? item : path;
    });
    notifyStatsChanged();
}

bool BrowserFoldersModel::refreshVolumes() {
    volumes = m_mountedVolumes();
    std::set<std::string> roots;
    for (const auto& [name, root] : volumes)
        roots.insert(root);
    if (roots == volumeRoots)
        return false;
    volumeRoots = std::move(roots);
    Logger::log(LogLevel::Info, LogCategory::Browser,
                "Mounted volumes changed, roots now:", volumeRoots.size());
    return true;
}

std::string BrowserFoldersModel::volumeName(const std::string& root) const {
    const auto volume = std::ranges::find(volumes, root, &Volumes::value_type::second);
    return volume == volumes.end() ? "Volume" : volume->first;
}

BrowserFoldersModel& browserFoldersModel() {
    static BrowserFoldersModel model(catalogInstance());
    return model;
}
