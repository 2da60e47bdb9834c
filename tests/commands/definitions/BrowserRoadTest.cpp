/*
 * Follows one long journey through the browser: ratings, filters, copied edits, a project, its
 * clone, an export and the trash. The helpers hold the grid against the disk and the catalog, read
 * the edits of a project's entries and drive the export dialogs. The steps can't be reordered or
 * run alone, because later expectations rest on values from earlier ones, beginning with the
 * exposure of 0.1 that the session's reset gives to a.png.
 */
#include "app/CommandKeys.h"
#include "app/SettingsStore.h"
#include "commands/definitions/BrowserSession.h"
#include "engine/EditManager.h"
#include "support/Pictures.h"
#include "support/TestData.h"
#include "support/UIState.h"

#include <QPushButton>
#include <QSettings>
#include <QTest>

using namespace ck::browser;
using testing::ElementsAre;

namespace {
constexpr auto ctrl = Qt::ControlModifier;
constexpr auto shift = Qt::ShiftModifier;

// Searches again until a button with this caption exists, for up to a minute, as it may appear
// late. After that nothing is clicked, and it is left to the caller's expectations to fail.
void clickWhenShown(const QWidget& dialog, const QString& caption) {
    QPushButton* button = nullptr;
    const auto find = [&] {
        for (auto* const candidate : dialog.findChildren<QPushButton*>())
            if (candidate->text() == caption)
                button = candidate;
        return button != nullptr;
    };
    if (QTest::qWaitFor(find, 60'000))
        button->click();
}

class BrowserRoad : public BrowserSession {
public:
    /// Names of the pictures that the grid shows, which has to be what is on disk and in the catalog.
    std::vector<std::string> shown() {
        std::vector<std::string> names;
        for (std::size_t i = 0; i < model.visibleItems.size(); ++i) {
            const ListedImage& image = *model.findItem(model.visibleItems[i]);
            EXPECT_TRUE(tile(i)) << image.path;
            EXPECT_TRUE(std::filesystem::exists(image.path)) << image.path;
            // The list keeps its own copy of the rating, which has to agree with the catalog after
            // each change.
            EXPECT_EQ(image.rating, ratingOf(image.path)) << image.path;
            names.push_back(image.filename);
        }
        // Finds tiles left over from pictures that are no longer listed, which the loop above
        // can't notice.
        EXPECT_EQ(grid.count(), static_cast<int>(names.size()));
        return names;
    }
    // Follows the order in which the catalog lists the entries. An entry without saved edits
    // counts as 0.
    std::vector<float> exposures(const std::string& project) const {
        std::vector<float> found;
        for (const ProjectEntryRow& row : catalog.listProjectEntries(project))
            found.push_back(exposureOf({}, row.project_entry_id));
        return found;
    }
    /// Returns the number of new files.
    std::ptrdiff_t exportProject(const std::string& id) {
        const std::filesystem::path target = folder / "exported";
        std::filesystem::create_directory(target);
        SettingsStore::instance().settings.batch.destDir = target;
        // Two dialogs come one after the other. answer() empties inDialog before it calls the
        // function, so the first callback can set the one for the progress dialog, and it does so
        // before its click can bring that dialog up.
        inDialog = [this](QWidget& settings) {
            inDialog = [](QWidget& progress) { clickWhenShown(progress, QStringLiteral("Close")); };
            clickWhenShown(settings, QStringLiteral("Start Processing"));
        };
        run(BatchExport::Project_Contextual, {.project = id});
        // Counts whatever lies in the target, so a second export from the same session folder
        // would count the first one's files too.
        return std::distance(std::filesystem::directory_iterator(target), {});
    }
    /// As the user's file manager does it.
    void restoreFromTrash(const std::string& name) const {
        const std::filesystem::path trash = testDataDir() / "Trash";
        // An info file shares its base name with the binned file: info/d.dng.trashinfo has the
        // stem d.dng, which leads to files/d.dng. The original place is stored in it
        // percent-encoded, so it has to be decoded before it is compared.
        for (const auto& entry : std::filesystem::directory_iterator(trash / "info")) {
            const QSettings info(QString::fromStdString(entry.path()), QSettings::IniFormat);
            const std::string place =
                QUrl::fromPercentEncoding(info.value("Trash Info/Path").toByteArray()).toStdString();
            // Compares whole paths, because pictures of the same name from other session folders
            // may be in this trash as well. The info file stays where it is.
            if (place == file(name))
                std::filesystem::rename(trash / "files" / entry.path().stem(), place);
        }
    }
};
} // namespace

TEST_F(BrowserRoad, FromRatingsToABinnedAndRestoredPicture) {
    writeFile(file("d.dng"), dngFile({300, 200}));
    press(Qt::Key_R, ctrl);
    ASSERT_THAT(shown(), ElementsAre("a.png", "b.png", "c.png", "d.dng"));

    // Rate and filter.
    select({1, 3});
    // b.png and d.dng get 4, while a.png and c.png stay at 0. Switching off rating 0 in the filter
    // therefore leaves the two rated ones.
    press(Qt::Key_4, ctrl);
    press(Qt::Key_0, ctrl | Qt::AltModifier);
    EXPECT_THAT(shown(), ElementsAre("b.png", "d.dng"));
    // The same two are still selected and go from 4 to 2. With 2 switched off as well, nothing is
    // left to show. Pressing both filter keys once more brings all four back.
    press(Qt::Key_2, ctrl);
    press(Qt::Key_2, ctrl | Qt::AltModifier);
    EXPECT_THAT(shown(), testing::IsEmpty());
    press(Qt::Key_2, ctrl | Qt::AltModifier);
    press(Qt::Key_0, ctrl | Qt::AltModifier);
    EXPECT_EQ(shown().size(), 4);

    // Edits of one for all.
    select({0});
    press(Qt::Key_C, ctrl | shift);
    // The selection grows after the copy, so a.png alone is the source. reset() left 0.3 in the
    // copied settings, so the 0.1 expected below also proves that the copy took place.
    press(Qt::Key_A, ctrl);
    press(Qt::Key_V, ctrl | shift);
    for (const char* name : {"a.png", "b.png", "c.png", "d.dng"})
        EXPECT_FLOAT_EQ(exposureOf(file(name)), 0.1F) << name;

    // A project of them, in which one is edited.
    text = QStringLiteral("Journey");
    // All four are still selected from Ctrl+A, which is why the entry names that number.
    chooseFrom(tile(0), QStringLiteral("Add 4 Images to New Project"));
    const std::string journey = uiState().browser.projects.selectedId;
    EXPECT_EQ(shown().size(), 4);
    select({3});
    press(Qt::Key_Return);
    EditManager& editor = EditManager::instance();
    ASSERT_EQ(editor.contexts().size(), 1);
    EXPECT_EQ(editor.contexts()[0].settings.raw_mode, "ov");
    // The editor was opened from the project, so applying this changes the project's entry to 0.9,
    // while the same picture in the folder keeps its 0.1.
    editor.changeState([](orvitone::State& state) { state.vignette_options.exposure.value = 0.9F; }, false);
    run(ck::editor::CloseEditor_Apply);
    EXPECT_THAT(exposures(journey), ElementsAre(0.1F, 0.1F, 0.1F, 0.9F));
    EXPECT_FLOAT_EQ(exposureOf(file("d.dng")), 0.1F);

    // Its clone goes its own way.
    text.clear();
    // The text was cleared first, since answer() would otherwise type "Journey" into any line edit
    // it meets. The clone is looked up below by its derived name.
    run(catalog::DuplicateProject_Contextual, {.project = journey});
    // Journey is still the project on show, so the second tile is its b.png. The clone must keep
    // all four entries and their edits, and its export yields four files.
    chooseFrom(tile(1), QStringLiteral("Remove from Project"));
    EXPECT_THAT(shown(), ElementsAre("a.png", "c.png", "d.dng"));
    const auto projects = catalog.listProjects();
    const auto clone = std::ranges::find(projects, "Journey - cloned", &ProjectListItem::name);
    ASSERT_NE(clone, projects.end());
    EXPECT_THAT(exposures(clone->id), ElementsAre(0.1F, 0.1F, 0.1F, 0.9F));
    EXPECT_EQ(exportProject(clone->id), 4);

    // To the bin and back.
    chooseFrom(tile(2), QStringLiteral("Reveal in Browser"));
    // d.dng was the third tile in Journey, without b.png, but is the fourth in the folder, hence
    // the different index in the next step.
    EXPECT_THAT(model.selection, ElementsAre(file("d.dng")));
    chooseFrom(tile(3), QStringLiteral("Move to Bin"));
    EXPECT_THAT(shown(), ElementsAre("a.png", "b.png", "c.png"));
    restoreFromTrash("d.dng");
    press(Qt::Key_R, ctrl);
    EXPECT_THAT(shown(), ElementsAre("a.png", "b.png", "c.png", "d.dng"));
    // Edits and rating are found again under the same path, though the file was away in between.
    // Journey keeps its own 0.9 too, and has three values because b.png was taken out.
    EXPECT_FLOAT_EQ(exposureOf(file("d.dng")), 0.1F);
    EXPECT_EQ(ratingOf(file("d.dng")), 2);
    EXPECT_THAT(exposures(journey), ElementsAre(0.1F, 0.1F, 0.9F));
}
