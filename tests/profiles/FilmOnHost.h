/*
 * Recomputes a film's look without the GPU, from the lookup tables in its profile. The constructor
 * decodes the tables once, and each call then takes one color through the whole sequence.
 */
#pragma once

#include "film/ProfileFile.h"

#include <algorithm>
#include <cmath>
#include <opencv2/imgcodecs.hpp>

/// What the film stage's kernels do with an installed film, computed on the host: normalising, compression,
/// the mix of exposures by push or pull, and decompression. Colors are sRGB in blue, green, red.
class FilmOnHost {
public:
    explicit FilmOnHost(const std::string& path) {
        for (const std::string& table : orvitone::readProfileTables(path, {}, orvitone::profilePayloadKey()))
            m_tables.push_back(
                cv::imdecode(std::vector<uchar>(table.begin(), table.end()), cv::IMREAD_UNCHANGED));
        // A table has tiles * levels rows with levels = tiles², so its rows are the cube of the
        // tiles: 512 rows mean 8 tiles and 64 levels. Rounding absorbs the error of the cube root.
        // The first table's size is used for all of them.
        m_tiles = static_cast<int>(std::lround(std::cbrt(m_tables.at(0).rows)));
    }

    cv::Vec3d operator()(cv::Vec3d color, double push = 0) const {
        for (int i = 0; i < 3; ++i)
            color[i] = 0.9 * normalized(color[i]) + 0.1;
        // Without a push the weight is 0 and table 1 counts alone. At 1 it is 0.865 and at 2
        // nearly 1, where table 2 takes over, or table 0 for a pull.
        const double weight = 1 - std::exp(-2 * push * push);
        color = (1 - weight) * sample(m_tables.at(1), color) +
                weight * sample(m_tables.at(push > 0 ? 2 : 0), color);
        for (int i = 0; i < 3; ++i)
            color[i] = ((-0.4416 * color[i] + 0.9426) * color[i] + 0.4978) * color[i] - 0.0003523;
        return color;
    }

private:
    static double normalized(double x) {
        // Undoes the camera curve to get linear light, then applies the sRGB curve: 0.5 becomes
        // 0.2596 and then 0.5465.
        const double light = x < 0.081 ? x / 4.5 : std::pow((x + 0.099) / 1.099, 1 / 0.45);
        return light <= 0.0031308 ? 12.92 * light : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
    }

    /// Trilinear, with entry i at (i + 0.5) / n.
    cv::Vec3d sample(const cv::Mat_<cv::Vec3w>& table, const cv::Vec3d& color) const {
        const int levels = m_tiles * m_tiles;
        int low[3];
        double part[3];
        for (int i = 0; i < 3; ++i) {
            const double place = std::clamp(color[i] * levels - 0.5, 0.0, levels - 1.0);
            // Stops one short of the last entry so that low + 1 exists. With 64 levels, color 1
            // gives place 63, low 62 and part 1.
            low[i] = std::min(static_cast<int>(place), levels - 2);
            part[i] = place - low[i];
        }
        cv::Vec3d sum;
        for (int corner = 0; corner < 8; ++corner) {
            int at[3];
            double weight = 1;
            for (int i = 0; i < 3; ++i) {
                // Bit i of the corner number picks the lower or upper neighbour on axis i, so the
                // eight numbers cover each combination once.
                const int upper = corner >> i & 1;
                at[i] = low[i] + upper;
                weight *= upper ? part[i] : 1 - part[i];
            }
            const auto [b, g, r] = at;
            // Blue selects the tile, green the row and red the column within it. With 8 tiles,
            // blue 10 is the tile in row 1, column 2, which starts at (64, 128).
            sum += weight / 65535 * cv::Vec3d(table(b / m_tiles * levels + g, b % m_tiles * levels + r));
        }
        return sum;
    }

    std::vector<cv::Mat_<cv::Vec3w>> m_tables;
    int m_tiles = 0;
};
