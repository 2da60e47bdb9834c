/*
 * Scatters pictures of damage over the film. begin() settles the patches for the whole picture:
 * for each enabled type that the repository knows, it chooses pictures, draws places and shapes by
 * chance, and stores a matrix, a bounding area and the opacity in m_patches. work() then draws,
 * for one part of the picture, only the patches that touch it, so chance is taken once and the
 * parts agree.
 */
#include "processor/FilmDamage.h"

#include "app/Hash.h"
#include "gpu/PictureRows.h"
#include "processor/Random.h"
#include "states/PictureTexture.h"
#include "states/Repositories.h"

#include <opencv2/imgproc.hpp>

namespace orvitone {

namespace {

/// Mostly small pictures; the balance brings in the larger ones.
std::vector<art::Picture> choosePictures(const states::PatchState& type, int count, bool jitter,
                                         std::mt19937_64 random) {
    const auto& groups = patchRepository().find(type.id)->groups;
    const float balance = type.size_balance.mapped();
    const auto weight = [&](std::size_t group) {
        // With a balance of 0.5 the groups weigh 1, 0.5 and 0; with a balance of 0 only the first
        // counts.
        return std::max(0.0f, 1 - (1 - balance) * static_cast<float>(group));
    };
    float sum = 0;
    for (std::size_t group = 0; group < groups.size(); ++group)
        sum += std::floor(weight(group) * static_cast<float>(count));

    std::vector<art::Picture> chosen;
    for (std::size_t group = 0; group < groups.size(); ++group) {
        const std::vector<art::Picture>& pictures = groups[group];
        const int available = static_cast<int>(pictures.size());
        const int share = jitter ? randomInt(count / 2, count, random) : count;
        // Shares the count out by weight: for a count of 10, no jitter and weights of 1, 0.5 and
        // 0, sum is 15 and the groups get 6, 3 and 0. Rounding down may leave fewer than count.
        const int wanted = static_cast<int>(weight(group) * static_cast<float>(share * count) / sum);
        // An empty group gets no turns, so the index range below is valid. A picture may be drawn
        // more than once.
        for (int i = std::min(wanted, available); i > 0 && std::ssize(chosen) < count; --i)
            chosen.push_back(pictures[randomInt(0, available - 1, random)]);
    }
    return chosen;
}

/// Bends a patch as if it lay on the film at an angle.
std::array<float, 9> randomWarp(std::mt19937_64& random) {
    std::array<float, 8> j;
    for (float& each : j)
        each = randomNormal(-0.2f, 0.2f, random);
    const cv::Point2f corners[] = {{0, 1}, {1, 1}, {1, 0}, {0, 0}};
    const cv::Point2f moved[] = {{j[0], 1 - j[1]}, {1 - j[2], 1 - j[3]}, {1 - j[4], j[5]}, {j[6], j[7]}};
    const cv::Matx33f matrix = cv::getPerspectiveTransform(corners, moved);
    return std::to_array(matrix.val);
}

/// Takes as much chance whatever the settings are, so that they don't move the next patches.
PatchParams randomPatch(const states::PatchState& type, std::mt19937_64& random) {
    const float scale = type.scale.mapped();
    PatchParams patch;
    for (float& coordinate : patch.position)
        coordinate = randomFloat(0, 1, random);
    patch.scale[0] = type.random_width ? randomFloat(0.4f, 1, random) * scale : 1;
    patch.scale[1] = type.random_height ? randomFloat(0.4f, 1, random) * scale : 1;
    patch.angle = type.rotation ? randomNormal(0, 1, random) : 0;
    patch.warp = type.warp ? randomWarp(random) : std::array<float, 9>{1, 0, 0, 0, 1, 0, 0, 0, 1};
    patch.flip_horizontal = randomInt(0, 1, random);
    patch.flip_vertical = randomInt(0, 1, random);
    return patch;
}

cv::Matx33f shift(float x, float y) {
    return {1, 0, x, 0, 1, y, 0, 0, 1};
}

/// From pixels around the patch's centre to fractions of its picture.
cv::Matx33f toPicture(const PatchParams& patch, float width, float height, float zoom) {
    const float c = std::cos(patch.angle);
    const float s = std::sin(patch.angle);
    const float x = patch.scale[0] * zoom;
    const float y = patch.scale[1] * zoom;
    const float aspect = width * x / (height * y);
    const auto flipped = [](bool flip) { return flip ? -1.0f : 1.0f; };
    const cv::Matx33f flipAndFit(flipped(patch.flip_horizontal) / width, 0, 0, 0,
                                 flipped(patch.flip_vertical) / height, 0, 0, 0, 1);
    const cv::Matx33f scaleAndTurn(c / x, s / x / aspect, 0, -s / y * aspect, c / y, 0, 0, 0, 1);
    // The warp counts from the bottom.
    const cv::Matx33f upsideDown(1, 0, 0, 0, -1, 1, 0, 0, 1);
    // Read from the right: pixels become fractions of the picture's size, are scaled and turned,
    // and 0.5 moves the centre into place. At a width of 200 and a scale times zoom of 0.5,
    // without flip, turn or warp, 50 pixels right of the centre give 50 / 200 / 0.5 + 0.5 = 1, the
    // right edge.
    return upsideDown * cv::Matx33f(patch.warp.data()) * upsideDown * shift(0.5f, 0.5f) * scaleAndTurn *
           flipAndFit;
}

} // namespace

void FilmDamageKernel::begin(std::array<int, 2> picture) {
    FilmKernel::begin(picture);
    m_patches.clear();
    const states::FilmDamage& damage = state().film_damage;
    // A copy, because the totals are multiplied into it and the state must stay as it is.
    for (states::PatchState type : damage.damage_types) {
        if (!type.enabled || !patchRepository().find(type.id))
            continue;
        type.opacity.value *= damage.opacity.mapped();
        type.chromaticity.value *= damage.chromaticity.mapped();
        type.amount.value *= damage.total_amount.mapped();
        addPatches(type);
    }
}

std::mt19937_64 FilmDamageKernel::chanceFor(const std::string& purpose) const {
    const states::FilmDamage& damage = state().film_damage;
    // Frozen film repeats itself for the same seed. The purpose separates the streams, so choosing
    // pictures takes no numbers from placing patches.
    return std::mt19937_64(damage.freeze ? fnv1a64(damage.seed) ^ fnv1a64(purpose) : filmRandom()());
}

void FilmDamageKernel::addPatches(const states::PatchState& type) {
    const bool freeze = state().film_damage.freeze;
    const bool jitter = state().film_damage.amount_jitter && !freeze;
    // Stored edits may hold any number.
    const int most = static_cast<int>(
        std::min(std::max(0.0f, type.amount.value * (freeze ? 1 : type.count_factor)), 1000.0f));
    // Jitter takes away up to 10 patches: 25 become 15 to 25, and 4 become 0 to 4.
    const int count = jitter ? randomInt(std::max(0, most - 10), most) : most;
    if (count == 0)
        return;
    const std::vector<art::Picture> pictures =
        choosePictures(type, most, jitter, chanceFor(type.id + " pictures"));
    if (pictures.empty())
        return;

    // The inverse patches take the first slots, so a count below most drops the others first. A
    // balance of 0 gives -1 and so none.
    const int darkPatches = static_cast<int>(type.negative_balance.mapped() * static_cast<float>(most)) - 1;
    std::mt19937_64 random = chanceFor(type.id);
    for (int slot = 0; slot < count; ++slot) {
        // Drawn before the picture is looked up, so that a missing one doesn't move the patches
        // after it.
        PatchParams patch = randomPatch(type, random);
        patch.inverse = slot < darkPatches;
        const float opacity = type.opacity.mapped() * (freeze ? 1 : randomFloat(0.7f, 1));
        // Pictures repeat in turn when there are fewer of them than slots.
        if (const auto picture = pictureTexture(get_command_queue(), pictures[slot % pictures.size()]))
            addPatch(patch, picture, opacity, type);
    }
}

void FilmDamageKernel::addPatch(const PatchParams& patch, const TexturePointer& picture, float opacity,
                                const states::PatchState& type) {
    // toPicture() divides by both scales.
    if (patch.scale[0] <= 0 || patch.scale[1] <= 0)
        return;
    const float width = static_cast<float>(place().picture[0]);
    const float height = static_cast<float>(place().picture[1]);
    const ViewPortHolder frame = region();
    // At a patch scale of 1, one texel of the patch's picture covers zoom pixels. Where the width
    // decides, 6000 pixels showing the full frame and a reference_width of 3000 give 2; showing
    // half the frame they give 4.
    const float zoom =
        std::max(width / frame.size.x, height / frame.size.y) / static_cast<float>(type.reference_width);
    const float x = (patch.position[0] - frame.origin.x) / frame.size.x * width;
    const float y = (patch.position[1] - frame.origin.y) / frame.size.y * height;
    const cv::Matx33f matrix = toPicture(patch, static_cast<float>(picture->get_width()),
                                         static_cast<float>(picture->get_height()), zoom) *
                               shift(-x, -y);

    std::vector<cv::Point2f> corners;
    for (const cv::Vec3f& corner : {cv::Vec3f(0, 0, 1), {1, 0, 1}, {1, 1, 1}, {0, 1, 1}}) {
        // The inverse matrix takes the corners of the patch's picture back to pixels; p[2] is the
        // divisor of the perspective.
        const cv::Vec3f p = matrix.inv() * corner;
        if (p[2] <= 0)
            return; // so strongly bent that it has no end
        corners.emplace_back(std::clamp(p[0] / p[2], 0.0f, width), std::clamp(p[1] / p[2], 0.0f, height));
    }
    // Small patches would break into dots.
    const float texels = 1 / (zoom * std::min(patch.scale[0], patch.scale[1]));
    // Texels per pixel along the smaller scale: a zoom times scale of 0.4 gives 2.5, cut to 2
    // samples. The limits are 1 and 4.
    const int samples = static_cast<int>(std::clamp(texels, 1.0f, 4.0f));
    const auto row = [&](int i) { return math::float3{matrix(i, 0), matrix(i, 1), matrix(i, 2)}; };
    m_patches.push_back({picture,
                         {row(0), row(1), row(2)},
                         cv::boundingRect(corners),
                         samples,
                         opacity,
                         type.chromaticity.mapped(),
                         patch.inverse});
}

void FilmDamageKernel::work() {
    pass();
    const CommandEncoder::Size size(get_destination());
    const cv::Rect strip(place().first,
                         cv::Size(static_cast<int>(size.width), static_cast<int>(size.height)));
    const TexturePointer before =
        readsCopy()
            ? TextureHolder::Make(get_command_queue(), TextureDesc::scratch(strip.width, strip.height))
            : get_destination();
    for (const Patch& patch : m_patches) {
        const cv::Rect area = patch.area & strip;
        if (area.empty())
            continue;
        // Patches may overlap, so the copy is renewed for each one, just within its area.
        // Subtracting the strip's corner turns picture coordinates into those of the texture: row
        // 1200 in a strip from row 1000 is row 200.
        if (readsCopy())
            PictureRows(before).store(get_destination(), {}, area - strip.tl());
        run(CommandEncoder::Size(area.width, area.height), before, get_destination(), patch.picture, gate(),
            place(), area.tl(), patch.toPicture[0], patch.toPicture[1], patch.toPicture[2], patch.samples,
            patch.opacity, patch.chromaticity, patch.inverse);
    }
}

} // namespace orvitone
