#pragma once

#include "imageio/UniLoader.h"

/// JPEG, TIFF and PNG files.
class UniLoader_Raster : public UniLoader {
public:
    UniLoader_Raster(std::string path, EditSettings* settings, bool sixteenBit)
        : UniLoader(std::move(path), settings)
        , m_sixteenBit(sixteenBit) {}

    void load() override;

private:
    void readPixels();
    void recordProfile();

    const bool m_sixteenBit;
};
