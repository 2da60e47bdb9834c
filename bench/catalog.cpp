/*
 * Measures a Catalog and a BrowserFoldersModel without a window, on folders of tiny files.
 * benchFolder fills a catalog, closes it, opens it again and then times reading, sorting,
 * selecting, saving and loading. The order counts: sorting and selecting work on the listing that
 * reading has left in the model.
 */
#include "Bench.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"

#include <QCoreApplication>
#include <QTemporaryDir>
#include <filesystem>
#include <fstream>
#include <string>

// What the browser and the editor ask of a catalog that knows all images of a large folder.

namespace {
void benchFolder(const std::string& base, int count) {
    const std::string folder = base + "/images";
    const std::string catalogFolder = base + "/catalog";
    std::filesystem::create_directories(folder);
    std::string entry;
    {
        // The scope destroys this catalog before the same folder is opened again below.
        Catalog catalog(catalogFolder);
        for (int i = 0; i < count; ++i) {
            const std::string path = folder + "/image" + std::to_string(i) + ".jpg";
            // Each file holds its own path, so no two have the same content.
            std::ofstream(path) << path;
            // The last entry is kept for the edits below.
            entry = catalog.addEntry(path);
            // Ratings run from 0 to 5 and repeat, so image 7 gets 1 and sorting meets many equal
            // ones.
            catalog.setRating(entry, i % 6);
        }
    }

    const Bench bench(static_cast<std::size_t>(count) * 1024);
    const auto run = [&](const std::string& name, auto work) {
        bench.run(std::to_string(count) + " images: " + name, work);
    };
    run("open the catalog", [&] { Catalog{catalogFolder}; });

    const auto sortBy = [](const std::string& mode) {
        UIStateService::instance().store([&](UIState& ui) { ui.browser.sorting.mode = mode; });
    };
    UIStateService::instance().store([&](UIState& ui) {
        ui.browser.directory.favorites = {folder};
        ui.browser.directory.current = folder;
    });
    Catalog catalog(catalogFolder);
    BrowserFoldersModel model(catalog, [] { return BrowserFoldersModel::Volumes(); });
    run("read the folder", [&] {
        model.refreshListing();
        while (model.isReading())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    });
    for (const auto& mode : BrowserFoldersModel::sortModes) {
        sortBy(mode.id);
        run("sort " + mode.text.toStdString(), [&] { model.sortedListing(); });
    }
    run("select one", [&] { model.setSelection({model.visibleItems[0]}); });
    run("select all", [&] { model.selectAll(); });

    EditSettings edits;
    run("save an edit", [&] {
        // A changed state for each save, so that none repeats the last.
        ++edits.crop.rotation;
        catalog.saveEditState(entry, edits);
    });
    run("save 300 edits", [&] {
        std::vector<EditSettings> changed(300, edits);
        std::vector<EditsToSave> all;
        for (int i = 0; i < 300; ++i) {
            // Each image gets its own rotation, and the next run counts on from there: after 8,
            // the first image gets 9 and the last 308.
            changed[i].crop.rotation = ++edits.crop.rotation;
            all.push_back(
                {catalog.getOrCreateEntryId(folder + "/image" + std::to_string(i) + ".jpg"), {}, changed[i]});
        }
        catalog.saveEditStates(all);
    });
    run("load an edit", [&] { catalog.loadEditState(entry); });
}
} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    // The settings of the user stay out of it.
    qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    for (const int count : {10'000, 100'000})
        benchFolder(folder.path().toStdString() + "/" + std::to_string(count), count);
}
