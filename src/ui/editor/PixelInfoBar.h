#pragma once

#include "engine/EditManager.h"

#include <QLabel>
#include <array>

/// Lightness and the two colour axes, relative to daylight of 5000 K.
std::array<int, 3> labOfSrgb(int r, int g, int b);

/// Shows a colour as R, G, B and as L*, a*, b*; hidden while there is none.
class PixelInfoBar final : public QWidget {
    Q_OBJECT

public:
    explicit PixelInfoBar(QWidget* parent = nullptr);

    void showProbe(const PixelProbe& probe);

private:
    std::array<QLabel*, 6> m_values{};
};
