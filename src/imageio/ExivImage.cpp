#include "imageio/ExivImage.h"

#include "imageio/FileBytes.h"

#include <mutex>

namespace {
struct HeldBytes {
    QByteArray bytes;
};

/// Reads from the bytes it holds; Exiv2 copies them only when it changes them.
class BytesIo : HeldBytes, public Exiv2::MemIo {
public:
    explicit BytesIo(QByteArray content)
        : HeldBytes{std::move(content)}
        , MemIo(reinterpret_cast<const Exiv2::byte*>(bytes.constData()), static_cast<long>(bytes.size())) {}
};

void lockXmpRegistry(void* mutex, bool lock) {
    auto& registry = *static_cast<std::recursive_mutex*>(mutex);
    lock ? registry.lock() : registry.unlock();
}
} // namespace

void initMetadataLibrary() {
    static std::recursive_mutex registry;
    [[maybe_unused]] static const bool ready = [] {
        Exiv2::enableBMFF(true);
        return Exiv2::XmpParser::initialize(lockXmpRegistry, &registry);
    }();
}

ExivImagePtr openExivImage(const std::string& path) {
    initMetadataLibrary();
    QByteArray bytes = readFileBytes(path);
    if (bytes.isEmpty())
        return nullptr;
    Exiv2::BasicIo::AutoPtr io(new BytesIo(std::move(bytes)));
    return ExivImagePtr(Exiv2::ImageFactory::open(io).release());
}

bool writeExivImageBack(Exiv2::Image& image, const std::string& path) {
    try {
        image.writeMetadata();
        Exiv2::BasicIo& io = image.io();
        const size_t size = io.size();
        const Exiv2::byte* bytes = size ? io.mmap() : nullptr;
        return bytes && replaceFileBytes(path, {bytes, size});
    } catch (const std::exception&) {
        return false;
    }
}
