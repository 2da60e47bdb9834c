/*
 * Exports small generated pictures and compares the files that come out with the editor's
 * rendering, the source pixels or a list of expected names. Tests reach the exporter in two ways.
 * run() hands items and the fixture's own settings straight to the processor and blocks until it
 * ends. Exports through the dialogs start from the settings in the SettingsStore and need
 * confirmExport() beforehand, as it arms the handlers that answer those dialogs. The fixture's
 * folders carry the name of the running test, while processor, store and editor are shared by the
 * whole process.
 */
#include "ui/export/BatchExport.h"
#include "support/FilmTest.h"

#include "app/Paths.h"
#include "app/SettingsStore.h"
#include "catalog/Catalog.h"
#include "engine/EditManager.h"
#include "imageio/IccProfiles.h"
#include "imageio/ImageFile.h"
#include "imageio/ImageMetadata.h"
#include "presets/PresetsManager.h"
#include "states/Profiles.h"
#include "support/Pictures.h"
#include "support/UIState.h"
#include "support/UserActions.h"
#include "ui/export/BatchSettingsDialog.h"

#include <QLabel>
#include <QProcess>
#include <QStringEncoder>
#include <gmock/gmock.h>
#include <sys/stat.h>

namespace fs = std::filesystem;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {
// The crop is given in fractions of the picture: a quarter from the left, half the width and the
// full height, so a 180x120 source comes out as 90x120. Tests use that size to tell an edited
// export from a plain one.
EditSettings filmLook() {
    EditSettings settings;
    settings.state = orvitone::makeDefaultState();
    settings.state.film.enabled = settings.state.print_options.enabled = true;
    settings.crop.enabled = true;
    settings.crop.crop = {0.25, 0, 0.5, 1};
    return settings;
}

// Picks the first control whose text matches exactly, so a reworded button or checkbox shows up
// here as a test failure.
template <class Control>
Control& find(const QWidget& dialog, const char* text) {
    for (auto* const control : dialog.findChildren<Control*>())
        if (control->text() == QLatin1String(text))
            return *control;
    ADD_FAILURE() << "no " << text;
    // The failure above doesn't end the test and a reference has to refer to something, so callers
    // get this unattached control. There is one for each control type.
    static Control missing;
    return missing;
}

// Recognises a combo box by a value it offers. If there is none, the whole process ends, not just
// the test.
ComboBox& comboWith(const QWidget& dialog, const QVariant& data) {
    for (auto* const combo : dialog.findChildren<ComboBox*>())
        if (combo->findData(data) >= 0)
            return *combo;
    std::abort();
}

// Asks isHidden() rather than isVisible(), so it leaves out labels that were hidden explicitly and
// also works for a dialog that isn't on screen.
QString visibleTexts(const QWidget& dialog) {
    QStringList texts;
    for (const auto* label : dialog.findChildren<QLabel*>())
        if (!label->isHidden())
            texts << label->text();
    return texts.join(u'\n');
}

/// Starts the export from its first dialog, waits for its end in the second and closes that.
void confirmExport(QString* result = nullptr) {
    // Has to be armed before the call that opens the dialog, because that call returns only after
    // the dialogs are closed.
    whenOpened([result](QWidget& settings) {
        // Armed before the click on Start Processing, as that click leads to the progress dialog.
        whenOpened([result](QWidget& progress) {
            // Escape must neither close the dialog nor cut the export short: its button is still
            // awaited afterwards, and callers go on to check complete results.
            QTest::keyClick(&progress, Qt::Key_Escape);
            auto& button = *progress.findChild<QPushButton*>();
            EXPECT_TRUE(QTest::qWaitFor([&] { return button.text() == QStringLiteral("Close"); }, 60'000));
            if (result)
                *result = visibleTexts(progress);
            button.click();
        });
        find<QPushButton>(settings, "Start Processing").click();
    });
}

// Gives a test its own source and output folders and resets the stored batch settings to their
// defaults plus that output folder, so choices made by an earlier test don't carry over.
class BatchExport : public FilmTest {
protected:
    BatchExport() {
        fs::create_directories(out);
        fs::create_directories(sources);
        settings.destDir = out;
        // The store gets a copy for exports through the dialogs. Later changes to the member reach
        // only run().
        SettingsStore::instance().settings.batch = settings;
    }

    // Returns the full path of a 180x120 picture whose kind follows from the extension in name.
    // The pixel type, such as CV_16UC3 for 16 bits per channel, has no effect on a .dng.
    std::string photo(const std::string& name, int type = CV_8UC3) const {
        const fs::path path = sources / name;
        if (path.extension() == ".dng")
            writeFile(path, dngFile({180, 120}));
        else
            fs::rename(writePicture(name, gradient({180, 120}, type)), path);
        return path;
    }

    // A directory lists its files in no specified order, so compare the result regardless of order
    // or by its size.
    std::vector<std::string> written() const {
        std::vector<std::string> names;
        for (const auto& entry : fs::directory_iterator(out))
            names.push_back(entry.path().filename());
        return names;
    }

    // Bypasses the dialogs and the stored settings. The result is the number of failed images;
    // their paths and reasons can be read from the processor afterwards.
    int run(std::vector<BatchItem> items) const {
        BatchProcessor::instance().start({std::move(items), {}, settings});
        BatchProcessor::instance().waitUntilEnded();
        return static_cast<int>(BatchProcessor::instance().failures().size());
    }

    // Initialisers run in the order of declaration, so base has to come before out and sources,
    // which are built from it. The constructor's body then creates both folders.
    const fs::path base = testDataDir() / testing::UnitTest::GetInstance()->current_test_info()->name();
    const fs::path out = base / "out", sources = base / "sources";
    BatchSettings settings;
};
} // namespace

TEST_F(BatchExport, FilesShowWhatTheEditorShows) {
    const std::vector<std::string> paths = {photo("a.jpg"), photo("b.tif", CV_16UC3), photo("c.dng")};
    EditManager& manager = EditManager::instance();
    manager.initiateEdit(paths);
    for (std::size_t i = 0; i < paths.size(); ++i) {
        SCOPED_TRACE(paths[i]);
        manager.switchToContext(static_cast<int>(i));
        EditSettings look = filmLook();
        look.changeLevel = CROP;
        look.state.film_damage.enabled = look.state.film_damage.freeze = true;
        manager.setEditSettings(look, true, false);
        const Renderer& renderer = *manager.currentContext().renderer;
        // Being idle could still refer to the rendering before the new settings. A source width of
        // 90, half of 180, shows that the crop has arrived.
        ASSERT_TRUE(
            QTest::qWaitFor([&] { return renderer.isIdle() && renderer.sourceSize().width == 90; }, 60'000));
        const QImage shown =
            renderer.fullframeRenderedImage().sizes.at(0).convertToFormat(QImage::Format_BGR888);
        // Wraps the image's bytes without copying them, so shown has to outlive expected. The row
        // length is passed because QImage aligns rows to four bytes: 90 pixels of 3 bytes are 270,
        // stored as 272.
        const cv::Mat expected(shown.height(), shown.width(), CV_8UC3, const_cast<uchar*>(shown.constBits()),
                               static_cast<std::size_t>(shown.bytesPerLine()));

        const std::string stem = fs::path(paths[i]).stem();
        // The order decides the names: the 8-bit TIFF takes a.tiff, so the 16-bit one after it has
        // to become a_1.tiff, while the JPEG's extension keeps it clear of both.
        for (const auto& [format, depth, file] :
             {std::tuple("tiff", 8, ".tiff"), std::tuple("tiff", 16, "_1.tiff"),
              std::tuple("jpeg", 8, ".jpg")}) {
            BatchSettings& stored = SettingsStore::instance().settings.batch;
            stored.exportFormat = format;
            stored.tiffBitDepth = depth;
            confirmExport();
            // The first picture is exported as the editor's current context, the others by their
            // path in the filmstrip. Both ways must give the pixels that the editor shows.
            EXPECT_TRUE(i == 0 ? exportCurrentEditorContext() : exportFilmstripItem(paths[i]));
            const cv::Mat made = imreadBgr8(out / (stem + file));
            ASSERT_EQ(made.size(), cv::Size(90, 120));
            // JPEG is lossy and gets a wider tolerance; TIFF stores pixels unchanged, which leaves
            // only rounding. Comparing with a std::string compares the text, not the pointers.
            EXPECT_LE(difference(made, expected), format == std::string("jpeg") ? 12 : 1) << file;
        }
        // The comparison above reads 8 bits, so a file of the wrong depth could pass it. This
        // checks the depth itself.
        EXPECT_EQ(imreadBgr8or16(out / (stem + "_1.tiff")).type(), CV_16UC3);
    }
    manager.finalizeEdit(false);
}

/// Started by the next test, whose data it has.
TEST_F(BatchExport, DISABLED_AfterAStart) {
    // This runs in a process of its own, so it has to choose the format itself. Its files go to
    // the output folder named after this test.
    SettingsStore::instance().settings.batch.exportFormat = "tiff";
    confirmExport();
    // The path contains the name of the test that fills the folder; if that test is renamed, this
    // has to follow.
    EXPECT_TRUE(exportFolder(testDataDir() / "LooksComeOutTheSameAfterAStart" / "sources"));
}

// Exports a picture for each preset twice, once in the process that made the edits and once in a
// new process that knows only what was saved, and expects identical pixels.
TEST_F(BatchExport, LooksComeOutTheSameAfterAStart) {
    // It brings a profile that isn't built in.
    const std::string scan = photo("scan.jpg");
    QByteArray profile = QByteArray::fromStdString(readFile(iccResourcePath("AdobeRGB1998.icc")));
    QStringEncoder utf16(QStringConverter::Utf16BE);
    // Both names have 16 characters, the second thanks to its trailing space. Each takes 32 bytes
    // in UTF-16, so the lengths and offsets inside the profile stay right.
    const QByteArray known = utf16(u"Adobe RGB (1998)"), unknown = utf16(u"Somebody's film ");
    embedProfile(scan, profile.replace(known, unknown));

    std::vector<std::string> paths;
    std::vector<const PresetEntry*> presets;
    for (const PresetEntry& preset : PresetsManager::instance().allPresets()) {
        presets.push_back(&preset);
        // The preset was added just before, so the names start with "look 1.jpg", and paths[i]
        // belongs to presets[i].
        paths.push_back(photo("look " + std::to_string(presets.size()) + ".jpg"));
    }
    // With an empty or short list the loops below would pass while testing little.
    EXPECT_GT(presets.size(), 20U);
    EditManager& manager = EditManager::instance();
    IccProfileManager& profiles = IccProfileManager::instance();
    const SourceSettings foreign = profiles.chooseProfile(profiles.profileFromImage(scan, true).name);
    EXPECT_NE(foreign.icc_hash, "");
    manager.initiateEdit(paths);
    for (std::size_t i = 0; i < presets.size(); ++i) {
        manager.switchToContext(static_cast<int>(i));
        manager.applyPresetState(*presets[i]);
        const auto useAllTools = [&](EditSettings& edits) {
            edits.state.grain_options.enabled = false; // which nobody chose grain by grain
            edits.state.film_damage.enabled = true;
            // Overscan goes with every second picture and the foreign profile with every third, so
            // six in a row cover all combinations: 0 has both, 1 neither, 2 only overscan and 3
            // only the profile.
            edits.state.overscan.enabled = i % 2 == 0;
            if (i % 3 == 0)
                edits.source = foreign;
        };
        manager.changeSettings(RASTER_SOURCE, useAllTools, true);
    }
    // The edits have to be saved before the second process starts, as it can't see the memory of
    // this one.
    ASSERT_TRUE(manager.finalizeEdit(true));
    SettingsStore::instance().settings.batch.exportFormat = "tiff";
    confirmExport();
    ASSERT_TRUE(exportFolder(sources));

    QProcess next;
    auto environment = QProcessEnvironment::systemEnvironment();
    // Points the second process to the same data folder, where it finds the pictures and leaves
    // its files in a folder beside this test's.
    environment.insert(QStringLiteral("ORVITONE_TEST_DATA"), QString::fromStdString(testDataDir()));
    next.setProcessEnvironment(environment);
    next.setProcessChannelMode(QProcess::ForwardedChannels);
    // Starts this same program with a filter that leaves one test. The filter alone wouldn't run
    // it, because its name begins with DISABLED_.
    next.start(QCoreApplication::applicationFilePath(),
               {QStringLiteral("--gtest_also_run_disabled_tests"),
                QStringLiteral("--gtest_filter=*.DISABLED_AfterAStart")});
    ASSERT_TRUE(next.waitForFinished(120'000));
    EXPECT_EQ(next.exitCode(), 0);
    // The additional file comes from the scan, which lies in the same folder as the pictures with
    // looks.
    EXPECT_THAT(written(), testing::SizeIs(paths.size() + 1));
    for (const std::string& name : written())
        EXPECT_EQ(difference(imreadBgr8(testDataDir() / "DISABLED_AfterAStart" / "out" / name),
                             imreadBgr8(out / name)),
                  0)
            << name;
}

// Without edits the pixels must pass through unchanged, at 16 bits as well. The output is TIFF
// because it adds no loss of its own, so even the JPEG source can be expected to match exactly
// once decoded.
TEST_F(BatchExport, WithoutEditsAnImageKeepsItsPixels) {
    const std::string deep = photo("deep.tif", CV_16UC3), photoFile = photo("photo.jpg");
    settings.exportFormat = "tiff";
    EXPECT_EQ(run({{deep}, {photoFile}}), 0);
    EXPECT_EQ(difference(imreadBgr8or16(out / "deep.tiff"), imreadBgr8or16(deep)), 0);
    EXPECT_EQ(difference(imreadBgr8(out / "photo.tiff"), imreadBgr8(photoFile)), 0);
}

TEST_F(BatchExport, TellsWhatTheUserWantsToTell) {
    const std::string source = photo("shot.jpg");
    ImageMetadata shot;
    shot.exif["Exif.Image.Make"] = "Maker";
    // Orientation 6 tells viewers to turn the picture. The exported file must say 1, which means
    // upright, instead.
    shot.exif["Exif.Image.Orientation"] = uint16_t{6};
    shot.exif["Exif.GPSInfo.GPSLatitudeRef"] = "N";
    shot.iptc["Iptc.Application2.City"] = "Paris";
    ASSERT_TRUE(putMetadata(source, shot));

    struct Case {
        bool edited, metadata, location, info;
        std::vector<std::string> keys;
    };
    const std::string make = "Exif.Image.Make", gps = "Exif.GPSInfo.GPSLatitudeRef",
                      city = "Iptc.Application2.City", software = "Exif.Image.Software",
                      version = "Xmp.orvitone.Version", film = "Xmp.orvitone.FilmProfile",
                      print = "Xmp.orvitone.PrintProfile", orientation = "Exif.Image.Orientation";
    // The flags are edited, metadata, location and info. Location only adds to kept metadata, so
    // the fourth case has no GPS key although location is on, and it governs the city too. The
    // program's own keys need an edited picture: the first case asks for them and gets none.
    const Case cases[] = {{false, true, false, true, {make, orientation}},
                          {false, true, true, true, {make, orientation, gps, city}},
                          {true, true, false, false, {make, orientation}},
                          {true, false, true, true, {software, version, film, print}},
                          {true, false, true, false, {}}};
    for (const Case& wanted : cases) {
        settings.preserveMetadata = wanted.metadata;
        settings.preserveLocation = wanted.location;
        settings.addOrvitoneInfo = wanted.info;
        ASSERT_EQ(run({{source, wanted.edited, wanted.edited ? filmLook() : EditSettings()}}), 0);
        ImageMetadata metadata;
        ASSERT_TRUE(readImageMetadata(out / "shot.jpg", metadata));
        std::vector<std::string> keys;
        const auto collect = [&](const auto& data) {
            // These two entries only tell where the Exif and GPS blocks begin in the file, so they
            // don't count as information about the picture.
            for (const auto& datum : data)
                if (datum.key() != "Exif.Image.ExifTag" && datum.key() != "Exif.Image.GPSTag")
                    keys.push_back(datum.key());
        };
        collect(metadata.exif);
        collect(metadata.iptc);
        collect(metadata.xmp);
        EXPECT_THAT(keys, testing::UnorderedElementsAreArray(wanted.keys));
        // In Exiv2, operator[] adds a key that is absent. That is why this comes after the keys
        // were collected.
        EXPECT_TRUE(!wanted.metadata || metadata.exif[orientation].toLong() == 1);
        EXPECT_TRUE(!wanted.edited || !wanted.info ||
                    metadata.exif[software].toString() == "Orvitone Desktop 1.1.0");
        // Frees the name. Otherwise the next export would get a numbered one and the old file
        // would be read again.
        fs::remove(out / "shot.jpg");
    }

    // Only what was applied has a name.
    settings.addOrvitoneInfo = true;
    for (const bool isFilmOn : {true, false}) {
        EditSettings look = filmLook();
        look.state.film.enabled = isFilmOn;
        look.state.print_options.enabled = !isFilmOn;
        ASSERT_EQ(run({{source, true, look}}), 0);
        ImageMetadata metadata;
        ASSERT_TRUE(readImageMetadata(out / "shot.jpg", metadata));
        const auto names = [&](const std::string& key) {
            // findKey() looks a key up without adding it, as operator[] would.
            return metadata.xmp.findKey(Exiv2::XmpKey(key)) != metadata.xmp.end();
        };
        EXPECT_EQ(names(film), isFilmOn);
        EXPECT_EQ(names(print), !isFilmOn);
        fs::remove(out / "shot.jpg");
    }
}

TEST_F(BatchExport, AFailedImageHarmsNoOtherFile) {
    const std::string good = photo("a.jpg"), damaged = sources / "damaged.jpg", other = photo("a.tif");
    writeFile(damaged, "no picture");
    writeFile(out / "a.jpg", "earlier");
    // a.jpg is taken, so the first picture becomes a_1.jpg and a.tif, which has the same stem,
    // a_2.jpg. The missing and the damaged source count as failures, leave no file and don't keep
    // the last item from being exported.
    EXPECT_EQ(run({{good}, {sources / "gone.jpg"}, {damaged}, {other, true, filmLook()}}), 2);
    EXPECT_THAT(written(), UnorderedElementsAre("a.jpg", "a_1.jpg", "a_2.jpg"));
    EXPECT_EQ(readFile(out / "a.jpg"), "earlier");

    // Without a GPU only the film look can't be had.
    SettingsStore::instance().settings.system.deviceId.clear();
    setHost(nullptr);
    // The film look fails and the plain export succeeds. It gets a_3.jpg, so the failed image has
    // used up no number.
    EXPECT_EQ(run({{good, true, filmLook()}, {good}}), 1);
    // Runs the suite's set-up again, since the null host set above would otherwise outlast this
    // test.
    SetUpTestSuite();
    EXPECT_THAT(written(), UnorderedElementsAre("a.jpg", "a_1.jpg", "a_2.jpg", "a_3.jpg"));

    // When the output folder has vanished, both images fail and the folder isn't created anew.
    fs::remove_all(out);
    EXPECT_EQ(run({{good}, {good}}), 2);
    EXPECT_FALSE(fs::exists(out));
}

TEST_F(BatchExport, WhatCannotBeMadeWholeIsNotWritten) {
    const std::string good = photo("a.jpg"), half = sources / "half.jpg";
    const std::string bytes = readFile(good);
    // Half of the bytes still begin like a proper JPEG, so the damage shows only when the pixels
    // are decoded.
    writeFile(half, bytes.substr(0, bytes.size() / 2));
    EditSettings withoutFilm = filmLook(), withoutPaper = filmLook();
    withoutFilm.state.film.profile.id = "lost film";
    withoutPaper.state.print_options.print_media.profile.id = "lost paper";
    EditSettings withoutColors = filmLook();
    withoutColors.source = {"lost colors"};
    // Each item has one thing wrong with it. The failures are expected in the order of the items,
    // which the indices below rely on.
    EXPECT_EQ(
        run({{half}, {good, true, withoutFilm}, {good, true, withoutPaper}, {good, true, withoutColors}}), 4);
    EXPECT_THAT(written(), IsEmpty());
    const auto& failures = BatchProcessor::instance().failures();
    EXPECT_EQ(failures[0].path, half);
    EXPECT_THAT(failures[1].reason, HasSubstr("lost film"));
    EXPECT_THAT(failures[2].reason, HasSubstr("lost paper"));
    EXPECT_THAT(failures[3].reason, HasSubstr("lost colors"));
}

TEST_F(BatchExport, StopsAfterTheImageInProgress) {
    // All fifty items are the same picture, and the rounds share one output folder, so the files
    // are told apart by their numbers and add up.
    const std::vector<BatchItem> items(50, {photo("a.jpg"), true, filmLook()});
    BatchProcessor& processor = BatchProcessor::instance();
    std::size_t exported = 0;
    for (int round = 0; round < 3; ++round) {
        processor.start({items, {}, settings});
        processor.requestStop();
        processor.waitUntilEnded();
        EXPECT_TRUE(processor.isStopped());
        // currentIndex() counts from zero, so a round stopped at index 0 has made one file. The
        // sum matches the folder only if the image in progress is finished and no other is begun.
        exported += static_cast<std::size_t>(processor.currentIndex()) + 1;
        EXPECT_EQ(written().size(), exported);
    }
    // A single round that ignored the request would already have exported all 50.
    EXPECT_LT(exported, items.size());
}

TEST_F(BatchExport, FromTheBrowserImagesComeWithTheirSavedEdits) {
    Catalog& catalog = catalogInstance();
    const std::string edited = photo("edited.jpg"), plain = photo("plain.jpg"), raw = photo("raw.dng");
    const std::string entry = catalog.getOrCreateEntryId(edited);
    ASSERT_TRUE(catalog.saveEditState(entry, filmLook()));
    const std::string project = catalog.createProject("Holiday");
    // The same picture goes into the project twice, and only the second slot gets edits.
    const auto slots = catalog.addToProject(project, {entry, entry}, false);
    ASSERT_TRUE(catalog.saveProjectEditState(slots[1], filmLook()));

    // Opens the settings dialog through start, reads its summary and cancels, which has to make
    // start return false.
    const auto summary = [](const std::function<bool()>& start) {
        QString texts;
        whenOpened([&](QWidget& dialog) {
            texts = visibleTexts(dialog);
            find<QPushButton>(dialog, "Cancel").click();
        });
        EXPECT_FALSE(start());
        return texts.toStdString();
    };
    // Of the three pictures in the folder the raw one is filtered out. That leaves two, of which
    // plain.jpg has no edits.
    writableUiState().browser.filter.showRaw = false;
    EXPECT_THAT(summary([&] { return exportFolder(sources); }),
                testing::AllOf(HasSubstr("Images Total: 2"), HasSubstr("Unedited Images: 1")));
    writableUiState().browser.filter.showRaw = true;
    // The picture itself has saved edits, yet its first slot counts as unedited: a slot has edits
    // of its own.
    EXPECT_THAT(summary([&] { return exportProject(project); }),
                testing::AllOf(HasSubstr("Project: Holiday"), HasSubstr("Images Total: 2"),
                               HasSubstr("Unedited Images: 1")));
    // A slot that was deleted meanwhile doesn't count.
    EXPECT_THAT(summary([&] {
                    return exportBrowserSelection({{}, {{edited, slots[1]}, {edited, "deleted"}}, false});
                }),
                testing::AllOf(HasSubstr("Images Total: 1"), testing::Not(HasSubstr("Unedited"))));
    EXPECT_FALSE(exportProject("deleted"));
    EXPECT_THAT(written(), IsEmpty());

    QString result;
    confirmExport(&result);
    // With an empty slot the picture's own saved edits apply, hence the cropped 90x120 for the
    // first and the full 180x120 for the second.
    EXPECT_TRUE(exportBrowserSelection({{}, {{edited, {}}, {plain, {}}}, false}));
    EXPECT_EQ(result, QStringLiteral("Export complete"));
    EXPECT_EQ(imreadBgr8(out / "edited.jpg").size(), cv::Size(90, 120));
    EXPECT_EQ(imreadBgr8(out / "plain.jpg").size(), cv::Size(180, 120));

    confirmExport(&result);
    // One failed image is enough for false, although the other one was exported.
    EXPECT_FALSE(exportBrowserSelection({{}, {{edited, {}}, {sources / "gone.jpg", {}}}, false}));
    EXPECT_EQ(result, QStringLiteral("Export finished, 1 of 2 failed (see log)"));
}

TEST_F(BatchExport, TheSettingsDialogStoresOnlyWhatIsStarted) {
    BatchSettings& stored = SettingsStore::instance().settings.batch;
    // The dialog offers neither value and has to fall back to JPEG and 16 bits. Being unusual,
    // they also show whether a cancelled dialog wrote anything back.
    stored.exportFormat = "gif";
    stored.tiffBitDepth = 12;
    const BatchJob job{{{"a.jpg"}}, {}, {}};
    // Cancelling comes first, so the store must still hold the odd values when the second dialog
    // opens.
    for (const bool start : {false, true}) {
        BatchSettingsDialog dialog(job);
        // The dialog is never shown here, so isVisible() would be false for all its controls;
        // isHidden() tells what the dialog itself has hidden.
        const auto hidden = [&](const auto& widget) { return widget.isHidden(); };
        ComboBox &format = comboWith(dialog, QStringLiteral("jpeg")), &depth = comboWith(dialog, 16);
        auto& quality = *dialog.findChild<SliderTextInput*>();
        EXPECT_EQ(format.currentData(), QStringLiteral("jpeg"));
        EXPECT_TRUE(hidden(depth) && !hidden(quality));
        format.setCurrentIndex(1);
        EXPECT_TRUE(!hidden(depth) && hidden(quality));

        QCheckBox &metadata = find<QCheckBox>(dialog, "Preserve Metadata"),
                  &location = find<QCheckBox>(dialog, "Preserve Location");
        // Location depends on metadata: the first click clears and disables it, the second brings
        // its tick back. After that both are switched off, which the store has to show once the
        // export is started.
        metadata.click();
        EXPECT_FALSE(location.isChecked() || location.isEnabled());
        metadata.click();
        EXPECT_TRUE(location.isChecked() && location.isEnabled());
        location.click();
        metadata.click();
        find<QPushButton>(dialog, start ? "Start Processing" : "Cancel").click();
        EXPECT_EQ(dialog.result(), start ? QDialog::Accepted : QDialog::Rejected);
        EXPECT_EQ(stored.exportFormat, start ? "tiff" : "gif");
    }
    EXPECT_EQ(stored.tiffBitDepth, 16);
    EXPECT_FALSE(stored.preserveMetadata || stored.preserveLocation);

    // Starting needs at least one image and an existing output folder. The test makes no a.jpg, so
    // a missing source doesn't count at this point.
    const auto canStart = [](const BatchJob& shown) {
        const BatchSettingsDialog dialog(shown);
        return find<QPushButton>(dialog, "Start Processing").isEnabled();
    };
    EXPECT_TRUE(canStart(job));
    EXPECT_FALSE(canStart({}));
    stored.destDir = out / "missing";
    EXPECT_FALSE(canStart(job));
}
