#pragma once

#include "engine/EditManager.h"

#include <QTest>
#include <gtest/gtest.h>

/// Waits until the active image's renderer has nothing more to do and the GUI thread knows of all it made.
inline void awaitPictures() {
    const auto renderer = []() -> const Renderer& {
        return *EditManager::instance().currentContext().renderer;
    };
    const auto latest = [&] {
        const FullframePicture whole = renderer().fullframeRenderedImage();
        return std::tuple(&renderer(), renderer().viewportedRenderedDisplayImage().image.cacheKey(),
                          whole.sizes.empty() ? 0 : whole.sizes.front().cacheKey());
    };
    // What arrives may cause more work, which may end before all that has arrived was handled.
    decltype(latest()) known;
    do {
        ASSERT_TRUE(QTest::qWaitFor([&] { return renderer().isIdle(); }, 60'000));
        known = latest();
        QCoreApplication::processEvents();
    } while (!renderer().isIdle() || latest() != known);
}
