#include "ui/crop/CropEditor.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "imageio/IccTransform.h"
#include "imageio/ImageTransforms.h"
#include "imageio/PixelConversions.h"
#include "ui/kit/ImageCursor.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>
#include <cmath>
#include <opencv2/imgproc.hpp>

namespace {
constexpr int margin = 40;
constexpr double minFraction = 0.01;
constexpr double markLength = 14;

bool isShiftHeld() {
    return CommandManager::instance().pressedModifiers().testFlag(HotkeyModifier::Shift);
}

/// Whatever the frame is, the picture can be cut to this.
CropParams usable(const CropParams& crop) {
    const double x = std::clamp(crop.x, 0.0, 1 - minFraction);
    const double y = std::clamp(crop.y, 0.0, 1 - minFraction);
    return {x, y, std::clamp(crop.w, minFraction, 1 - x), std::clamp(crop.h, minFraction, 1 - y)};
}

CropSettings withoutCrop(CropSettings settings) {
    settings.crop = {};
    return settings;
}

bool canBeApplied(const PerspectiveParams& perspective) {
    CropSettings settings;
    settings.perspective = perspective;
    try {
        applyAllTransforms(cv::Mat::zeros(100, 100, CV_8U), settings, false);
        return true;
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, LogCategory::Tools, "Unusable perspective:", error.what());
        return false;
    }
}

QPen squarePen(QColor color, double width) {
    return {color, width, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin};
}
} // namespace

CropEditor::CropEditor(QWidget* parent)
    : QWidget(parent)
    , m_cursors{imageCursor("cursorRotate", Qt::ArrowCursor),
                imageCursor("cursorHand", Qt::ArrowCursor),
                imageCursor("cursorResizeWidth", Qt::ArrowCursor),
                imageCursor("cursorResizeHeight", Qt::ArrowCursor),
                imageCursor("cursorResizeA", Qt::ArrowCursor),
                imageCursor("cursorResizeB", Qt::ArrowCursor)} {
    setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
}

void CropEditor::setImage(const cv::Mat& source, IccProfile profile) {
    m_source = source;
    m_profile = std::move(profile);
    m_preview.release();
    fit();
    takeFrame();
}

void CropEditor::setCropSettings(const CropSettings& settings) {
    m_settings = settings;
    m_settings.crop = usable(settings.crop);
    // The file's own edit may be damaged; the user can go on from here.
    if (!canBeApplied(settings.perspective))
        m_settings.perspective = {};
    showSettings();
}

void CropEditor::showSettings() {
    if (hasImage())
        m_settings = withChosenProportion(m_settings, m_source.size());
    fit();
    takeFrame();
}

cv::Size CropEditor::turnedSize() const {
    return rotatedSize(m_source.size(), m_settings.rotation, m_settings.expand);
}

QRectF CropEditor::imagePlace() const {
    const cv::Size size = turnedSize();
    return {m_offset, QSizeF(size.width, size.height) * m_scale};
}

double CropEditor::scaleToFit(cv::Size size) const {
    const QSizeF area = rect().marginsRemoved({margin, margin, margin, margin}).size();
    return area.isEmpty() ? 1 : std::min(area.width() / size.width, area.height() / size.height);
}

void CropEditor::fit() {
    m_picture = {};
    update();
    if (!hasImage())
        return;
    m_scale = scaleToFit(turnedSize());
    m_offset = {};
    const bool hasArea = width() > 2 * margin && height() > 2 * margin;
    if (hasArea)
        m_offset = QRectF(rect()).center() - imagePlace().center();
}

void CropEditor::takeFrame() {
    const QRectF place = imagePlace();
    const CropParams& crop = m_settings.crop;
    m_frame = {place.left() + crop.x * place.width(), place.top() + crop.y * place.height(),
               crop.w * place.width(), crop.h * place.height()};
}

void CropEditor::storeFrame() {
    const QRectF place = imagePlace();
    if (!place.isEmpty())
        m_settings.crop = usable({(m_frame.left() - place.left()) / place.width(),
                                  (m_frame.top() - place.top()) / place.height(),
                                  m_frame.width() / place.width(), m_frame.height() / place.height()});
}

void CropEditor::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && hasImage())
        m_drag = {cropZoneAt(m_frame, event->position()), event->position(), m_offset, m_settings, m_frame};
}

void CropEditor::mouseMoveEvent(QMouseEvent* event) {
    const QPointF place = event->position();
    switch (m_drag.zone.part) {
    case CropZone::Nothing:
        return showCursor(place);
    case CropZone::Edges:
        dragFrame(place - m_drag.place);
        break;
    case CropZone::Inside:
        m_offset = m_drag.offset + place - m_drag.place;
        break;
    case CropZone::Outside:
        turn(place);
        break;
    }
    storeFrame();
    update();
}

void CropEditor::dragFrame(QPointF way) {
    const bool symmetric = isShiftHeld();
    const bool isFree = m_settings.proportion_x <= 0 || m_settings.proportion_y <= 0;
    m_frame = dragEdges(m_drag.frame, m_drag.zone, way, symmetric);
    if (!isFree)
        m_frame =
            withProportion(m_frame, static_cast<double>(m_settings.proportion_x) / m_settings.proportion_y,
                           m_drag.zone, symmetric);
    else if (!symmetric)
        m_frame = withMinimumSize(m_frame);
    m_frame = keptWithin(m_frame, imagePlace());
}

void CropEditor::turn(QPointF to) {
    const auto angleOf = [middle = QPointF(width(), height()) / 2](QPointF place) {
        return std::atan2(place.y() - middle.y(), place.x() - middle.x()) * 180 / M_PI;
    };
    const double rotation = m_drag.start.rotation + angleOf(m_drag.place) - angleOf(to);
    // The frame lies as the picture does: past half a quarter turn it turns along.
    const int turns = (quarterTurns(m_drag.start.rotation) - quarterTurns(rotation)) & 3;
    m_settings = turnedClockwise(m_drag.start, turns);
    fit();
    takeFrame();
    m_settings.rotation = rotation;
    fit();
}

void CropEditor::mouseReleaseEvent(QMouseEvent* event) {
    if (std::exchange(m_drag, {}).zone.part == CropZone::Nothing)
        return;
    Q_EMIT settingsChanged(m_settings);
    showCursor(event->position());
}

void CropEditor::showCursor(QPointF place) {
    enum { Rotate, Hand, Width, Height, DiagonalA, DiagonalB };
    const CropZone zone = cropZoneAt(m_frame, place);
    int cursor = zone.part == CropZone::Inside ? Hand : Rotate;
    if (zone.part == CropZone::Edges)
        cursor = zone.y == 0 ? Width : zone.x == 0 ? Height : zone.x == zone.y ? DiagonalB : DiagonalA;
    setCursor(m_cursors.at(static_cast<std::size_t>(cursor)));
}

void CropEditor::takeKeyboard() {
    // For Shift. What is typed into the fields of the panel may have opened this editor, and goes on.
    if (!QApplication::focusWidget())
        setFocus();
}

void CropEditor::showEvent(QShowEvent*) {
    takeKeyboard();
}

void CropEditor::enterEvent(QEnterEvent*) {
    takeKeyboard();
}

void CropEditor::keyPressEvent(QKeyEvent* event) {
    update(); // Shift shows the middle
    QWidget::keyPressEvent(event);
}

void CropEditor::keyReleaseEvent(QKeyEvent* event) {
    update();
    QWidget::keyReleaseEvent(event);
}

void CropEditor::resizeEvent(QResizeEvent*) {
    m_preview.release();
    fit();
    takeFrame();
}

const cv::Mat& CropEditor::preview() {
    if (!m_preview.empty())
        return m_preview;
    // A quarter turn may leave more room for it.
    const cv::Size size = m_source.size();
    const double scale =
        std::max(scaleToFit(size), scaleToFit({size.height, size.width})) * devicePixelRatioF();
    // Whole numbers are several times faster.
    const int divisor = std::clamp(static_cast<int>(1 / scale), 1, std::min(size.width, size.height));
    cv::resize(m_source, m_preview, size / divisor, 0, 0, cv::INTER_AREA);
    if (m_preview.depth() == CV_16U)
        m_preview.convertTo(m_preview, CV_8U, 1 / 257.0);
    cv::Mat shown;
    if (iccTransformParallel(m_preview, m_profile, shown,
                             IccProfileManager::instance().currentDisplayProfile()))
        m_preview = shown;
    return m_preview;
}

QImage CropEditor::makePicture() {
    const double scale = m_scale * devicePixelRatioF();
    const cv::Size size(std::max(1, cvRound(m_source.cols * scale)),
                        std::max(1, cvRound(m_source.rows * scale)));
    cv::Mat picture;
    cv::resize(preview(), picture, size, 0, 0, cv::INTER_LINEAR);
    QImage image = mat_to_qimage(applyAllTransforms(picture, withoutCrop(m_settings), false));
    image.setDevicePixelRatio(devicePixelRatioF());
    return image;
}

void CropEditor::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    if (!hasImage())
        return;
    if (m_picture.isNull())
        m_picture = makePicture();
    painter.drawImage(m_offset, m_picture);

    painter.setRenderHint(QPainter::Antialiasing);
    QPainterPath outside;
    outside.addRect(rect());
    outside.addRect(m_frame);
    painter.fillPath(outside, QColor(0, 0, 0, 128));
    paintFrame(painter);
}

void CropEditor::paintFrame(QPainter& painter) const {
    const double pixel = 1 / devicePixelRatioF();
    // Lines between two pixels would be blurred.
    const auto onPixel = [pixel](QPointF place) { return QPointF((place / pixel).toPoint()) * pixel; };
    const QRectF frame(onPixel(m_frame.topLeft()), onPixel(m_frame.bottomRight()));
    const auto sharp = [pixel](double place) { return (std::floor(place / pixel) + 0.5) * pixel; };
    painter.setPen(squarePen(Qt::white, 2 * pixel));
    painter.drawRect(frame);

    constexpr std::array gridParts{3, 9};
    const auto grid = static_cast<std::size_t>(uiState().editor.crop.grid);
    const int parts = grid < gridParts.size() ? gridParts[grid] : 1;
    painter.setPen(QPen(QColor(255, 255, 255, 200), pixel));
    for (int i = 1; i < parts; ++i) {
        const double x = sharp(frame.left() + i * frame.width() / parts);
        const double y = sharp(frame.top() + i * frame.height() / parts);
        painter.drawLine(QLineF(x, frame.top(), x, frame.bottom()));
        painter.drawLine(QLineF(frame.left(), y, frame.right(), y));
    }

    const QPointF middle = frame.center();
    const auto drawAlong = [&](QPointF place, QPointF from, QPointF to) {
        painter.drawLine(place + from, place + to);
    };
    for (const int side : {-1, 1}) {
        const double x = side < 0 ? frame.left() : frame.right();
        const double y = side < 0 ? frame.top() : frame.bottom();
        painter.setPen(squarePen(Qt::white, 4));
        for (const QPointF corner : {QPointF(x, frame.top()), QPointF(x, frame.bottom())}) {
            drawAlong(corner, {}, {-side * markLength, 0});
            drawAlong(corner, {}, {0, corner.y() < middle.y() ? markLength : -markLength});
        }
        constexpr double halfEdgeMark = 5.6;
        painter.setPen(QPen(Qt::white, 3));
        drawAlong({x, middle.y()}, {0, -halfEdgeMark}, {0, halfEdgeMark});
        drawAlong({middle.x(), y}, {-halfEdgeMark, 0}, {halfEdgeMark, 0});
    }
    if (!isShiftHeld())
        return;
    painter.setPen(QPen(QColor(255, 255, 255, 220), 1.5));
    drawAlong(middle, {-markLength, 0}, {markLength, 0});
    drawAlong(middle, {0, -markLength}, {0, markLength});
}

void CropEditor::reset(void (*change)(CropSettings& settings, cv::Size source)) {
    change(m_settings, m_source.size());
    showSettings();
    Q_EMIT settingsChanged(m_settings);
}

MenuEntry CropEditor::gridEntry(const QString& title, int grid) {
    return {.action =
                [this, grid] {
                    UIStateService::instance().store([grid](UIState& ui) { ui.editor.crop.grid = grid; });
                    update();
                },
            .title = title,
            .checked = uiState().editor.crop.grid == grid};
}

void CropEditor::contextMenuEvent(QContextMenuEvent* event) {
    const auto resetEntry = [this](const QString& title, void (*change)(CropSettings&, cv::Size)) {
        return MenuEntry{.action = [this, change] { reset(change); }, .title = title, .enabled = hasImage()};
    };
    popupContextMenu(this, event->globalPos(),
                     {gridEntry(tr("Grid 3x3"), 0), gridEntry(tr("Grid 9x9"), 1), gridEntry(tr("No Grid"), 2),
                      MenuEntry(),
                      resetEntry(tr("Reset Crop Frame"),
                                 [](CropSettings& settings, cv::Size source) {
                                     settings.crop = {};
                                     source = quarterTurnedSize(source, settings.rotation);
                                     settings.proportion_x = static_cast<float>(source.width);
                                     settings.proportion_y = static_cast<float>(source.height);
                                 }),
                      resetEntry(tr("Reset Rotation"),
                                 [](CropSettings& settings, cv::Size) {
                                     settings = turnedClockwise(settings, quarterTurns(settings.rotation));
                                     settings.rotation = 0;
                                 }),
                      resetEntry(tr("Reset Perspective"),
                                 [](CropSettings& settings, cv::Size) { settings.perspective = {}; })});
}
