/*
 * Carries edits from one image to another. What belongs to the receiving file is put back from its
 * own settings, and a crop that comes along is fitted to the size of its picture. editsFor does
 * this on top of editsButCropFor, while presetFor deals with the film look alone.
 */
#include "engine/EditTransfer.h"

#include "engine/PresetRenderService.h"
#include "imageio/ImageTransforms.h"
#include "imageio/UniLoader.h"

#include <cmath>
#include <utility>

namespace {
/// Whether the frame has the image's own proportion, which is stored as its size. Such a frame has it in a
/// picture of that size, turned as the image is; one of a chosen proportion doesn't.
bool hasOriginalProportion(const CropSettings& crop) {
    double width = crop.proportion_x;
    double height = crop.proportion_y;
    // Two zeros also stand for the original proportion. Negative values, which mark a free frame,
    // don't.
    if (width <= 0 || height <= 0)
        return width == 0 && height == 0;
    const double proportion = width / height;
    const double angle = crop.rotation * M_PI / 180;
    const double along = std::abs(std::cos(angle));
    const double across = std::abs(std::sin(angle));
    // The stored size is that of the turned picture, so this undoes the quarter turn. A stored
    // 4000 by 6000 at 90 degrees becomes 6000 by 4000; its turned box is again 4000 by 6000, and a
    // full frame gives 0.667, the stored proportion.
    if (across > along)
        std::swap(width, height);
    const double frame =
        crop.crop.w * (width * along + height * across) / (crop.crop.h * (width * across + height * along));
    // One percent leaves room for rounding of the frame.
    return std::abs(frame / proportion - 1) < 0.01;
}

CropSettings cropFor(const std::string& file, CropSettings crop) {
    const bool isOriginal = hasOriginalProportion(crop);
    if (isOriginal)
        crop.proportion_x = crop.proportion_y = 0;
    // The default frame at a quarter turn suits a picture of any size, so the file needn't be
    // read. A rotation of 180 passes; 2.5 doesn't.
    const bool fitsAll = isOriginal && crop.crop == CropParams() && std::remainder(crop.rotation, 90) == 0;
    const bool isFree = crop.proportion_x < 0;
    if (fitsAll || isFree)
        return crop;
    const cv::Size size = readPictureSize(file);
    if (size.empty())
        return crop;
    // A copy takes the size of this picture, as only the frame is wanted from it; the returned
    // crop keeps its zeros for the original proportion.
    CropSettings shown = crop;
    if (isOriginal) {
        const cv::Size lying = quarterTurnedSize(size, crop.rotation);
        shown.proportion_x = static_cast<float>(lying.width);
        shown.proportion_y = static_cast<float>(lying.height);
    }
    crop.crop = withChosenProportion(shown, size).crop;
    return crop;
}
} // namespace

EditSettings editsButCropFor(const EditSettings& own, EditSettings edits) {
    // Asked before raw_mode is overwritten below, since it is about the image that the edits come
    // from.
    const bool areFromRaw = edits.raw_mode != "none";
    if (!areFromRaw) {
        edits.apple_raw = own.apple_raw;
        edits.orv_raw = own.orv_raw;
    }
    edits.raw_mode = own.raw_mode;
    edits.source = own.source;
    edits.crop = own.crop;
    edits.state.film_damage.seed = own.state.film_damage.seed;
    // With the image's own raw_mode restored, setEditSettings sees no other decoder and keeps the
    // renderer. A RAW file must be developed again, as its RAW settings may have changed; other
    // files start at the crop.
    edits.changeLevel = own.raw_mode == "none" ? CROP : RAW_PROCESS;
    return edits;
}

EditSettings editsFor(const std::string& file, const EditSettings& own, const EditSettings& edits) {
    EditSettings fitted = editsButCropFor(own, edits);
    // Takes the crop from edits, because fitted already holds the image's own.
    fitted.crop = cropFor(file, edits.crop);
    return fitted;
}

orvitone::State presetFor(const orvitone::State& own, orvitone::State preset) {
    keepLockedParts(preset, own);
    // Set after the locked parts are put back, so both hold whatever the preset or the lock says.
    preset.film_damage.period_jitter = preset.film_damage.freeze = true;
    return preset;
}
