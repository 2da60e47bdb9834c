/*
 * Measures how long crop mode takes to open and how long one mouse move takes in it, with
 * painting. main loads the picture and waits until the renderer rests, then times the opening,
 * with the closing as the untimed part. After that it opens crop mode once more, since benchDrag
 * needs a living CropEditor to press, move and release on.
 */
#include "Bench.h"
#include "Photo.h"
#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "support/Program.h"
#include "ui/crop/CropEditor.h"
#include "ui/editor/ClientPanel.h"

#include <QMouseEvent>
#include <cmath>

// The middle of the editor, 1620 x 1080 pixels, with an image of 24 megapixels. It needs a display: xvfb-run
// will do.

namespace {
// The place is in the editor's own coordinates, and the event has been handled when this returns.
void send(CropEditor& editor, QEvent::Type type, QPointF place) {
    QMouseEvent event(type, place, editor.mapToGlobal(place), Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(&editor, &event);
}

void setCropMode(bool on) {
    UIStateService::instance().setEditorFlag(on, true);
}

/// Moves the mouse and paints.
void benchDrag(const Bench& bench, const char* name, CropEditor& editor, QPointF from, double radius) {
    const QPointF middle = QRectF(editor.rect()).center();
    send(editor, QEvent::MouseButtonPress, from);
    double angle = 0;
    bench.run(name, [&] {
        // In radians along a circle: about 5 pixels a move at a radius of 500, and 1 at 100.
        angle += 0.01;
        send(editor, QEvent::MouseMove, middle + radius * QPointF(std::cos(angle), std::sin(angle)));
        // Paints before it returns, where update would only ask for it and leave the painting out
        // of the time.
        editor.repaint();
    });
    send(editor, QEvent::MouseButtonRelease, from);
}
} // namespace

int main(int argc, char** argv) {
    const TestProgram program(argc, argv);
    UIStateService::instance().setReady();

    const QTemporaryDir folder;
    ClientPanel view;
    view.resize(1620, 1080);
    view.show();
    EditManager& manager = EditManager::instance();
    manager.initiateEdit({writePhoto(folder, {6000, 4000})});
    do
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
    while (!manager.currentContext().renderer->isIdle());

    // Three bytes for each pixel, 72,000,000 in all.
    const Bench bench(std::size_t(6000) * 4000 * 3);
    const auto open = [&] {
        setCropMode(true);
        QCoreApplication::processEvents();
    };
    const auto close = [&] {
        setCropMode(false);
        // No event loop runs around this code, so processEvents alone would leave objects given to
        // deleteLater waiting.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        // The next opening has to start with a renderer at rest.
        do
            QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        while (!manager.currentContext().renderer->isIdle());
    };
    bench.run("24 megapixels, crop mode opens", open, close);
    open();
    CropEditor& editor = *view.findChild<CropEditor*>();
    // The two drags differ in where the button goes down and in the radius of the circle that the
    // mouse then follows.
    const QPointF corner(5, 5);
    benchDrag(bench, "24 megapixels, a move of the rotation", editor, corner, 500);
    benchDrag(bench, "24 megapixels, a move of the picture", editor, QRectF(editor.rect()).center(), 100);
    close();
    manager.finalizeEdit(false);
}
