/*
 * Times the way of a 24-megapixel photo through files, for 8-bit JPEG and 16-bit TIFF: loading,
 * conversion to and from the pipeline's floats, geometry, saving and colour profiles. A file saved
 * at the start supplies the picture for most rows.
 */
#include "Bench.h"
#include "Photo.h"
#include "imageio/IccProfiles.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageFile.h"
#include "imageio/ImageTransforms.h"

#include <QCoreApplication>
#include <filesystem>

namespace {
struct Format {
    std::string name, extension;
    int bitDepth;
};

void benchFormat(const Format& format, const cv::Mat& photo, const std::string& folder) {
    const std::string path = folder + "/photo." + format.extension;
    save_image(photo, path, 90, format.bitDepth);
    const cv::Mat loaded = imreadBgr8or16(path);
    // The size is that of the decoded pixels, not of the file: 72,000,000 bytes for three 8-bit
    // channels, twice that for 16 bits.
    const Bench bench(loaded.total() * loaded.elemSize());
    const auto run = [&](const char* what, auto work) { bench.run(format.name + " " + what, work); };

    cv::Mat result;
    run("load", [&] { result = imreadBgr8or16(path); });
    run("to the pipeline", [&] { mat_to_rgba_float(result, loaded); });
    run("to 8 bits for display", [&] { rgba_float_to_bgr8(result, photo); });
    CropSettings crop;
    crop.rotation = 2;
    crop.crop = {0.1, 0.1, 0.8, 0.8};
    run("straighten and crop", [&] { result = applyAllTransforms(loaded, crop, true); });
    run("save", [&] {
        // Makes each round create a new file instead of writing over the last one.
        std::filesystem::remove(path);
        save_image(photo, path, 90, format.bitDepth);
    });

    auto& profiles = IccProfileManager::instance();
    const auto from = profiles.findProfile("Adobe RGB (1998)");
    const auto to = profiles.defaultProfile();
    const auto convert = [&] { iccTransformParallel(loaded, from, result, to); };
    // The same conversion runs twice and only OpenCV's thread count differs. The -1 below brings
    // back the default; without it the second format would run its rows on one thread.
    cv::setNumThreads(1);
    run("profile, one thread", convert);
    cv::setNumThreads(-1);
    run("profile, in bands", convert);
}
} // namespace

int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    const QTemporaryDir folder;
    const cv::Mat photo = makeDetailedPhoto({6000, 4000});
    for (const Format& format : {Format{"JPEG", "jpg", 8}, Format{"16-bit TIFF", "tif", 16}})
        benchFormat(format, photo, folder.path().toStdString());
}
