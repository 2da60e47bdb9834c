/*
 * Makes a small picture of an image file, by the cheapest way that still shows the right edits. A
 * result that the caller already has comes first, then a preview from the catalog, and last a
 * decode of the file. The saved edits and their id are read before either of the last two, since
 * both depend on them. A decode refreshes the cached image info and, for RAW files without edits
 * in the request, may leave a preview for later requests.
 */
#include "engine/Thumbnail.h"

#include "app/FilePeek.h"
#include "app/Log.h"
#include "catalog/Catalog.h"
#include "engine/RawPreview.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageInfoCache.h"
#include "imageio/ImageKinds.h"
#include "imageio/PreviewImage.h"

#include <cmath>
#include <opencv2/imgproc.hpp>

namespace {
cv::Mat toDefaultProfile(const cv::Mat& image, const std::string& profile) {
    const IccProfileManager& profiles = IccProfileManager::instance();
    // An image without a named profile is taken to be in the default one already.
    if (image.empty() || profile.empty() || profile == IccProfileManager::defaultProfileName())
        return image;
    const IccProfile own = profiles.findProfile(profile);
    cv::Mat converted;
    const bool done = own && iccTransformParallel(image, own, converted, profiles.defaultProfile());
    // When the profile isn't found or the conversion fails, the unconverted pixels are still
    // better than no picture.
    return done && !converted.empty() ? converted : image;
}

cv::Mat scaledTo(const cv::Mat& image, const ThumbnailRequest& request) {
    if (image.empty())
        return image;
    if (request.cover)
        return cropResizeCoverCrop(image, request.size.width, request.size.height);
    // The smaller ratio makes both sides fit: 6000 x 4000 into 300 x 300 gives min(0.05, 0.075) =
    // 0.05, so 300 x 200.
    const double scale = std::min(static_cast<double>(request.size.width) / image.cols,
                                  static_cast<double>(request.size.height) / image.rows);
    // Resampling for a percent would only blur, so the result may be slightly larger than asked:
    // 302 pixels stay 302 for a request of 300.
    if (std::abs(scale - 1) <= 0.01)
        return image;
    cv::Mat scaled;
    cv::resize(image, scaled, {}, scale, scale, cv::INTER_AREA);
    return scaled;
}

class ThumbnailLoader {
public:
    ThumbnailLoader(const ThumbnailRequest& request, const std::function<bool()>& isWanted)
        : m_request(request)
        , m_isWanted(isWanted)
        , m_usesPreviews(isRawFile(request.path) && !request.edits)
        , m_fileStamp(fileState(request.path).stamp) {}

    std::optional<Thumbnail> load() {
        if (!m_isWanted())
            return {};
        if (!m_request.edits) {
            // Read before the edits themselves: if others are saved in between, the older id stays
            // with the result and the next request doesn't take it for up to date.
            m_result.editsId = catalogInstance().savedEditsId(m_request.path, m_request.slotId);
            if (!m_request.known.image.empty() && m_request.known.editsId == m_result.editsId)
                return m_request.known;
            if (auto saved = catalogInstance().loadSavedEdits(m_request.path, m_request.slotId))
                m_result.edits = std::make_shared<const EditSettings>(std::move(*saved));
        }
        // `readPreview` comes last because it fills in the result; when it returns false, the
        // decode below takes over.
        if (m_usesPreviews && catalogInstance().arePreviewsOfPresentFile(m_request.path) && readPreview())
            return std::move(m_result);
        if (!m_isWanted())
            return {};
        decode();
        return std::move(m_result);
    }

private:
    /// A slot with edits of its own looks different from its file.
    bool isSlotEdited() const { return !m_request.slotId.empty() && m_result.edits; }

    // The cached info counts only while the file has the stamp that it had when this loader was
    // made.
    std::optional<ImageInfo> knownInfo() const {
        auto info = thumbnailCache().get(m_request.path);
        return info && info->fileStamp == m_fileStamp ? info : std::nullopt;
    }

    bool readPreview() {
        std::optional<cv::Mat> preview;
        if (!m_request.slotId.empty())
            preview = catalogInstance().loadProjectPreview(m_request.slotId);
        // The file's own preview would lack the slot's edits, so an edited slot without a preview
        // goes on to the decode.
        if (!preview && !isSlotEdited())
            if (const auto entry = catalogInstance().findEntryByPath(m_request.path))
                preview = catalogInstance().loadPreview(entry->entry_id);
        if (!preview || preview->empty())
            return false;
        auto info = knownInfo();
        if (!info) {
            // Unreadable dimensions become 0, 0, and are cached like that for this stamp.
            info = ImageInfo{readImageDimensions(m_request.path).value_or(std::pair(0, 0)),
                             readExifSummary(m_request.path), m_fileStamp};
            thumbnailCache().put(m_request.path, *info);
        }
        m_result.dimensions = info->dimensions;
        m_result.image = scaledTo(*preview, m_request);
        return true;
    }

    void decode() {
        const PreviewImage loaded = decodeFile();
        m_result.dimensions = loaded.dimensions;
        m_result.failed = loaded.failed;
        m_result.reason = loaded.reason;
        m_result.missing = loaded.missing;

        const auto info = knownInfo();
        // The decoded dimensions replace the cached ones, but the EXIF summary is read again only
        // if the file has changed.
        thumbnailCache().put(
            m_request.path,
            {loaded.dimensions, info ? info->exif : readExifSummary(m_request.path), m_fileStamp});
        // A file that is still being written would keep its first half.
        if (m_usesPreviews && !loaded.image.empty() && m_isWanted() &&
            fileState(m_request.path).stamp == m_fileStamp)
            storeRawPreview(m_request.path, m_request.slotId, m_result.editsId, makeRawPreview(loaded.image));
        // After a failed decode without an image, both calls pass the empty one through.
        m_result.image = scaledTo(toDefaultProfile(loaded.image, loaded.profile), m_request);
    }

    PreviewImage decodeFile() const {
        // Edits in the request win; the saved ones are loaded only when it has none.
        const EditSettings* const settings =
            m_request.edits ? &*m_request.edits : m_result.edits.get(); // null: the file's own
        if (!m_usesPreviews)
            return loadPreviewImage(m_request.path, m_request.size.width, m_request.size.height,
                                    m_request.cover, settings);
        // The whole picture, large enough for later requests too.
        const int side = std::max(m_request.size.width, m_request.size.height);
        // Twice the longer side lets pictures up to 2:1 still cover the request: for 500 x 500, a
        // 2:1 picture fitted into 1000 is 1000 x 500. A request of 300 gets 800 in either mode.
        const int fitted = std::max(m_request.cover ? 2 * side : side, 800);
        return loadPreviewImage(m_request.path, fitted, fitted, false, settings);
    }

    // Both references belong to the caller, so a loader mustn't outlive the call that made it.
    const ThumbnailRequest& m_request;
    const std::function<bool()>& m_isWanted;
    const bool m_usesPreviews;
    const std::uint64_t m_fileStamp;
    Thumbnail m_result;
};
} // namespace

std::optional<Thumbnail> loadThumbnail(const ThumbnailRequest& request,
                                       const std::function<bool()>& isWanted) {
    const PostponableChanges previews;
    try {
        return ThumbnailLoader(request, isWanted).load();
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, LogCategory::Thumbnail, "Thumbnail failed:", request.path, error.what());
    } catch (...) {
        Logger::log(LogLevel::Error, LogCategory::Thumbnail, "Thumbnail failed:", request.path);
    }
    // A new result, so nothing half filled gets out; unlike the empty optional, it tells the
    // caller that the load failed.
    Thumbnail failed;
    failed.failed = true;
    return failed;
}
