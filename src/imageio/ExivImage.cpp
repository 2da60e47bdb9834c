/*
 * Opens images for Exiv2 from memory, and reads or writes their metadata under the library's lock.
 * A BigTIFF file at a path is first rewritten as a plain one. An image opened by path owns its
 * bytes, while one opened from a span relies on the caller's.
 */
#include "imageio/ExivImage.h"

#include "imageio/BigTiff.h"
#include "imageio/DecoderMemory.h"

namespace {
// The first base class, so that the bytes exist before MemIo is given their address.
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

ExivImagePtr open(std::unique_ptr<Exiv2::BasicIo> io) {
    // Without this, Exiv2 knows no CR3, HEIC or AVIF files.
    [[maybe_unused]] static const bool isEnabled = Exiv2::enableBMFF(true);
    // Ownership changes hands twice, as Exiv2 takes and returns an older kind of owning pointer.
    return ExivImagePtr(Exiv2::ImageFactory::open(Exiv2::BasicIo::AutoPtr(io.release())).release());
}
} // namespace

ExivImagePtr openExivImage(const std::string& path) {
    std::string bytes = readImageBytes(path);
    if (isBigTiff(bytes))
        bytes = toPlainTiff(bytes);
    return bytes.empty() ? nullptr : open(std::make_unique<BytesIo>(std::move(bytes)));
}

ExivImagePtr openExivImage(std::span<const unsigned char> file) {
    return file.empty() ? nullptr
                        : open(std::make_unique<Exiv2::MemIo>(file.data(), static_cast<long>(file.size())));
}

void readExivMetadata(Exiv2::Image& image) {
    const auto lock = lockMetadataLibrary();
    image.readMetadata();
}

bool writeExivImageBack(Exiv2::Image& image, std::vector<unsigned char>& file) {
    {
        const auto lock = lockMetadataLibrary();
        image.writeMetadata();
    }
    Exiv2::BasicIo& io = image.io();
    const size_t size = io.size();
    // Without bytes the caller's file isn't touched and the result is false.
    const Exiv2::byte* bytes = size ? io.mmap() : nullptr;
    if (bytes)
        file.assign(bytes, bytes + size);
    return bytes;
}
