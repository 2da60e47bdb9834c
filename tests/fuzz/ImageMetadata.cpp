// With clang:
//   cmake --preset fuzz && cmake --build build-fuzz --target fuzz_metadata
//   mkdir -p corpus && ASAN_OPTIONS=detect_leaks=0 build-fuzz/bin/fuzz_metadata -max_total_time=600 corpus
//   PICTURES
// with a folder of small pictures of all kinds to start from.
//
// Takes whatever comes for an image file: reads, changes and writes its metadata and converts colours with
// its profile.

#include "imageio/ImageMetadata.h"
#include "imageio/ExifSummary.h"
#include "imageio/IccTransform.h"

#include <QCoreApplication>
#include <QTemporaryFile>

namespace {
void convertWithProfileOf(const std::string& path) {
    const auto nothing = [] { return std::string(); };
    IccProfileManager profiles({[] { return QList<DisplayIccProfile>(); }, nothing, nothing});
    const IccProfile own = profiles.findProfile(profiles.profileFromImage(path, true).name);
    cv::Mat output;
    for (const int type : {CV_8UC3, CV_16UC3, CV_32FC4}) {
        const cv::Mat picture(4, 4, type, cv::Scalar(0.1, 0.5, 0.9, 1));
        iccTransformParallel(picture, own, output, profiles.defaultProfile());
        iccTransformParallel(picture, profiles.defaultProfile(), output, own);
    }
}
} // namespace

extern "C" int LLVMFuzzerInitialize(int* count, char*** arguments) {
    // The built-in profiles lie beside the program.
    static const QCoreApplication application(*count, *arguments);
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const char* data, std::size_t size) {
    QTemporaryFile file;
    if (!file.open() || file.write(data, static_cast<qint64>(size)) < 0 || !file.flush())
        std::abort();
    const std::string path = file.fileName().toStdString();

    readExifSummary(path);
    readImageDimensions(path);
    convertWithProfileOf(path);
    ImageMetadata metadata;
    if (readImageMetadata(path, metadata)) {
        stripLocation(metadata);
        resetOrientation(metadata);
        addAppInfo(metadata, "film", "print", "version");
        std::vector<unsigned char> written(data, data + size);
        writeImageMetadata(written, metadata);
    }
    return 0;
}
