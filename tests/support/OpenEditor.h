/*
 * Drives the shared edit manager without a window. Whenever the manager tells of a freshly cropped
 * source, the renderer gets a viewport that covers all of it, and pictures() runs the event loop
 * until the renderer has settled and then hands out both results. The destructor stops listening
 * before it finalizes an open edit, then waits for the background workers, so that work of one
 * test doesn't reach the next.
 */
#pragma once

#include "app/BackgroundWorkers.h"
#include "engine/EditManager.h"

#include <QCoreApplication>
#include <gmock/gmock.h>
#include <thread>

/// The rendered pictures of an image.
struct Pictures {
    QImage viewport, fullframe;
    bool operator==(const Pictures&) const = default;
};

/// An editor without a canvas: it always shows the whole picture at its own size.
class OpenEditor {
public:
    OpenEditor() {
        m_subscriptions += manager.gotSource_JustCropped.subscribe([this](int) {
            const cv::Size size = renderer().sourceSize();
            renderer().setViewport({size, {{}, size}, {0, 0, 1, 1}, size, 1});
        });
    }
    ~OpenEditor() {
        m_subscriptions.end();
        if (!manager.contexts().empty())
            manager.finalizeEdit(false);
        EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(std::chrono::seconds(60)));
    }

    Renderer& renderer() { return *manager.currentContext().renderer; }
    const EditSettings& settings() { return manager.currentContext().settings; }

    /// When nothing more is to be done.
    Pictures pictures() {
        do {
            QCoreApplication::processEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            // Events handled here can start another rendering, so the loop's condition asks once
            // more after them.
            if (renderer().isIdle())
                QCoreApplication::processEvents();
        } while (!renderer().isIdle());
        const auto fullframe = renderer().fullframeRenderedImage().sizes;
        if (fullframe.empty()) {
            ADD_FAILURE() << "no picture";
            return {};
        }
        return {renderer().viewportedRenderedDisplayImage().image, fullframe.front()};
    }

    EditManager& manager = EditManager::instance();

private:
    Subscriptions m_subscriptions;
};
