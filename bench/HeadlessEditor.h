/*
 * Drives the shared EditManager without a window and lets a caller block until a result has
 * arrived. The constructor subscribes to the manager: a new source sets the viewport, and each of
 * the two kinds of picture raises a counter, which the await methods watch while they run the
 * event loop.
 */
#pragma once

#include "engine/EditManager.h"

#include <QCoreApplication>

/// An editor without widgets, which shows the whole picture in 1500 x 1000 pixels.
class HeadlessEditor {
public:
    HeadlessEditor() {
        m_subscriptions += manager.gotSource_JustCropped.subscribe([this](int) {
            const cv::Size size = renderer().sourceSize();
            // The last value is the target width over the source width, 0.25 for a source 6000
            // pixels wide.
            renderer().setViewport({size, {{}, size}, {0, 0, 1, 1}, {1500, 1000}, 1500.0F / size.width});
        });
        const auto count = [this](Subject<int>& subject, int& counter) {
            m_subscriptions += subject.subscribe([&counter](int) { ++counter; });
        };
        count(manager.gotViewportedRendered_DisplayICC, m_viewports);
        count(manager.gotFullframeRenderedImage, m_fullframes);
    }

    void open(const std::string& path) { manager.initiateEdit({path}); }
    void close() {
        waitUntilIdle();
        manager.finalizeEdit(false);
    }
    void setState(const orvitone::State& state) {
        manager.changeState([&](orvitone::State& current) { current = state; }, true);
    }

    void awaitViewport() { await(m_viewports); }
    void awaitFullframe() { await(m_fullframes); }
    void waitUntilIdle() {
        while (!renderer().isIdle())
            QCoreApplication::processEvents();
    }

    EditManager& manager = EditManager::instance();

private:
    Renderer& renderer() { return *manager.currentContext().renderer; }
    // Ends at the first increase after the call; a picture counted earlier doesn't end it.
    static void await(const int& counter) {
        for (const int before = counter; counter == before;)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    int m_viewports = 0;
    int m_fullframes = 0;
    Subscriptions m_subscriptions;
};
