#include "imageio/ExivImage.h"

#include "app/Files.h"

namespace {
struct HeldBytes {
    std::string bytes;
};

/// Reads from the bytes it holds; Exiv2 copies them only when it changes them.
class BytesIo : HeldBytes, public Exiv2::MemIo {
public:
    explicit BytesIo(std::string content)
        : HeldBytes{std::move(content)}
        , MemIo(reinterpret_cast<const Exiv2::byte*>(bytes.data()), static_cast<long>(bytes.size())) {}
};
} // namespace

ExivImagePtr openExivImage(const std::string& path) {
    // Without this, Exiv2 knows no CR3, HEIC or AVIF files.
    [[maybe_unused]] static const bool isEnabled = Exiv2::enableBMFF(true);
    std::string bytes = readFile(path);
    if (bytes.empty())
        return nullptr;
    Exiv2::BasicIo::AutoPtr io(new BytesIo(std::move(bytes)));
    return ExivImagePtr(Exiv2::ImageFactory::open(io).release());
}

void readExivMetadata(Exiv2::Image& image) {
    const auto lock = lockMetadataLibrary();
    image.readMetadata();
}

bool writeExivImageBack(Exiv2::Image& image, const std::string& path) {
    try {
        {
            const auto lock = lockMetadataLibrary();
            image.writeMetadata();
        }
        Exiv2::BasicIo& io = image.io();
        const size_t size = io.size();
        const Exiv2::byte* bytes = size ? io.mmap() : nullptr;
        return bytes && replaceFile(path, {reinterpret_cast<const char*>(bytes), size});
    } catch (const std::exception&) {
        return false;
    }
}
