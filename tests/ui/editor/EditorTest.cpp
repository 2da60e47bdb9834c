/*
 * Drives a complete editor with wheel, mouse, keys, menus and commands, and checks what the
 * canvas, the filmstrip and the edit contexts hold afterwards. The usual path is to write pictures
 * to disk, open them as a session, edit the current image, and then pass the edits on, discard
 * them or save them. Painted results are judged by a measured difference: a figure above a
 * threshold proves a change, while LooksLike stands for none. Some work finishes after the command
 * that began it, so results are often read only after settling or waiting. Singletons and the
 * catalog outlive a test, which is why some tests first clear the saved edits of a file.
 */
#include "support/EditorTest.h"
#include "app/CommandKeys.h"
#include "presets/CoreAssetsManager.h"
#include "presets/PresetsManager.h"
#include "states/Profiles.h"
#include "support/TestData.h"
#include "ui/editor/EditorStatusBar.h"
#include "ui/editor/InspectorPanel.h"
#include "ui/editor/ToolsPanel.h"
#include "ui/kit/Tool.h"
#include "ui/thumbnails/DeferredImage_Rendered.h"

#include <QDialog>
#include <QGestureEvent>

using orvitone::State;

// Walks through one session in which later checks lean on earlier pictures: first, brighter,
// second and third are kept as references. A step put in between that changes the look of an image
// breaks comparisons much further down.
TEST_F(EditorTest, TakesPhotographsFromOpeningToSaving) {
    const auto files = makePhotos(3);
    open(files);
    const QImage first = painted();

    // Zooming and panning keep the look, and a click changes nothing.
    const QPoint middle = canvas.rect().center();
    // Zoom mode 3 is what the state holds after a free zoom, and 1 after the picture was fitted
    // again. The double click further down has to bring back both the look and the mode.
    turnWheel(3, middle);
    const QImage zoomed = painted();
    EXPECT_GT(difference(zoomed, first), same);
    EXPECT_EQ(uiState().editor.zoomMode, 3);
    // Dragging 80 pixels to the right moves the content along, so what stood at column 100 must
    // now stand at column 180. The two cut-outs are compared exactly, as panning must not resample
    // the picture.
    drag(middle, middle + QPoint(80, 0));
    EXPECT_EQ(painted().copy(180, 0, 300, 300), zoomed.copy(100, 0, 300, 300));
    QTest::mouseDClick(&canvas, Qt::LeftButton, {}, middle);
    EXPECT_THAT(painted(), LooksLike(first));
    EXPECT_EQ(uiState().editor.zoomMode, 1);

    // From here the first image carries one stop more exposure. Undo and redo must lead to the two
    // known looks, and the redone state is what gets copied to the others below.
    setExposure(1);
    const QImage brighter = painted();
    EXPECT_GT(difference(brighter, first), 10);
    run(ck::editor::edit::Undo);
    EXPECT_THAT(painted(), LooksLike(first));
    run(ck::editor::edit::Redo);
    EXPECT_THAT(painted(), LooksLike(brighter));

    // The other images, by mouse and by key.
    QTest::mouseClick(strip.findItem(files[2]), Qt::LeftButton);
    const QImage third = painted();
    EXPECT_GT(difference(third, brighter), 10);
    run(ck::editor::tools::ArrowLeft);
    const QImage second = painted();
    EXPECT_EQ(manager.activeIndex(), 1);
    EXPECT_GT(difference(second, third), 10);

    // What is copied, or given to all.
    run(ck::editor::tools::ArrowLeft);
    // Back on the first image, two steps left of the third. Its edit must have outlived the visits
    // to the other images before it is worth copying.
    EXPECT_THAT(painted(), LooksLike(brighter));
    run(ck::editor::clip::CopyCurrentEdits);
    run(ck::editor::tools::ArrowRight);
    settle();
    run(ck::editor::clip::PasteToCurrentEdits);
    const QImage secondBrighter = painted();
    EXPECT_GT(difference(secondBrighter, second), 10);
    // Runs while the second image is current, so the third gets the pasted look from the second
    // and not directly from the first.
    run(ck::editor::clip::ApplyCurrentToFilmstrip);
    run(ck::editor::tools::ArrowRight);
    const QImage thirdBrighter = painted();
    EXPECT_GT(difference(thirdBrighter, third), 10);

    // Adding a snapshot also selects it and turns the function panel to the snapshots page. The id
    // is read at once, because the selection is the only place this test learns it from.
    run(ck::editor::tools::AddSnapshot);
    const std::string snapshot = uiState().editor.selection.snapshotId;
    EXPECT_EQ(uiState().editor.panels.function, functionPage::snapshots);
    setExposure(-2);
    EXPECT_GT(difference(painted(), thirdBrighter), 10);
    // Called with a parameter, unlike the plain commands, since the command has to know which
    // snapshot is meant. The exposure of -2 set before makes sure that applying it has something
    // to bring back.
    CommandManager::instance().execute(ck::editor::tools::ApplySnapshot, {.snapshot = snapshot});
    EXPECT_THAT(painted(), LooksLike(thirdBrighter));

    // The answer must be arranged before the close command, which brings up the question. Return
    // accepts it and the edits are kept: the reopened session below shows the first two images as
    // they were left.
    whenOpened([](QWidget& question) { QTest::keyClick(&question, Qt::Key_Return); });
    run(ck::editor::CloseEditor_Cancel);
    ASSERT_TRUE(QTest::qWaitFor([] { return UIStateService::instance().isBrowserWorkspace(); }));
    EXPECT_TRUE(manager.contexts().empty());
    open(files);
    EXPECT_THAT(painted(), LooksLike(brighter));
    run(ck::editor::tools::ArrowRight);
    EXPECT_THAT(painted(), LooksLike(secondBrighter));
}

// Puts an unreadable file at the front, so the session starts on the failure itself. The editor
// has to report it, drop the wait cursor, bear a zoom without a picture and still move on to the
// good photo at index 1.
TEST_F(EditorTest, CopesWithFilesThatAreNoPictures) {
    auto files = makePhotos(1);
    files.insert(files.begin(), testDataDir() / "broken.jpg");
    writeFile(files.front(), "This is no photograph.");
    open(files);
    const QImage nothing = painted();
    EXPECT_FALSE(QApplication::overrideCursor()) << "the program still seems to wait";
    const auto* const told = window.findChild<EditorStatusBar*>()->findChild<QLabel*>();
    EXPECT_EQ(told->text(), QStringLiteral("broken.jpg  Error loading"));
    turnWheel(1, canvas.rect().center());
    run(ck::editor::tools::ArrowRight);
    EXPECT_GT(difference(painted(), nothing), 10);
    EXPECT_EQ(manager.activeIndex(), 1);
    EXPECT_FALSE(QApplication::overrideCursor());
}

// Switching to crop mode and cancelling without a change must lead back to the same painting, not
// to the uncropped editing view or an empty canvas.
TEST_F(EditorTest, ShowsThePictureAgainAfterTheCropWasLeftAlone) {
    open(makePhotos(1));
    const QImage before = painted();
    run(ck::editor::view::SwitchCrop);
    settle();
    run(ck::editor::DeactivateCrop_Cancel);
    EXPECT_THAT(painted(), LooksLike(before));
}

TEST_F(EditorTest, MeasuresWhatIsUnderTheCursor) {
    // Declared before the subscription whose callback writes to it by reference. Locals are
    // destroyed in reverse order, so the probe is still there when the subscription goes.
    PixelProbe probe;
    const Subscription following =
        manager.subject_PixelProbe.subscribe([&](const PixelProbe& present) { probe = present; });
    open(makePhotos(1));
    // Where the whole 600 by 400 photo lies on the canvas. The centre gives a point surely inside,
    // and the left edge is used at the end to step outside.
    const QRectF picture = canvas.view().placeOf({0, 0, 600, 400});
    // Sends a mouse move without buttons straight to the canvas and returns what the subscription
    // has stored by then. No waiting is involved, so the probe has to be published while the event
    // is handled.
    const auto measure = [&](QPoint place) {
        QMouseEvent move(QEvent::MouseMove, place, canvas.mapToGlobal(place), Qt::NoButton, Qt::NoButton,
                         Qt::NoModifier);
        QApplication::sendEvent(&canvas, &move);
        return std::array{probe.r, probe.g, probe.b};
    };
    const QPoint place = picture.center().toPoint();
    const auto plain = measure(place);
    EXPECT_TRUE(probe.valid);
    // The probe and the painted pixel at the same place may differ by 3 levels. Checking red as
    // well as blue would reveal channels in the wrong order.
    const QRgb shown = painted().pixel(place);
    EXPECT_NEAR(plain[0], qRed(shown), 3);
    EXPECT_NEAR(plain[2], qBlue(shown), 3);
    setExposure(2);
    settle();
    EXPECT_GT(measure(place + QPoint(1, 0))[1], plain[1] + 10);
    // With the original on view, the probe must follow what is shown: green falls back to its
    // value before the two stops, give or take 2.
    run(ck::editor::view::ActivatePreviewOriginalPanel);
    EXPECT_NEAR(measure(place)[1], plain[1], 2);
    // Five pixels left of the picture there is still canvas but nothing to measure, so the probe
    // must be marked invalid instead of keeping its last colour.
    measure({picture.toRect().left() - 5, place.y()});
    EXPECT_FALSE(probe.valid);
}

// Separates two ways of giving edits. Pasting brings the look but leaves the target's crop,
// rotation and raw development alone, whereas applying to the filmstrip hands on the crop too.
TEST_F(EditorTest, GivesEditsToOtherImages) {
    const auto files = makePhotos(3);
    open(files);
    setExposure(1);
    CropSettings crop;
    crop.enabled = true;
    crop.crop.w = 0.5;
    manager.setCropSettings(crop, false, true, true);
    run(ck::editor::clip::CopyCurrentEdits);
    // A reference into the session's own list, so the checks below see what the commands write. It
    // holds only as long as the list keeps its elements in place, hence no reopening in this test.
    EditContext& second = manager.contexts()[1];
    second.settings.raw_mode = "ov"; // as if it were a RAW file
    // Values that differ from those of the copied image. Had the paste replaced the whole
    // settings, the brightness of 2 and the rotation of 3 would be lost.
    second.settings.orv_raw.brightness.value = 2;
    second.settings.crop.rotation = 3;
    CommandManager::instance().execute(ck::editor::strip::PasteEdits, {.imageFile = files[1]});
    QTest::qWait(1);
    EXPECT_EQ(second.settings.state.input.camera.exposure.compensation, 1);
    EXPECT_EQ(second.settings.crop.rotation, 3);
    EXPECT_EQ(second.settings.crop.crop, CropParams());
    EXPECT_EQ(second.settings.raw_mode, "ov");
    EXPECT_EQ(second.settings.orv_raw.brightness.value, 2);
    EXPECT_TRUE(second.modified);
    run(ck::editor::clip::ApplyCurrentToFilmstrip);
    EXPECT_TRUE(second.settings.crop.enabled);
    EXPECT_EQ(manager.contexts()[2].settings.crop.crop.w, 0.5);
}

// Hands a rotated crop from a 600 by 400 photo to an upright picture of 400 by 600. The size it
// gives there must already be the one the crop editor would settle on.
TEST_F(EditorTest, AGivenCropIsThatOfTheCropEditor) {
    auto files = makePhotos(1);
    files.push_back(writePicture("upright.png", gradient({400, 600}, CV_8UC3)));
    // The catalog keeps edits by entry, so a state saved for this path earlier would otherwise be
    // loaded with the picture.
    catalogInstance().clearEditState(catalogInstance().getOrCreateEntryId(files[1]));
    open(files);
    const auto turnCropMode = [&] {
        run(ck::editor::view::SwitchCrop);
        settle();
    };
    turnCropMode(); // gives the crop the proportion of its image
    turnCropMode();
    CropSettings crop = manager.currentContext().settings.crop;
    crop.enabled = true;
    crop.rotation = 10;
    crop.crop = {0.2, 0.2, 0.6, 0.6};
    manager.setCropSettings(crop, false, true, true);
    // One round through crop mode lets the crop editor take up the crop that was set by hand, so
    // its own version is what gets passed on.
    turnCropMode();
    turnCropMode();
    run(ck::editor::clip::ApplyCurrentToFilmstrip);
    run(ck::editor::tools::ArrowRight);
    settle();
    const cv::Size given = manager.currentContext().renderer->sourceSize();
    // The crop has taken the upright proportion of its new image: a width of 200, say, calls for a
    // height of 300. Two pixels are allowed for rounding.
    EXPECT_NEAR(1.5 * given.width, given.height, 2);
    // Another round through crop mode must not alter the size. If it did, the given crop would
    // have been only an approximation that the editor corrects on opening.
    turnCropMode();
    turnCropMode();
    EXPECT_EQ(manager.currentContext().renderer->sourceSize(), given);
}

// Follows the thumbnails of a raster photo and a raw file through given edits, a discarded
// session, a source change, a raw development and an undo. Thumbnails are made in the background,
// so each expectation waits for up to 30 seconds.
TEST_F(EditorTest, TheFilmstripShowsTheEditsOfItsSession) {
    const std::string raw = testDataDir() / "strip.dng";
    writeFile(raw, dngFile({600, 400}));
    catalogInstance().clearEditState(catalogInstance().getOrCreateEntryId(raw));
    const std::vector files{makePhotos(1)[0], raw};
    const auto pictureOf = [&](std::size_t image) { return strip.findItem(files[image])->grab().toImage(); };
    const auto soon = [](const auto& condition) { return QTest::qWaitFor(condition, 30'000); };
    // Waits until the item has moved away from an earlier grab by more than 4, a margin that keeps
    // small differences from counting as an edit. The opposite helper below waits for it to come
    // back within the limit for equal pictures.
    const auto changes = [&](std::size_t image, const QImage& from) {
        return soon([&] { return difference(pictureOf(image), from) > 4; });
    };
    const auto becomes = [&](std::size_t image, const QImage& picture) {
        return soon([&] { return difference(pictureOf(image), picture) < same; });
    };
    // Must be set before opening, as the waits below rely on the filmstrip holding rendered images
    // for its items.
    writableUiState().editor.previewEdits = true;
    open(files);
    const auto isRendered = [&] {
        return std::ranges::all_of(strip.findChildren<DeferredImage_Rendered*>(),
                                   [](const auto* image) { return !image->currentMat().empty(); });
    };
    // The plain grabs are references for the rest of the test. Taken before the thumbnails have
    // content, they would make the mere arrival of a picture look like an edit.
    ASSERT_TRUE(soon(isRendered));
    const QImage plain = pictureOf(0);
    const QImage plainNeighbour = pictureOf(1);
    setExposure(2);
    run(ck::editor::clip::ApplyCurrentToFilmstrip);
    EXPECT_TRUE(changes(1, plainNeighbour));
    // Ends the session without keeping its edits, so after reopening the neighbour has to show its
    // plain picture again.
    manager.finalizeEdit(false);

    open(files);
    EXPECT_TRUE(becomes(1, plainNeighbour)) << "the edits were discarded";
    manager.changeSettings(
        RASTER_SOURCE, [](EditSettings& edit) { edit.source = {"ProPhoto RGB"}; }, true);
    EXPECT_TRUE(changes(0, plain));
    run(ck::editor::tools::ArrowRight);
    settle();
    // The raw item needs a fresh reference after the switch, and again only once the filmstrip has
    // finished rendering.
    ASSERT_TRUE(soon(isRendered));
    const QImage plainRaw = pictureOf(1);
    manager.changeSettings(
        RAW_PROCESS, [](EditSettings& edit) { edit.orv_raw.brightness.value = 0.25F; }, true);
    EXPECT_TRUE(changes(1, plainRaw));
    run(ck::editor::edit::Undo);
    EXPECT_TRUE(becomes(1, plainRaw));
}

// Records the id of whatever command acts and then goes through hotkeys in an order where each
// finds the editor in the right state. Because ids are appended, a key that sets off two commands
// leaves a longer string and fails the comparison.
TEST_F(EditorTest, EachKeyRunsItsCommandAlone) {
    using namespace ck::editor;
    std::string ran;
    // Serves as context for the connections. The commands belong to a singleton that outlives this
    // test, and destroying the listener cuts them off from the local string.
    QObject listener;
    for (const auto& [key, command] : CommandManager::instance().commands())
        QObject::connect(command.get(), &Command::act, &listener, [&ran, key = key] { ran += key; });
    // Some commands open modal dialogs that would hold up the test. Every millisecond the timer
    // rejects the dialog in front, if there is one.
    QTimer dialogs;
    QObject::connect(&dialogs, &QTimer::timeout, [] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
            dialog->reject();
    });
    dialogs.start(1);

    using enum HotkeyModifier;
    // The order matters, since the same key means different commands by state: Q first hides the
    // presets and then shows them, and Return applies a crop in crop mode but closes the editor
    // outside it. Rows without a key are run directly, to enter crop mode. The closing steps come
    // last because they end the session.
    const struct {
        Hotkey hotkey;
        const char* command;
    } steps[] = {
        {{Qt::Key_I}, view::SwitchInspector},
        {{Qt::Key_U}, view::SwitchClipping},
        {{Qt::Key_R}, edit::ResetAll},
        {{Qt::Key_Z, Ctrl}, edit::Undo},
        {{Qt::Key_Z, {Ctrl, Shift}}, edit::Redo},
        {{Qt::Key_L}, edit::RestoreLastSession},
        {{Qt::Key_Down}, tools::ArrowDown},
        {{Qt::Key_Up}, tools::ArrowUp},
        {{Qt::Key_A}, tools::AddNewPreset},
        {{Qt::Key_Q}, view::HidePresetsPanel},
        {{Qt::Key_Q}, view::ShowPresetsPanel},
        {{Qt::Key_W}, view::ShowShowSnapshotsPanel},
        {{Qt::Key_W}, view::HideShowSnapshotsPanel},
        {{Qt::Key_F}, view::SwitchMaximizeClient},
        {{Qt::Key_F}, view::SwitchMaximizeClient},
        {{Qt::Key_S, Ctrl}, tools::AddSnapshot},
        {{Qt::Key_C, {Ctrl, Shift}}, clip::CopyCurrentEdits},
        {{Qt::Key_S}, ck::global::ShowSettings},
        {{Qt::Key_Right}, tools::ArrowRight},
        {{Qt::Key_V, {Ctrl, Shift}}, clip::PasteToCurrentEdits},
        {{Qt::Key_Left}, tools::ArrowLeft},
        {{Qt::Key_E, Ctrl}, BatchExport_CurrentEditorContext},
        {{Qt::Key_E, {Ctrl, Shift}}, BatchExport_AllEditorContexts},
        {{}, view::SwitchCrop},
        {{Qt::Key_Return}, DeactivateCrop_Apply},
        {{}, view::SwitchCrop},
        {{Qt::Key_Escape}, DeactivateCrop_Cancel},
        {{Qt::Key_Escape}, CloseEditor_Cancel},
        {{Qt::Key_Return}, CloseEditor_Apply},
    };
    open(makePhotos(2));
    for (const auto& [hotkey, command] : steps) {
        ran.clear();
        CommandManager::instance().setPressedModifiers(hotkey.modifiers);
        CommandManager::instance().handleKeyEvent(hotkey.key, QEvent::KeyPress);
        CommandManager::instance().handleKeyEvent(hotkey.key, QEvent::KeyRelease);
        if (!hotkey.isSet())
            CommandManager::instance().execute(command);
        // First waits for the expected command, then a little longer, which also gives a wrong
        // second command the time to show up in the string.
        EXPECT_TRUE(QTest::qWaitFor([&] { return !ran.empty(); })) << command;
        QTest::qWait(60); // the filmstrip takes a moment
        EXPECT_EQ(ran, command);
    }
    EXPECT_TRUE(UIStateService::instance().isBrowserWorkspace());
}

// The same file fills slots 0 and 1 of a project, so a path alone can't tell which one is meant.
// The session is started through the manager with the slots, since opening by file names wouldn't
// carry them.
TEST_F(EditorTest, TellsApartTwoSlotsOfOneFile) {
    const auto files = makePhotos(2);
    Catalog& catalog = catalogInstance();
    const std::string project = catalog.createProject("Twice");
    std::vector<std::string> entries;
    for (const std::string& file : {files[0], files[0], files[1]})
        entries.push_back(catalog.getOrCreateEntryId(file));
    const auto slots = catalog.addToProject(project, entries, true);
    UIStateService::instance().switchToEditor();
    manager.initiateEdit({files[0], files[0], files[1]}, project, slots);
    settle();
    run(ck::editor::tools::ArrowRight);
    settle();
    // Moving on from slot 0 must reach slot 1, although both hold the same file. A search by path
    // would find slot 0 again.
    ASSERT_EQ(manager.activeIndex(), 1);
    setExposure(1);
    run(ck::editor::clip::ApplyCurrentToFilmstrip);
    const auto exposureOf = [&](std::size_t image) {
        return manager.contexts()[image].settings.state.input.camera.exposure.compensation;
    };
    // Slot 0 must receive the edit of slot 1. Leaving out the source by its path would skip slot 0
    // as well.
    EXPECT_EQ(exposureOf(0), 1);
    EXPECT_EQ(exposureOf(2), 1);
}

// Each image has a seed of its own for film damage. Pasting, applying to the filmstrip, presets
// and a reset may change the look, but must leave these seeds where they are.
TEST_F(EditorTest, LooksFromElsewhereLeaveTheDustInItsPlace) {
    const auto files = makePhotos(2);
    open(files);
    const auto seeds = [this] {
        std::vector<std::uint32_t> all;
        for (const EditContext& image : manager.contexts())
            all.push_back(image.settings.state.film_damage.seed);
        return all;
    };
    const auto own = seeds();
    EXPECT_NE(own[0], own[1]);
    run(ck::editor::clip::CopyCurrentEdits);
    CommandManager::instance().execute(ck::editor::strip::PasteEdits, {.imageFile = files[1]});
    run(ck::editor::clip::ApplyCurrentToFilmstrip);
    EXPECT_EQ(seeds(), own);
    // Stores the current state, with the seed of this image in it, as a preset. Applied to the
    // filmstrip, it would give both images the same seed if seeds were carried along.
    PresetsManager::instance().setLastEdits(manager.currentContext().settings.state);
    for (const char* preset : {PresetsManager::lastEditsId, PresetsManager::originalId})
        CommandManager::instance().execute(ck::editor::tools::ApplyPresetToFilmstrip, {.preset = preset});
    run(ck::editor::edit::ResetAll);
    EXPECT_EQ(seeds(), own);
    EXPECT_TRUE(manager.contexts()[1].settings.state.film_damage.freeze);
}

// Maximizing hides the five panels, and doing it again must restore the earlier arrangement
// instead of showing everything. The two rounds use opposite arrangements, so each panel is tested
// both as shown and as hidden.
TEST_F(EditorTest, HidesAndRestoresItsPanels) {
    UIState::Editor::Panels& panels = writableUiState().editor.panels;
    // The function and tools panels are kept as page names, where an empty one means hidden. The
    // other three are plain flags.
    const auto shown = [&] {
        return std::tuple(!panels.function.empty(), !panels.tools.empty(), panels.histogram, panels.filmstrip,
                          panels.statusBar);
    };
    open(makePhotos(1));
    panels.filmstrip = panels.statusBar = false;
    run(ck::editor::view::SwitchMaximizeClient);
    EXPECT_EQ(shown(), std::tuple(false, false, false, false, false));
    run(ck::editor::view::SwitchMaximizeClient);
    EXPECT_EQ(shown(), std::tuple(true, true, true, false, false));

    manager.finalizeEdit(false);
    open(makePhotos(2));
    panels.function = panels.tools = "";
    panels.histogram = panels.filmstrip = false;
    panels.statusBar = true;
    run(ck::editor::view::SwitchMaximizeClient);
    EXPECT_EQ(shown(), std::tuple(false, false, false, false, false));
    run(ck::editor::view::SwitchMaximizeClient);
    EXPECT_EQ(shown(), std::tuple(false, false, false, true, true));
}

TEST_F(EditorTest, OffersTheRawDevelopmentOnlyForRawFiles) {
    const std::string raw = testDataDir() / "tools.dng";
    writeFile(raw, dngFile({60, 40}));
    // Looked up once, before opening: the tools stay the same objects and only their visibility
    // follows the current image.
    const auto tools = window.findChild<ToolsPanel*>()->findChildren<Tool*>();
    EXPECT_EQ(tools.front()->toolName(), "RawSettingsTool");
    EXPECT_EQ(tools.back()->toolName(), "Output Tool");
    open({makePhotos(1).front(), raw});
    EXPECT_FALSE(tools.front()->isVisible());
    EXPECT_TRUE(tools.back()->isVisible());
    run(ck::editor::tools::ArrowRight);
    settle();
    EXPECT_TRUE(tools.front()->isVisible());
    run(ck::editor::view::ToolsPanel);
    EXPECT_FALSE(tools.back()->isVisible());
}

// A reset puts the raw development back to its defaults but keeps the mode at ov, so the file goes
// on being developed as a raw file.
TEST_F(EditorTest, AResetIncludesTheRawDevelopment) {
    const std::string raw = testDataDir() / "reset.dng";
    writeFile(raw, dngFile({60, 40}));
    open({raw});
    manager.changeSettings(
        RAW_PROCESS, [](EditSettings& edit) { edit.orv_raw.brightness.value = 2; }, true);
    run(ck::editor::edit::ResetAll);
    EXPECT_EQ(manager.currentContext().settings.orv_raw, OrvRawSettings());
    EXPECT_EQ(manager.currentContext().settings.raw_mode, "ov");
}

TEST_F(EditorTest, ReloadedProfilesReplaceOnlyAFilmThatIsGone) {
    open(makePhotos(1));
    // Sets a film, clears the modified mark and then reloads the profiles. Without the clearing,
    // the mark left by the change of film would hide whether the reload itself touched the image.
    const auto filmAfterReload = [&](const std::string& id) {
        manager.changeState([&](State& state) { state.film.profile.id = id; }, true);
        manager.currentContext().modified = false;
        run(ck::global::ReinitReloadedProfiles);
        settle();
        return std::pair(manager.currentContext().settings.state.film.profile.id,
                         manager.currentContext().modified);
    };
    const std::string installed = CoreAssetsManager::instance().profilesOfGroup("Black & White")[0].id;
    EXPECT_EQ(filmAfterReload(installed), std::pair(installed, false));
    // A film that no longer exists gives way to the default one, and that counts as an edit. The
    // installed film above stays and leaves the image unmodified.
    EXPECT_EQ(filmAfterReload("gone"), std::pair(std::string(orvitone::defaultFilmProfileId), true));
}

// Leaves the session while scopes and images may still be in the making, once for each of two
// scope modes. Late results must neither crash nor bring a picture back to the emptied canvas.
TEST_F(EditorTest, CanBeLeftWhileItWorks) {
    const auto files = makePhotos(20);
    for (const ScopeMode mode : {ScopeMode::Waveform, ScopeMode::Histogram}) {
        open(files);
        window.findChild<InspectorPanel*>()->setMode(mode);
        setExposure(1);
        QTest::qWait(200); // a scope is being made
        // Nineteen steps lead from the first of the 20 photos to the last, with pauses short
        // enough that work for one image can overlap with the next.
        for (int i = 1; i < 20; ++i) {
            run(ck::editor::tools::ArrowRight);
            QTest::qWait(50);
        }
        manager.finalizeEdit(false);
        EXPECT_FALSE(canvas.view().hasPicture());
    }
}

TEST_F(EditorTest, ZoomsByKeysAndFingers) {
    open(makePhotos(1));
    const double fitted = canvas.view().scale();
    const auto press = [&](int key) { QTest::keyClick(&canvas, static_cast<Qt::Key>(key)); };
    press(Qt::Key_Plus);
    EXPECT_DOUBLE_EQ(canvas.view().scale(), fitted * 1.25);
    press(Qt::Key_0);
    EXPECT_EQ(canvas.view().scale(), fitted);

    // A gesture made by hand instead of by touch. The event only refers to the pinch, so the pinch
    // has to live until the event was handled.
    QPinchGesture pinch;
    pinch.setScaleFactor(2);
    QGestureEvent event({&pinch});
    QApplication::sendEvent(&canvas, &event);
    EXPECT_DOUBLE_EQ(canvas.view().scale(), fitted * 2);
    EXPECT_EQ(uiState().editor.zoomMode, 3);
    // Another image is fitted again, and the toolbar knows it.
    manager.finalizeEdit(false);
    open(makePhotos(1));
    EXPECT_EQ(canvas.view().scale(), fitted);
    EXPECT_EQ(uiState().editor.zoomMode, 1);
}

TEST_F(EditorTest, TheFilmstripsMenuActsOnTheClickedImage) {
    const auto files = makePhotos(3);
    open(files);
    // Written straight into the second image while the first stays current. The menu must
    // therefore read the clicked image: copying from the current one would leave the third at 0.
    manager.contexts()[1].settings.state.input.camera.exposure.compensation = 1;
    const auto rightClick = [&](const std::string& image, const char* entry) {
        // The choice is arranged before the click that opens the menu. The entry is captured by
        // value, as the callback runs outside this line.
        whenOpened([entry](QWidget& menu) { choose(menu, QLatin1String(entry)); });
        QWidget& item = *strip.findItem(image);
        QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, item.mapToGlobal(QPoint(5, 5)));
        QApplication::sendEvent(&item, &event);
        QTest::qWait(1);
    };
    const auto exposureOf = [&](std::size_t image) {
        return manager.contexts()[image].settings.state.input.camera.exposure.compensation;
    };
    rightClick(files[1], "Copy Edits");
    rightClick(files[2], "Paste Edits");
    EXPECT_EQ(exposureOf(2), 1);
    EXPECT_EQ(exposureOf(0), 0);
    EXPECT_EQ(manager.activeIndex(), 0);
    rightClick(files[1], "Apply to Filmstrip");
    EXPECT_EQ(exposureOf(0), 1);
}

TEST_F(EditorTest, TheScopesFollowTheLatestEdit) {
    open(makePhotos(1));
    auto& histogram = *window.findChild<HistogramWidget*>();
    // Ends on 1 after 2, so a scope for two stops that is finished late must not replace the one
    // for the last edit.
    for (const float stops : {0, 2, 1}) {
        setExposure(stops);
        QTest::qWait(170); // the first scope is being made when the next edit comes
    }
    // Builds the expected histogram from the current source and state and draws it in a widget of
    // the same size. The editor's own widget must reach it without the slightest difference within
    // 20 seconds.
    const auto scope = makeScope(manager.currentContext().renderer->croppedSource(),
                                 manager.currentEditSettings()->state, ScopeMode::Histogram);
    HistogramWidget expected;
    expected.resize(histogram.size());
    expected.setHistogram(scope->histogram);
    const QImage latest = expected.grab().toImage();
    EXPECT_TRUE(QTest::qWaitFor([&] { return difference(histogram.grab().toImage(), latest) == 0; }, 20'000));
}
