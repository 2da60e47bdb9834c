#pragma once

#include "engine/EditManager.h"
#include "ui/kit/BaseListItem.h"
#include "ui/thumbnails/DeferredImage_Loaded.h"
#include "ui/thumbnails/DeferredImage_Rendered.h"

/// An open image, with its present edits while edits are shown.
class FilmStripItem final : public BaseListItem {
    Q_OBJECT

public:
    FilmStripItem(const EditContext& context, QSize size);

    static std::string keyOf(const EditContext& context);
    std::string key() const override { return m_key; }

    void setSelected(bool selected) override;
    void setItemSize(QSize size) override;

protected:
    void showContextMenu(QContextMenuEvent* event) override;

private:
    void followDevelopment(const EditSettings& edits);
    void render();
    void showRightImage();

    const std::string m_key;
    EditSettings m_developed; ///< the edits of which the loaded picture shows the development and the colours
    DeferredImage_Loaded* const m_loaded;
    DeferredImage_Rendered* const m_rendered;
};
