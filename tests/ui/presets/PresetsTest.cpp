/*
 * Runs the editor as a person would, with clicks, box entries, commands and dialogs, and checks
 * that presets, snapshots and variants agree with the state behind them. Most tests open generated
 * photos, change the edit and then compare three places: the UI state, the widgets and the painted
 * picture. Answers to dialogs are set up before the command that opens the dialog. Presets are
 * named by the path of their file, which serves as the key of the tile, the id in the box and the
 * argument of the commands. Tests that add presets delete them again at their end.
 */
#include "app/CommandKeys.h"
#include "app/SettingsStore.h"
#include "engine/PresetRenderService.h"
#include "presets/EditDocument.h"
#include "presets/PresetsManager.h"
#include "support/EditorTest.h"
#include "support/TestData.h"
#include "ui/crop/CropEditor.h"
#include "ui/crop/CropTool.h"
#include "ui/editor/ClientPanel.h"
#include "ui/kit/SliderTextInput.h"
#include "ui/presets/PresetItem.h"
#include "ui/presets/PresetList.h"
#include "ui/presets/PresetsTool.h"
#include "ui/presets/SnapshotList.h"
#include "ui/presets/VariantsList.h"
#include "ui/presets/VariantsWorkspace.h"
#include "ui/thumbnails/DeferredImage.h"
#include "ui/tools/SourceTool.h"

#include <QFileDialog>
#include <QLineEdit>
#include <filesystem>

using testing::ElementsAre;

namespace {
class PresetsTest : public EditorTest {
protected:
    // The members list and tool are initialised before this body runs, so these writes reach a
    // window that is already built.
    PresetsTest() {
        UIState::Editor::Selection& selection = writableUiState().editor.selection;
        selection.presetCategory = "branded_presets";
        selection.presetSorting = "name_ascending";
    }

    QImage pictureOf(const std::string& preset) { return list.findItem(preset)->grab().toImage(); }
    std::string shownPreset() { return boxes().back()->currentId(); }
    // The order counts: 0 holds the category, 1 the film filter, and the last one the presets
    // themselves.
    QList<ComboBox*> boxes() { return tool.findChildren<ComboBox*>(); }
    // Refers to the live state, so a caller that needs the id after another command has to copy
    // it.
    static const std::string& chosen() { return uiState().editor.selection.presetId; }
    std::vector<std::string> captions() {
        std::vector<std::string> texts;
        // Entry 0 stands for no choice and is left out. It also shifts the box against the list:
        // box entry 3 is presets[2].
        for (int i = 1; i < boxes().back()->count(); ++i)
            texts.push_back(boxes().back()->itemText(i).toStdString());
        return texts;
    }

    /// Picks an entry as a person does.
    static void pick(ComboBox& box, int index) {
        box.setCurrentIndex(index);
        // setCurrentIndex() doesn't emit activated(), which Qt keeps for choices made by the user,
        // so it is sent by hand.
        Q_EMIT box.activated(index);
    }
    void runOn(const std::string& command, const std::string& preset) {
        CommandManager::instance().execute(command, {.preset = preset});
        // Gives the event loop a moment for whatever the command has queued.
        QTest::qWait(1);
    }
    /// Fills in the next dialog for names.
    static void enterNames(const QString& name, const QString& author) {
        // Captured by value, because the dialog opens only after this method has returned.
        whenOpened([=](QWidget& dialog) {
            const auto fields = dialog.findChildren<QLineEdit*>();
            fields[0]->setText(name);
            fields[1]->setText(author);
            QTest::keyClick(&dialog, Qt::Key_Return);
        });
    }
    static void answerYes() {
        whenOpened([](QWidget& question) { QTest::keyClick(&question, Qt::Key_Return); });
    }
    /// Closes the next message and notes what it says.
    static void readMessage(QString& text) {
        // The text is captured by reference and filled in later, so the caller's string has to
        // live until the message has been closed.
        whenOpened([&text](QWidget& message) {
            text = message.findChild<QLabel*>()->text();
            QTest::keyClick(&message, Qt::Key_Escape);
        });
    }
    static void chooseFile(const std::string& path) {
        whenOpened([=](QWidget& dialog) {
            // The cast throws if another dialog opens. accept() is protected in QFileDialog, so it
            // is called by its name.
            auto& files = dynamic_cast<QFileDialog&>(dialog);
            files.findChild<QLineEdit*>()->setText(QString::fromStdString(path));
            QMetaObject::invokeMethod(&files, "accept");
        });
    }
    /// Drags the frame's lower right corner to the middle of the picture.
    void cropToTopLeftQuarter() {
        auto& editor = *window.findChild<ClientPanel*>()->findChild<CropEditor*>();
        // Before the layout has given the editor its size, the corner worked out below would be
        // wrong.
        ASSERT_TRUE(QTest::qWaitFor([&] { return editor.height() > 200; }));
        const QPoint middle = editor.rect().center();
        // The picture is fitted into the editor less 80 pixels each way and centred. An editor of
        // 980 by 880 leaves 900 by 800, the picture takes 900 by 600, and its corner lies 450
        // right of and 300 below the middle.
        const QSize picture = QSize(600, 400).scaled(editor.size() - QSize(80, 80), Qt::KeepAspectRatio);
        const QPoint corner = middle + QPoint(picture.width(), picture.height()) / 2;
        QTest::mousePress(&editor, Qt::LeftButton, {}, corner);
        QTest::mouseMove(&editor, middle);
        QTest::mouseRelease(&editor, Qt::LeftButton, {}, middle);
    }

    PresetList& list = *window.findChild<PresetList*>();
    PresetsTool& tool = *window.findChild<PresetsTool*>();
};
} // namespace

TEST_F(PresetsTest, ShowsEachPresetOnTheImageAndAppliesOne) {
    open(makePhotos(1));
    const QImage plain = painted();
    const PresetsState presets = PresetsManager::instance().presetList();
    ASSERT_GT(presets.size(), 5U);
    // The first two entries are the fixed ones, the original and the last edits, so 2 and 3 are
    // the first real presets.
    const std::string first = presets[2].path, second = presets[3].path;
    const auto areRendered = [&] {
        return !list.findItem(second)->findChild<DeferredImage*>()->currentMat().empty();
    };
    // Rendering goes on while the event loop runs. Without the wait both tiles could still show
    // the same placeholder.
    ASSERT_TRUE(QTest::qWaitFor(areRendered, 30'000));
    EXPECT_NE(pictureOf(first), pictureOf(second));

    QTest::mouseClick(list.findItem(first), Qt::LeftButton);
    const QImage look = painted();
    // Checks the picture as well as the selection: a preset that is marked but not applied would
    // pass the next two lines.
    EXPECT_GT(difference(look, plain), same);
    EXPECT_EQ(list.selectedItem()->key(), first);
    EXPECT_EQ(shownPreset(), first);

    // Moves on from the chosen tile and applies the next one, which by the list's order is
    // presets[3].
    run(ck::editor::tools::ArrowDown);
    EXPECT_EQ(chosen(), second);
    EXPECT_EQ(list.selectedItem()->key(), second);
    EXPECT_GT(difference(painted(), look), same);

    // Any other edit ends the choice, and the preset can be applied again.
    run(ck::editor::edit::Undo);
    EXPECT_LT(difference(painted(), look), 4) << "more than other grain";
    EXPECT_EQ(list.selectedItem(), nullptr);
    EXPECT_EQ(shownPreset(), "");
    pick(*boxes().back(), 3);
    EXPECT_EQ(list.selectedItem()->key(), presets[2].path);
    setExposure(1);
    EXPECT_EQ(chosen(), "");

    // The first step without a choice only marks where it starts.
    run(ck::editor::tools::ArrowDown);
    EXPECT_EQ(list.selectedIndex(), 0);
    EXPECT_EQ(chosen(), "");
}

TEST_F(PresetsTest, ListsWhatTheFiltersAskFor) {
    open(makePhotos(1));
    // Kept as a pointer, so the check below asks for the same tile object and not just for one
    // with the same id.
    const BaseListItem* const original = list.findItem(PresetsManager::originalId);
    pick(*boxes()[0], 2);
    // This category holds the user's own presets. There are none yet, so only the two fixed
    // entries remain.
    EXPECT_EQ(list.count(), 2);
    EXPECT_EQ(list.findItem(PresetsManager::originalId), original) << "its picture is lost";
    pick(*boxes()[0], 0);
    const int all = list.count();
    pick(*boxes()[1], 4);
    EXPECT_EQ(uiState().editor.selection.presetFilmFilter, "Black & White");
    // More than the two fixed entries shows that the filter finds presets, fewer than all shows
    // that it leaves some out.
    EXPECT_GT(list.count(), 2);
    EXPECT_LT(list.count(), all);
    pick(*boxes()[1], 0);

    run(ck::editor::tools::SwitchLargeThumbnails);
    EXPECT_EQ(list.findItem(PresetsManager::originalId)->size(), QSize(250, 270));
}

TEST_F(PresetsTest, KeepsTheLooksOfTheUser) {
    open(makePhotos(1));
    setExposure(1);
    enterNames(QStringLiteral("Mine"), QStringLiteral("Ann"));
    // Adding also switches the list to the user's category and chooses the new preset, as the
    // captions and the selected tile show.
    run(ck::editor::tools::AddNewPreset);
    const std::string mine = chosen();
    EXPECT_THAT(captions(), ElementsAre("Original", "Last Edits (Original)", "Mine"));
    EXPECT_EQ(list.selectedItem()->key(), mine);

    run(ck::editor::tools::ToggleLikePreset);
    EXPECT_TRUE(SettingsStore::instance().isFavoritePreset(mine));
    // Entry 1 lists the favourites. Taking the like away while it is shown has to drop the preset
    // at once and leave the two fixed entries.
    pick(*boxes()[0], 1);
    EXPECT_EQ(captions().back(), "Mine");
    run(ck::editor::tools::ToggleLikePreset);
    EXPECT_EQ(captions().size(), 2U) << "the favourites don't follow";
    pick(*boxes()[0], 2);

    // Slash and colon don't fit into every file name. The caption keeps them as typed, and the
    // file keeps its path, since mine goes on working below.
    enterNames(QStringLiteral("a/b: c"), QStringLiteral("Bob"));
    runOn(ck::editor::tools::RenamePreset, mine);
    EXPECT_EQ(captions().back(), "a/b: c");
    setExposure(2);
    answerYes();
    // Replaces the stored look with the current edit but leaves caption and creator as they were.
    runOn(ck::editor::tools::RewritePreset, mine);
    PresetEntry stored;
    // Loaded again by its path, so the checks look at what was stored and not at what the list
    // shows.
    ASSERT_TRUE(loadPresetEntry(stored, mine));
    EXPECT_EQ(stored.caption + " " + stored.creator, "a/b: c Bob");
    EXPECT_EQ(stored.state.input.camera.exposure.compensation, 2);
    EXPECT_EQ(stored.state.film_damage.seed, 0U) << "other images get the places of this one's dust";

    // Out of the program, in again, and away.
    const std::string exported = testDataDir() / "look";
    chooseFile(exported);
    runOn(ck::editor::tools::ExportPreset, mine);
    ASSERT_TRUE(std::filesystem::exists(exported + ".ovpreset"));
    // Puts the exposure back, so that the 2 found after the import can only come from the imported
    // preset, which is applied at once.
    setExposure(0);
    chooseFile(exported + ".ovpreset");
    run(ck::editor::tools::ImportPreset);
    EXPECT_EQ(uiState().editor.selection.presetCategory, "imported_presets");
    EXPECT_EQ(manager.currentContext().settings.state.input.camera.exposure.compensation, 2);
    // The chosen id is copied into the list first, because the first deletion empties it.
    for (const std::string& preset : {std::string(chosen()), mine}) {
        answerYes();
        runOn(ck::editor::tools::DeletePreset, preset);
        EXPECT_FALSE(std::filesystem::exists(preset));
        EXPECT_EQ(chosen(), "");
    }
}

TEST_F(PresetsTest, LosesNoPresetWhenItsFileCantBeWritten) {
    open(makePhotos(1));
    enterNames(QStringLiteral("Mine"), QStringLiteral("Ann"));
    run(ck::editor::tools::AddNewPreset);
    const std::string mine = chosen();
    // A folder in the file's place can't be replaced.
    std::filesystem::rename(mine, mine + ".kept");
    // The inner folder keeps the outer one from being empty, so a plain remove can't clear the way
    // either.
    std::filesystem::create_directories(mine + "/full");
    QString message;
    whenOpened([&](QWidget& dialog) {
        // Set up from inside the first dialog, because the message follows from the Return key
        // sent two lines below.
        readMessage(message);
        dialog.findChild<QLineEdit*>()->setText(QStringLiteral("Other"));
        QTest::keyClick(&dialog, Qt::Key_Return);
    });
    runOn(ck::editor::tools::RenamePreset, mine);
    EXPECT_THAT(message.toStdString(), testing::HasSubstr("Unable to save"));
    // The list has to keep the old caption when the file couldn't be written.
    EXPECT_EQ(captions().back(), "Mine");
    // The folder has to go first, since a file can't be renamed onto it.
    std::filesystem::remove_all(mine);
    std::filesystem::rename(mine + ".kept", mine);

    // What came with the program stays.
    const std::string branded = [] {
        for (const PresetEntry& preset : PresetsManager::instance().allPresets())
            if (preset.category == PresetsManager::brandedPreset)
                return preset.path;
        return std::string();
    }();
    readMessage(message);
    // Refused with a message instead of a question, which is why a reader and not a yes is
    // waiting.
    runOn(ck::editor::tools::DeletePreset, branded);
    EXPECT_EQ(message, QStringLiteral("Error: Invalid Film Preset selected."));
    EXPECT_TRUE(std::filesystem::exists(branded));
    answerYes();
    runOn(ck::editor::tools::DeletePreset, mine);
}

TEST_F(PresetsTest, AgreesWithEverythingElseThroughAWholeSession) {
    const auto files = makePhotos(2);
    open(files);
    auto& snapshots = *window.findChild<SnapshotList*>();
    const auto& cropSwitch = *window.findChild<CropTool*>()->header->onOffSwitch;
    auto& exposure = *window.findChild<SourceTool*>()->findChild<SliderTextInput*>();
    // Asks the manager anew at each call, so it follows the change from one image to the other.
    const auto settings = [&]() -> const EditSettings& { return manager.currentContext().settings; };
    // Run after each step to compare every view of the same facts: slider, crop switch, preset
    // box, selected tile, canvas and the renderer's source size. The step's name appears in any
    // failure. A cropped image must measure 300 by 200, half of 600 by 400 each way.
    const auto expectAgreement = [&](const char* step) {
        SCOPED_TRACE(step);
        // Lets pending work end first; a view that is merely late would otherwise count as
        // disagreeing.
        settle();
        EXPECT_EQ(exposure.value(), settings().state.input.camera.exposure.compensation);
        EXPECT_EQ(cropSwitch.isChecked(), settings().crop.enabled);
        EXPECT_EQ(shownPreset(), chosen());
        const BaseListItem* const tile = list.selectedItem();
        EXPECT_EQ(tile ? tile->key() : "", chosen());
        EXPECT_EQ(canvas.isVisible(), !uiState().editor.cropMode);
        const auto [width, height] = manager.currentContext().renderer->sourceSize();
        EXPECT_EQ(QSize(width, height), settings().crop.enabled ? QSize(300, 200) : QSize(600, 400));
    };
    // The whole edit as text, kept to show later that undoing leaves no setting behind.
    const std::string untouched = serializeEditSettings(settings());
    const QImage plain = painted();

    window.findChild<CropTool*>()->header->cropButton->click();
    cropToTopLeftQuarter();
    run(ck::editor::DeactivateCrop_Apply);
    expectAgreement("cropped");
    EXPECT_TRUE(settings().crop.enabled);
    EXPECT_GT(difference(painted(), plain), same);

    const PresetEntry preset = PresetsManager::instance().presetList()[3];
    QTest::mouseClick(list.findItem(preset.path), Qt::LeftButton);
    expectAgreement("preset");
    const std::string& film = settings().state.film.profile.id;
    EXPECT_EQ(film, preset.state.film.profile.id);

    run(ck::editor::tools::AddSnapshot);
    expectAgreement("snapshot");
    ASSERT_EQ(snapshots.count(), 1);
    EXPECT_TRUE(snapshots.isVisible());
    EXPECT_EQ(snapshots.selectedIndex(), 0);
    const std::string snapshot = snapshots.selectedItem()->key();

    // A click in the middle of the slider is an edit of its own, so neither the preset nor the
    // snapshot describes the image any more.
    QTest::mouseClick(exposure.findChild<Slider*>(), Qt::LeftButton);
    expectAgreement("slider");
    const float moved = exposure.value();
    EXPECT_NE(moved, 0);
    EXPECT_EQ(chosen(), "");
    EXPECT_EQ(snapshots.selectedIndex(), -1);

    // Another image has neither the snapshot nor the right to delete it.
    run(ck::editor::tools::ArrowRight);
    expectAgreement("second image");
    EXPECT_EQ(exposure.value(), 0);
    EXPECT_EQ(snapshots.count(), 0);
    // The second image is open, so nothing may happen. No answer to a question is set up here,
    // unlike at the deletion at the end.
    run(ck::editor::tools::DeleteSnapshot_Selected);
    EXPECT_TRUE(catalogInstance().getSnapshot(snapshot));
    run(ck::editor::tools::ArrowLeft);
    expectAgreement("first image");
    EXPECT_EQ(exposure.value(), moved);
    ASSERT_EQ(snapshots.count(), 1);

    QTest::mouseClick(snapshots.findItem(snapshot), Qt::LeftButton);
    expectAgreement("snapshot applied");
    // The snapshot was taken before the slider moved, so it brings back exposure 0 together with
    // the preset's film.
    EXPECT_EQ(exposure.value(), 0);
    EXPECT_EQ(film, preset.state.film.profile.id);
    EXPECT_EQ(snapshots.selectedIndex(), 0);

    // Goes back through crop, preset, slider and snapshot alike. The settings must then match
    // exactly, the picture only closely.
    while (UndoHistory::instance().canUndo())
        run(ck::editor::edit::Undo);
    expectAgreement("undone");
    EXPECT_THAT(painted(), LooksLike(plain));
    EXPECT_EQ(serializeEditSettings(settings()), untouched);
    EXPECT_EQ(snapshots.selectedIndex(), -1);

    EXPECT_TRUE(manager.finalizeEdit(true));
    // Opens the images again after the edit was ended, so the comparison covers what was kept and
    // not just the undone state.
    open(files);
    EXPECT_EQ(serializeEditSettings(settings()), untouched);
    // Nothing is selected after opening, so the id is written straight into the state, where the
    // command looks for it.
    writableUiState().editor.selection.snapshotId = snapshot;
    answerYes();
    run(ck::editor::tools::DeleteSnapshot_Selected);
    EXPECT_FALSE(catalogInstance().getSnapshot(snapshot));
}

TEST_F(PresetsTest, ShowsAPictureOfTheBrowserInEveryFilm) {
    UIStateService::instance().switchToBrowser();
    VariantsWorkspace screen;
    screen.resize(1850, 660);
    // Shows the screen whenever the state names the variants workspace and hides it otherwise, so
    // commands alone open and close it.
    const Subscription following = UIStateService::instance().follow(
        [](const UIState& ui) { return ui.workspace == workspace::variants; },
        [&](bool shown) { screen.setVisible(shown); });
    auto& variants = *screen.findChild<VariantsList*>();
    // Enters as the browser's context menu does, with the file as the clicked item, and reports
    // whether the screen appeared in time.
    const auto enter = [&](const std::string& file) {
        BrowserSelection clicked;
        clicked.contextItem = SelectionItem{file, {}};
        CommandManager::instance().execute(ck::browser::grid::Variants_Contextual, {.selection = clicked});
        return QTest::qWaitFor([&] { return screen.isVisible(); });
    };
    const auto says = [&](const char* text) {
        // Returns a test that qWaitFor can repeat. The text is captured by value, as the returned
        // function outlives this call. Only visible labels count.
        return [&variants, text] {
            const auto labels = variants.findChildren<QLabel*>();
            return std::ranges::any_of(labels, [=](const QLabel* label) {
                return label->isVisible() && label->text() == QLatin1String(text);
            });
        };
    };

    const std::string photo = makePhotos(1).front();
    ASSERT_TRUE(enter(photo));
    const auto pictures = variants.findChildren<DeferredImage*>();
    ASSERT_GT(pictures.size(), 4);
    // The plain picture, and one with a film.
    for (const int i : {0, 2}) {
        // The photo is 600 by 400, yet the tile's picture is a square of 600.
        const auto isShown = [&] { return pictures[i]->currentMat().size() == cv::Size(600, 600); };
        EXPECT_TRUE(QTest::qWaitFor(isShown, 30'000));
    }
    // Copies of a cv::Mat share their pixels, and the tiles are gone once the screen is left, so a
    // deep copy is kept for the comparison.
    const cv::Mat plain = pictures[0]->currentMat().clone();
    screen.findChild<QPushButton*>()->click();
    EXPECT_EQ(variants.findItem(PresetsManager::originalId)->height(), 600);

    // The way back leaves nothing to the editor.
    QTest::mouseClick(variants.findItem(PresetsManager::originalId), Qt::LeftButton);
    ASSERT_TRUE(QTest::qWaitFor([] { return UIStateService::instance().isBrowserWorkspace(); }));
    EXPECT_FALSE(PresetRenderService::instance().isReady());
    EXPECT_EQ(variants.count(), 0);

    EditSettings edits;
    // Same pixels, but read in another colour space, so the picture must change if the stored edit
    // is respected.
    edits.source.icc_profile = "ProPhoto RGB"; // as the user chose
    ASSERT_TRUE(catalogInstance().saveEditState(catalogInstance().getOrCreateEntryId(photo), edits));
    ASSERT_TRUE(enter(photo));
    const auto* const again = variants.findItem(PresetsManager::originalId)->findChild<DeferredImage*>();
    // cv::norm needs two pictures of the same size, so the wait asks for the size and not just for
    // any picture.
    ASSERT_TRUE(QTest::qWaitFor([&] { return again->currentMat().size() == plain.size(); }, 30'000));
    // NORM_INF is the largest difference in any channel of any pixel; a step above 10 is more than
    // rounding.
    EXPECT_GT(cv::norm(again->currentMat(), plain, cv::NORM_INF), 10);
    run(ck::variants::Cancel);

    // A file that can't be found still opens the screen, and the failure is told in the list and
    // not in a message.
    ASSERT_TRUE(enter("/gone.jpg"));
    EXPECT_TRUE(QTest::qWaitFor(says("Error loading")));
    run(ck::variants::Cancel);

    QString message;
    readMessage(message);
    // No such file is made, so the refusal has to come from the name's ending, before anything is
    // loaded.
    ASSERT_TRUE(enter("/photo.dng"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return !message.isEmpty(); }));
    EXPECT_EQ(message, QStringLiteral("RAW files are not supported in Variants yet."));
    run(ck::variants::Cancel);
}
