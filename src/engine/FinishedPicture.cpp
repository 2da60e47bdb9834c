#include "engine/FinishedPicture.h"

#include "engine/OrvitoneProcessor.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageKinds.h"
#include "imageio/ImageTransforms.h"
#include "imageio/UniLoader.h"

#include <stdexcept>

namespace {
cv::Mat orFail(const cv::Mat& image, const char* reason) {
    if (image.empty())
        throw std::runtime_error(reason);
    return image;
}

/// The input profile is that of the edits, or what the file names.
cv::Mat decode(const std::string& path, EditSettings settings) {
    const auto loader = makeUniLoader(path, &settings, false, true, 0);
    if (loader) {
        loader->load();
        loader->process();
    }
    const cv::Mat image = orFail(loader ? loader->image() : cv::Mat(), "Failed to load image file");
    if (!isRasterFile(path))
        return image;
    const IccProfileManager& profiles = IccProfileManager::instance();
    cv::Mat working;
    iccTransformParallel(image, profiles.findProfile(settings.source.icc_profile), working,
                         profiles.defaultProfile());
    return orFail(working, "ICC source-to-working transform produced an empty image");
}

cv::Mat renderFilm(const cv::Mat& image, orvitone::State state) {
    state.enabled = true;
    // They mark what is clipped in the editor.
    state.output.clipping_colors.enabled = false;
    OrvitoneProcessor processor(image);
    if (!processor.hasQueue())
        throw std::runtime_error("No command queue available");
    processor.filmProcess(state, false);
    return orFail(processor.readBgr(CV_8U), "Film process produced an empty image");
}
} // namespace

cv::Mat makeFinishedPicture(const std::string& path, const EditSettings& edits, bool applyEdits,
                            const std::function<bool()>& isWanted) {
    cv::Mat picture = decode(path, edits);
    if (applyEdits && isWanted()) {
        if (edits.crop.enabled)
            picture = orFail(applyAllTransforms(picture, edits.crop, true),
                             "Crop transform produced an empty image");
        picture = renderFilm(picture, edits.state);
    }
    return isWanted() ? picture : cv::Mat();
}
