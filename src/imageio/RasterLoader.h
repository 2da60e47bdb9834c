#pragma once

#include "imageio/UniLoader.h"

/// JPEG, TIFF and PNG files.
class UniLoader_Raster : public UniLoader {
public:
    /// Pictures of 8 bits may be wanted smaller, reduced by 2, 4 or 8.
    UniLoader_Raster(std::string path, EditSettings* settings, bool sixteenBit, int reduction = 1)
        : UniLoader(std::move(path), settings)
        , m_sixteenBit(sixteenBit)
        , m_reduction(reduction) {}

    void load() override;

private:
    void readPixels();
    void recordProfile();

    const bool m_sixteenBit;
    const int m_reduction;
};
