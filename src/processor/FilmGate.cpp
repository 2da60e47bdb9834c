/*
 * Turns a film gate's pictures into one device buffer and tells kernels how to see it.
 * makeFilmGate picks the variants, works out which part of the gate is in view and how many pixels
 * to keep, and gathers this in a GateView. That view and the OpenCL context form the key of a
 * cache that calls share; upload decodes, blurs, mirrors and scales the pictures for such a key.
 * The variants shown last are shared too, under a lock, so that successive renders can differ.
 */
#include "processor/FilmGate.h"

#include "gpu/RecentlyUsed.h"
#include "processor/Random.h"

#include <map>
#include <opencv2/imgcodecs.hpp>
#include <opencv2/imgproc.hpp>

namespace orvitone {

namespace {

/// All that the pixels of a gate depend on.
struct GateView {
    art::Picture film;
    art::Picture left_perforations; ///< empty for none
    art::Picture right_perforations;
    // Neither this nor defocus has an initial value: both must be set before a view is compared.
    bool flip;
    float defocus;
    cv::Rect visible; ///< of the pictures
    cv::Size size;    ///< that they take on the device

    // Decides whether a cached gate fits, so anything else that changes the pixels in upload must
    // become a field here.
    bool operator==(const GateView&) const = default;
};

/// Any variant but the last one, if there are others; -1 stands for none yet.
int nextVariant(int last, const std::vector<art::Picture>& variants) {
    const int count = static_cast<int>(variants.size());
    const int variant = randomInt(0, count - 1);
    // A draw that hits the last variant moves on by one: of 3 variants with 1 shown last, a draw
    // of 1 gives 2. A single variant stays, as (0 + 1) % 1 is 0. The list must not be empty.
    return variant == last ? (variant + 1) % count : variant;
}

void chooseVariants(GateView& view, const OverscanBundleDefinition& gate,
                    const OverscanBundleDefinition::Shape& shape, const states::Overscan& overscan) {
    struct Variants {
        int film = -1;
        int left = -1;
        int right = -1;
    };
    const auto& perforations = gate.perforations[overscan.perforation_mode == 0 ? 0 : 1];
    // With 3 strips, a static gate has strip 0 on the left and 2 on the right.
    Variants chosen{0, 0, static_cast<int>(perforations.size()) - 1};
    if (!overscan.static_gate) {
        static std::mutex lock;
        static std::map<std::pair<std::string, std::string>, Variants> shown;
        const std::lock_guard guard(lock);
        // Each pair of gate and shape has its own history, which starts at -1.
        auto& [film, left, right] = shown[{gate.id, shape.id}];
        film = nextVariant(film, shape.images);
        // Drawn against the right strip of the last render; the right one is then drawn against
        // this, so the two sides differ whenever there are several strips.
        left = nextVariant(right, perforations);
        right = nextVariant(left, perforations);
        chosen = {film, left, right};
    }
    view.film = shape.images[chosen.film];
    view.left_perforations = perforations[chosen.left];
    view.right_perforations = perforations[chosen.right];
}

// Full opacity as decode makes it from 8 bits: 255 * 0x100 = 65280, not 65535.
constexpr float white = 0xFF00;

/// 16 bits, so that an exposed gate shows no steps.
cv::Mat decode(art::Picture picture) {
    const cv::Mat bytes(1, static_cast<int>(picture.size()), CV_8U, const_cast<char*>(picture.data()));
    cv::Mat image;
    // A picture that can't be decoded comes back as an empty image, at which cvtColor throws.
    cv::cvtColor(cv::imdecode(bytes, cv::IMREAD_UNCHANGED), image, cv::COLOR_BGRA2RGBA);
    image.convertTo(image, CV_16U, 0x100);
    return image;
}

void defocus(cv::Mat& film, double radius) {
    // Put this way round, the test also turns away NaN.
    if (!(radius > 0))
        return;
    const double sigma = std::min(1.2 * radius, film.rows / 4.0);
    // What is blurred needs few pixels.
    const double reduction = std::min(3 / sigma, 1.0);
    // On a film of 48 rows or more, a radius of 10 gives sigma 12 and reduction 0.25: a
    // quarter-size film is blurred with sigma 3. Up to sigma 3 the film keeps its size.
    cv::Mat reduced;
    cv::resize(film, reduced, {}, reduction, reduction, cv::INTER_AREA);
    cv::GaussianBlur(reduced, reduced, {}, sigma * reduction);
    cv::resize(reduced, film, film.size(), 0, 0, cv::INTER_LINEAR);
}

/// Lays a strip on the film's edge, and its opacity on that of the mask.
void addPerforations(cv::Mat& film, cv::Mat& mask, art::Picture picture, bool right) {
    if (picture.empty())
        return;
    cv::Mat strip = decode(picture);
    if (right)
        cv::flip(strip, strip, 1);
    // The strip must fit within the film, or taking this part of it throws.
    const cv::Rect edge({right ? film.cols - strip.cols : 0, 0}, strip.size());
    film(edge).forEach<cv::Vec4w>([&](cv::Vec4w& base, const int* at) {
        const cv::Vec4w over = strip.at<cv::Vec4w>(at);
        const float opacity = over[3] / white;
        const float rest = base[3] / white * (1 - opacity);
        // Besides leaving the film as it is, this avoids 0 / 0 below where the film is transparent
        // too. A half-opaque strip on opaque film gives 0.5 and 0.5, an even mix.
        if (opacity == 0)
            return;
        for (int i = 0; i < 3; ++i)
            base[i] = cv::saturate_cast<ushort>((over[i] * opacity + base[i] * rest) / (opacity + rest));
        base[3] = cv::saturate_cast<ushort>((opacity + rest) * white);
    });
    // Size and type match, so this writes into the mask itself and not into a new image.
    cv::extractChannel(strip, mask(edge), 3);
}

MemoryPointer upload(CommandQueue queue, const GateView& view) {
    cv::Mat film = decode(view.film);
    // Blur and flip come before the perforations: the strips stay sharp, and their sides are
    // already chosen for a flipped gate.
    defocus(film, view.defocus);
    if (view.flip)
        cv::flip(film, film, 1);
    cv::Mat mask(film.size(), CV_16U, cv::Scalar(0));
    addPerforations(film, mask, view.left_perforations, false);
    addPerforations(film, mask, view.right_perforations, true);

    const std::size_t pixels = view.size.area();
    // Four interleaved channels, then the mask: 1000 pixels take 5000 values, with the mask from
    // value 4000 on.
    const MemoryPointer gate = MemoryHolder::Make(queue, nullptr, pixels * 5 * sizeof(ushort), ReadOnly);
    const Error error = gate->write([&](void* bytes) {
        auto* const planes = static_cast<ushort*>(bytes);
        cv::resize(film(view.visible), cv::Mat(view.size, CV_16UC4, planes), view.size, 0, 0, cv::INTER_AREA);
        cv::resize(mask(view.visible), cv::Mat(view.size, CV_16U, planes + pixels * 4), view.size, 0, 0,
                   cv::INTER_AREA);
    });
    if (error)
        throw std::runtime_error(error.message());
    clFinish(queue); // other queues find it in the cache
    return gate;
}

} // namespace

void FilmGate::addTo(CommandEncoder& encoder) const {
    if (pixels)
        encoder.add(pixels, view);
    else
        encoder.add(nullptr, view);
}

FilmGate makeFilmGate(CommandQueue queue, const OverscanBundleDefinition& gate,
                      const states::Overscan& overscan, Extent picture) {
    const auto* shape = gate.find_shape(overscan.gate_shape_id);
    if (!shape)
        return {};
    GateView view;
    chooseVariants(view, gate, *shape, overscan);
    const bool perforated = overscan.perforation_mode != 2;
    // A flip swaps the sides, so the left edge then asks for the gate's right perforation.
    if (!perforated || !(overscan.flip ? gate.right_perforation : gate.left_perforation))
        view.left_perforations = {};
    if (!perforated || !(overscan.flip ? gate.left_perforation : gate.right_perforation))
        view.right_perforations = {};
    view.flip = overscan.flip;
    view.defocus = overscan.gate_defocus.mapped();

    // Only the middle of a large gate is in view.
    const Extent fitted = gate.fitted_size(overscan, picture);
    // A gate 2000 wide on a picture of 1000, made of 4000 pixels, shows 2000 of them from pixel
    // 1000 on, at size 1000. One 800 wide shows all 4000 at size 800. The target must be at least
    // 1.
    const auto fit = [](float whole, float target, int pixels, int& begin, int& visible, int& size) {
        size = static_cast<int>(std::clamp(whole, 1.0f, target));
        visible = std::clamp(static_cast<int>(std::round(size / std::max(whole, 1.0f) * pixels)), 1, pixels);
        begin = (pixels - visible) / 2;
    };
    cv::Size shown;
    fit(fitted.width, picture.width, gate.image_size.width, view.visible.x, view.visible.width, shown.width);
    fit(fitted.height, picture.height, gate.image_size.height, view.visible.y, view.visible.height,
        shown.height);
    // Kernels enlarge it for a larger picture.
    view.size = shown.width < view.visible.width ? shown : view.visible.size();

    // An OpenCL buffer belongs to one context, hence the context in the key. The shown size and
    // the orientation stay out of it, as they change only how kernels see the pixels.
    static RecentlyUsed<std::pair<cl_context, GateView>, MemoryPointer> gates(256 << 20);
    return {gates.get({opencl::Context(queue).context, view}, [&] { return upload(queue, view); }),
            {view.size.width, view.size.height, shown.width, shown.height, overscan.film_orientation == 1}};
}

} // namespace orvitone
