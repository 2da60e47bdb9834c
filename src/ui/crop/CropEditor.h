#pragma once

#include "commands/Menu.h"
#include "edit/CropSettings.h"
#include "imageio/IccProfiles.h"
#include "ui/crop/CropFrame.h"

#include <QCursor>
#include <QImage>
#include <QWidget>
#include <array>
#include <opencv2/core.hpp>

/// Crops, turns and straightens a picture under the mouse: edges and corners of the frame resize it, inside
/// of it the picture slides, outside it turns.
class CropEditor final : public QWidget {
    Q_OBJECT

public:
    explicit CropEditor(QWidget* parent = nullptr);

    /// As decoded, with the colours of that profile. Shares the pixels.
    void setImage(const cv::Mat& source, IccProfile profile);
    bool hasImage() const { return !m_source.empty(); }
    void setCropSettings(const CropSettings& settings);
    const CropSettings& cropSettings() const { return m_settings; }

Q_SIGNALS:
    /// At the end of a drag, or after a choice in the menu.
    void settingsChanged(const CropSettings& settings);

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void enterEvent(QEnterEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    struct Drag {
        CropZone zone;
        QPointF place;
        QPointF offset;
        CropSettings start;
        QRectF frame;
    };

    cv::Size turnedSize() const;
    QRectF imagePlace() const;
    double scaleToFit(cv::Size size) const;
    void fit();
    void takeFrame();
    void storeFrame();
    void showSettings();

    void dragFrame(QPointF way);
    void turn(QPointF to);
    void takeKeyboard();
    void showCursor(QPointF place);

    const cv::Mat& preview();
    QImage makePicture();
    void paintFrame(QPainter& painter) const;

    void reset(void (*change)(CropSettings& settings, cv::Size source));
    MenuEntry gridEntry(const QString& title, int grid);

    // Fractions of the crop refer to the picture after rotation and perspective.
    cv::Mat m_source;
    IccProfile m_profile;
    CropSettings m_settings;
    double m_scale = 1; ///< pixels of the widget for one of the turned picture
    QPointF m_offset;   ///< of the turned picture
    QRectF m_frame;
    Drag m_drag;

    cv::Mat m_preview; ///< for the display, not much larger than it is shown; empty until it is needed
    QImage m_picture;  ///< the turned picture as painted; null until it is needed
    const std::array<QCursor, 6> m_cursors;
};
