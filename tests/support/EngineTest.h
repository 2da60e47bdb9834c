/*
 * Runs the edit manager and its renderer without any widgets. The fixture stands in for the
 * canvas: when a source arrives, it sets a viewport that covers the whole picture. Tests open
 * photos made by the helpers, change settings through the manager and read the result with
 * pictures(), which waits for rendering to end. Manager, catalog and undo history are shared by
 * the program, so tearing down ends the edit and waits for background work.
 */
#pragma once

#include "app/BackgroundWorkers.h"
#include "app/UIStateService.h"
#include "catalog/Catalog.h"
#include "engine/EditManager.h"
#include "states/Profiles.h"
#include "support/AwaitPictures.h"
#include "support/Pictures.h"
#include "support/TestData.h"

#include <QCoreApplication>
#include <filesystem>
#include <gtest/gtest.h>
#include <thread>

using namespace std::chrono_literals;
using orvitone::State;

inline const cv::Size photoSize(180, 120);

/// Earlier runs may have saved edits.
inline std::string withoutEdits(const std::string& path) {
    // The entry is created if the path is new, so clearing works for first and repeated runs
    // alike.
    catalogInstance().clearEditState(catalogInstance().getOrCreateEntryId(path));
    return path;
}

inline std::string makePhoto(const std::string& name) {
    return withoutEdits(writePicture(name, gradient(photoSize, CV_8UC3)));
}

inline std::string makeRaw(const std::string& name) {
    const std::filesystem::path path = testDataDir() / name;
    writeFile(path, dngFile(photoSize));
    return withoutEdits(path);
}

inline PresetEntry filmPreset() {
    PresetEntry preset;
    preset.state = orvitone::makeDefaultState();
    // The default state builds film and print but leaves them off, so without this the preset
    // would not show them.
    preset.state.film.enabled = preset.state.print_options.enabled = true;
    return preset;
}

/// An editor without widgets: it always shows the whole picture at its own size.
class EngineTest : public testing::Test {
protected:
    void SetUp() override {
        UndoHistory::instance().configure({.saveIntervalMs = 0});
        subscriptions += manager.gotSource_JustCropped.subscribe([this](int) {
            // The source's own size serves as picture, visible part and output at scale 1, so
            // viewport and full frame can be compared pixel by pixel.
            const cv::Size size = renderer().sourceSize();
            renderer().setViewport({size, {{}, size}, {0, 0, 1, 1}, size, 1});
        });
    }
    void TearDown() override {
        // The handler uses this fixture and the current context, so it has to go before the edit
        // ends.
        subscriptions.end();
        if (!manager.contexts().empty())
            manager.finalizeEdit(false);
        EXPECT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
        UndoHistory::instance().configure({});
    }

    // Holds only while a context is open, and the reference belongs to the context that is current
    // now.
    Renderer& renderer() { return *manager.currentContext().renderer; }
    const EditSettings& settings() { return manager.currentContext().settings; }

    /// The rendered pictures, when nothing more is to be done.
    struct Pictures {
        QImage viewport, fullframe;
        bool operator==(const Pictures&) const = default;
    };
    Pictures pictures() {
        awaitPictures();
        Pictures result = picturesOf(renderer());
        // Holds because the viewport is the whole picture at its own size.
        EXPECT_EQ(result.viewport.size(), result.fullframe.size());
        return result;
    }
    static Pictures picturesOf(const Renderer& renderer) {
        const ViewportPicture viewport = renderer.viewportedRenderedDisplayImage();
        const FullframePicture fullframe = renderer.fullframeRenderedImage();
        // Both pictures must belong to the present viewport and to the same edit; otherwise one of
        // them is out of date.
        EXPECT_EQ(viewport.viewport, renderer.viewport());
        EXPECT_EQ(viewport.edit, fullframe.edit);
        // The first size is the one compared. Without any, the test is marked as failed and empty
        // pictures are returned, so that front() is never called on an empty list.
        if (!fullframe.sizes.empty())
            return {viewport.image, fullframe.sizes.front()};
        ADD_FAILURE() << "no picture";
        return {};
    }

    void setExposure(float stops) {
        manager.changeState(
            [&](State& state) {
                state.input.enabled = true;
                state.input.camera.exposure.compensation = stops;
            },
            true);
    }
    void setCrop(double width) {
        CropSettings crop;
        crop.enabled = true;
        // Only the width changes; the other sides of the crop keep their defaults.
        crop.crop.w = width;
        manager.setCropSettings(crop, false, true, true);
    }

    EditManager& manager = EditManager::instance();
    Subscriptions subscriptions;
};
