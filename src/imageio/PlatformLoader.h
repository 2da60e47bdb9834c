#pragma once

#include "imageio/UniLoader.h"

/// Files that the operating system's own image service decodes. This platform has no such service, so that
/// they all end in an empty image.
class UniLoader_MacosApi : public UniLoader {
public:
    using UniLoader::UniLoader;

    void load() override;
    void process() override { load(); }
    std::shared_ptr<UniLoader> makeFullSizeLoader() const override;
};
