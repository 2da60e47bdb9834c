/*
 * Lists the images of the chosen folder or project and derives the visible items, the selection
 * and the statistics from them. A changed state arrives in onUIState; refreshListing reads the
 * source on a background worker, which posts the result through the mailbox to takeListing, and
 * sortedListing then arranges it. Readings are numbered, so a result that a newer reading has
 * overtaken is dropped. The worker uses captured values and the catalog, while the model's members
 * are changed in the posted functions.
 */
#include "catalog/BrowserFoldersModel.h"

#include "app/BackgroundWorkers.h"
#include "app/FilePeek.h"
#include "app/Log.h"
#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "imageio/ImageKinds.h"

#include <QDir>
#include <QStandardPaths>
#include <algorithm>
#include <filesystem>
#include <opencv2/core/utility.hpp>
#include <tuple>

namespace fs = std::filesystem;
using namespace std::chrono_literals;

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
    // The favourites are added without a look at the disk, but the current folder is replaced by
    // the home folder when it doesn't exist.
    if (!isDirectory(directory.current))
        directory.current = location(QStandardPaths::HomeLocation);
}

/// All six off filter as little as all six on.
bool filtersRatings(const UIState::Browser::Filter& filter) {
    const auto& shown = filter.ratingFilter;
    // Counts the entries equal to the first: six on or six off give 6 of 6, so nothing is
    // filtered. With only rating 1 off the count is 5, and the filter works.
    return std::ranges::count(shown, shown[0]) != std::ssize(shown);
}

/// Looks at the file itself, which may be gone.
void describe(ListedImage& image) {
    image.isRaw = isRawFile(image.path);
    // Folded once here, so that sorting ignores case without converting names at each comparison.
    image.sortName = QString::fromStdString(image.filename).toCaseFolded();
    const FileState file = fileState(image.path);
    image.bytes = file.bytes;
    image.changed = file.changed;
    image.stamp = file.stamp;
}

/// Asks for many files at once: waiting for the file system is what takes the time.
void describeAll(std::vector<ListedImage>& images) {
    // Each index belongs to one range, so the threads write to different images and need no lock.
    cv::parallel_for_({0, static_cast<int>(images.size())}, [&](const cv::Range& range) {
        for (int i = range.start; i < range.end; ++i)
            describe(images[static_cast<std::size_t>(i)]);
    });
}

/// Those that may still be written, though never many: the last ones tell when the writing is over.
std::vector<ListedImage> youngOf(const std::vector<ListedImage>& images) {
    constexpr std::size_t most = 16;
    const auto now = fs::file_time_type::clock::now();
    std::vector<const ListedImage*> changed;
    // Times up to a minute ahead count too, as clocks may differ. The upper bound keeps out a file
    // dated far in the future, which would otherwise stay young until then.
    for (const ListedImage& image : images)
        if (image.changed > now - 1min && image.changed < now + 1min)
            changed.push_back(&image);
    // Newest first, so the cut at 16 drops the oldest, and the front element tells the latest
    // change.
    std::ranges::sort(changed, std::greater(), &ListedImage::changed);
    std::vector<ListedImage> young;
    for (std::size_t i = 0; i < std::min(most, changed.size()); ++i)
        young.push_back(*changed[i]);
    return young;
}
} // namespace

const Choices BrowserFoldersModel::sortModes{
    {sortingMode::nameAscending, QStringLiteral("By Name A-Z")},
    {sortingMode::nameDescending, QStringLiteral("By Name Z-A")},
    {sortingMode::timeAscending, QStringLiteral("Newer First")},
    {sortingMode::timeDescending, QStringLiteral("Older First")},
    {sortingMode::ratingAscending, QStringLiteral("By Rating 0-5")},
    {sortingMode::ratingDescending, QStringLiteral("By Rating 5-0")},
};

BrowserFoldersModel::BrowserFoldersModel(Catalog& catalog, Volumes (*mountedVolumes)())
    : volumes(mountedVolumes())
    , m_catalog(catalog)
    , m_mountedVolumes(mountedVolumes)
    , m_listing(std::make_shared<Listing>()) {
    for (const auto& [name, root] : volumes)
        volumeRoots.insert(root);

    // Stored without publishing. The defaults must be in place before currentSource reads the
    // state below.
    UIStateService::instance().store([](UIState& ui) {
        UIState::Browser& browser = ui.browser;
        // Favourites are proposed only when no settings were loaded, so a list that the user has
        // emptied stays empty.
        if (!SettingsStore::instance().settingsLoaded && browser.directory.favorites.empty())
            proposeFavorites(browser.directory);
        if (browser.directory.foldersMode.empty())
            browser.directory.foldersMode = foldersMode::all;
        if (browser.sorting.mode.empty())
            browser.sorting.mode = sortingMode::nameAscending;
    });
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState&) { onUIState(); });
    m_wanted = currentSource();
    refreshListing();
}

BrowserFoldersModel::Source BrowserFoldersModel::currentSource() const {
    const UIState::Browser& browser = uiState().browser;
    const std::string& page = browser.panels.function;
    // A project stays the source on pages that are neither projects nor folders. Going from
    // projects to a hidden panel, whose page is empty, keeps the project; opening folders leaves
    // it. The answer thus depends on m_wanted as well as on the state.
    const bool isProject =
        page == functionPage::projects || (m_wanted.isProject && page != functionPage::folders);
    return {isProject, isProject ? browser.projects.selectedId : browser.directory.current};
}

void BrowserFoldersModel::onUIState() {
    const UIState::Browser& browser = uiState().browser;
    if (currentSource() != m_wanted || m_arrangement != Arrangement{browser.filter, browser.sorting.mode}) {
        // sortedListing only takes items out of the selection, so its size is enough to show a
        // change. If the publication below comes back here, source and arrangement match the
        // state, which ends the recursion.
        const std::size_t selected = selection.size();
        sortedListing();
        // Some were told before it lost what is hidden now.
        if (selection.size() != selected)
            UIStateService::instance().publish();
    }
}

void BrowserFoldersModel::refreshListing() {
    m_wanted = currentSource();
    // Ratings changed before this point are seen by the reading that starts now.
    m_ratedWhileReading = false;
    // The number goes up once, when the lambda is made, and makes earlier readings stale. Catalog
    // and source are captured separately, so that the worker needs this only for the function it
    // posts.
    const auto work = [this, reading = ++m_startedReading, &catalog = m_catalog, source = m_wanted,
                       owner = m_mailbox.address()] {
        owner.post([this, reading, listing = read(catalog, source)] { takeListing(reading, listing); });
    };
    try {
        BackgroundWorkers::instance().start(work);
    } catch (const std::system_error& error) {
        Logger::log(LogLevel::Warning, LogCategory::Browser, "No thread to list images:", error.what());
        // Without a thread the caller does the reading itself and waits for it; the result still
        // goes through the mailbox.
        work();
    }
}

bool BrowserFoldersModel::lookAtYoungImages() {
    std::vector<ListedImage> listed = youngOf(m_listing->images);
    // The result says whether there are young images, also while an earlier look is still under
    // way; a second one isn't started beside it.
    if (listed.empty() || m_looksAtYoung)
        return !listed.empty();
    const auto look = [this, listed = std::move(listed), owner = m_mailbox.address()] {
        // The copy is described anew and then compared with the listed state, which shows whether
        // a file has changed since.
        std::vector<ListedImage> present = listed;
        describeAll(present);
        owner.post([this, present, listed] {
            m_looksAtYoung = false;
            // What is written for long comes in now and then, before it counts as old.
            const bool standsStill = std::exchange(m_young, present) == present;
            const bool isDue = listed.front().changed < fs::file_time_type::clock::now() - 30s;
            // A changed file is listed anew when two looks in a row found the same, so one that is
            // still growing doesn't cause a reading at each look. The exception is isDue: if the
            // newest listed change is from 12:00:00, a look at 12:00:31 refreshes although the
            // writing goes on.
            if (present != listed && (standsStill || isDue) && !isReading())
                refreshListing();
        });
    };
    try {
        BackgroundWorkers::instance().start(look);
        // Set after start has succeeded; when it throws, the flag stays false and the next call
        // can try again.
        m_looksAtYoung = true;
    } catch (const std::system_error&) {
        // The next look will do.
    }
    return true;
}

void BrowserFoldersModel::takeListing(int reading, std::shared_ptr<Listing> listing) {
    // Another reading has been started since, and its result will follow.
    if (reading != m_startedReading)
        return;
    // This listing may hold the rating from before the change, so it is dropped and read again.
    if (m_ratedWhileReading) {
        refreshListing();
        return;
    }
    m_finishedReading = reading;
    // Folders are read anew much more often than they change.
    if (listing->source == m_listing->source && listing->images == m_listing->images &&
        listing->leftOut == m_listing->leftOut) {
        // The images are the same, but filter, sorting or ratings may have changed during the
        // reading. The old listing stays, and with it the pointers into it.
        onUIState();
        return;
    }
    m_listing = std::move(listing);
    // Must come before publishing, so that subscribers find items and selection that fit the new
    // listing.
    sortedListing();
    UIStateService::instance().publish();
}

void BrowserFoldersModel::sortedListing() {
    if (currentSource() != m_wanted)
        refreshListing();
    // The selection may belong to what is being read.
    if (!isCurrent())
        return;
    // Remembered so that onUIState can tell whether the state asks for another arrangement.
    m_arrangement = {uiState().browser.filter, uiState().browser.sorting.mode};
    visibleItems.clear();
    for (const ListedImage* image : arrange(m_listing->images, *m_arrangement))
        visibleItems.push_back(image->key());

    // The set holds views into visibleItems, which must not change while it is in use.
    const std::unordered_set<std::string_view> visible(visibleItems.begin(), visibleItems.end());
    std::erase_if(selection, [&](const std::string& item) { return !visible.contains(item); });
    // Passes the selection through select to bring m_selected in line with what is left.
    select(std::move(selection));
    updateStats();
}

std::shared_ptr<BrowserFoldersModel::Listing> BrowserFoldersModel::read(const Catalog& catalog,
                                                                        const Source& source) {
    auto listing = std::make_shared<Listing>();
    listing->source = source;
    listing->images =
        source.isProject ? readProject(catalog, source.id) : readFolder(catalog, source.id, listing->leftOut);
    // The maps point into the vector, so images must not be added, removed or sorted from here on.
    // One path may belong to several images, which is why it is looked up with equal_range.
    for (ListedImage& image : listing->images) {
        listing->byKey.emplace(image.key(), &image);
        listing->byPath.emplace(image.path, &image);
    }
    return listing;
}

std::vector<ListedImage> BrowserFoldersModel::readFolder(const Catalog& catalog, const std::string& path,
                                                         int& leftOut) {
    if (path.empty())
        return {};
    const QDir folder(QString::fromStdString(path));
    if (!folder.exists()) {
        Logger::log(LogLevel::Warning, LogCategory::Browser, "Directory does not exist:", path);
        return {};
    }
    std::vector<ListedImage> images;
    std::error_code error;
    // With the error code, a folder that can't be opened or fails midway ends the loop instead of
    // throwing; what was found until then is kept.
    for (fs::directory_iterator entry(path, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code ignored;
        ListedImage image;
        image.filename = entry->path().filename();
        // The name is checked first, which spares asking the file system about files of other
        // kinds. An entry whose type can't be determined counts as not regular and is skipped.
        if (image.filename.starts_with('.') || !isSupportedImageFile(image.filename) ||
            !entry->is_regular_file(ignored))
            continue;
        // Such a name wouldn't survive the way through QString, and the path would no longer lead
        // to the file. It is counted instead of listed.
        if (!QUtf8StringView(image.filename).isValidUtf8()) {
            ++leftOut;
            continue;
        }
        image.path = folder.absoluteFilePath(QString::fromStdString(image.filename)).toStdString();
        images.push_back(std::move(image));
    }
    describeAll(images);
    // Directory order is arbitrary. This order is also what arrange falls back on for images that
    // compare equal.
    std::ranges::sort(images, {},
                      [](const ListedImage& image) { return std::tie(image.sortName, image.path); });

    std::vector<std::string> paths;
    std::ranges::transform(images, std::back_inserter(paths), &ListedImage::path);
    // One request for the whole folder. The ratings are matched by position, so images must keep
    // its order between here and the loop.
    const std::vector<std::int32_t> ratings = catalog.ratings(paths);
    for (std::size_t i = 0; i < images.size(); ++i)
        images[i].rating = ratings[i];
    return images;
}

std::vector<ListedImage> BrowserFoldersModel::readProject(const Catalog& catalog, const std::string& id) {
    std::vector<ListedImage> images;
    // Moves the row into the base part of a new ListedImage; describeAll then fills in what the
    // file itself tells.
    for (ProjectEntryRow& row : catalog.listProjectEntries(id))
        static_cast<ProjectEntryRow&>(images.emplace_back()) = std::move(row);
    describeAll(images);
    return images;
}

// The result points into images, which must outlive it and stay unchanged in place. A mode that
// matches none of the cases leaves the given order.
std::vector<const ListedImage*> BrowserFoldersModel::arrange(const std::vector<ListedImage>& images,
                                                             const Arrangement& arrangement) {
    const UIState::Browser::Filter& filter = arrangement.filter;
    const bool byRating = filtersRatings(filter);
    std::vector<const ListedImage*> arranged;
    // The rating is clamped to the six switches: -1 is treated as 0 and 7 as 5.
    for (const ListedImage& image : images)
        if ((image.isRaw ? filter.showRaw : filter.showRaster) &&
            (!byRating || filter.ratingFilter[static_cast<std::size_t>(std::clamp(image.rating, 0, 5))]))
            arranged.push_back(&image);

    const auto sort = [&](bool descending, auto member) {
        std::ranges::stable_sort(arranged, [&](const ListedImage* a, const ListedImage* b) {
            // Descending swaps the operands instead of reversing the result, so ties keep their
            // order both ways. Ratings 5, 3, 5 for a, b, c give a, c, b.
            return descending ? b->*member < a->*member : a->*member < b->*member;
        });
    };
    const std::string& mode = arrangement.sorting;
    if (mode == sortingMode::nameAscending || mode == sortingMode::nameDescending)
        sort(mode == sortingMode::nameDescending, &ListedImage::sortName);
    else if (mode == sortingMode::timeAscending || mode == sortingMode::timeDescending)
        // The newest are the first ones to go up.
        sort(mode == sortingMode::timeAscending, &ListedImage::changed);
    else if (mode == sortingMode::ratingAscending || mode == sortingMode::ratingDescending)
        sort(mode == sortingMode::ratingDescending, &ListedImage::rating);
    return arranged;
}

const ListedImage* BrowserFoldersModel::findItem(const std::string& item) const {
    const auto found = m_listing->byKey.find(item);
    return found == m_listing->byKey.end() ? nullptr : found->second;
}

std::string BrowserFoldersModel::pathForItem(const std::string& item) const {
    // For a folder listing the answer is empty even when the item is in it.
    const ListedImage* const image = listsProject() ? findItem(item) : nullptr;
    return image ? image->path : std::string();
}

std::vector<ProjectEntryRow> BrowserFoldersModel::arrangedRows(const std::vector<ListedImage>& images) {
    std::vector<ProjectEntryRow> rows;
    // Copies just the ProjectEntryRow part of each image, in the order and with the filter that
    // the state has now.
    for (const ListedImage* image :
         arrange(images, {uiState().browser.filter, uiState().browser.sorting.mode}))
        rows.push_back(*image);
    return rows;
}

std::vector<ProjectEntryRow> BrowserFoldersModel::filteredProjectRows(const std::string& projectId) const {
    // Reads anew on the calling thread, independent of the current listing and of a reading under
    // way.
    return arrangedRows(readProject(m_catalog, projectId));
}

std::vector<ProjectEntryRow> BrowserFoldersModel::filteredFolderRows(const std::string& folder) const {
    int leftOut = 0;
    return arrangedRows(readFolder(m_catalog, folder, leftOut));
}

void BrowserFoldersModel::select(std::vector<std::string> items) {
    selection = std::move(items);
    // Holds the same items as selection and has to be rebuilt whenever that is replaced.
    m_selected = {selection.begin(), selection.end()};
}

void BrowserFoldersModel::setSelection(std::vector<std::string> items) {
    select(std::move(items));
    // Comes before publishing, so that subscribers find statistics that match the selection.
    updateStats();
    UIStateService::instance().publish();
}

const std::vector<std::string>& BrowserFoldersModel::usableSelection() const {
    // Static because a reference to it is returned.
    static const std::vector<std::string> none;
    return isCurrent() ? selection : none;
}

void BrowserFoldersModel::selectAll() {
    if (isCurrent())
        setSelection(visibleItems);
}

void BrowserFoldersModel::invertSelection() {
    if (!isCurrent())
        return;
    std::vector<std::string> others;
    // Only visible items take part: with a, b, c, d visible and b, d selected, the new selection
    // is a, c.
    std::ranges::copy_if(visibleItems, std::back_inserter(others),
                         [&](const std::string& item) { return !isSelected(item); });
    setSelection(std::move(others));
}

void BrowserFoldersModel::updateStats() {
    stats = {};
    std::uintmax_t totalBytes = 0;
    std::uintmax_t selectedBytes = 0;
    // Counts the whole listing, including images that the filter hides.
    for (const ListedImage& image : m_listing->images) {
        ++(image.isRaw ? stats.rawCount : stats.rasterCount);
        ++stats.ratingCounts[static_cast<std::size_t>(std::clamp(image.rating, 0, 5))];
        totalBytes += image.bytes;
    }
    stats.leftOutCount = m_listing->leftOut;
    stats.totalCount = static_cast<int>(m_listing->images.size());
    stats.selectedCount = static_cast<int>(selection.size());
    // A selected item that the listing doesn't have is counted above but adds no bytes.
    for (const std::string& item : selection)
        if (const ListedImage* const image = findItem(item))
            selectedBytes += image->bytes;
    constexpr std::uintmax_t megabyte = 1'048'576;
    // Rounded down after adding up: three files of 524,288 bytes make 1,572,864 bytes and show as
    // 1.
    stats.totalMegabytes = static_cast<int>(totalBytes / megabyte);
    stats.selectedMegabytes = static_cast<int>(selectedBytes / megabyte);
    statsChanged.publish(0);
}

void BrowserFoldersModel::notifyRatingChanged(const std::string& path) {
    // Set even when the path isn't listed here, since the source being read may contain it.
    m_ratedWhileReading = true;
    const auto [first, last] = m_listing->byPath.equal_range(path);
    if (first != last) {
        // Taken from the catalog, so the new rating must be stored there before this is called.
        const std::int32_t rating = m_catalog.ratings({path})[0];
        for (auto image = first; image != last; ++image)
            image->second->rating = rating;
        // An empty arrangement equals none, so the next onUIState sorts and filters again.
        // Otherwise the image would keep its place despite the new rating.
        m_arrangement.reset();
    }
    ratingChanged.publish(path);
}

void BrowserFoldersModel::requestRescan(bool presentationChanged) {
    refreshListing();
    // Tells that a reading was requested; the new listing arrives later through takeListing.
    rescanRequested.publish(presentationChanged);
}

bool BrowserFoldersModel::refreshVolumes() {
    volumes = m_mountedVolumes();
    std::set<std::string> roots;
    for (const auto& [name, root] : volumes)
        roots.insert(root);
    // Only the roots are compared: a volume renamed at the same root updates volumes, yet the
    // result is false.
    if (roots == volumeRoots)
        return false;
    volumeRoots = std::move(roots);
    Logger::log(LogLevel::Info, LogCategory::Browser,
                "Mounted volumes changed, roots now:", volumeRoots.size());
    return true;
}

std::string BrowserFoldersModel::volumeName(const std::string& root) const {
    // Searches by root, the second member of each pair; an unknown root gets the name "Volume".
    const auto volume = std::ranges::find(volumes, root, &Volumes::value_type::second);
    return volume == volumes.end() ? "Volume" : volume->first;
}

BrowserFoldersModel& browserFoldersModel() {
    // The first call builds the model, which fills in missing defaults and starts the first
    // reading.
    static BrowserFoldersModel model(catalogInstance());
    return model;
}
