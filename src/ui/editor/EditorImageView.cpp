/*
 * Draws the active image in two layers, the whole picture below and the renderer's visible part
 * above, and turns mouse, wheel, pinch and keys into movements of m_view. Input that moves the
 * view ends in onViewMoved, which repaints, stores the new part with the renderer and lets a timer
 * ask for its rendering. Pictures come back through the EditManager's subjects into m_viewport and
 * m_fullframe, from which viewportLayer and fullframeLayer choose for painting and for the pixel
 * probe. A new source has to pass through onSource, which gives m_view the picture size that all
 * placing rests on.
 */
#include "ui/editor/EditorImageView.h"

#include "commands/MenuDefinitions.h"
#include "ui/kit/ImageCursor.h"

#include <QGestureEvent>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QPainter>
#include <cmath>

namespace {
constexpr int renderDelayMs = 500;
constexpr int animationStepMs = 16;

// The numbers are shared with the UI state's zoomMode, which is a plain int. The toolbar writes
// and compares them as 1 and 2, so they must not be renumbered.
enum ZoomMode { Fit = 1, ActualSize, Free };

/// The mean of the pixel and its neighbours to the left and above.
PixelProbe measure(const QImage& image, QPoint pixel) {
    // Outside the image the probe stays invalid. This check also ensures that at least the pixel
    // itself is counted below, so the mean never divides by zero.
    if (!image.valid(pixel))
        return {};
    int red = 0;
    int green = 0;
    int blue = 0;
    int count = 0;
    // At the left or upper edge the missing neighbours are left out of the count: the corner pixel
    // (0, 0) is measured alone, (5, 0) with one neighbour.
    for (const QPoint distance : {QPoint(0, 0), QPoint(1, 0), QPoint(0, 1), QPoint(1, 1)})
        if (const QPoint measured = pixel - distance; image.valid(measured)) {
            const QRgb color = image.pixel(measured);
            red += qRed(color);
            green += qGreen(color);
            blue += qBlue(color);
            ++count;
        }
    // Adding half the count rounds to the nearest: a sum of 10 over 4 pixels gives (10 + 2) / 4 =
    // 3, where plain division would give 2.
    const auto mean = [count](int sum) { return (sum + count / 2) / count; };
    return {true, mean(red), mean(green), mean(blue)};
}

/// Those that lie wholly within the place.
QRect wholePointsIn(const QRectF& place) {
    // QRect takes its second corner as included, hence the 1 taken off. A place from 10.3 to 20.7
    // gives the points 11 to 19, and the partly covered 10 and 20 stay outside.
    return {QPoint(qCeil(place.left()), qCeil(place.top())),
            QPoint(qFloor(place.right()) - 1, qFloor(place.bottom()) - 1)};
}
} // namespace

EditorImageView::EditorImageView(QWidget* parent)
    : QWidget(parent)
    , m_crosshair(imageCursor("cursorCrosshair", Qt::CrossCursor)) {
    // Without tracking, moves would arrive only while a button is held, and the pixel probe would
    // stand still.
    setMouseTracking(true);
    grabGesture(Qt::PinchGesture);
    subscribe();
    m_renderTimer.setSingleShot(true);
    m_renderTimer.setInterval(renderDelayMs);
    connect(&m_renderTimer, &QTimer::timeout, this, &EditorImageView::renderViewport);
    m_animationTimer.setInterval(animationStepMs);
    m_animationTimer.setTimerType(Qt::PreciseTimer);
    // The last step stops the timer but still goes through onViewMoved, so the final view is
    // painted and stored too.
    connect(&m_animationTimer, &QTimer::timeout, this, [this] {
        if (!m_view.isAnimated() || !m_view.animate())
            m_animationTimer.stop();
        onViewMoved();
    });
}

EditorImageView::~EditorImageView() {
    // The override cursor belongs to the whole application and would outlive this widget.
    setBusyCursor(false);
}

void EditorImageView::subscribe() {
    EditManager& manager = EditManager::instance();
    // These subjects publish an int that doesn't matter here, so the reactions take no argument.
    const auto follow = [this](Subject<int>& subject, auto react) {
        m_subscriptions += subject.subscribe([react](int) { react(); });
    };
    m_subscriptions +=
        UIStateService::instance().stateSubject.subscribe([this](const UIState& ui) { onUiState(ui); });
    // Another display may have another pixel ratio, so the view is set up anew before the renderer
    // refreshes its display pictures.
    m_subscriptions += UIStateService::instance().displaySubject.subscribe([this](const std::string&) {
        fitToWidget();
        if (Renderer* const present = renderer())
            present->refreshDisplay();
    });
    // The wait cursor shown here is taken back by whichever comes first: a source, the report that
    // there is none, or the deactivation.
    follow(manager.contextActivated, [this] { setBusyCursor(true); });
    follow(manager.contextDeactivated, [this] { resetView(); });
    follow(manager.gotNoSource, [this] { setBusyCursor(false); });
    follow(manager.gotSource_JustCropped, [this] { onSource(); });
    follow(manager.gotViewported_DisplayICC,
           [this] { onViewportPicture(m_viewport.source, renderer()->viewportedDisplayImage()); });
    follow(manager.gotViewportedRendered_DisplayICC,
           [this] { onViewportPicture(m_viewport.rendered, renderer()->viewportedRenderedDisplayImage()); });
    follow(manager.gotFullframeSourceImage,
           [this] { onFullframePicture(m_fullframe.source, renderer()->fullframeSourceImage()); });
    follow(manager.gotFullframeRenderedImage,
           [this] { onFullframePicture(m_fullframe.rendered, renderer()->fullframeRenderedImage()); });
}

// Asked for anew on each use, as the active context changes. Null while no renderer is active.
Renderer* EditorImageView::renderer() const {
    EditManager& manager = EditManager::instance();
    return manager.hasActiveRenderer() ? manager.currentContext().renderer.get() : nullptr;
}

void EditorImageView::onUiState(const UIState& state) {
    if (state.editor.viewReset) {
        resetView();
        // No new pictures follow when the crop was left as it is.
        if (const Renderer* const present = renderer(); present && !present->sourceSize().empty())
            takePictures(*present);
    }
    // publishZoomMode sets this flag when the canvas itself has chosen the mode. The view is then
    // already where it belongs, and only a mode set by others has to be applied.
    if (!state.editor.zoomModeChanged)
        applyZoomMode(state.editor.zoomMode);
    refreshCursor();
    update();
}

void EditorImageView::resetView() {
    setBusyCursor(false);
    // With an empty picture size the next onSource takes its source for a first one, fits it and
    // publishes Fit.
    m_view.setPicture({});
    m_viewport = {};
    m_fullframe = {};
    m_outdated = m_moved = false;
    update();
}

void EditorImageView::takePictures(const Renderer& present) {
    // Must come before the pictures are taken, because onSource may empty both members.
    onSource();
    m_viewport = {present.viewportedRenderedDisplayImage(), present.viewportedDisplayImage()};
    m_fullframe = {present.fullframeRenderedImage(), present.fullframeSourceImage()};
}

void EditorImageView::setBusyCursor(bool on) {
    // Qt stacks override cursors, so each one set needs exactly one restore. The flag keeps them
    // paired when the same request comes twice, for instance on two activations in a row.
    if (std::exchange(m_busyCursorShown, on) == on)
        return;
    if (on)
        QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    else
        QGuiApplication::restoreOverrideCursor();
}

void EditorImageView::onSource() {
    setBusyCursor(false);
    Renderer* const present = renderer();
    const cv::Size before = m_view.pictureSize();
    const cv::Size size = present->sourceSize();
    // A renderer whose viewport is still the default one has not been told of a view yet, and so
    // counts as new even if its source has the old size.
    const bool isNewRenderer = present->viewport() == Viewport();
    if (before == size && !isNewRenderer)
        return;
    // Pictures of the same shape can stand in at the new size until the renderer delivers its own.
    // Those of another shape would be distorted.
    if (!haveSameShape(before, size)) {
        m_viewport = {};
        m_fullframe = {};
    }
    m_outdated = isNewRenderer;
    m_view.setPicture(size);
    // A first picture is fitted, and so is one that replaces a fitted one. Otherwise the view is
    // left as setPicture makes it.
    if (before.empty() || m_view.fits())
        m_view.fit();
    // Called directly and not through the timer, so that a new source is rendered without the
    // delay.
    renderViewport();
    if (before.empty())
        publishZoomMode(Fit);
}

void EditorImageView::onViewportPicture(ViewportPicture& present, const ViewportPicture& arrived) {
    // An empty arrival leaves the picture shown so far in place.
    if (arrived.image.isNull())
        return;
    // The first picture of a new renderer ends the use of the old ones. The old whole pictures
    // must go with it, or their edit numbers would still be compared with those of the new
    // renderer.
    if (std::exchange(m_outdated, false))
        m_fullframe = {};
    // The picture is kept in any case, but may not end the moving state. If the whole rendered
    // picture is of edit 4, one of edit 5 for the current view clears m_moved, while one of edit 4
    // leaves it set.
    present = arrived;
    // It follows an edit, so it is sharper than the whole picture and newer.
    if (&present == &m_viewport.rendered && arrived.viewport == m_view.viewport() &&
        arrived.edit > m_fullframe.rendered.edit)
        m_moved = false;
    update();
}

void EditorImageView::onFullframePicture(FullframePicture& present, const FullframePicture& arrived) {
    if (arrived.sizes.empty())
        return;
    present = arrived;
    update();
}

void EditorImageView::applyZoomMode(int mode) {
    // Free names no view to go to, so it is ignored here, as is the mode already in effect.
    if (mode == m_zoomMode || (mode != Fit && mode != ActualSize))
        return;
    m_zoomMode = mode;
    if (mode == Fit)
        m_view.fit();
    else
        m_view.showActualSize();
    onViewMoved();
}

void EditorImageView::publishZoomMode(int mode) {
    // Set before the state is changed, so that applyZoomMode finds the mode already in effect when
    // the state comes back. The comparison below keeps a series of wheel steps from publishing
    // Free again and again.
    m_zoomMode = mode;
    if (uiState().editor.zoomMode != mode)
        UIStateService::instance().change([mode](UIState& ui) {
            ui.editor.zoomMode = mode;
            ui.editor.zoomModeChanged = true;
        });
}

void EditorImageView::onViewMoved() {
    m_moved = true;
    update();
    Renderer* const present = renderer();
    if (!present || !m_view.hasPicture())
        return;
    // Stored at every step, whereas setViewport waits for the timer. Starting a running timer
    // begins its 500 ms anew, so a long drag leads to one rendering after its end rather than one
    // per move.
    present->storeViewport(m_view.viewport());
    // The first pictures of the whole image come sooner when nothing else is rendered meanwhile.
    if (!m_fullframe.source.sizes.empty() && !m_fullframe.rendered.sizes.empty())
        m_renderTimer.start();
}

void EditorImageView::renderViewport() {
    if (Renderer* const present = renderer(); present && m_view.hasPicture())
        present->setViewport(m_view.viewport());
}

bool EditorImageView::showsRendered() {
    return uiState().editor.previewEdits && !uiState().editor.showOriginal;
}

const FullframePicture& EditorImageView::shownFullframe() const {
    // Until a rendered picture has arrived the source stands in for it, so the canvas need not
    // stay empty.
    return showsRendered() && !m_fullframe.rendered.sizes.empty() ? m_fullframe.rendered : m_fullframe.source;
}

// The layer points into m_fullframe and is valid only until the next picture arrives or the view
// is reset, so it must not be kept beyond the current call.
EditorImageView::Layer EditorImageView::fullframeLayer(bool forPainting) const {
    const std::vector<QImage>& sizes = shownFullframe().sizes;
    const cv::Size size = m_view.pictureSize();
    const QRectF place =
        m_view.placeOf({0, 0, static_cast<qreal>(size.width), static_cast<qreal>(size.height)});
    if (sizes.empty())
        return {nullptr, place};
    // The smallest one that needn't be enlarged.
    auto image = sizes.begin();
    // Relies on the copies being ordered from large to small. With widths of 6000, 3000 and 1500,
    // a place 700 points wide on a screen of ratio 2 needs 1400 pixels and gets the 1500 copy; 800
    // points need 1600 and get the 3000 one. The pixel probe passes false and measures in the
    // first copy.
    while (forPainting && image + 1 != sizes.end() &&
           (image + 1)->width() >= place.width() * devicePixelRatioF())
        ++image;
    return {&*image, place};
}

EditorImageView::Layer EditorImageView::viewportLayer() const {
    const ViewportPicture& picture =
        showsRendered() && !m_viewport.rendered.image.isNull() ? m_viewport.rendered : m_viewport.source;
    const bool isOfThisView = !m_moved && picture.viewport == m_view.viewport();
    // A picture of another view is still laid over the whole one when there is no whole one, or
    // when it shows a later edit. An edit thus becomes visible before the whole picture has caught
    // up.
    const bool isNeeded =
        isOfThisView || shownFullframe().sizes.empty() || shownFullframe().edit < picture.edit;
    if (picture.image.isNull() || !isNeeded)
        return {nullptr, {}};

    // A renderer that decodes the file anew may have had it in another resolution.
    const cv::Rect& rect = picture.viewport.rect;
    const cv::Size size = m_view.pictureSize();
    // Converts from the size the picture was rendered for to the present one. If that was 3000
    // wide and the source is now 6000, growth is 2, and a part at x 500 with width 1000 is placed
    // at 1000 with width 2000.
    const double growth = static_cast<double>(size.width) / picture.viewport.imageSize.width;
    QRectF place =
        m_view.placeOf({rect.x * growth, rect.y * growth, rect.width * growth, rect.height * growth});
    // Its pixels are the screen's, if the view is still the same.
    const qreal ratio = devicePixelRatioF();
    // A place less than one screen pixel off the image's own size is moved to the pixel grid and
    // given that size, so that no scaling blurs it. At ratio 2 an image of 1001 pixels is 500.5
    // points wide; a place of 500.2 differs by 0.6 pixels and is replaced, and a left edge of 10.3
    // becomes 10.5.
    const QSizeF sharp = QSizeF(picture.image.size()) / ratio;
    if (std::abs(place.width() - sharp.width()) * ratio < 1 &&
        std::abs(place.height() - sharp.height()) * ratio < 1)
        place = {QPointF((place.topLeft() * ratio).toPoint()) / ratio, sharp};
    return {&picture.image, place};
}

void EditorImageView::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Needed before the lower layer is drawn, whose clip leaves out the points that this one
    // covers wholly. Points it covers only in part get both, so no gap shows along its edges.
    const Layer top = viewportLayer();
    if (const Layer bottom = fullframeLayer(true); bottom.image) {
        // Only what can be seen is scaled.
        painter.setClipRegion(QRegion(rect()) - (top.image ? wholePointsIn(top.place) : QRect()));
        const QRectF seen = bottom.place & QRectF(rect());
        // Image pixels per widget point. An image 3000 wide in a place 1000 wide gives 3; if the
        // place begins at -200, what is seen begins 200 points into it, at pixel 600.
        const qreal pixels = bottom.image->width() / bottom.place.width();
        painter.drawImage(seen, *bottom.image,
                          {(seen.topLeft() - bottom.place.topLeft()) * pixels, seen.size() * pixels});
        painter.setClipping(false);
    }
    if (top.image)
        painter.drawImage(top.place, *top.image, QRectF(top.image->rect()));
}

void EditorImageView::resizeEvent(QResizeEvent*) {
    fitToWidget();
}

void EditorImageView::fitToWidget() {
    m_view.setWidget(size(), static_cast<float>(devicePixelRatioF()));
    // Only a fitted view follows the new size by fitting again.
    if (m_view.fits())
        m_view.fit();
    onViewMoved();
}

bool EditorImageView::event(QEvent* event) {
    // Qt has no handler of its own for gestures, they arrive here as plain events.
    if (event->type() != QEvent::Gesture)
        return QWidget::event(event);
    gestureEvent(static_cast<QGestureEvent*>(event));
    return true;
}

void EditorImageView::gestureEvent(QGestureEvent* event) {
    const auto* const pinch = static_cast<QPinchGesture*>(event->gesture(Qt::PinchGesture));
    if (!pinch)
        return;
    event->accept();
    // The start only ends the fitting. Each later event brings the change since the one before,
    // not since the start, which is what zoomStep expects.
    if (pinch->state() == Qt::GestureStarted)
        m_view.stopFitting();
    else if (pinch->state() != Qt::GestureCanceled)
        zoomStep(pinch->scaleFactor());
}

void EditorImageView::zoomStep(double factor) {
    // If nothing has changed, as zoomAt reports, the mode must not become Free.
    if (!m_view.zoomAt(factor, QRectF(rect()).center()))
        return;
    onViewMoved();
    publishZoomMode(Free);
}

void EditorImageView::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton)
        return;
    m_dragging = true;
    m_lastMousePlace = event->position().toPoint();
    setCursor(Qt::ClosedHandCursor);
}

void EditorImageView::mouseMoveEvent(QMouseEvent* event) {
    // Comes before the check for dragging, so the probe is published during a drag too.
    updatePixelProbe(event->position());
    const QPoint place = event->position().toPoint();
    if (!m_dragging)
        return;
    // The exchange yields the old place and stores the new one: from (100, 80) to (120, 80) the
    // view is panned by (20, 0), and the next move counts from there.
    m_view.pan(place - std::exchange(m_lastMousePlace, place));
    onViewMoved();
}

void EditorImageView::mouseReleaseEvent(QMouseEvent* event) {
    // The second release of a double click ends here, since mouseDoubleClickEvent starts no drag.
    if (event->button() != Qt::LeftButton || !std::exchange(m_dragging, false))
        return;
    refreshCursor();
}

void EditorImageView::mouseDoubleClickEvent(QMouseEvent* event) {
    // Must be asked before the view changes, as it decides both the new view and the mode
    // published.
    const bool toActualSize = m_view.showsFittedScale();
    if (toActualSize)
        m_view.showActualSizeAt(event->position());
    else
        m_view.fit();
    onViewMoved();
    publishZoomMode(toActualSize ? ActualSize : Fit);
}

void EditorImageView::wheelEvent(QWheelEvent* event) {
    // A wheel zooms, a touchpad pans.
    const bool zooms = event->phase() == Qt::NoScrollPhase ||
                       (event->modifiers() & (Qt::ControlModifier | Qt::MetaModifier));
    if (zooms) {
        // A turn sideways has no vertical part and is passed on to the parent.
        const int turned = event->angleDelta().y();
        if (turned == 0)
            return event->ignore();
        // The power makes turns add up and cancel out: one usual notch of 120 enlarges by about
        // 1.2, and -120 shrinks by the same factor.
        if (m_view.animateZoomAt(std::pow(1.0015, turned), event->position())) {
            // Restarting a running timer would put off its next step, and quick turning could hold
            // up the animation.
            if (!m_animationTimer.isActive())
                m_animationTimer.start();
            publishZoomMode(Free);
        }
        return event->accept();
    }
    // Not every device reports pixels. The angle comes in eighths of a degree, so a turn of 120
    // pans by 15 points.
    QPoint way = event->pixelDelta();
    if (way.isNull())
        way = (QPointF(event->angleDelta()) / 8).toPoint();
    if (way.isNull())
        return event->ignore();
    m_view.pan(way);
    onViewMoved();
    event->accept();
}

void EditorImageView::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
    case Qt::Key_Plus:
    case Qt::Key_Equal:
        // The reciprocal of the 0.8 below, so one step in and one out lead back to the same scale.
        return zoomStep(1.25);
    case Qt::Key_Minus:
    case Qt::Key_Underscore:
        return zoomStep(0.8);
    case Qt::Key_0:
        m_view.fit();
        return onViewMoved();
    default:
        QWidget::keyPressEvent(event);
    }
}

void EditorImageView::contextMenuEvent(QContextMenuEvent* event) {
    popupContextMenu(this, event->globalPos(), menu_defs::editorImageContextMenu());
}

void EditorImageView::updatePixelProbe(QPointF place) {
    PixelProbe probe;
    // The upper layer is asked first, as in painting, so the probe measures what is seen. Outside
    // both layers an invalid probe is published, which takes back the last one.
    for (const Layer& layer : {viewportLayer(), fullframeLayer(false)})
        if (layer.image && layer.place.contains(place)) {
            // From widget points to image pixels: 100 points into a layer 500 wide that shows 1000
            // pixels is pixel 200. The right edge still counts as contained but yields a pixel
            // beyond the image, which measure turns down.
            const QPointF point =
                (place - layer.place.topLeft()) * layer.image->width() / layer.place.width();
            probe = measure(*layer.image, {static_cast<int>(point.x()), static_cast<int>(point.y())});
            break;
        }
    EditManager::instance().subject_PixelProbe.publish(probe);
    // The closed hand stays until the button is released.
    if (m_dragging)
        return;
    if (probe.valid && uiState().editor.panels.histogram && !uiState().editor.cropMode)
        setCursor(m_crosshair);
    else
        unsetCursor();
}

void EditorImageView::refreshCursor() {
    // Serves changes that come without a mouse move, such as a panel opening or a drag ending, by
    // looking up where the mouse is now.
    if (m_dragging)
        return;
    const QPoint place = mapFromGlobal(QCursor::pos());
    if (!underMouse())
        unsetCursor();
    else if (rect().contains(place))
        updatePixelProbe(place);
}

void EditorImageView::leaveEvent(QEvent*) {
    // Tells the followers of the probe that there is no pixel under the mouse any more.
    EditManager::instance().subject_PixelProbe.publish(PixelProbe());
    if (!m_dragging)
        unsetCursor();
}
