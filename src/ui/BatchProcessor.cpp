/*
 * Exports a list of pictures to files on a background thread while a progress dialog runs in
 * front. start hands the job to begin, which resets the counters and launches run; run then takes
 * one item after another through exportImage. There an item is loaded, cropped and brought to the
 * working profile, given the film look if it was edited, and saved under a free name. An empty
 * cv::Mat or a false result means failure along this path, and a failed item is logged and counted
 * without ending the batch. The job is read by the worker without a lock, so it is replaced only
 * after the earlier run has ended.
 */
#include "ui/BatchProcessor.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Files.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "app/Stopwatch.h"
#include "engine/OrvitoneProcessor.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageFile.h"
#include "imageio/ImageMetadata.h"
#include "imageio/ImageTransforms.h"
#include "imageio/UniLoader.h"
#include "presets/CoreAssetsManager.h"
#include "ui/BatchProgressDialog.h"

#include <QScopeGuard>
#include <filesystem>

namespace {
// Always false, so that a function with a bool result can log and give up in one statement.
template <class... Values>
bool fail(const char* message, const Values&... values) {
    Logger::log(LogLevel::Error, LogCategory::Batch, message, values...);
    return false;
}

/// A name in the folder that no file has.
std::string outputPathFor(const BatchItem& item, const BatchSettings& settings) {
    const std::filesystem::path folder = settings.destDir;
    const std::string stem = std::filesystem::path(item.path).stem();
    const std::string extension = settings.exportFormat == "tiff" ? ".tiff" : ".jpg";
    std::filesystem::path path = folder / (stem + extension);
    // With a.tiff and a_1.tiff already there, a further a.jpg exported as TIFF becomes a_2.tiff.
    // Items are exported one after another, so two sources of the same name in one batch also get
    // different files: the first is on the disk when the second asks.
    for (int number = 1; fileExists(path); ++number)
        path = folder / (stem + "_" + std::to_string(number) + extension);
    return path;
}

/// The cropped picture in the working profile, in BGR. Empty when it can't be had.
cv::Mat loadWorkingPixels(const BatchItem& item) {
    // A copy, because the loader takes a pointer through which it could change the settings, and
    // the job's item must stay as it is. The crop and the source profile below are read from this
    // same copy, after the load.
    EditSettings settings = item.edit_settings;
    cv::Mat image;
    if (const auto loader =
            makeUniLoader(item.path, &settings, false,
                          !SettingsStore::instance().settings.system.prefer8BitProcessing, 0)) {
        loader->load();
        loader->process();
        image = loader->image();
    }
    if (image.empty()) {
        fail("Could not load:", item.path);
        return image;
    }
    if (settings.crop.enabled)
        image = applyAllTransforms(image, settings.crop, true);

    const IccProfileManager& profiles = IccProfileManager::instance();
    const IccProfile own = profiles.findProfile(settings.source.icc_profile),
                     working = profiles.defaultProfile();
    // Without a known profile of its own, the picture is taken as it is, just as if it were in the
    // working profile already.
    if (!own || own == working)
        return image;
    cv::Mat converted;
    // A cv::Mat that views part of a larger one has gaps between its rows. clone packs the rows,
    // and a picture that is continuous already is spared the copy.
    if (!iccTransformParallel(image.isContinuous() ? image : image.clone(), own, converted, working) ||
        converted.empty())
        fail("ICC transform to working profile failed:", item.path);
    return converted;
}

orvitone::State filmState(const BatchItem& item) {
    orvitone::State state = item.edit_settings.state;
    // Set whatever the stored state says: exportImage asks only whether the item is edited before
    // it comes here.
    state.enabled = true;
    // They mark what is clipped on the screen.
    state.output.clipping_colors.enabled = false;
    return state;
}

/// Gives the pixels the film look, in the depth that the file will have; empty when it fails.
cv::Mat processFilm(cv::Mat image, const BatchItem& item, int depth, orvitone::CommandQueue queue) {
    AppRuntime::instance().clearHoldFlag();
    OrvitoneProcessor processor(image, queue);
    // Gives up this function's hold on the pixels. Together with the std::exchange in exportImage,
    // it lets the source be freed before the film step, unless the processor still holds it.
    image.release();
    processor.filmProcess(filmState(item), false);
    cv::Mat film = processor.readBgr(depth);
    if (film.empty())
        fail("Film process failed (GPU error):", item.path);
    return film;
}

/// What the new file shall tell; nothing when it shall tell nothing.
std::optional<ImageMetadata> metadataFor(const BatchItem& item, const BatchSettings& settings) {
    ImageMetadata metadata;
    // A source whose metadata can't be read counts as not preserved. The file is still exported,
    // with the app's own entry or with none.
    const bool preserved = settings.preserveMetadata && readImageMetadata(item.path, metadata);
    if (preserved) {
        if (!settings.preserveLocation)
            stripLocation(metadata);
        resetOrientation(metadata);
    }
    // An unedited picture went through no film step, so there is no film or print medium to name.
    const bool addsInfo = settings.addOrvitoneInfo && item.edited;
    if (addsInfo) {
        const CoreAssetsManager& assets = CoreAssetsManager::instance();
        const orvitone::State& state = item.edit_settings.state;
        addAppInfo(metadata, assets.filmProfileCaption(state.film.profile.id),
                   assets.outputMediaCaption(state.print_options.print_media.profile.id),
                   appDisplayName() + " " + appVersionString());
    }
    return preserved || addsInfo ? std::optional(std::move(metadata)) : std::nullopt;
}

bool exportImage(const BatchItem& item, const BatchSettings& settings, orvitone::CommandQueue queue) {
    // It may lie on a disk that was taken away meanwhile.
    if (!isDirectory(settings.destDir))
        return fail("The destination folder is gone:", settings.destDir);
    const Stopwatch time("export", true);
    cv::Mat image = loadWorkingPixels(item);
    const std::int64_t loaded = time.elapsedMs();
    if (item.edited && !image.empty()) {
        // The TIFF depth counts for TIFF alone: a JPEG gets 8 bits even when tiffBitDepth is 16.
        const bool sixteenBit = settings.exportFormat == "tiff" && settings.tiffBitDepth == 16;
        image = processFilm(std::exchange(image, {}), item, sixteenBit ? CV_16U : CV_8U, queue);
    }
    // Catches a failed load and a failed film step alike. Both have logged their reason by now.
    if (image.empty())
        return false;
    const std::int64_t processed = time.elapsedMs();
    const auto metadata = metadataFor(item, settings);
    // Chosen just before the save, so that the search for a free name sees the files written so
    // far.
    const std::string path = outputPathFor(item, settings);
    if (!save_image(image, path, settings.jpegQuality, settings.tiffBitDepth,
                    metadata ? &*metadata : nullptr))
        return fail("Save failed:", path);
    // The readings are running totals, so the steps are differences: 400 ms after loading, 1000
    // after the film and 1300 at the end are logged as 400, 600 and 300. Collecting the metadata
    // and finding the name count as saving.
    Logger::log(LogLevel::Debug, LogCategory::Batch, "Exported", path, "in ms: load", loaded, "film",
                processed - loaded, "save", time.elapsedMs() - processed);
    return true;
}
} // namespace

BatchProcessor& BatchProcessor::instance() {
    static BatchProcessor processor;
    return processor;
}

// Blocks until the dialog is closed and the worker has ended.
void BatchProcessor::start(BatchJob job) {
    begin(std::move(job));
    BatchProgressDialog().exec();
    // The program's end closes the dialog too.
    requestStop();
    waitUntilEnded();
}

void BatchProcessor::begin(BatchJob job) {
    // run holds references into m_job, so the job must not be exchanged under a run that is still
    // going.
    waitUntilEnded();
    m_job = std::move(job);
    m_currentIndex = 0;
    m_stopRequested = false;
    m_stopped = false;
    m_failedCount = 0;
    // Set before the worker starts. Otherwise a wait right after begin could find nothing running
    // and return too early.
    m_running = true;
    BackgroundWorkers::instance().start([this] { run(); });
}

void BatchProcessor::run() {
    AppRuntime::instance().setQuietErrors(true);
    // Runs on each way out of the function, by a stop or an exception too. m_running falls last,
    // since whoever waits for it may begin the next job at once, and the resets above it would
    // then hit that new run. Being declared before queue, the guard acts after this function's
    // queue handle is gone.
    const auto end = qScopeGuard([this] {
        AppRuntime::instance().clearHoldFlag();
        AppRuntime::instance().setQuietErrors(false);
        m_running = false;
        m_running.notify_all();
    });
    // One for all images, since the device's memory belongs to it and is used again.
    const auto queue = DeviceManager::instance().getCommandQueue();
    while (!isFinished()) {
        const BatchItem& item = m_job.items[static_cast<std::size_t>(currentIndex())];
        const int number = currentIndex() + 1;
        Logger::log(LogLevel::Debug, LogCategory::Batch, "Exporting", number, "/", imageCount(), ":",
                    item.path);
        bool written = false;
        // An exception, cv::Exception among them, costs only its own image; the loop goes on with
        // the next.
        try {
            written = exportImage(item, m_job.settings, queue);
        } catch (const std::exception& error) {
            fail("Export failed at image", number, ":", error.what());
        }
        m_failedCount += written ? 0 : 1;
        // Looked at once per image, after the export, so a stop lets the image in hand be written
        // or fail first.
        if (m_stopRequested) {
            m_stopped = true;
            return;
        }
        ++m_currentIndex;
    }
}
