#pragma once

#include "catalog/BrowserFoldersModel.h"
#include "ui/kit/BaseListItem.h"
#include "ui/thumbnails/DeferredImage_Loaded.h"
#include "ui/thumbnails/DeferredImage_Rendered.h"

class ThumbnailCaptions;
class ThumbnailRatingWidget;

/// One tile of the grid: an image with its saved edits, its captions and its rating. The grid moves it from
/// image to image.
class BrowserItem : public BaseListItem {
    Q_OBJECT

public:
    BrowserItem(QSize size, QWidget* parent);

    std::string key() const override { return m_image.key(); }
    void setSelected(bool selected) override;

    /// The same image shows what has changed about it since it was listed before.
    void setImage(const ListedImage& image);
    /// Loads the picture anew, after the file's edits or its development have changed.
    void reload() { m_loaded->reload(); }

protected:
    void showContextMenu(QContextMenuEvent* event) override;

private:
    void rate(int rating);
    void showCaptions();
    void onLoaded();
    void makeRendered();
    void onRendered();
    void showLoadedOrRendered();

    ListedImage m_image;
    DeferredImage_Loaded* const m_loaded;
    /// Null until the tile has shown an image with edits: most have none, and tiles are made many at once.
    DeferredImage_Rendered* m_rendered = nullptr;
    ThumbnailCaptions* const m_captions;
    ThumbnailRatingWidget* const m_rating;
};
