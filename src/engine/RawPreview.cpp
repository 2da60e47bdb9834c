#include "engine/RawPreview.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Log.h"
#include "catalog/Catalog.h"
#include "imageio/UniLoader.h"

#include <QScopeGuard>
#include <opencv2/imgproc.hpp>
#include <semaphore>
#include <thread>

namespace {
/// A decoded RAW file takes much memory, and a finished edit may have hundreds.
std::counting_semaphore<2> decoders(2);

cv::Mat develop(const std::string& path, EditSettings settings) {
    decoders.acquire();
    const auto release = qScopeGuard([] { decoders.release(); });
    const auto loader = makeUniLoader(path, &settings, true, true, 0);
    if (!loader || AppRuntime::instance().isShuttingDown())
        return {};
    loader->load();
    loader->process();
    return makeRawPreview(loader->image());
}

/// False when there is none, or it can't be stored.
bool saveRawPreview(const RawPreviewJob& job) {
    const auto isEnding = [] { return AppRuntime::instance().isShuttingDown(); };
    if (isEnding())
        return false;
    const PostponableChanges previews;
    // The file may have become another one since it was opened.
    const bool isDeveloped = catalogInstance().arePreviewsOfPresentFile(job.path) && !job.image.empty();
    const cv::Mat preview = isDeveloped ? makeRawPreview(job.image) : develop(job.path, job.settings);
    if (preview.empty())
        return false;
    // Lists would go on showing the old one, so other programs get some time to let go of the catalog.
    for (int tries = 1; !storeRawPreview(job.path, job.slotId, job.editsId, preview); ++tries) {
        if (tries == 10 || isEnding())
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(500));
    }
    return true;
}

void warn(const std::string& path, const char* reason) {
    Logger::log(LogLevel::Warning, LogCategory::Edit, "RAW preview save failed:", path, reason);
}
} // namespace

cv::Mat makeRawPreview(const cv::Mat& image) {
    constexpr int shorterSide = 400;
    cv::Mat preview = image;
    if (const int side = std::min(image.cols, image.rows); side > shorterSide) {
        const double scale = static_cast<double>(shorterSide) / side;
        cv::resize(image, preview, {}, scale, scale, cv::INTER_AREA);
    }
    if (preview.depth() == CV_16U)
        preview.convertTo(preview, CV_8U, 1 / 257.0);
    return preview;
}

bool storeRawPreview(const std::string& path, const std::string& slotId, const std::string& editsId,
                     const cv::Mat& preview) {
    Catalog& catalog = catalogInstance();
    if (catalog.savedEditsId(path, slotId) != editsId)
        return false;
    const bool isStored = slotId.empty() ? catalog.storePreview(catalog.getOrCreateEntryId(path), preview)
                                         : catalog.storeProjectPreview(slotId, preview);
    // From now on, another file is recognised that gets the name; one that has it already loses the preview.
    if (isStored)
        catalog.arePreviewsOfPresentFile(path);
    return isStored;
}

void startRawPreview(RawPreviewJob job, std::function<void()> stored) {
    const std::string path = job.path;
    try {
        BackgroundWorkers::instance().start([job = std::move(job), stored = std::move(stored)] {
            try {
                if (saveRawPreview(job))
                    stored();
            } catch (const std::exception& error) {
                warn(job.path, error.what());
            }
        });
    } catch (const std::system_error& error) {
        warn(path, error.what());
    }
}
