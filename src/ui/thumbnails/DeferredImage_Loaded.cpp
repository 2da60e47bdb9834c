/*
 * Loads thumbnails of image files on background threads and shows them. setFile, reload and
 * setEdits each prepare a request and join the queue; startWork then starts a thread if the limits
 * on running loads allow it, and finishLoad takes the result. A thumbnail seen before is shown at
 * once, while the load still follows to check it. Work numbers keep a late result from replacing a
 * newer request's picture.
 */
#include "ui/thumbnails/DeferredImage_Loaded.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/Log.h"
#include "imageio/ImageInfoCache.h"
#include "imageio/ImageKinds.h"
#include "ui/thumbnails/DeferredImageQueue.h"
#include "ui/thumbnails/SeenThumbnails.h"

#include <QScopeGuard>
#include <QThread>

namespace {
/// All loads of the program that are running. More than there are processor cores would only finish later,
/// and all at the same time. Each RAW file takes two threads and much memory.
struct Loads {
    const int most = std::min(10, QThread::idealThreadCount());
    int raster = 0;
    int raw = 0;

    // RAW files count towards both limits. With eight cores, four RAW loads leave room for four
    // raster ones, while a fifth RAW file has to wait.
    bool haveRoom(bool forRaw) const { return raster + raw < most && (!forRaw || raw < 4); }
    int& of(bool isRaw) { return isRaw ? raw : raster; }
} loads;
} // namespace

DeferredImage_Loaded::DeferredImage_Loaded(const File& file, const Config& config, QWidget* parent)
    : DeferredImage(config, parent) {
    setFile(file);
}

void DeferredImage_Loaded::setFile(const File& file) {
    m_thumbnail = {};
    prepareRequest(file);
    const auto* const seen = SeenThumbnails::instance().find(m_seenKey);
    showThumbnail(seen ? static_cast<const Thumbnail&>(*seen) : Thumbnail());
    waitForLoad();
}

void DeferredImage_Loaded::reload() {
    SeenThumbnails::instance().forgetFile(m_request.path);
    thumbnailCache().erase(m_request.path);
    // The temporary File copies its parts out of m_request before prepareRequest overwrites them.
    // The flag has to be set afterwards, because prepareRequest clears it.
    prepareRequest({m_request.path, m_request.slotId, m_request.edits});
    m_mustReload = true;
    waitForLoad();
}

void DeferredImage_Loaded::setEdits(const EditSettings& edits) {
    prepareRequest({m_request.path, m_request.slotId, edits});
    m_mustReload = true;
    waitForLoad();
}

void DeferredImage_Loaded::prepareRequest(const File& file) {
    const QSize size = deviceSize(QSize(m_config.width, m_config.height));
    m_request = {file.path, file.slotId, {size.width(), size.height()}, m_config.cropToFill, file.edits, {}};
    // Pictures with unsaved edits get no key, so finishLoad never keeps them as the look of the
    // file.
    m_seenKey = file.edits ? std::string() : SeenThumbnails::keyOf(m_request);
    m_mustReload = false;
}

void DeferredImage_Loaded::waitForLoad() {
    // RAW files that only fly past would keep the processor busy for long.
    m_earliestStart.setRemainingTime(isRawFile(m_request.path) ? 200 : 0);
    waitForTurn();
}

bool DeferredImage_Loaded::startWork() {
    const bool isRaw = isRawFile(m_request.path);
    // Returning false leaves the widget in the queue, which asks again later.
    if (!m_earliestStart.hasExpired() || !loads.haveRoom(isRaw))
        return false;

    ThumbnailRequest request = m_request;
    if (!m_mustReload)
        request.known = m_thumbnail;
    // The thread works on copies of the request, the work number and the key, since the widget may
    // move on to another file meanwhile.
    const auto load = [request, isRaw, owner = m_mailbox.address(),
                       queue = DeferredImageQueue::instance().address(),
                       finish = [this, work = workNumber(), key = m_seenKey](const Thumbnail& thumbnail) {
                           finishLoad(work, key, thumbnail);
                       }] {
        // Runs however the load ends, even by an exception. Without it the slot would stay taken
        // and fewer loads could run from then on.
        const auto end = qScopeGuard([&] {
            queue.post([isRaw] {
                --loads.of(isRaw);
                DeferredImageQueue::instance().serve();
            });
        });
        const auto thumbnail = loadThumbnail(
            request, [&] { return owner.isInUse() && !AppRuntime::instance().isShuttingDown(); });
        if (thumbnail)
            owner.post([finish, thumbnail] { finish(*thumbnail); });
    };
    try {
        BackgroundWorkers::instance().start(load);
    } catch (const std::system_error& error) {
        Logger::log(LogLevel::Warning, LogCategory::Thumbnail, "No thread for a thumbnail:", error.what());
        return false;
    }
    // Counted only once the thread has started, as only a started load posts the matching
    // decrement.
    ++loads.of(isRaw);
    return true;
}

void DeferredImage_Loaded::finishLoad(std::uint64_t work, const std::string& seenKey,
                                      const Thumbnail& thumbnail) {
    // Even if the widget shows another file by now.
    if (!thumbnail.failed && !seenKey.empty())
        SeenThumbnails::instance().keep(seenKey, thumbnail);
    if (work != workNumber())
        return;
    m_mustReload = false;
    // The same pixel buffer means that the picture on show is still right, so it isn't converted
    // and painted again. An empty result always goes through, to show its status.
    if (thumbnail.image.empty() || thumbnail.image.data != m_thumbnail.image.data)
        showThumbnail(thumbnail);
}

void DeferredImage_Loaded::showThumbnail(const Thumbnail& thumbnail) {
    m_thumbnail = thumbnail;
    setImage(thumbnail.image,
             thumbnail.missing  ? ErrorStatus::NotFound
             : thumbnail.failed ? ErrorStatus::LoadFailed
                                : ErrorStatus::None,
             thumbnail.reason);
}

cv::Mat DeferredImage_Loaded::filmLook() const {
    const auto* const seen = SeenThumbnails::instance().find(m_seenKey);
    // A look belongs to the edits it was made with. If the kept thumbnail has other edits than the
    // one on show, there is none to offer.
    return seen && seen->editsId == m_thumbnail.editsId ? seen->filmLook : cv::Mat();
}

void DeferredImage_Loaded::keepFilmLook(const cv::Mat& image) {
    SeenThumbnails::instance().keepFilmLook(m_seenKey, image);
}
