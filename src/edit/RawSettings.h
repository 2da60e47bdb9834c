#pragma once

#include "states/RangedValue.h"

#include <string>

struct ToneSettings {
    orvitone::states::RangedValue exposure{0, -100, 100};
    orvitone::states::RangedValue contrast{0, -100, 100};
    orvitone::states::RangedValue shadows{0, -100, 100};
    orvitone::states::RangedValue highlights{0, -100, 100};

    bool operator==(const ToneSettings&) const = default;
};

/// Settings of the platform's own RAW decoder.
struct AppleRawSettings {
    std::string white_balance = "camera"; ///< or "custom"
    ToneSettings tone;
    float ci_temperature = 5000;
    float ci_tint = 0;
    float ci_exposure = 0;
    float ci_shadow_bias = 0;
    float ci_boost = 1;
    float ci_contrast = 0;
    float ci_local_tone_map = 1;
    float ci_sharpness = 0;

    bool operator==(const AppleRawSettings&) const = default;
};

/// Settings of the program's RAW decoder.
struct OrvRawSettings {
    std::string white_balance = "camera"; ///< or "auto", "custom"
    orvitone::states::RangedValue gain{0, 0, 3};
    orvitone::states::RangedValue gain_preserve_hl{0, 0, 100};
    ToneSettings tone;
    bool auto_bright = true;
    orvitone::states::RangedValue brightness{1, 0.25F, 4};
    orvitone::states::RangedValue wb_warmth{0, -100, 100};
    orvitone::states::RangedValue wb_tint{0, -100, 100};

    bool operator==(const OrvRawSettings&) const = default;
};

/// The colour profile in which a picture is read.
struct SourceSettings {
    std::string icc_profile;   ///< its name; empty: not known before the file is read
    std::string icc_hash = {}; ///< of its bytes, when it was chosen and isn't built in
    bool from_file = false;    ///< nobody chose it: another one follows when the file gets another

    bool operator==(const SourceSettings&) const = default;
};
