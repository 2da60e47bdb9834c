/*
 * Checks which pictures a browser command works on and which saved edits belong to them. The first
 * test hands BrowserSelection its context item, items and flag directly; the second fills the
 * shared catalog, UI state and folder model and lets ofArgs() and fromModel() read them. One file
 * then carries different edits as a catalog entry and as a project slot, so the exposure tells
 * which of the two an item stands for.
 */
#include "commands/CommandArgs.h"

#include "catalog/BrowserFoldersModel.h"
#include "edit/EditSettings.h"
#include "support/Listing.h"
#include "support/TestData.h"
#include "support/UIState.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {
std::vector<std::string> keysOf(const std::vector<SelectionItem>& items) {
    std::vector<std::string> keys;
    for (const SelectionItem& item : items)
        keys.push_back(selectionItemKey(item));
    return keys;
}

EditSettings brighter(float exposure) {
    EditSettings settings;
    settings.state.vignette_options.exposure.value = exposure;
    return settings;
}

// Gives 0 for a missing edit state as well as for a saved exposure of 0; a test that needs the
// difference has to ask loadItemEditState() itself.
float exposureOf(const SelectionItem& item) {
    const auto settings = loadItemEditState(item);
    return settings ? settings->state.vignette_options.exposure.value : 0;
}
} // namespace

TEST(BrowserSelection, ACommandWorksOnTheSelectionUnlessAnotherImageIsMeant) {
    const SelectionItem a{"a.jpg", {}}, b{"b.jpg", {}}, c{"c.jpg", {}};
    // The context item c is outside the selection, so it replaces {a, b}. With the flag set, or
    // without a context item, the items count.
    EXPECT_THAT(keysOf(BrowserSelection{c, {a, b}, false}.targets()), ElementsAre("c.jpg"));
    EXPECT_THAT(keysOf(BrowserSelection{b, {a, b}, true}.targets()), ElementsAre("a.jpg", "b.jpg"));
    EXPECT_THAT(keysOf(BrowserSelection{{}, {a, b}, false}.targets()), ElementsAre("a.jpg", "b.jpg"));
    EXPECT_THAT(BrowserSelection().targets(), IsEmpty());
}

TEST(BrowserSelection, StandsForFilesOrForTheSlotsOfAProject) {
    Catalog& catalog = catalogInstance();
    const std::string folder = testDataDir() / "images", path = folder + "/a.jpg";
    writeFile(path, "a");
    const std::string entry = catalog.addEntry(path), project = catalog.createProject("Holiday");
    const auto slots = catalog.addToProject(project, {entry, entry}, false);
    ASSERT_EQ(slots.size(), 2U);
    ASSERT_TRUE(catalog.saveEditState(entry, brighter(0.1F)));
    ASSERT_TRUE(catalog.saveProjectEditState(slots[1], brighter(0.2F)));

    BrowserFoldersModel& model = browserFoldersModel();
    writableUiState().browser.directory.current = folder;
    listAnew(model);
    model.selectAll();
    const std::vector<SelectionItem> files = BrowserSelection::ofArgs({}).targets();
    ASSERT_THAT(keysOf(files), ElementsAre(path));
    EXPECT_FLOAT_EQ(exposureOf(files[0]), 0.1F);

    writableUiState().browser.panels.function = functionPage::projects;
    writableUiState().browser.projects.selectedId = project;
    listAnew(model);
    model.setSelection({slots[1]});
    const BrowserSelection other = BrowserSelection::fromModel(slots[0]);
    EXPECT_FALSE(other.contextSelected);
    EXPECT_THAT(keysOf(other.targets()), ElementsAre(slots[0]));
    // The entry was saved with 0.1, but this slot has no edits of its own, and it doesn't fall
    // back to those of the entry.
    EXPECT_FALSE(loadItemEditState(other.targets()[0]));

    const BrowserSelection selected = BrowserSelection::fromModel(slots[1]);
    ASSERT_THAT(keysOf(selected.targets()), ElementsAre(slots[1]));
    EXPECT_EQ(selected.targets()[0].path, path);
    EXPECT_FLOAT_EQ(exposureOf(selected.targets()[0]), 0.2F);
}
