/*
 * Carries out what the user does with film presets: creating, importing, exporting, renaming,
 * rewriting, deleting and marking as favorite. An action first finds what it works on, the open
 * image's edits or a preset that permits the step, then asks the user, then touches files. The
 * preset in memory and the selection change only after the file operation succeeded, so a
 * cancelled or failed action leaves both as they were. A preset's id is its path throughout.
 * Cancelling returns false without a message, while failures go through one helper that shows the
 * text.
 */
#include "commands/definitions/PresetActions.h"

#include "app/SettingsStore.h"
#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "presets/CoreAssetsManager.h"
#include "presets/PresetsManager.h"
#include "ui/dialogs/Dialogs.h"
#include "ui/dialogs/PresetInfoDialog.h"
#include "ui/presets/PresetSelection.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QRegularExpression>

namespace {
const QString suffix = QStringLiteral("ovpreset");

PresetsManager& manager() {
    return PresetsManager::instance();
}

LastOperations& last() {
    return SettingsStore::instance().settings.last;
}

QWidget* mainWindow() {
    return UIStateService::instance().mainWindow();
}

// The result is false every time, so that callers can report and leave in one return statement.
bool fail(const QString& text) {
    showErrorMessage(text);
    return false;
}

bool failToSave() {
    return fail(QObject::tr("Error: Unable to save the Film Preset file.\n"
                            "Please check your storage permissions, then try again."));
}

/// The preset, if this may be done with it; else the user is told.
PresetEntry* find(const std::string& id, bool (PresetsManager::*isAllowed)(const std::string&)) {
    // The rule is asked only about an id that was found. An unknown preset and a forbidden one get
    // the same message, so callers just return on null.
    PresetEntry* const preset = manager().findPreset(id);
    if (preset && (manager().*isAllowed)(id))
        return preset;
    fail(QObject::tr("Error: Invalid Film Preset selected."));
    return nullptr;
}

// Export and delete pass their id through here. Rename and rewrite don't, so an empty id isn't
// replaced by the chosen preset there.
const std::string& orChosen(const std::string& id) {
    return id.empty() ? uiState().editor.selection.presetId : id;
}

/// Makes the list show the category, with the preset chosen in it.
void showNewPreset(const PresetEntry& preset) {
    // New entries start with an empty path, and the path is what gets selected, so this has to
    // come after saveNewPreset. The list's category is the preset's own with an "s" appended.
    UIStateService::instance().change([&](UIState& ui) {
        ui.editor.selection.presetCategory = preset.category + "s";
        ui.editor.selection.presetId = preset.path;
    });
}

/// Changes the preset and its file, or neither.
bool replace(PresetEntry& preset, const PresetEntry& changed) {
    // The file is written from the changed copy first. If that fails, the entry in memory still
    // matches the old file; the assignment below then updates the entry in place.
    if (!writePresetEntry(changed, changed.path))
        return failToSave();
    preset = changed;
    UIStateService::instance().change([](UIState& ui) { ui.editor.presetsRefresh = true; });
    return true;
}

// The name last entered in the dialog wins over the login name. With neither, the author is empty
// and the dialog starts with a blank field.
std::string authorOfNewPresets() {
    return last().presetCreatorName.empty() ? qEnvironmentVariable("USER").toStdString()
                                            : last().presetCreatorName;
}

/// Without what belongs to the image.
orvitone::State lookOf(const EditSettings& edits) {
    // Seed 0 counts as missing, and completeSeed then derives one from the image itself. Keeping
    // the seed would put the same dust on each image that gets the preset.
    orvitone::State look = edits.state;
    look.film_damage.seed = 0;
    return look;
}

/// Asks for name and author, and remembers the latter.
bool askNames(PresetEntry& preset) {
    PresetInfoDialog dialog(QString::fromStdString(preset.caption), QString::fromStdString(preset.creator),
                            mainWindow());
    dialog.exec();
    // The dialog's own flag decides, not the result of exec. On refusal the preset is left
    // unchanged.
    if (!dialog.accepted)
        return false;
    preset.caption = dialog.presetName().toStdString();
    // The author is remembered as soon as the dialog is accepted, even if saving the preset fails
    // afterwards. Renaming a preset thus also sets the author proposed for the next new one.
    preset.creator = last().presetCreatorName = dialog.authorName().toStdString();
    return true;
}

// Characters that file systems may refuse become underscores: the caption "B/W: soft?" gives "B_W_
// soft_.ovpreset". Only an empty caption gets the general name.
QString proposedFileName(const PresetEntry& preset) {
    static const QRegularExpression forbidden(QStringLiteral(R"([<>:"/\\|?*])"));
    const QString name = preset.caption.empty()
                             ? QStringLiteral("Orvitone Film Preset")
                             : QString::fromStdString(preset.caption).replace(forbidden, QStringLiteral("_"));
    return name + u'.' + suffix;
}

/// Empty when the user changes their mind.
QString askExportPath(const PresetEntry& preset) {
    QFileDialog dialog(mainWindow(), QObject::tr("Export Film Preset"), startFolder(last().presetExportDir),
                       QObject::tr("Film Preset files (*.ovpreset);;All files (*)"));
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // It would ask about the name as it was typed, which another suffix may still follow.
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    dialog.selectFile(proposedFileName(preset));
    // Declining to replace a file opens the dialog again instead of giving up; only cancelling the
    // dialog leaves the loop.
    while (dialog.exec()) {
        QString path = dialog.selectedFiles().front();
        // Only the part after the last dot counts: "look.v2" becomes "look.v2.ovpreset". The check
        // for an existing file must follow, as it needs the final name.
        if (QFileInfo(path).suffix() != suffix)
            path += u'.' + suffix;
        const QString question = QObject::tr("\"%1\" already exists.\nDo you want to replace it?");
        if (!QFileInfo::exists(path) || askConfirmation(question.arg(QFileInfo(path).fileName())))
            return path;
    }
    return {};
}

// Import and export share this folder, so each starts where the other was last used.
void rememberFolder(const QString& file) {
    last().presetExportDir = QFileInfo(file).absolutePath().toStdString();
}
} // namespace

bool actions::createPresetFromEdits() {
    const EditSettings* const edits = EditManager::instance().currentEditSettings();
    if (!edits)
        return false;
    // The film's caption is merely the name proposed in the dialog. Time and path stay empty, as
    // there is no file yet.
    PresetEntry preset{.state = lookOf(*edits),
                       .caption =
                           CoreAssetsManager::instance().filmProfileCaption(edits->state.film.profile.id),
                       .creator = authorOfNewPresets(),
                       .time = {},
                       .path = {},
                       .category = PresetsManager::myPreset};
    if (!askNames(preset))
        return false;
    if (!manager().saveNewPreset(preset))
        return failToSave();
    showNewPreset(preset);
    return true;
}

bool actions::importPreset() {
    const EditSettings* const edits = EditManager::instance().currentEditSettings();
    if (!edits)
        return false;
    // The entry starts with the open image's state, so whatever loading doesn't set keeps the
    // current values. That is why an import needs an open image.
    PresetEntry preset{.state = edits->state,
                       .caption = {},
                       .creator = {},
                       .time = {},
                       .path = {},
                       .category = PresetsManager::importedPreset};
    const QString file = QFileDialog::getOpenFileName(mainWindow(), QObject::tr("Import Film Preset"),
                                                      startFolder(last().presetExportDir),
                                                      QObject::tr("Film Preset files (*.ovpreset *.json)"));
    if (file.isEmpty())
        return false;
    // Remembered before loading, so the next dialog opens there even if this file proves
    // unreadable.
    rememberFolder(file);
    if (!loadPresetEntry(preset, file.toStdString()))
        return fail(QObject::tr("Film Preset could not be loaded."));
    if (!manager().saveNewPreset(preset))
        return failToSave();
    showNewPreset(preset);
    // Unlike a preset made from the open image, an imported one brings a look of its own, so it is
    // also chosen, after the list shows its category.
    choosePreset(preset.path);
    return true;
}

bool actions::exportPreset(const std::string& id) {
    // No preset and no path end in the same return: the first was already reported by find, the
    // second means that the user cancelled.
    const PresetEntry* const preset = find(orChosen(id), &PresetsManager::isExportable);
    const QString path = preset ? askExportPath(*preset) : QString();
    if (path.isEmpty())
        return false;
    rememberFolder(path);
    return writePresetEntry(*preset, path.toStdString()) || failToSave();
}

bool actions::renamePreset(const std::string& id) {
    PresetEntry* const preset = find(id, &PresetsManager::isUserEditable);
    if (!preset)
        return false;
    // The dialog's answers go into a copy, which replaces the entry only once it is written. The
    // path is copied too, so the caption changes but the file keeps its name.
    PresetEntry renamed = *preset;
    return askNames(renamed) && replace(*preset, renamed);
}

bool actions::rewritePreset(const std::string& id) {
    PresetEntry* const preset = find(id, &PresetsManager::isUserEditable);
    if (!preset || !askConfirmation(QObject::tr("Film Preset will be rewritten with current Edits.\n\n"
                                                "Rewrite the Film Preset?")))
        return false;
    // Fetched after the confirmation, so the look stored is the one present when the user agreed.
    // Name, author and path stay those of the old preset.
    const EditSettings* const edits = EditManager::instance().currentEditSettings();
    if (!edits)
        return false;
    PresetEntry rewritten = *preset;
    rewritten.state = lookOf(*edits);
    return replace(*preset, rewritten);
}

bool actions::deletePreset(const std::string& id) {
    const PresetEntry* const preset = find(orChosen(id), &PresetsManager::isUserEditable);
    if (!preset)
        return false;
    const QString question = QObject::tr("Are you sure you want to delete the Film Preset \"%1\"?");
    if (!askConfirmation(question.arg(QString::fromStdString(preset->caption))))
        return false;
    // A copy, because the entry that the pointer leads to may be gone after the deletion, while
    // its path is still compared below.
    const std::string deleted = preset->path;
    switch (manager().deletePreset(deleted)) {
    case PresetsManager::Deletion::FileMissing:
        return fail(QObject::tr("Could not delete Film Preset - file not found."));
    case PresetsManager::Deletion::Failed:
        return fail(QObject::tr("Could not delete Film Preset - error while deleting the Film Preset file."));
    case PresetsManager::Deletion::Deleted:
        break;
    }
    // Deleting a preset other than the chosen one leaves the selection alone.
    if (uiState().editor.selection.presetId == deleted)
        choosePreset({});
    return true;
}

bool actions::toggleFavoritePreset() {
    const std::string& id = uiState().editor.selection.presetId;
    if (id.empty())
        return fail(QObject::tr("Please select a Film Preset to add/remove favorite."));
    // Fixed entries can't be toggled; this ends without a message, unlike the missing selection
    // above.
    if (manager().isFixedEntry(id))
        return false;
    SettingsStore& store = SettingsStore::instance();
    store.setFavoritePreset(id, !store.isFavoritePreset(id));
    UIStateService::instance().publishInt();
    return true;
}
