#include "ui/browser/ThumbnailCaptions.h"

#include <QPainter>

namespace {
constexpr int lines = 3;
}

ThumbnailCaptions::ThumbnailCaptions(QWidget* parent)
    : QWidget(parent) {}

void ThumbnailCaptions::setFile(const QString& name, const QString& date) {
    m_name = name;
    m_date = date;
    update();
}

void ThumbnailCaptions::setPicture(const QString& dimensions, const QString& film) {
    m_dimensions = dimensions;
    m_film = film;
    update();
}

void ThumbnailCaptions::setSelected(bool selected) {
    m_selected = selected;
    update();
}

void ThumbnailCaptions::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const auto draw = [&](int line, Qt::Alignment side, const QColor& color, const QString& text) {
        const QRect place(0, line * height() / lines, width(), height() / lines);
        painter.setPen(color);
        painter.drawText(place, side | Qt::AlignVCenter,
                         fontMetrics().elidedText(text, Qt::ElideMiddle, width()));
    };
    const QColor& detailColor = m_selected ? m_selectedDetailColor : m_detailColor;
    draw(0, Qt::AlignLeft, m_selected ? m_selectedNameColor : m_nameColor, m_name);
    draw(1, Qt::AlignLeft, detailColor, m_date);
    draw(1, Qt::AlignRight, detailColor, m_dimensions);
    draw(2, Qt::AlignLeft, m_selected ? m_selectedFilmColor : m_filmColor, m_film);
}
