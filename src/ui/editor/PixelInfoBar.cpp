/*
 * Converts an sRGB colour to Lab and shows both as six small labels in a row. showProbe fills the
 * labels and shows the bar for a valid probe, and hides it otherwise. The labels have fixed
 * widths, so the row keeps still while the numbers change.
 */
#include "ui/editor/PixelInfoBar.h"

#include <QHBoxLayout>
#include <cmath>

// Undoes the sRGB curve, turns the linear values into XYZ and takes the Lab values from these.
// White has linear values of 1, each XYZ share comes to 1, and the result is 100, 0, 0. Black
// gives 0, 0, 0.
std::array<int, 3> labOfSrgb(int r, int g, int b) {
    const auto linear = [](int value) {
        const double x = value / 255.0;
        return x <= 0.04045 ? x / 12.92 : std::pow((x + 0.055) / 1.055, 2.4);
    };
    // The cube root gets too steep near zero, so dark values follow a straight line instead.
    const auto response = [](double t) { return t > 0.008856 ? std::cbrt(t) : 7.787 * t + 16.0 / 116; };
    const double red = linear(r);
    const double green = linear(g);
    const double blue = linear(b);
    // Dividing by the white point makes x, y and z equal for greys, which leaves both colour axes
    // at 0. The sum for y needs no division, as its factors add up to 1.
    const double x = response((0.4360747 * red + 0.3850649 * green + 0.1430804 * blue) / 0.96422);
    const double y = response(0.2225045 * red + 0.7168786 * green + 0.0606169 * blue);
    const double z = response((0.0139322 * red + 0.0971045 * green + 0.7141733 * blue) / 0.82521);
    const auto round = [](double value) { return static_cast<int>(std::lround(value)); };
    return {round(116 * y - 16), round(500 * (x - y)), round(200 * (y - z))};
}

PixelInfoBar::PixelInfoBar(QWidget* parent)
    : QWidget(parent) {
    constexpr struct {
        const char* name;
        const char* color;
        // The text that the label's fixed width is measured with.
        const char* widest;
        int gap;
    } channels[] = {{"R", "255,71,28", "255", 3},    {"G", "0,163,42", "255", 3},
                    {"B", "31,129,255", "255", 4},   {"L", "220,220,220", "100", 3},
                    {"a", "220,220,220", "-128", 3}, {"b", "220,220,220", "-128", 0}};
    // As the style sheet will have it.
    QFont font(QStringLiteral("Roboto"));
    font.setPixelSize(13);
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    // Labels and channels go together by index; showProbe has to fill them in the same order.
    for (std::size_t i = 0; i < m_values.size(); ++i) {
        const auto& channel = channels[i];
        auto* const name = new QLabel(QLatin1String(channel.name));
        m_values[i] = new QLabel;
        for (QLabel* label : {name, m_values[i]})
            label->setStyleSheet(
                QStringLiteral("color:rgb(%1); background:transparent;").arg(QLatin1String(channel.color)));
        m_values[i]->setFixedWidth(QFontMetrics(font).horizontalAdvance(QLatin1String(channel.widest)) + 2);
        layout->addWidget(name);
        layout->addSpacing(2);
        layout->addWidget(m_values[i]);
        layout->addSpacing(channel.gap);
    }
    // Stays hidden until the first valid probe.
    hide();
}

void PixelInfoBar::showProbe(const PixelProbe& probe) {
    // An invalid probe leaves the old numbers in place, unseen, since the bar is hidden below.
    if (probe.valid) {
        const auto [lightness, a, b] = labOfSrgb(probe.r, probe.g, probe.b);
        const std::array values{probe.r, probe.g, probe.b, lightness, a, b};
        for (std::size_t i = 0; i < values.size(); ++i)
            m_values[i]->setNum(values[i]);
    }
    setVisible(probe.valid);
}
