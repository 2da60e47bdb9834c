#pragma once

#include "engine/Thumbnail.h"
#include "ui/thumbnails/DeferredImage.h"

#include <QDeadlineTimer>

/// Shows an image file.
class DeferredImage_Loaded : public DeferredImage {
    Q_OBJECT

public:
    struct File {
        std::string path;
        std::string slotId = {}; ///< when the image is one of a project
        /// Develop the file in place of those that are saved.
        std::optional<EditSettings> edits = {};
    };

    using DeferredImage::DeferredImage;
    DeferredImage_Loaded(const File& file, const Config& config, QWidget* parent = nullptr);

    /// Shows another file.
    void setFile(const File& file);
    /// Loads the picture anew, after the file or its development has changed; until then it stays.
    void reload();
    /// Develops the file with other edits; until then the picture stays.
    void setEdits(const EditSettings& edits);

    /// Of the whole picture; 0, 0 when not known.
    std::pair<int32_t, int32_t> fullSize() const { return m_thumbnail.dimensions; }
    bool loadFailed() const { return m_thumbnail.failed; }
    /// Those saved for the picture, or null.
    const EditSettings* savedEdits() const { return m_thumbnail.edits.get(); }

    /// What the saved edits make of the picture, if that was kept.
    cv::Mat filmLook() const;
    void keepFilmLook(const cv::Mat& image);

protected:
    bool startWork() override;

private:
    void prepareRequest(const File& file);
    void waitForLoad();
    void finishLoad(std::uint64_t work, const std::string& seenKey, const Thumbnail& thumbnail);
    void showThumbnail(const Thumbnail& thumbnail);

    ThumbnailRequest m_request;
    std::string m_seenKey; ///< empty for a picture with other edits than the saved ones
    Thumbnail m_thumbnail;
    bool m_mustReload = false;
    QDeadlineTimer m_earliestStart;
};
