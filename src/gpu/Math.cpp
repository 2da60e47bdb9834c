/*
 * Works out numbers on the host before a kernel runs: table rows, rows scaled to a given peak, and
 * one-dimensional filter weights. Both weight makers clear the vector they are given, fill it
 * symmetrically around a centre and end in the same division, so that a filter keeps the overall
 * brightness.
 */
#include "gpu/Math.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace orvitone {

Table2D& Table2D::operator=(std::vector<std::vector<float>> rows) {
    m_rows = std::move(rows);
    // Without rows the sizes given to the constructor stay. Otherwise the first row sets the
    // column count for the whole table.
    if (!m_rows.empty()) {
        m_rowCount = m_rows.size();
        m_columnCount = m_rows.front().size();
    }
    return *this;
}

void normalise_row(std::vector<float>& row, float top) {
    const float highest = row.empty() ? 0 : *std::ranges::max_element(row);
    if (highest != 0)
        for (float& value : row)
            value = top * value / highest;
}

static void divideBySum(std::vector<float>& weights) {
    const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
    for (float& weight : weights)
        weight /= sum;
}

void make_gaussian_weights(std::vector<float>& weights, int n, float sigma) {
    weights.clear();
    for (int j = 0; j < n; ++j) {
        // The peak sits at index n / 2, so only an odd n gives a symmetric bell: n = 5 yields
        // distances -2 to 2, n = 4 yields -2 to 1.
        const float distance = static_cast<float>(j - n / 2) / sigma;
        weights.push_back(std::exp(-0.5f * distance * distance));
    }
    divideBySum(weights);
}

void make_deresolution_weights(std::vector<float>& weights, float x) {
    weights.clear();
    if (x == 0) {
        weights = {1};
        return;
    }
    const int reach = (std::max(static_cast<int>(std::ceil(1.5f * x)), 4) + 1) / 2;
    // This makes half odd in either case. For x = 2, reach is 2 and half is 7, which gives 15
    // weights, of which only the five for d = -2 to 2 are above zero.
    const int half = reach + (reach % 2 == 0 ? 5 : 4);
    for (int d = -half; d <= half; ++d) {
        const float e = std::abs(static_cast<float>(d) / x);
        // The centre is higher than that of a quadratic spline: the look of the grain depends on it.
        if (e <= 0.5f)
            weights.push_back(4.0f / 3 - e * e);
        else
            weights.push_back(e < 1.5f ? 0.5f * (e - 1.5f) * (e - 1.5f) : 0);
    }
    divideBySum(weights);
}

void trim_weights(std::vector<float>& weights) {
    // Zeros go in pairs, one from each end, so the centre stays in the middle.
    while (weights.size() > 2 && weights.front() == 0 && weights.back() == 0) {
        weights.pop_back();
        weights.erase(weights.begin());
    }
}

} // namespace orvitone
