/*
 * Drives the editor through its manager and compares what is rendered, published, undone and
 * stored. A test opens images with initiateEdit, changes the current one and waits for the
 * rendering before it compares. finalizeEdit closes the images, with true only if their edits
 * could be saved, and has to come before others are opened, since initiateEdit does nothing while
 * images are open. The undo history is one object for the program but works on the records of the
 * current image, so a switch of the image also changes what undo reaches.
 */
#include "support/EngineTest.h"

#include "app/Paths.h"
#include "engine/RawPreview.h"
#include "imageio/IccProfiles.h"
#include "support/LogCapture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(EngineTest, EveryEditReachesThePictureAndStays) {
    // One photo and one raw file, because the raw development is a stage of its own that only the
    // second can show.
    const std::vector files{makePhoto("road.jpg"), makeRaw("road.dng")};
    manager.initiateEdit(files);
    const Pictures plain = pictures();
    manager.applyPresetState(filmPreset());
    const Pictures film = pictures();
    setExposure(1);
    const Pictures brighter = pictures();
    setCrop(0.5);
    const Pictures cropped = pictures();
    EXPECT_NE(film, plain);
    EXPECT_NE(brighter, film);
    // The photo is 180 x 120, and the crop keeps half of its width and the full height.
    EXPECT_EQ(cropped.viewport.size(), QSize(90, 120));

    UndoHistory& history = UndoHistory::instance();
    // From the newest to the oldest. Three undos for three edits, with none left afterwards, show
    // that each edit became exactly one step.
    for (const Pictures* const earlier : {&brighter, &film, &plain}) {
        history.undo();
        EXPECT_EQ(pictures(), *earlier);
    }
    EXPECT_FALSE(history.canUndo());
    for (const Pictures* const later : {&film, &brighter, &cropped}) {
        history.redo();
        EXPECT_EQ(pictures(), *later);
    }
    EXPECT_FALSE(history.canRedo());

    // From here on undo and redo act on the raw image's own records; the photo keeps its state
    // with the crop.
    manager.switchToContext(1);
    const Pictures developed = pictures();
    OrvRawSettings raw = settings().orv_raw;
    raw.gain.value = 1;
    manager.changeSettings(
        RAW_PROCESS, [&](EditSettings& edit) { edit.orv_raw = raw; }, true);
    const Pictures gained = pictures();
    EXPECT_NE(gained, developed);
    history.undo();
    EXPECT_EQ(pictures(), developed);
    // Brings the gain back, so that it is part of what gets saved and is found again after the
    // reopening.
    history.redo();

    manager.finalizeEdit(true);
    manager.initiateEdit(files);
    EXPECT_EQ(pictures(), cropped);
    manager.switchToContext(1);
    EXPECT_EQ(pictures(), gained);
}

TEST_F(EngineTest, LeavingBusyImagesKeepsTheEngineGoing) {
    std::vector<std::string> files;
    // Every third file is a raw one, beginning with the first, so slow and fast loading alternate.
    for (int i = 0; i < 12; ++i)
        files.push_back(i % 3 ? makePhoto(cv::format("busy%d.png", i))
                              : makeRaw(cv::format("busy%d.dng", i)));
    manager.initiateEdit(files);
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < 12; ++i) {
            manager.switchToContext(i);
            std::this_thread::sleep_for(i * 2ms); // each time another step is running
            QCoreApplication::processEvents();
        }
    // Nothing is compared: the test passes if the last image still gets its pictures after all the
    // interrupted work.
    pictures();
}

TEST_F(EngineTest, ARawFileIsShownAtHalfAndThenAtFullSize) {
    manager.initiateEdit({makeRaw("two sizes.dng")});
    EXPECT_EQ(settings().raw_mode, "ov");
    pictures();
    // A loader of the test's own, with default settings except for the mode, gives the picture to
    // compare with. A difference of 0 shows that the renderer has ended with the same source and
    // not with the smaller one.
    EditSettings full;
    full.raw_mode = "ov";
    const auto loader = makeUniLoader(manager.currentContext().path, &full, false, true, 0);
    loader->load();
    loader->process();
    EXPECT_EQ(difference(renderer().loadedSource(), loader->image()), 0);
}

TEST_F(EngineTest, OnlyThePartOfTheImageThatFitsIsRendered) {
    manager.initiateEdit({makePhoto("bounds.png")});
    pictures();
    const QImage shown = renderer().viewportedRenderedDisplayImage().image;
    const LogCapture log;
    // Returns what is on display after the request. A refused viewport leaves the earlier picture
    // in place, so equality with the first one means that nothing was rendered for it.
    const auto request = [&](cv::Rect rect, cv::Size device, float scale) {
        const cv::Rect_<float> part(0, 0, 0.5F, 0.5F);
        renderer().setViewport({photoSize, rect, part, device, scale});
        awaitPictures();
        return renderer().viewportedRenderedDisplayImage().image;
    };
    // The right edge would be at 1 + 180 = 181, one pixel beyond the image.
    EXPECT_EQ(request({1, 0, 180, 120}, {180, 120}, 1), shown);
    EXPECT_THAT(log.text(),
                HasSubstr("Viewport out of bounds. Image: 180 x 120 Rect: x= 1 y= 0 w= 180 h= 120"));
    // This part lies within the image, but a target without width has no room for a picture.
    EXPECT_EQ(request({0, 0, 180, 120}, {0, 120}, 1), shown);
}

TEST_F(EngineTest, ZoomsInAfterTheFilm) {
    manager.initiateEdit({makePhoto("zoom.png")});
    pictures();
    // Side times scale is the size of the target in both cases: 60 * 3 = 20 * 9 = 180.
    for (const auto& [side, scale] : {std::pair{60, 3.0F}, {20, 9.0F}}) {
        renderer().setViewport({photoSize, {0, 0, side, side}, {0, 0, 0.3F, 0.5F}, {180, 180}, scale});
        awaitPictures();
        EXPECT_EQ(renderer().viewportedRenderedDisplayImage().image.size(), QSize(180, 180));
    }
}

TEST_F(EngineTest, AFilmGateFramesTheWholePictureAlsoWhenZoomedIn) {
    manager.initiateEdit({makePhoto("gate.png")});
    pictures();
    // The middle third in both directions: 60 of 180 and 40 of 120 pixels, enlarged three times to
    // 180 x 120.
    renderer().setViewport(
        {photoSize, {60, 40, 60, 40}, {1 / 3.0F, 1 / 3.0F, 1 / 3.0F, 1 / 3.0F}, {180, 120}, 3});
    // The gate is turned on first and then off without a new viewport, so the second round also
    // shows that the requested part was remembered while the whole picture was framed.
    for (const bool gate : {true, false}) {
        manager.changeSettings(
            RENDER_STATE, [gate](EditSettings& edits) { edits.state.overscan.enabled = gate; }, true);
        awaitPictures();
        EXPECT_EQ(renderer().viewportedRenderedDisplayImage().viewport.rect,
                  gate ? cv::Rect({}, photoSize) : cv::Rect(60, 40, 60, 40));
    }
}

TEST_F(EngineTest, QuickEditsAreOneStepAndTheOpeningStateStays) {
    UndoHistory& history = UndoHistory::instance();
    // An interval far longer than the test, so that edits in a row are joined into one step.
    history.configure({.saveIntervalMs = 1'000'000});
    manager.initiateEdit({makePhoto("quick.png"), makePhoto("next.png")});
    const Pictures plain = pictures();
    setCrop(0.5);
    setExposure(1);
    EXPECT_TRUE(history.canUndo());
    history.undo();
    EXPECT_EQ(pictures(), plain) << "the step's crop is undone too";
    EXPECT_TRUE(history.canRedo());

    // An edit after an undo drops the undone step, so the redo below must leave the exposure at 2.
    setExposure(2);
    EXPECT_FALSE(history.canRedo());
    history.redo();
    EXPECT_EQ(settings().state.input.camera.exposure.compensation, 2);
    manager.switchToContext(1);
    // The opening state and one step; the undone step has been replaced, not kept beside the new
    // one.
    EXPECT_EQ(manager.contexts()[0].undoList.records.size(), 2u);
    setExposure(3);
    history.redo(); // there is nothing to redo, and nothing is lost
    history.undo();
    EXPECT_EQ(settings().state.input.camera.exposure.compensation, 0);
    // The undo in the second image has not used up the step of the first.
    manager.switchToContext(0);
    EXPECT_TRUE(history.canUndo());

    // Without an interval each edit is recorded by itself. Four more after the two records would
    // make six; the limit leaves three, and the current state is the last of them, as nothing can
    // be redone.
    history.configure({.saveIntervalMs = 0, .maxHistorySize = 3});
    for (const float stops : {0.1F, 0.2F, 0.3F, 0.4F})
        setExposure(stops);
    EXPECT_EQ(manager.currentContext().undoList.records.size(), 3u);
    EXPECT_FALSE(history.canRedo());
}

TEST_F(EngineTest, AReplacedLookComesBackAsItWas) {
    UndoHistory& history = UndoHistory::instance();
    manager.initiateEdit({makePhoto("replaced.png")});
    history.configure({.saveIntervalMs = 1'000'000});
    setExposure(1);
    setExposure(2);
    // A preset is a step of its own even within the interval. The first undo therefore gives the
    // exposure just before it, 2, and the second skips the joined 1 and ends at 0.
    manager.applyPresetState(filmPreset());
    history.undo();
    EXPECT_EQ(settings().state.input.camera.exposure.compensation, 2);
    history.undo();
    EXPECT_EQ(settings().state.input.camera.exposure.compensation, 0);
}

TEST_F(EngineTest, ChangesOfTheInputProfileCanBeUndone) {
    const std::string path = makePhoto("profile.png");
    manager.initiateEdit({path});
    const Pictures plain = pictures();
    const std::string own = settings().source.icc_profile;
    // The name is filled in on opening. Were it empty, the undo would have no profile to return
    // to.
    EXPECT_FALSE(own.empty());
    const auto names = IccProfileManager::instance().profileNames();
    // Needs at least one installed profile with another name, as the result is used without a
    // check.
    const std::string other = *std::ranges::find_if(names, [&](const auto& name) { return name != own; });
    manager.changeSettings(
        RASTER_SOURCE, [&](EditSettings& edit) { edit.source = {other}; }, true);
    EXPECT_NE(pictures(), plain);
    UndoHistory::instance().undo();
    EXPECT_EQ(pictures(), plain);
    EXPECT_EQ(settings().source.icc_profile, own);
}

TEST_F(EngineTest, TheFirstStepHasTheProfileThatTheFileHasNow) {
    const std::string path = makePhoto("retagged.jpg");
    manager.initiateEdit({path});
    pictures();
    manager.finalizeEdit(true);
    // The edits saved above belong to the file with its former profile; only the file itself
    // changes now.
    embedProfile(path, QByteArray::fromStdString(readFile(iccResourcePath("AdobeRGB1998.icc"))));

    manager.initiateEdit({path});
    while (!renderer().isIdle()) // the file is read, but the editor hasn't heard of it yet
        std::this_thread::yield();
    // Records a step before the new profile is known to the editor. The opening state in the
    // history must get that profile too, or the undos below would bring back the saved one.
    setExposure(0);
    const Pictures opened = pictures();
    setExposure(1);
    UndoHistory::instance().undo();
    UndoHistory::instance().undo();
    EXPECT_EQ(pictures(), opened);
    EXPECT_EQ(settings().source.icc_profile, "Adobe RGB (1998)");
}

TEST_F(EngineTest, ThePictureKeepsItsCropWhileThatIsEdited) {
    manager.initiateEdit({makePhoto("crop.png")});
    const Pictures plain = pictures();
    int published = 0;
    subscriptions += manager.subject_CropSettings.subscribe([&](const CropSettings&) { ++published; });
    UIStateService::instance().setEditorFlag(true, false);
    setCrop(0.5);
    // The change is published and counts as an edit at once; only the rendering leaves it out
    // while the crop editor is open.
    EXPECT_EQ(published, 1);
    EXPECT_TRUE(manager.anyModified());
    EXPECT_EQ(pictures(), plain);

    // Any other edit closes the crop editor, even one that leaves the exposure at 0, and then the
    // crop takes effect.
    setExposure(0);
    EXPECT_FALSE(UIStateService::instance().editorFlag());
    EXPECT_EQ(pictures().viewport.size(), QSize(90, 120));
}

TEST_F(EngineTest, APublicationTellsWhereTheChangeComesFrom) {
    manager.initiateEdit({makePhoto("notices.png")});
    std::vector<std::string> heard;
    // The digits stand for preset, tool and history, in this order, and the level names the stage
    // the change begins at: 1 for the raw development, 2 for the crop, 4 for the look.
    subscriptions += manager.subject_EditSettings.subscribe([&](const EditSettings& edit) {
        heard.push_back(cv::format("%d%d%d level %d", edit.presetApplied, edit.fromTool, edit.fromHistory,
                                   edit.changeLevel));
    });
    manager.applyPresetState(filmPreset());
    setExposure(1);
    UndoHistory::instance().undo();
    // Changes nothing, yet is published: the level comes from the caller and not from a
    // comparison.
    manager.changeSettings(
        RAW_PROCESS, [](EditSettings&) {}, true);
    setCrop(0.5);
    EXPECT_THAT(heard,
                ElementsAre("100 level 4", "010 level 4", "001 level 4", "010 level 1", "010 level 2"));
    EXPECT_TRUE(settings().state.film_damage.freeze);
}

TEST_F(EngineTest, TellsWhenAFileGivesNoPicture) {
    int told = 0;
    subscriptions += manager.gotNoSource.subscribe([&](int) { ++told; });
    for (const char* name : {"damaged.jpg", "damaged.dng", "unknown.txt", "missing.png"}) {
        const std::filesystem::path path = testDataDir() / name;
        if (path.stem() != "missing")
            writeFile(path, "no picture");
        manager.initiateEdit({path});
        awaitPictures();
        // The count is taken and set back to zero for the next file. More than one message is
        // allowed, none is not.
        EXPECT_GT(std::exchange(told, 0), 0) << name;
        EXPECT_TRUE(renderer().croppedSource().empty());
        // Without this the next initiateEdit would be ignored.
        manager.finalizeEdit(false);
    }
}

TEST_F(EngineTest, LeftImagesGiveBackTheirMemory) {
    manager.initiateEdit({makePhoto("left.png"), makePhoto("present.png")});
    pictures();
    // Shares the pixels instead of copying them, so its counter shows who else still holds them.
    const cv::Mat source = renderer().croppedSource();
    setExposure(1);
    manager.switchToContext(1);
    // Running work may hold the source a little longer, so the count means something only after it
    // has ended.
    ASSERT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
    // The one reference left is the test's own.
    EXPECT_EQ(source.u->refcount, 1);
}

TEST_F(EngineTest, ACropThatIsNotCommittedIsOnlyStored) {
    manager.initiateEdit({makePhoto("stored.png"), makePhoto("other.png")});
    pictures();
    std::vector<EditSettings> heard;
    subscriptions += manager.subject_EditSettings.subscribe([&](const auto& edit) { heard.push_back(edit); });
    UIStateService::instance().setEditorFlag(true, false);
    CropSettings crop = settings().crop;
    crop.proportion_x = crop.proportion_y = 1;
    // With these flags the crop is only put into the settings: the crop editor stays open, nothing
    // counts as modified and nobody is told.
    manager.setCropSettings(crop, true, true, false);
    EXPECT_TRUE(UIStateService::instance().editorFlag());
    EXPECT_FALSE(manager.anyModified());
    EXPECT_TRUE(heard.empty());
    UIStateService::instance().setEditorFlag(false, false);
    manager.switchToContext(1);
    manager.switchToContext(0);
    // One publication for each switch. The second is for the first image and carries the stored
    // proportion, but no sign of a tool, since coming back to an image is not an edit.
    ASSERT_EQ(heard.size(), 2u);
    EXPECT_FALSE(heard[1].fromTool || heard[1].crop.fromCropEditor);
    EXPECT_EQ(heard[1].crop.proportion_x, 1);
    EXPECT_FALSE(UndoHistory::instance().canUndo());
}

TEST_F(EngineTest, TheCropEditorsLastWordBelongsToTheEditThatEndsIt) {
    UIStateService::instance().setReady();
    manager.initiateEdit({makePhoto("cropped.png"), makePhoto("uncropped.png")});
    const Pictures plain = pictures();
    // As the crop editor does.
    bool isOpen = false;
    subscriptions += UIStateService::instance().stateSubject.subscribe([&](const UIState& ui) {
        // True only when the crop mode goes from on to off: exchange returns the old value and has
        // already stored the new one when the second operand is read.
        if (std::exchange(isOpen, ui.editor.cropMode) && !isOpen) {
            CropSettings crop;
            crop.enabled = true;
            crop.crop.w = 0.5;
            manager.setCropSettings(crop, true, false, true);
        }
    });
    std::vector<EditSettings> heard;
    subscriptions += manager.subject_EditSettings.subscribe([&](const auto& edit) { heard.push_back(edit); });

    UIStateService::instance().setEditorFlag(true, true);
    manager.applyPresetState(filmPreset());
    // The preset closes the crop editor, whose crop arrives in the midst of it. Both go out as one
    // publication with the earlier of the two stages, CROP, and one undo takes both back.
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_TRUE(heard[0].presetApplied && heard[0].crop.fromCropEditor);
    EXPECT_EQ(heard[0].changeLevel, CROP);
    EXPECT_EQ(pictures().viewport.size(), QSize(90, 120));
    UndoHistory::instance().undo();
    EXPECT_EQ(pictures(), plain);

    UIStateService::instance().setEditorFlag(true, true);
    // Replaces the crop as well, so joining the two would lose the editor's last crop. The crop
    // becomes a step before it, and the first undo finds it again.
    manager.setEditSettings({}, true, false);
    EXPECT_FALSE(settings().crop.enabled);
    UndoHistory::instance().undo();
    EXPECT_EQ(settings().crop.crop.w, 0.5) << "edits that replace the crop are a step of their own";
    UndoHistory::instance().undo();

    UIStateService::instance().setEditorFlag(true, true);
    // The switch closes the crop editor, and its crop has to reach the image that is left, not the
    // one that comes. Two records remain there: the opening state and this crop.
    manager.switchToContext(1);
    EXPECT_FALSE(settings().crop.enabled);
    EXPECT_TRUE(manager.contexts()[0].settings.crop.enabled);
    EXPECT_EQ(manager.contexts()[0].undoList.records.size(), 2u);
}

TEST_F(EngineTest, EditsGivenToAnotherImageCanBeUndone) {
    manager.initiateEdit({makePhoto("giver.png"), makePhoto("taker.png")});
    setExposure(0.9F);
    // Written past the manager, as when edits are pasted. The history notices the difference when
    // the image becomes current and records it as a step after the opening state.
    manager.contexts()[1].settings = settings();
    manager.notifyContextsChanged();
    manager.switchToContext(1);
    UndoHistory::instance().undo();
    EXPECT_EQ(settings().state.input.camera.exposure.compensation, 0) << "this is how it was opened";
    // Again without the history's knowledge. The records become 0, 0.9, 0.5 and 0.1, so three
    // undos pass through 0.5 and 0.9 to 0.
    manager.contexts()[0].settings.state.input.camera.exposure.compensation = 0.5F;
    manager.switchToContext(0);
    setExposure(0.1F);
    for (const float stops : {0.5F, 0.9F, 0.0F}) {
        UndoHistory::instance().undo();
        EXPECT_EQ(settings().state.input.camera.exposure.compensation, stops);
    }
}

TEST_F(EngineTest, StepsRepeatOnlyWhatDiffers) {
    UndoHistory& history = UndoHistory::instance();
    history.configure({.saveIntervalMs = 1'000'000});
    manager.initiateEdit({makeRaw("steps.dng")});
    const Pictures plain = pictures();
    std::vector<int> levels;
    subscriptions +=
        manager.subject_EditSettings.subscribe([&](const auto& edit) { levels.push_back(edit.changeLevel); });
    setExposure(1);
    pictures();
    history.undo();
    setCrop(0.5);
    history.undo();
    // Two edits and their two undos. An undo has the level of the stage that differs, so taking
    // back an exposure or a crop doesn't develop the raw file again.
    EXPECT_THAT(levels, ElementsAre(RENDER_STATE, RENDER_STATE, CROP, CROP));
    EXPECT_EQ(pictures(), plain);
}

TEST_F(EngineTest, SnapshotsBringAllButTheCrop) {
    const std::string path = makePhoto("snapshot.png");
    EditSettings stored;
    stored.state = filmPreset().state;
    stored.crop.enabled = true;
    Catalog& catalog = catalogInstance();
    const std::string id = catalog.createSnapshot(catalog.getOrCreateEntryId(path), "Film", stored);
    manager.initiateEdit({path});
    const Pictures plain = pictures();
    manager.loadSnapshot(id);
    const Pictures film = pictures();
    EXPECT_NE(film, plain);
    EXPECT_EQ(film.viewport.size(), plain.viewport.size());
    // An unknown snapshot leaves the current edits as they are.
    manager.loadSnapshot("unknown");
    EXPECT_EQ(pictures(), film);
}

TEST_F(EngineTest, ImagesStayOpenWhenNotAllEditsCanBeSaved) {
    const std::vector files{makePhoto("first.png"), makePhoto("second.png"), makePhoto("third.png")};
    std::vector<std::string> finalized, notices;
    subscriptions += manager.editFinalized.subscribe([&](const auto& path) { finalized.push_back(path); });
    subscriptions += UIStateService::instance().notificationSubject.subscribe(
        [&](const auto& text) { notices.push_back(text); });
    // The second one's slot was removed meanwhile.
    manager.initiateEdit(files, "project", {"", "removed"});
    // One failure keeps all images open, also those already saved, and none is reported as
    // finalized.
    EXPECT_FALSE(manager.finalizeEdit(true));
    EXPECT_THAT(notices, ElementsAre("Failed to save edits for 1 image(s) — see the log"));
    EXPECT_THAT(finalized, ElementsAre());
    setExposure(1);
    pictures();
    // Closes them although the second still can't be saved.
    EXPECT_TRUE(manager.finalizeEdit(false));
    EXPECT_EQ(finalized, files);
    EXPECT_TRUE(manager.contexts().empty());
    EXPECT_EQ(manager.activeIndex(), -1);
    manager.initiateEdit({files[2]});
    EXPECT_TRUE(manager.currentContext().hasSavedEdits) << "the others were saved";
}

TEST_F(EngineTest, NothingSavesOldEditsOverNewOnes) {
    const std::string twice = makePhoto("twice.png"), elsewhere = makePhoto("elsewhere.png");
    // The same file given twice is opened once, which makes two images in all. Two sets of edits
    // for one file would overwrite each other.
    manager.initiateEdit({twice, twice, elsewhere});
    setExposure(1);
    manager.initiateEdit({elsewhere}); // another click, too late
    ASSERT_EQ(manager.contexts().size(), 2u);
    EXPECT_EQ(manager.currentContext().path, twice);
    // Another window of the program edits it meanwhile.
    Catalog& catalog = catalogInstance();
    EditSettings newer;
    newer.crop.rotation = 5;
    ASSERT_TRUE(catalog.saveEditState(catalog.getOrCreateEntryId(elsewhere), newer));
    // Only the first image was edited here. The other is unmodified, so its older settings must
    // not be written over the newer ones.
    ASSERT_TRUE(manager.finalizeEdit(true));
    EXPECT_EQ(catalog.loadSavedEdits(twice, "")->state.input.camera.exposure.compensation, 1);
    EXPECT_EQ(catalog.loadSavedEdits(elsewhere, "")->crop.rotation, 5);
}

TEST_F(EngineTest, EditsThatCannotBeReadAreOnlyReplacedByNewOnes) {
    const std::string path = makePhoto("unreadable.png");
    Catalog& catalog = catalogInstance();
    const std::string id = catalog.getOrCreateEntryId(path);
    EditSettings stored;
    stored.state = filmPreset().state;
    stored.orv_raw.gain.value = 0.123F; // a blob of its own
    ASSERT_TRUE(catalog.saveEditState(id, stored));
    const auto blob = catalog.getEntry(id)->edit_blob_id;
    // The blob's file bears its id as its name. With the file removed, the entry refers to edits
    // that can't be loaded.
    std::filesystem::path file;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(testDataDir()))
        if (entry.path().stem() == blob)
            file = entry.path();
    ASSERT_FALSE(file.empty());
    std::filesystem::remove(file);

    manager.initiateEdit({path});
    manager.finalizeEdit(true);
    // Without a new edit the entry keeps its reference instead of being overwritten with defaults.
    EXPECT_EQ(catalog.getEntry(id)->edit_blob_id, blob);
    manager.initiateEdit({path});
    setExposure(1);
    manager.finalizeEdit(true);
    EXPECT_NE(catalog.getEntry(id)->edit_blob_id, blob);
}

TEST_F(EngineTest, ImagesOfAProjectHaveEditsOfTheirOwn) {
    const std::string path = makePhoto("project.png");
    Catalog& catalog = catalogInstance();
    const std::string project = catalog.createProject("Film");
    const std::string slot = catalog.addToProject(project, {catalog.getOrCreateEntryId(path)}, false).at(0);
    const std::string outside = makePhoto("outside.png");
    // No slots are given, so the manager finds the one of the first image by the project. The
    // second image isn't in the project and has none.
    manager.initiateEdit({path, outside}, project);
    EXPECT_EQ(manager.findContext(slot), &manager.contexts()[0]);
    setExposure(1);
    manager.switchToContext(1);
    setExposure(2);
    manager.finalizeEdit(true);
    // The exposure of 1 went to the slot alone; the file outside the project still has no edits.
    EXPECT_EQ(catalog.savedEditsId(path, ""), "");
    EXPECT_EQ(catalog.loadProjectEditState(slot)->state.input.camera.exposure.compensation, 1);
    manager.initiateEdit({outside}, project);
    EXPECT_EQ(settings().state.input.camera.exposure.compensation, 2);
    EXPECT_EQ(manager.lastSavedState()->input.camera.exposure.compensation, 2);
}

TEST_F(EngineTest, FinishedRawImagesGetAPreview) {
    const std::string path = makeRaw("preview.dng");
    std::vector<std::string> stored;
    subscriptions += manager.rawPreviewStored.subscribe([&](const auto& of) { stored.push_back(of); });
    manager.initiateEdit({path});
    manager.finalizeEdit(true);
    ASSERT_TRUE(BackgroundWorkers::instance().waitUntilIdle(60s));
    // The message about the stored preview is delivered by the event loop, after the worker has
    // ended.
    QCoreApplication::processEvents();
    EXPECT_THAT(stored, ElementsAre(path));
    const auto preview = catalogInstance().loadPreview(catalogInstance().getOrCreateEntryId(path));
    EXPECT_EQ(preview.value().size(), photoSize);
}

TEST(RawPreview, IsSmall) {
    const cv::Mat preview = makeRawPreview(cv::Mat(800, 1200, CV_16UC3, cv::Scalar(65535, 32896, 0)));
    // Halved from 1200 x 800. The strip below keeps its 5000 pixels of height, so the longer side
    // alone doesn't decide. The 16-bit values become 8-bit ones: 65535 gives 255, and 32896 = 128
    // * 257 gives 128.
    EXPECT_EQ(preview.size(), cv::Size(600, 400));
    EXPECT_EQ(preview.at<cv::Vec3b>(9, 9), cv::Vec3b(255, 128, 0));
    EXPECT_EQ(makeRawPreview(cv::Mat(5000, 300, CV_8UC3)).size(), cv::Size(300, 5000));
}
