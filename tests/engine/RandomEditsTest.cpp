/*
 * Makes random edits to four images and checks now and then that the picture on show is the one
 * the settings call for. change() picks one weighted action. After every tenth step and after the
 * last one the test lets the pictures settle and compares them with those of a new renderer that
 * gets the same settings and viewport. All choices are drawn from one seeded generator, so the
 * order of the draws is part of the sequence that a seed stands for.
 */
#include "imageio/IccProfiles.h"
#include "support/EngineTest.h"

#include <random>

namespace {
unsigned numberFrom(const char* variable, unsigned otherwise) {
    const QByteArray value = qgetenv(variable);
    // An unset or empty variable gives the default, but text that isn't a number gives 0, which as
    // a step count means that no edit is made.
    return value.isEmpty() ? otherwise : value.toUInt();
}

/// Edits in any order, as quickly as the user can give them and quicker.
class RandomEditsTest : public EngineTest {
protected:
    void SetUp() override {
        EngineTest::SetUp();
        UIStateService::instance().setReady();
        // As the crop editor does.
        subscriptions += UIStateService::instance().stateSubject.subscribe([this](const UIState& ui) {
            // exchange() returns the old mode and stores the new one before the second operand is
            // read, so the crop changes only when the mode goes from on to off. As the new mode is
            // already stored, a state change caused by the crop doesn't start another.
            if (std::exchange(m_cropMode, ui.editor.cropMode) && !m_cropMode)
                changeCrop(true);
        });
    }

    // Gives 0 to end - 1, so end must be at least 1. The standard leaves the distribution's method
    // open: another standard library may give other numbers for the same seed.
    int below(int end) { return std::uniform_int_distribution(0, end - 1)(m_random); }
    float fraction() { return static_cast<float>(below(1000)) / 1000; }

    void changeCrop(bool fromCropEditor) {
        CropSettings crop = settings().crop;
        crop.enabled = below(4) > 0;
        crop.rotation = below(3) * 7;
        // Offsets stay below 0.3 and sides below 0.7, so the rectangle never leaves the picture:
        // at most 0.2997 + 0.6997 = 0.9994. Values in braces are evaluated from left to right,
        // which keeps the draws in a fixed order.
        crop.crop = {0.3 * fraction(), 0.3 * fraction(), 0.4 + 0.3 * fraction(), 0.4 + 0.3 * fraction()};
        manager.setCropSettings(crop, fromCropEditor, !fromCropEditor, true);
    }
    void changeRaw() {
        // Drawn before the call, so the lambda sets the same gain however often it runs and takes
        // no number from the sequence.
        const float gain = 2 * fraction();
        manager.changeSettings(
            RAW_PROCESS, [=](EditSettings& edit) { edit.orv_raw.gain.value = gain; }, true);
    }
    void changeSource() {
        const auto names = IccProfileManager::instance().profileNames();
        const std::string& name = names[static_cast<std::size_t>(below(static_cast<int>(names.size())))];
        manager.changeSettings(
            RASTER_SOURCE, [&](EditSettings& edit) { edit.source = {name}; }, true);
    }
    void changeView() {
        const cv::Size size = renderer().sourceSize();
        // There is nothing to view until the renderer knows its source.
        if (size.empty())
            return;
        // Either the whole picture or its upper left quarter. Halving drops a remainder, 601 / 2 =
        // 300, so the fractions below are taken from the part and not assumed to be 0.5.
        const cv::Rect part({}, below(2) ? size : size / 2);
        const Viewport viewport{size,
                                part,
                                {0, 0, float(part.width) / size.width, float(part.height) / size.height},
                                part.size(),
                                1};
        below(2) ? renderer().setViewport(viewport) : renderer().storeViewport(viewport);
    }
    void giveEditsToOthers() {
        for (EditContext& context : manager.contexts())
            if (&context != &manager.currentContext()) {
                // These contexts are written directly and not through the manager, so marking them
                // as modified and telling the listeners is left to this method.
                context.settings.state = settings().state;
                context.settings.crop = settings().crop;
                context.modified = true;
            }
        manager.notifyContextsChanged();
    }
    void openAgain() {
        // A failed assertion leaves only this method; the loop in the test sees it by HasFailure()
        // before the next step.
        ASSERT_TRUE(manager.finalizeEdit(true));
        manager.initiateEdit(m_files);
    }

    void change() {
        struct Change {
            const char* name;
            int weight;
            std::function<void()> make;
        };
        UndoHistory& history = UndoHistory::instance();
        const Change changes[] = {
            {"exposure", 6, [&] { setExposure(2 * fraction()); }},
            {"preset", 1, [&] { manager.applyPresetState(filmPreset()); }},
            {"crop", 3, [&] { changeCrop(false); }},
            {"crop mode", 2, [&] { UIStateService::instance().setEditorFlag(!m_cropMode, true); }},
            {"raw", 4, [&] { changeRaw(); }},
            {"source", 1, [&] { changeSource(); }},
            {"undo", 6, [&] { history.undo(); }},
            {"redo", 4, [&] { history.redo(); }},
            {"view", 3, [&] { changeView(); }},
            {"image", 2, [&] { manager.switchToContext(below(static_cast<int>(m_files.size()))); }},
            {"others", 1, [&] { giveEditsToOthers(); }},
            {"open again", 1, [&] { openAgain(); }},
        };
        int total = 0;
        for (const Change& change : changes)
            total += change.weight;
        // The weights add up to 34, so this is 0 to 33. With 8, exposure leaves 2, preset leaves 1
        // and crop leaves -2, so crop is chosen; it owns the numbers 7 to 9.
        int chosen = below(total);
        for (const Change& change : changes)
            if ((chosen -= change.weight) < 0) {
                // Noted before the change is made, so a failure inside it is listed too.
                m_done += std::string(" ") + change.name;
                return change.make();
            }
    }

    /// What opening the image anew would show in the same view.
    Pictures picturesOfNewRenderer() {
        const EditContext& context = manager.currentContext();
        Renderer renderer(context.path, context.settings, [](RenderProduct) {});
        renderer.setViewport(this->renderer().viewport());
        while (!renderer.isIdle())
            std::this_thread::sleep_for(1ms);
        return picturesOf(renderer);
    }

    const std::vector<std::string> m_files{makePhoto("random.png"), makeRaw("random.dng"),
                                           makePhoto("random.jpg"), makeRaw("other.dng")};
    std::mt19937 m_random;
    bool m_cropMode = false;
    std::string m_done;
};
} // namespace

// More steps and other sequences: ORVITONE_RANDOM_STEPS=5000 ORVITONE_RANDOM_SEED=7
TEST_F(RandomEditsTest, AlwaysEndWithThePictureOfTheSettings) {
    const unsigned steps = numberFrom("ORVITONE_RANDOM_STEPS", 100);
    const unsigned seed = numberFrom("ORVITONE_RANDOM_SEED", 1);
    m_random.seed(seed);
    manager.initiateEdit(m_files);
    for (unsigned step = 1; step <= steps && !HasFailure(); ++step) {
        // Successive changes fall either outside the interval or, with 1,000,000 ms, well inside
        // it.
        UndoHistory::instance().configure({.saveIntervalMs = below(2) * 1'000'000});
        change();
        if (below(2)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(below(20)));
            QCoreApplication::processEvents();
        }
        // With 25 steps the pictures are compared after steps 10, 20 and 25.
        if (step % 10 && step != steps)
            continue;
        // Leaving the crop mode makes the subscription in SetUp() change the crop once more, so
        // this must come before the wait and the comparison.
        UIStateService::instance().setEditorFlag(false, true); // its crop isn't shown before
        awaitPictures();
        renderer().setViewport(renderer().viewport()); // as the canvas does once the view rests
        awaitPictures();
        EXPECT_TRUE(picturesOf(renderer()) == picturesOfNewRenderer())
            << "seed " << seed << ", step " << step << ":" << m_done;
        m_done.clear();
    }
}
