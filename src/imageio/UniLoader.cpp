#include "imageio/UniLoader.h"

#include "imageio/ImageKinds.h"
#include "imageio/PlatformLoader.h"
#include "imageio/RasterLoader.h"
#include "imageio/RawLoader.h"

std::shared_ptr<UniLoader> makeUniLoader(const std::string& path, EditSettings* settings, bool halfSize,
                                         bool sixteenBit, int decoderThreads) {
    switch (classifyImageFile(path, settings->raw_mode)) {
    case ImageFileKind::Raster:
        return std::make_shared<UniLoader_Raster>(path, settings, sixteenBit);
    case ImageFileKind::Raw:
        return std::make_shared<UniLoader_LibRaw>(path, settings, halfSize, sixteenBit, decoderThreads);
    case ImageFileKind::PlatformApi:
        return std::make_shared<UniLoader_MacosApi>(path, settings);
    case ImageFileKind::Unsupported:
        break;
    }
    return {};
}
