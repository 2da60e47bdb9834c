#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <vector>

// The small vectors, tables and filter weights with which the program sets up kernels.

namespace orvitone {

namespace math {
struct float2 {
    float x = 0, y = 0;
    bool operator==(const float2&) const = default;
};
struct float3 {
    float x = 0, y = 0, z = 0;
    bool operator==(const float3&) const = default;
};
struct float4 {
    float x = 0, y = 0, z = 0, w = 0;
    float operator[](std::size_t i) const { return std::array{x, y, z, w}.at(i); }
    bool operator==(const float4&) const = default;
};
} // namespace math

/// Rows of numbers, such as one histogram for each channel. Without rows until they are assigned.
class Table2D {
public:
    Table2D(std::size_t rows, std::size_t columns)
        : m_rowCount(rows)
        , m_columnCount(columns) {}
    Table2D& operator=(std::vector<std::vector<float>> rows);

    std::size_t rows() const { return m_rowCount; }
    std::size_t columns() const { return m_columnCount; }
    std::vector<float> get_row(std::size_t i) const {
        return i < m_rows.size() ? m_rows[i] : std::vector<float>{};
    }

private:
    std::size_t m_rowCount;
    std::size_t m_columnCount;
    std::vector<std::vector<float>> m_rows;
};

/// Scales a row so that its largest value becomes `top`; a row of zeros stays as it is.
void normalise_row(std::vector<float>& row, float top);

/// How many pixels around it an effect looks at for each pixel. Stored edits may hold any number, even one
/// that would keep the device busy for ever.
template <class Number>
Number limited_reach(Number pixels) {
    return pixels > 0 ? std::min(pixels, Number{1000}) : Number{0};
}

/// The normalised Gaussian of n weights.
void make_gaussian_weights(std::vector<float>& weights, int n, float sigma);

/// The normalised bell of a lens that resolves no details below x pixels; a single 1 for x = 0.
void make_deresolution_weights(std::vector<float>& weights, float x);

/// Takes away the zeros at both ends, which would only cost time.
void trim_weights(std::vector<float>& weights);

/// Where a setting with value, min and max lies on the way between these. Stored edits may hold equal ones.
template <class Ranged>
constexpr float share_of_range(const Ranged& setting) {
    return setting.min == setting.max ? 0 : (setting.value - setting.min) / (setting.max - setting.min);
}

// How some effects map it.
template <class Ranged>
float normalised_plus_min(const Ranged& setting) {
    return share_of_range(setting) + setting.min;
}
template <class Ranged>
float mirrored_half_range(const Ranged& setting) {
    return (1 - share_of_range(setting)) * 0.5f + 0.5f;
}
template <class Ranged>
float grain_response(const Ranged& setting) {
    const float u = normalised_plus_min(setting);
    return 0.68f * u + 0.12f * u * u + 0.2f;
}

} // namespace orvitone
