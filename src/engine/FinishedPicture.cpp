/*
 * Turns an image file into a finished picture outside the editor: it decodes, crops, converts to
 * the working profile and runs the film process, in this order. Between the steps it asks whether
 * the result is still wanted. A step that yields no picture throws a runtime_error with the
 * reason, whereas a lesser fault travels along with the picture.
 */
#include "engine/FinishedPicture.h"

#include "app/SettingsStore.h"
#include "engine/OrvitoneProcessor.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageKinds.h"
#include "imageio/ImageTransforms.h"
#include "imageio/UniLoader.h"

#include <stdexcept>

// Pictures may have hundreds of megapixels: each step lets go of the one that it was given.

namespace {
// The returned Mat shares its pixels with the argument, so this costs no copy.
cv::Mat orFail(const cv::Mat& image, const std::string& reason) {
    if (image.empty())
        throw std::runtime_error(reason);
    return image;
}

/// Writes the input profile into the edits unless they have one.
FinishedPicture decode(const std::string& path, EditSettings& edits) {
    const bool sixteenBit = !SettingsStore::instance().settings.system.prefer8BitProcessing;
    const auto loader = makeUniLoader(path, &edits, false, sixteenBit, 0);
    if (loader) {
        loader->load();
        loader->process();
    }
    const std::string reason =
        loader && !loader->reason().empty() ? loader->reason() : "Failed to load image file";
    // Without a loader the picture is empty and orFail throws, so below this line the loader
    // exists.
    FinishedPicture picture{orFail(loader ? loader->image() : cv::Mat(), reason), {}};
    // Missing picture parts take precedence over a profile fault, as there is room for one
    // message. Profiles are checked for raster files only.
    if (loader->isDamaged())
        picture.fault = "The image file is damaged: a part of the picture is missing";
    else if (classifyImageFile(path, edits.raw_mode) == ImageFileKind::Raster)
        picture.fault = IccProfileManager::instance().faultOf(edits.source.icc_profile);
    return picture;
}

void toWorkingProfile(cv::Mat& image, const std::string& profile) {
    const IccProfileManager& profiles = IccProfileManager::instance();
    const IccProfile own = profiles.findProfileOrDefault(profile), working = profiles.defaultProfile();
    if (own == working)
        return;
    // A crop may be a view into a larger picture, with gaps between its rows; the clone closes
    // them. The transform then writes into the same buffer, without a second picture.
    if (!image.isContinuous())
        image = image.clone();
    if (!iccTransformParallel(image, own, image, working))
        throw std::runtime_error("ICC source-to-working transform produced an empty image");
}

FinishedPicture renderFilm(cv::Mat image, orvitone::State state, const Finish& finish) {
    // The state is a copy, so the film process is forced on for this picture without touching the
    // caller's edits.
    state.enabled = true;
    // They mark what is clipped in the editor.
    state.output.clipping_colors.enabled = false;
    OrvitoneProcessor processor(image, finish.queue);
    // Gives up this function's hold on the pixels; the caller has already emptied its own.
    image.release();
    if (!processor.hasQueue())
        throw std::runtime_error("No command queue available");
    processor.filmProcess(state, finish.filmDepth);
    return {orFail(processor.outputImage(), processor.failure().empty()
                                                ? "Film process produced an empty image"
                                                : processor.failure()),
            processor.profileFault()};
}
} // namespace

// The edits come by value because decode writes the file's profile into them, which the conversion
// to the working profile then reads.
FinishedPicture makeFinishedPicture(const std::string& path, EditSettings edits, const Finish& finish) {
    FinishedPicture picture = decode(path, edits);
    if (finish.applyEdits && edits.crop.enabled && finish.isWanted())
        picture.image = applyAllTransforms(picture.image, edits.crop, true);
    if (finish.isWanted())
        toWorkingProfile(picture.image, edits.source.icc_profile);
    if (finish.applyEdits && finish.isWanted()) {
        // The exchange leaves picture.image empty, so that no second reference keeps the source
        // alive during the film process.
        FinishedPicture film = renderFilm(std::exchange(picture.image, {}), edits.state, finish);
        picture.image = film.image;
        // A fault from decoding stays, as it concerns the file itself.
        if (picture.fault.empty())
            picture.fault = film.fault;
    }
    // Asked once more at the end: the caller gets either a completed picture or an empty one, not
    // one whose later steps were skipped.
    return finish.isWanted() ? picture : FinishedPicture();
}
