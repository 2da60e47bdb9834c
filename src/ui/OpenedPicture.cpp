/*
 * Shows the picture under edit, fitted to the widget, or an invitation to drop one. The widget
 * keeps no pixels: requestPicture tells the renderer which size is needed, the edit manager's
 * signals then bring a repaint, and paintEvent takes the renderer's latest image. A newly cropped
 * source and a resize both ask for a new size.
 */
#include "ui/OpenedPicture.h"

#include "app/Paths.h"
#include "engine/EditManager.h"
#include "presets/PresetsManager.h"

#include <QPainter>

namespace {
void drawInvitation(QPainter& painter, const QRect& place) {
    const auto drawLine = [&](const QString& text, int pixelSize, int below) {
        QFont font = painter.font();
        font.setPixelSize(pixelSize);
        font.setWeight(QFont::Light);
        painter.setFont(font);
        painter.drawText(place.translated(0, below), Qt::AlignCenter, text);
    };
    painter.setPen(QColor(159, 159, 159));
    drawLine(QString::fromStdString(appDisplayName()), 32, 0);
    drawLine(QStringLiteral("Drop a photograph here"), 16, 40);
}
} // namespace

OpenedPicture::OpenedPicture(QWidget* parent)
    : QWidget(parent) {
    EditManager& manager = EditManager::instance();
    m_subscriptions += manager.gotSource_JustCropped.subscribe([this](int) { requestPicture(); });
    for (Subject<int>* subject : {&manager.gotViewported_DisplayICC,
                                  &manager.gotViewportedRendered_DisplayICC, &manager.contextDeactivated})
        m_subscriptions += subject->subscribe([this](int) { update(); });
}

void OpenedPicture::open(const std::string& path) {
    EditManager& manager = EditManager::instance();
    // The edit that is still open is ended before the next begins.
    if (!manager.contexts().empty())
        manager.finalizeEdit(false);
    manager.initiateEdit({path});
    if (manager.currentContext().hasSavedEdits)
        return;
    // The first preset of the branded category is applied and the search ends. If there is none,
    // the picture stays as it was opened.
    for (const PresetEntry& preset : PresetsManager::instance().presetList())
        if (preset.category == PresetsManager::brandedPreset)
            return manager.applyPresetState(preset);
}

void OpenedPicture::requestPicture() {
    EditManager& manager = EditManager::instance();
    const cv::Size picture =
        manager.hasActiveRenderer() ? manager.currentContext().renderer->sourceSize() : cv::Size();
    if (picture.empty())
        return;
    // Counted in device pixels, so that the image is sharp on dense screens. A widget of 800 x 600
    // at ratio 2 offers 1600 x 1200; a picture of 6000 x 4000 becomes 1600 x 1066 there, with a
    // scale of about 0.267.
    const QSize fitted =
        QSize(picture.width, picture.height).scaled(size() * devicePixelRatio(), Qt::KeepAspectRatio);
    manager.currentContext().renderer->setViewport(
        {picture,
         {{}, picture},
         {0, 0, 1, 1},
         {fitted.width(), fitted.height()},
         static_cast<float>(fitted.width()) / static_cast<float>(picture.width)});
}

void OpenedPicture::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    EditManager& manager = EditManager::instance();
    if (!manager.hasActiveRenderer()) {
        drawInvitation(painter, rect());
        return;
    }
    const Renderer& renderer = *manager.currentContext().renderer;
    QImage image = renderer.viewportedRenderedDisplayImage().image;
    // Until there is a rendered image, the one without the rendering fills in.
    if (image.isNull())
        image = renderer.viewportedDisplayImage().image;
    // Back from device pixels to the widget's units: 1600 pixels at an image ratio of 2 take up
    // 800.
    QRect place({}, image.deviceIndependentSize().toSize());
    place.moveCenter(rect().center());
    painter.drawImage(place, image);
}

void OpenedPicture::resizeEvent(QResizeEvent*) {
    requestPicture();
}
