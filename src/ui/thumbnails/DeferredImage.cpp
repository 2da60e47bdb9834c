/*
 * Paints a picture with rounded corners, or a status text while there is none. Subclasses hand
 * their pixels to setImage, a pool thread converts them to the display's colour profile, and
 * finishConversion puts the result on show. Those that can't deliver at once call waitForTurn, and
 * the queue then tries startWork while the widget is in view, until it succeeds or the work is
 * dropped. Each request raises the work number, by which late results of earlier requests are
 * recognised and ignored.
 */
#include "ui/thumbnails/DeferredImage.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "imageio/IccTransform.h"
#include "imageio/PixelConversions.h"
#include "ui/thumbnails/DeferredImageQueue.h"

#include <QPainter>
#include <QThreadPool>

namespace {
/// Null when that fails.
QImage prepareForScreen(const cv::Mat& image) {
    try {
        IccProfileManager& profiles = IccProfileManager::instance();
        cv::Mat converted;
        const bool done = iccTransformParallel(image, profiles.defaultProfile(), converted,
                                               profiles.currentDisplayProfile());
        // If the colour transform reports failure, the picture is shown with its unconverted
        // colours rather than not at all. Only an exception leads to a null image.
        QImage display = mat_to_qimage(done && !converted.empty() ? converted : image);
        // It is stretched to the widget's size, whatever the screen.
        display.setDevicePixelRatio(1);
        return display;
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, LogCategory::ICC, "Error in ICC conversion:", error.what());
        return {};
    }
}
} // namespace

DeferredImage::DeferredImage(const Config& config, QWidget* parent)
    : QWidget(parent)
    , m_config(config)
    , m_status(tr("Loading")) {
    setFixedSize(config.width, config.height);
    m_subscriptions +=
        UIStateService::instance().displaySubject.subscribe([this](const std::string&) { reconvert(); });
}

DeferredImage::~DeferredImage() {
    // The queue holds plain pointers, so a waiting widget must leave it before it is gone.
    stopWaiting();
}

void DeferredImage::setImage(const cv::Mat& image, ErrorStatus status, const std::string& reason) {
    m_source = image;
    if (!image.empty()) {
        // The status is cleared before the screen version exists. Until finishConversion runs,
        // paintEvent still draws the previous picture, if there was one.
        m_status.clear();
        reconvert();
        return;
    }
    m_displayImage = {};
    m_status = status == ErrorStatus::NotFound     ? tr("Image not found")
               : status == ErrorStatus::LoadFailed ? tr("Error loading")
                                                   : tr("Loading");
    if (!reason.empty())
        m_status += QStringLiteral(": ") + QString::fromStdString(reason);
    update();
    Q_EMIT ready();
}

void DeferredImage::reconvert() {
    if (m_source.empty())
        return;
    // One conversion runs at a time. However many changes come meanwhile, they set one flag and
    // cost one more conversion, made from the newest source.
    if (m_converting)
        m_convertAgain = true;
    else
        startConversion();
}

void DeferredImage::startConversion() {
    m_converting = true;
    m_convertAgain = false;
    // The capture of `display` is evaluated on the pool thread, so the slow conversion happens
    // there and only finishConversion is posted. The copied cv::Mat shares its pixels and keeps
    // them alive, even if m_source is replaced meanwhile.
    QThreadPool::globalInstance()->start([this, image = m_source, owner = m_mailbox.address()] {
        if (owner.isInUse())
            owner.post([this, display = prepareForScreen(image)] { finishConversion(display); });
    });
}

void DeferredImage::finishConversion(const QImage& image) {
    m_converting = false;
    // The picture was taken away during the conversion. setImage has already shown the status and
    // emitted ready, so the late result is dropped.
    if (m_source.empty())
        return;
    if (m_convertAgain) {
        startConversion();
        return;
    }
    if (!image.isNull()) {
        m_displayImage = image;
        // One image pixel then covers one screen pixel: 300 columns at a ratio of 1.5 make a
        // widget 200 wide. After a failed conversion the size and the earlier picture stay, but
        // ready is emitted all the same.
        if (!m_config.keepSize)
            setFixedSize(static_cast<int>(m_source.cols / devicePixelRatioF()),
                         static_cast<int>(m_source.rows / devicePixelRatioF()));
    }
    update();
    Q_EMIT ready();
}

void DeferredImage::waitForTurn() {
    m_waiting = true;
    ++m_workNumber;
    DeferredImageQueue::instance().add(this);
}

void DeferredImage::stopWaiting() {
    if (std::exchange(m_waiting, false))
        DeferredImageQueue::instance().remove(this);
}

void DeferredImage::dropWork() {
    stopWaiting();
    ++m_workNumber;
}

std::function<void(const cv::Mat&)> DeferredImage::renderCallback() {
    // The work number is taken now, when the work begins, and compared when the result arrives.
    // Members are touched in the posted function alone, not in the thread that calls back. The
    // queue is served even after an empty result, since the end of this work may make room for
    // another.
    return [this, work = m_workNumber, owner = m_mailbox.address(),
            queue = DeferredImageQueue::instance().address()](const cv::Mat& rendered) {
        cv::Mat image;
        if (!rendered.empty())
            rgba_float_to_bgr8(image, rendered);
        owner.post([this, work, image] {
            if (work == m_workNumber && !image.empty())
                setImage(image);
        });
        queue.post([] { DeferredImageQueue::instance().serve(); });
    };
}

bool DeferredImage::isInView() const {
    // A hidden widget has an empty visible region and would never get its turn, so its parent is
    // asked instead.
    const QWidget* const place = isHidden() && parentWidget() ? parentWidget() : this;
    return !place->visibleRegion().isEmpty();
}

QSize DeferredImage::deviceSize(QSize size) const {
    const qreal ratio = devicePixelRatioF();
    return {static_cast<int>(size.width() * ratio), static_cast<int>(size.height() * ratio)};
}

void DeferredImage::setSelected(bool selected) {
    if (std::exchange(m_selected, selected) != selected)
        update();
}

void DeferredImage::setCropped(bool cropped) {
    if (std::exchange(m_cropped, cropped) != cropped)
        update();
}

void DeferredImage::paintEvent(QPaintEvent*) {
    // It has come into view.
    if (m_waiting)
        DeferredImageQueue::instance().serveSoon();

    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter.setPen(Qt::NoPen);
    QBrush brush(QColor(45, 45, 45));
    if (!m_displayImage.isNull()) {
        // As a brush the picture is cut off at the rounded corners. Its scale fits it to the
        // widget: 400 pixels on a width of 200 give 0.5.
        brush = QBrush(m_displayImage);
        brush.setTransform(QTransform::fromScale(static_cast<qreal>(width()) / m_displayImage.width(),
                                                 static_cast<qreal>(height()) / m_displayImage.height()));
    }
    painter.setBrush(brush);
    painter.drawRoundedRect(rect(), m_config.cornerRadius, m_config.cornerRadius);
    if (m_displayImage.isNull()) {
        painter.setPen(palette().color(foregroundRole()));
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, m_status);
    } else if (m_cropped)
        paintBadge(painter);
    if (m_selected)
        paintSelection(painter);
}

void DeferredImage::paintBadge(QPainter& painter) const {
    painter.setBrush(QColor(0, 0, 0, 140));
    painter.drawRoundedRect(1, height() - 27, 26, 26, 4, 4);
    painter.drawPixmap(QRect(4, height() - 24, 20, 20),
                       QPixmap(QStringLiteral(":/buttons/btnCropOffNormal.png")));
}

void DeferredImage::paintSelection(QPainter& painter) const {
    const qreal radius = m_config.cornerRadius;
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QColor(0, 0, 0, 100));
    // A pen of width 1 is centred on its path, so an inset of 0.5 fills just the outermost pixels
    // and 1.5 the ring inside them. The smaller radius keeps both rings parallel.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
    painter.setPen(Qt::white);
    painter.drawRoundedRect(QRectF(rect()).adjusted(1.5, 1.5, -1.5, -1.5), radius - 1, radius - 1);
}
