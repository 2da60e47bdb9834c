#pragma once

#include "gpu/Kernel.h"
#include "gpu/StreamSpace.h"

namespace orvitone {

enum ORVITONE_LumaType_t {
    ORVITONE_LUMA_TYPE_YCbCr = 0,
    ORVITONE_LUMA_TYPE_YUV = 1,
    ORVITONE_LUMA_TYPE_Mean = 2
};

/// Counts how often red, green, blue and luma of a texture have each of 256 levels. White doesn't count.
class HistogramImage : public Function {
public:
    struct Options {
        bool clip = false; ///< clears this many levels, also fractions of them, at both ends
        float clip_low = 1;
        float clip_high = 1;
        struct {
            bool enabled = false;
            StreamSpace space;
            ORVT_TransformDirection direction = ORVT_Forward;
        } transform; ///< of the colours before they are counted
        ORVITONE_LumaType_t luma_type = ORVITONE_LUMA_TYPE_YCbCr;
    };

    HistogramImage(CommandQueue queue, TexturePointer source, const Options& options,
                   bool wait_until_completed = false, const std::string& library_path = {});

    const TexturePointer& get_source() const { return m_source; }
    void set_source(const TexturePointer& source) { m_source = source; }

    /// Returns when the histogram is there.
    void process();
    /// A row for each of red, green, blue and luma.
    const Table2D& get_histogram() const { return m_histogram; }

private:
    Options m_options;
    TexturePointer m_source;
    Table2D m_histogram{4, 256};
};

} // namespace orvitone
