#pragma once

#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "ui/editor/ViewTransform.h"

#include <QTimer>
#include <QWidget>

class QGestureEvent;

/// The editor's canvas: shows the active image, zooms and pans it, and tells its renderer which part is
/// visible.
///
/// The renderer's picture of that part is as sharp as the screen, but belongs to one view. While the view
/// moves the picture of the whole image is shown, and nothing is rendered until the view has rested for a
/// while.
class EditorImageView : public QWidget {
    Q_OBJECT

public:
    explicit EditorImageView(QWidget* parent = nullptr);
    ~EditorImageView() override;

    const ViewTransform& view() const { return m_view; }

protected:
    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    /// A picture with the film look, and one without.
    template <class T>
    struct Looks {
        T rendered;
        T source;
    };
    /// What lies on the canvas, and where.
    struct Layer {
        const QImage* image; ///< null for none
        QRectF place;
    };

    void subscribe();
    void onUiState(const UIState& state);
    void onSource();
    void onViewportPicture(ViewportPicture& present, const ViewportPicture& arrived);
    void onFullframePicture(FullframePicture& present, const FullframePicture& arrived);
    void resetView();
    void takePictures(const Renderer& renderer);
    void setBusyCursor(bool on);
    void applyZoomMode(int mode);
    void publishZoomMode(int mode);

    void zoomStep(double factor);
    void gestureEvent(QGestureEvent* event);
    /// After the widget has got another size, or its screen other pixels.
    void fitToWidget();
    /// The visible part has changed: the next edit renders the new one, and if the view rests, so does the
    /// canvas.
    void onViewMoved();
    /// Renders the visible part now.
    void renderViewport();
    Renderer* renderer() const;

    static bool showsRendered();
    // The whole picture, for painting in the smallest copy that is large enough, and the visible part above
    // it.
    Layer fullframeLayer(bool forPainting) const;
    Layer viewportLayer() const;
    const FullframePicture& shownFullframe() const;

    void updatePixelProbe(QPointF place);
    void refreshCursor();

    Subscriptions m_subscriptions;
    const QCursor m_crosshair;
    ViewTransform m_view;
    int m_zoomMode = 1;

    Looks<ViewportPicture> m_viewport;
    Looks<FullframePicture> m_fullframe;
    /// The pictures are an earlier renderer's, and stay until the present one has made some.
    bool m_outdated = false;
    /// The view has moved since the last edit.
    bool m_moved = false;

    bool m_busyCursorShown = false;
    bool m_dragging = false;
    QPoint m_lastMousePlace;
    QTimer m_renderTimer;
    QTimer m_animationTimer;
};
