/*
 * Runs one export job on a background thread and lets the GUI thread follow it. start() resets the
 * shared state and launches run(), which exports one item after the other and notes each exception
 * as a failure of that item. Progress and end are told through atomics; the job and the failures
 * have no lock and depend on the order in which those atomics are written. exportImage() makes the
 * picture, gathers its metadata and saves it.
 */
#include "ui/export/BatchProcessor.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Files.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/Stopwatch.h"
#include "engine/DeviceManager.h"
#include "engine/FinishedPicture.h"
#include "imageio/ImageFile.h"
#include "imageio/ImageMetadata.h"
#include "presets/CoreAssetsManager.h"

#include <QScopeGuard>
#include <filesystem>

namespace {
/// What the new file shall tell; nothing when it shall tell nothing.
std::optional<ImageMetadata> metadataFor(const BatchItem& item, const BatchSettings& settings) {
    ImageMetadata metadata;
    // Metadata that can't be read is no failure: the image is then exported without it.
    const bool preserved = settings.preserveMetadata && readImageMetadata(item.path, metadata);
    if (preserved) {
        if (!settings.preserveLocation)
            stripLocation(metadata);
        resetOrientation(metadata);
    }
    // Independent of the step above: without preserved metadata the info goes into an empty set.
    // Unedited images never get it.
    const bool addsInfo = settings.addOrvitoneInfo && item.edited;
    if (addsInfo) {
        const CoreAssetsManager& assets = CoreAssetsManager::instance();
        const auto& film = item.edit_settings.state.film;
        const auto& print = item.edit_settings.state.print_options;
        addAppInfo(metadata, film.enabled ? assets.filmProfileCaption(film.profile.id) : "",
                   print.enabled ? assets.outputMediaCaption(print.print_media.profile.id) : "",
                   appDisplayName() + " " + appVersionString());
    }
    return preserved || addsInfo ? std::optional(std::move(metadata)) : std::nullopt;
}

void exportImage(const BatchItem& item, const BatchSettings& settings, orvitone::CommandQueue queue) {
    // It may lie on a disk that was taken away meanwhile.
    if (!isDirectory(settings.destDir))
        throw std::runtime_error("The destination folder is gone: " + settings.destDir);
    const Stopwatch time("export", true);
    const bool tiff = settings.exportFormat == "tiff";
    // 16 bits need both the TIFF format and that depth; a JPEG gets 8 bits even if the TIFF depth
    // is set to 16.
    FinishedPicture picture = makeFinishedPicture(
        item.path, item.edit_settings,
        {item.edited, tiff && settings.tiffBitDepth == 16 ? CV_16U : CV_8U, queue, [] { return true; }});
    if (!picture.fault.empty())
        throw std::runtime_error(picture.fault);
    const std::int64_t finished = time.elapsedMs();
    const auto metadata = metadataFor(item, settings);
    // The extension is appended to the stem, so "a.b.nef" becomes "a.b.jpg" and keeps its inner
    // dot.
    const std::filesystem::path name = std::filesystem::path(item.path).stem() += tiff ? ".tiff" : ".jpg";
    // The exchange hands the image over and leaves an empty one behind in the picture.
    const std::string written =
        save_image(std::exchange(picture.image, {}), std::filesystem::path(settings.destDir) / name,
                   settings.jpegQuality, settings.tiffBitDepth, metadata ? &*metadata : nullptr);
    Logger::log(LogLevel::Debug, LogCategory::Batch, "Exported", written, "in ms: picture", finished, "save",
                time.elapsedMs() - finished);
}
} // namespace

BatchProcessor& BatchProcessor::instance() {
    static BatchProcessor processor;
    return processor;
}

void BatchProcessor::start(BatchJob job) {
    // An earlier run still reads the job and adds to the failures, so nothing may be replaced
    // before it has ended.
    waitUntilEnded();
    m_job = std::move(job);
    m_currentIndex = 0;
    m_stopRequested = false;
    m_stopped = false;
    m_failures.clear();
    // Set before the thread starts, so that a waitUntilEnded() right after start() really waits.
    m_running = true;
    try {
        BackgroundWorkers::instance().start([this] { run(); });
    } catch (const std::system_error& error) {
        // No thread could be started. This is noted for the first image and the run counts as
        // stopped, which lets the progress dialog come to its end.
        noteFailure(error.what());
        m_stopped = true;
        m_running = false;
    }
}

void BatchProcessor::run() {
    AppRuntime::instance().setQuietErrors(true);
    // Runs on both ways out of the loop. The running flag is cleared after the rest is restored,
    // because a waiting start() may go on from there with a new job.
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
        Logger::log(LogLevel::Debug, LogCategory::Batch, "Exporting", currentIndex() + 1, "/", imageCount(),
                    ":", item.path);
        try {
            // Cleared before each image, so that a flag set during one doesn't carry over to the
            // next.
            AppRuntime::instance().clearHoldFlag();
            exportImage(item, m_job.settings, queue);
        } catch (const std::bad_alloc&) {
            // Caught ahead of std::exception, its base class, to give the user a readable reason.
            // The run goes on with the next image.
            noteFailure("There is not enough memory for the picture");
        } catch (const std::exception& error) {
            noteFailure(error.what());
        }
        // Looked at only between images. The index isn't advanced: a stop during the second of
        // three images leaves it at 1.
        if (m_stopRequested) {
            m_stopped = true;
            return;
        }
        // Comes after a failure was noted: the last increment makes isFinished() true, and the GUI
        // thread may then read the failures.
        ++m_currentIndex;
    }
}

// Blames the item at the current index, so it has to be called before the index moves on.
void BatchProcessor::noteFailure(const std::string& reason) {
    const std::string& path = m_job.items[static_cast<std::size_t>(currentIndex())].path;
    Logger::log(LogLevel::Error, LogCategory::Batch, "Export failed:", path, reason);
    m_failures.push_back({path, reason});
}
