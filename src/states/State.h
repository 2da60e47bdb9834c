#pragma once

#include "gpu/Error.h"
#include "gpu/StreamSpace.h"
#include "states/RangedValue.h"

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace orvitone::platform::film {
class ProfileStorage;
}

namespace orvitone {

enum ORVT_PrintExposureModel : std::int32_t { ORVT_ContrastPrintModel = 100, ORVT_NormalPrintModel = 200 };

} // namespace orvitone

// The processing state of one image: plain values, one record a stage. Threads work on copies of their own.
//
// `build` decides whether the processing chain contains a stage at all, `enabled` whether the stage works.
// Only `enabled` is saved. A ranged value's five numbers are its default, its bounds and its output range.

namespace orvitone::states {

/// A limit of its own kind: unlike BoundedValue, its documents carry a version.
struct Cut {
    float value = 0;
    float min = 0;
    float max = 100;
};

struct Clipping {
    float low = 0.001F;
    float high = 0.001F;
};

/// Reference to the look-up tables of a camera, film or print profile.
struct CLutFile {
    std::string id;
    bool is_exist = false;
    bool normalize = true;
    std::uint64_t id_hash = 0;
    std::string local_path;
    std::string cache_dir_path;
    std::string storage_dir_path;
};

struct Camera {
    struct Exposure {
        bool enabled = true;
        float compensation = 0;
        float min = -3;
        float max = 3;
        float delim = 4;
    };
    bool build = true;
    bool enabled = false;
    CLutFile profile;
    Exposure exposure;
};

/// Reduction of chromatic aberration.
struct CAReduction {
    bool build = true;
    bool enabled = false;
    float basic_size = 720;
    RangedValue amount{50, 0, 100, 0, 1};
    RangedValue details{50, 0, 100, 0, 6};
};

struct WhiteBalance {
    RangedValue temperature{0, -100, 100, -0.8F, 0.8F};
    RangedValue tint{0, -100, 100, -0.8F, 0.8F};
};

struct Developer {
    bool build = true;
    bool enabled = false;
    RangedValue contrast{0, -100, 100, -1, 1};
    RangedValue midtone_point{0, -50, 50, -0.5F, 0.5F};
    RangedValue color_contrast{100, 0, 100, 0, 1};
    RangedValue color_boost{0, -100, 100, -1, 1};
};

struct Input {
    bool build = true;
    bool enabled = false;
    bool precision_half = false;
    bool space_active = true;
    StreamSpace space;
    StreamSpace reference_space; ///< not saved
    Camera camera;
    WhiteBalance wb;
    CAReduction ca_reduction;
    Developer developer;
};

/// A film, or the medium on which it is printed.
struct FilmProfile {
    bool build = true;
    bool enabled = true;
    bool compensate_paper = false;
    float iso_index = 0;                    ///< push or pull in stops; of a print medium, the target white
    RangedValue opacity{100, 0, 100, 0, 1}; ///< not saved
    bool compression_enabled = true;
    RangedValue compression_impact{100, 0, 100, 0, 1};
    CLutFile profile;
};

struct FilmCompression {
    bool build = true;
    bool enabled = false;
    RangedValue impact{60, 0, 100, 0, 1};
    Cut white_point{100, 50, 120};
    RangedValue range{30, 0, 100, 0, 0.9F};
    RangedValue color_density{50, 0, 100, 0, 1};
};

struct Expand {
    struct Value {
        std::int32_t mode = 0;
        float impact = 1;
    };
    bool build = true;
    bool enabled = true;
    bool auto_enabled = false;
    Cut blacks{0, -20, 30};
    Cut whites{100, 30, 120};
    Value value;
    Clipping clipping;
};

struct ColorHead {
    struct Blending {
        std::int32_t mode = 0;
        RangedValue opacity{100, 0, 100, 0, 1};
    };
    bool build = true;
    bool enabled = false;
    RangedValue yellow{0, -50, 50, -1, 1};
    RangedValue magenta{0, -50, 50, -1, 1};
    RangedValue cyan{0, -50, 50, -1, 1};
    RangedValue preserve_exposure{100, 0, 100, 0, 1};
    Blending blending;
    bool preserve_density = false;
    bool colors_gang = false;
};

struct SplitToning {
    bool enabled = false;
    RangedValue shadows{0, -100, 100, -0.8F, 0.8F};
    RangedValue midtones{0, -100, 100, -0.65F, 0.65F};
    RangedValue highlights{0, -100, 100, -0.8F, 0.8F};
};

struct Print {
    bool build = true;
    bool enabled = true;
    bool cineon_print_space = false;
    FilmProfile print_media{.compression_enabled = false, .profile = {}};
    float print_density = 4;
    float exposure = 0;
    RangedValue tonal_contrast{0, -50, 50, -0.5F, 0.5F};
    RangedValue color_density{0, -100, 100, -1, 1};
    RangedValue saturation{100, 0, 100, 0, 1};
    bool print_film_emulation = false;
    ORVT_PrintExposureModel print_model = ORVT_NormalPrintModel;
    ColorHead color_head;
    SplitToning toning;
};

struct Grain {
    struct Size {
        float width = 5200;
        float height = 3100;
        bool operator==(const Size&) const = default;
    };

    bool build = true;
    bool enabled = true;
    Size canvas_size;
    RangedValue scale{1, 1, 48, 1, 2.5F};
    BoundedValue amount{20};
    BoundedValue shadows{50};
    BoundedValue midtones{75};
    BoundedValue highlights{50};
    BoundedValue color{50};
    RangedValue resolution_factor{75, 100, 0, 0.1F, 16}; ///< more means finer: the bounds are reversed
    float cluster_size = 1.6F;
    float rotation = 1;
    bool is_colored = true;
    bool is_clustered = true;
    std::int32_t resolution_type = 0; ///< 0 negative film, 1 positive film
    std::int32_t type = 0;            ///< 0 film grain, 1 scan grain

    /// Same look: `enabled` doesn't count, and differences too small to see neither.
    bool operator==(const Grain&) const;
};

struct MaskView {
    bool mode = false;
    float level = 1;
    bool operator==(const MaskView&) const = default;
};

struct Halation {
    struct Exposure {
        RangedValue threshold{80, 0, 100, 0, 1};
        RangedValue low{0, 0, 100, 0, 0.95F};
        RangedValue high{80, 0, 100, 0.05F, 1};
    };
    bool build = true;
    bool enabled = false;
    float basic_size = 1080;
    MaskView mask_view;
    Exposure exposure;
    RangedValue local_diffusion{15, 0, 100, 0, 16};
    RangedValue hue{50, 0, 100, 0, 1};
    RangedValue power{40, 0, 100, -0.5F, 2};
    RangedValue smoothness{0, 0, 100, 0, 1};
    RangedValue blue_compensation{0, 0, 100, 0, 1};
    RangedValue global_diffusion{15, 0, 100, 0, 1.5F};
    RangedValue opacity{80, 0, 100, 0, 1};

    /// As for Grain; `mask_view` doesn't count either.
    bool operator==(const Halation&) const;
};

struct Bloom {
    struct EdgesMask {
        float edge_radius = 5;
        float edge_width = 4;
        float edge_strength = 2;
        RangedValue details_radius{50, 0, 100, 0, 1};
    };
    struct Thresholds {
        float upper_value = 80;
        float min = 0;
        float max = 100;
        bool operator==(const Thresholds&) const = default;
    };
    struct InverseMask {
        float edge_radius = 32;
        bool operator==(const InverseMask&) const = default;
    };
    struct Glow {
        Thresholds thresholds;
        RangedValue diffusion_amount{70, 0, 100, 0, 1};
        RangedValue brightness_amplify{50, 0, 100, 0, 1.1F};
        InverseMask inverse_mask;
    };
    bool build = true;
    bool enabled = false;
    float basic_size = 1080;
    MaskView mask_view;
    RangedValue lights_mask_level{100, 0, 100, 0, 1};
    EdgesMask edges_mask;
    Glow bloom;
    RangedValue falloff{30, 0, 100, 0, 1};
    RangedValue saturation{100, 0, 100, 0, 1};
    RangedValue impact{60, 0, 100, 0, 1};

    /// As for Grain.
    bool operator==(const Bloom&) const;
};

struct Position {
    std::array<float, 2> coord{};
    bool in_progress = false;
};

struct Vignette {
    bool build = true;
    bool enabled = false;
    MaskView mask_view;
    std::array<RangedValue, 2> gradient{{{50, 0, 100, 0, 1}, {100, 0, 100, 0, 1}}};
    RangedValue exposure{-0.25F, -2, 2, 0, 1}; ///< stops, used as they are
    Position position;
    RangedValue ratio{0, -100, 100, 0, 1};
    RangedValue opacity{100, 0, 100, 0, 1};
};

/// One kind of damage, such as dust.
struct PatchState {
    bool enabled = true;
    std::string name;
    std::string id;
    RangedValue amount{4, 0, 128, 0, 128};
    RangedValue negative_balance{0, 0, 100, 0, 1};
    RangedValue size_balance{50, 0, 100, 0, 1};
    RangedValue opacity{100, 0, 100, 0, 1};
    RangedValue scale{50, 0, 100, 0, 2};
    RangedValue chromaticity{100, 0, 100, 0, 1};

    // Not saved: what the kind itself fixes.
    float count_factor = 1;
    std::uint64_t reference_width = 3840;
    bool random_height = true;
    bool random_width = true;
    bool warp = true;
    bool rotation = true;
};

/// One entry for each kind of damage that the program knows.
std::vector<PatchState> defaultDamageTypes();

struct FilmDamage {
    bool build = true;
    bool enabled = false;
    std::int32_t period = 1;
    std::int32_t length = 120;
    bool period_jitter = true;
    bool amount_jitter = true;
    bool freeze = false;    ///< the same patches on every render
    std::uint32_t seed = 0; ///< of frozen ones: where they lie belongs to one image; 0 in looks for any
    RangedValue opacity{100, 0, 100, 0, 1};
    RangedValue chromaticity{100, 0, 100, 0, 1};
    RangedValue total_amount{0, -50, 50, 0.5F, 1.5F};
    std::vector<PatchState> damage_types = defaultDamageTypes();

    /// Unless this look was made for the image that had the other one before.
    void keepSeedOf(const FilmDamage& before) {
        if (seed == 0)
            seed = before.seed;
    }

    /// As for Grain; every damage type of this record needs its equal in the other one.
    bool operator==(const FilmDamage&) const;
};

/// A setting's drift along a film.
struct TimeCurve {
    RangedValue impact{10, 0, 100, 0, 1};
};

struct FilmBreath {
    bool build = false;
    bool enabled = false;
    std::int32_t period = 3;
    std::int32_t length = 24;
    TimeCurve exposure;
    TimeCurve contrast;
    TimeCurve color;
    RangedValue impact{100, 0, 100, 0, 1};
};

struct GateWeave {
    bool build = false;
    bool enabled = false;
    bool auto_zoom = true;
    std::int32_t period = 3;
    std::int32_t length = 24;
    float scale = 1;
    float translate_x = 0;
    float translate_y = 0;
    float angle = 0;
    TimeCurve translate_curve_x{{10, 0, 100, 0, 0.0025F}};
    TimeCurve translate_curve_y{{10, 0, 100, 0, 0.0025F}};
    TimeCurve rotate{{5, 0, 100, 0, 0.01F}};
    RangedValue impact{100, 0, 100, 0, 1};
};

/// The frame of the film around the picture.
struct Overscan {
    bool build = true;
    bool enabled = false;
    std::string id = "film_gates_academy_super_35mm_137";
    std::string gate_shape_id = "film_gate_neat_normal";
    RangedValue scale{0, 0, 100, 1, 2};
    RangedValue gate_defocus{0, 0, 100, 0, 25};
    RangedValue lens_zoom{100, 0, 100, 1, 0.5F};
    RangedValue offset_x{0, -100, 100, -0.5F, 0.5F};
    RangedValue offset_y{0, -100, 100, -0.5F, 0.5F};
    float exposure = 0; ///< stops
    bool static_gate = true;
    std::int32_t perforation_mode = 0; ///< 0 negative, 1 positive, 2 off
    std::int32_t film_orientation = 0; ///< 1: the film lies turned by a quarter
    bool flip = false;

    /// Same look: `enabled` doesn't count, and differences too small to see neither.
    bool operator==(const Overscan&) const;
};

struct FalseColors {
    bool build = true;
    bool enabled = false;
    bool scale_enabled = true;
};

struct ClippingColors {
    bool build = true;
    bool enabled = false;
    float low = 5.0F / 255; ///< not saved
    float high = 250.0F / 255;
};

struct Output {
    bool build = true;
    bool space_active = true;
    FalseColors false_colors;
    ClippingColors clipping_colors;
    RangedValue opacity{100, 0, 100, 0, 1};
};

/// Which stages an exported picture gets.
struct Export {
    struct Options {
        std::int32_t resolution = 0;
    };
    struct Enabled {
        bool grain = true;
        bool bloom = true;
        bool halation = true;
        bool vignette = true;
        bool auto_expand = true;
        bool film_breath = true;
        bool gate_weave = true;
        bool camera_profile = true;
        bool film_damage = true;
        bool film_compression = true;
        bool developer = true;
        bool overscan = true;
    };
    Options options;
    Enabled enabled;
};

} // namespace orvitone::states

namespace orvitone {

/// The complete processing state of one image.
struct State {
    bool enabled = true;
    states::Input input;
    states::FilmProfile film;
    states::Expand expand;
    states::Print print_options;
    states::Grain grain_options;
    states::Bloom bloom_options;
    states::Halation halation_options;
    states::Vignette vignette_options;
    states::FilmBreath film_breath;
    states::GateWeave gate_weave;
    states::Output output;
    states::Export export_options;
    states::FilmCompression film_compression;
    states::FilmDamage film_damage;
    states::Overscan overscan;

    /// Refers to an installed film profile, or to none if the store doesn't know the id.
    Error setFilmProfile(const std::string& id, platform::film::ProfileStorage& storage);

    /// Refers to a row of the output-media list.
    Error setPrintMedia(const std::string& id);
};

} // namespace orvitone
