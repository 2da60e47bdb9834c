#pragma once

#include <QColor>
#include <QWidget>

/// The lines below a thumbnail. One widget paints them all, since a grid changes hundreds of them at once;
/// the style sheet gives it the colours.
class ThumbnailCaptions : public QWidget {
    Q_OBJECT
    Q_PROPERTY(QColor nameColor MEMBER m_nameColor)
    Q_PROPERTY(QColor selectedNameColor MEMBER m_selectedNameColor)
    Q_PROPERTY(QColor detailColor MEMBER m_detailColor)
    Q_PROPERTY(QColor selectedDetailColor MEMBER m_selectedDetailColor)
    Q_PROPERTY(QColor filmColor MEMBER m_filmColor)
    Q_PROPERTY(QColor selectedFilmColor MEMBER m_selectedFilmColor)

public:
    explicit ThumbnailCaptions(QWidget* parent);

    void setFile(const QString& name, const QString& date);
    void setPicture(const QString& dimensions, const QString& film);
    void setSelected(bool selected);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QString m_name;
    QString m_date;
    QString m_dimensions;
    QString m_film;
    bool m_selected = false;
    QColor m_nameColor;
    QColor m_selectedNameColor;
    QColor m_detailColor;
    QColor m_selectedDetailColor;
    QColor m_filmColor;
    QColor m_selectedFilmColor;
};
