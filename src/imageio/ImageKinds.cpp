/*
 * Sorts files into kinds by comparing their extension with fixed lists. Each list is built at its
 * first use and lives until the program ends, so references to it stay valid. The supported
 * extensions are put together from the other three lists, and the filter and the classification
 * rest on the same lookup.
 */
#include "imageio/ImageKinds.h"

#include "app/Files.h"

#include <algorithm>
#include <iterator>

namespace {
using Extensions = std::vector<std::string>;

// The comparison is exact, so the lists must hold lower case without the dot.
bool hasExtensionOf(const Extensions& extensions, const std::string& path) {
    return std::ranges::find(extensions, lowerExtensionOf(path)) != extensions.end();
}
} // namespace

const Extensions& rasterExtensions() {
    static const Extensions extensions = {"jpg", "jpeg", "jpe", "tif", "tiff", "png"};
    return extensions;
}

const Extensions& rawExtensions() {
    static const Extensions extensions = {"raf", "nef", "cr2", "cr3", "crw", "dng", "arw", "nrw",
                                          "srf", "sr2", "orf", "orw", "pef", "ptx", "rw2", "raw",
                                          "3fr", "gpr", "mrw", "kdc", "x3f", "ari"};
    return extensions;
}

// Being empty, it adds nothing to the supported ones and makes isPlatformImageFile false for every
// path.
const Extensions& platformExtensions() {
    static const Extensions extensions;
    return extensions;
}

const Extensions& supportedExtensions() {
    static const Extensions extensions = [] {
        Extensions all;
        for (const Extensions* list : {&rasterExtensions(), &rawExtensions(), &platformExtensions()})
            all.insert(all.end(), list->begin(), list->end());
        return all;
    }();
    return extensions;
}

bool isRasterFile(const std::string& path) {
    return hasExtensionOf(rasterExtensions(), path);
}

bool isRawFile(const std::string& path) {
    return hasExtensionOf(rawExtensions(), path);
}

bool isPlatformImageFile(const std::string& path) {
    return hasExtensionOf(platformExtensions(), path);
}

bool isSupportedImageFile(const std::string& path) {
    return hasExtensionOf(supportedExtensions(), path);
}

// No list holds this extension, so such a file isn't supported although it is recognised here.
bool isHeicFile(const std::string& path) {
    return lowerExtensionOf(path) == "heic";
}

// Keeps the order and duplicates.
std::vector<std::string> filterSupportedImageFiles(const std::vector<std::string>& paths) {
    std::vector<std::string> supported;
    std::ranges::copy_if(paths, std::back_inserter(supported), isSupportedImageFile);
    return supported;
}

ImageFileKind classifyImageFile(const std::string& path, const std::string& /*rawMode*/) {
    // Only a platform with a RAW decoder of its own offers a choice; here every RAW file goes to ours.
    if (isPlatformImageFile(path))
        return ImageFileKind::Unsupported;
    // photo.nef is Raw; photo.jpg and photo.txt are both Raster.
    return isRawFile(path) ? ImageFileKind::Raw : ImageFileKind::Raster;
}
