/*
 * Keeps the undo steps of the active image as whole copies of its edit settings and moves between
 * them. A change first waits in m_pending; flushPending hands it to saveState, which cuts off the
 * steps after the current position and appends the record. undo and redo flush first, then step
 * gives the neighbouring record back to EditManager. The list belongs to the active image's
 * context, but the pending record and the save time are shared by all images, so leaveImage has to
 * run while the old image is still active.
 */
#include "engine/UndoHistory.h"

#include "app/Log.h"
#include "app/UIStateService.h"
#include "engine/EditManager.h"
#include "presets/EditDocument.h"

namespace {
void log(const std::string& message) {
    Logger::log(LogLevel::Debug, LogCategory::Undo, message.c_str());
}

/// Null without an active image.
UndoList* activeList() {
    EditManager& manager = EditManager::instance();
    return manager.hasActiveRenderer() ? &manager.currentContext().undoList : nullptr;
}

// The position must be a valid index, so the list must hold at least one record.
EditSettings& presentRecord(UndoList& list) {
    return list.records[static_cast<std::size_t>(list.position)];
}

// Takes b by value to level its creation time: settings that differ only in that time count as the
// same.
bool sameEdits(const EditSettings& a, EditSettings b) {
    b.time_created = a.time_created;
    return serializeEditSettings(a) == serializeEditSettings(b);
}

/// The first step of rendering that sees a difference.
ChangeLevel changeBetween(const EditSettings& before, const EditSettings& after) {
    // The order of the tests decides: when both the raw values and the crop differ, RAW_PROCESS is
    // returned.
    if (before.apple_raw != after.apple_raw || before.orv_raw != after.orv_raw)
        return RAW_PROCESS;
    if (before.crop != after.crop)
        return CROP;
    return before.source != after.source ? RASTER_SOURCE : RENDER_STATE;
}
} // namespace

UndoHistory& UndoHistory::instance() {
    static UndoHistory history;
    return history;
}

void UndoHistory::enterImage() {
    UndoList* const list = activeList();
    if (!m_settings.enabled || !list)
        return;
    const EditSettings& settings = EditManager::instance().currentContext().settings;
    if (sameEdits(presentRecord(*list), settings))
        return;
    m_pending = settings;
    flushPending(); // must not merge with the first edit
}

void UndoHistory::leaveImage() {
    // Must come first. It gives a waiting edit a record of its own; otherwise the assignment below
    // would write that edit over the previous step.
    flushPending();
    UndoList* const list = activeList();
    if (!list)
        return;
    // Values that were only completed since the last edit are no step.
    presentRecord(*list) = EditManager::instance().currentContext().settings;
    presentRecord(*list).clearNotices();
}

void UndoHistory::onEditSettings(const EditSettings& settings) {
    // Settings put back by undo or redo come with fromHistory. Recording them would cut off the
    // steps that redo needs.
    if (!m_settings.enabled || settings.fromHistory || settings.noHistory)
        return;
    // A preset, a snapshot or pasted edits replace the look: the last step before them must not get lost.
    if (!settings.fromTool)
        flushPending();
    m_pending = settings;
    // Time counts from the last save, not the last change. With an interval of 500 ms, a change
    // 200 ms after a save only replaces the waiting one, while a change after 600 ms is saved at
    // once. A long drag thus still leaves steps on its way.
    const auto elapsed = std::chrono::steady_clock::now() - m_lastSaveTime;
    if (elapsed >= std::chrono::milliseconds(m_settings.saveIntervalMs))
        flushPending();
}

void UndoHistory::flushPending() {
    if (!m_pending)
        return;
    // m_pending is emptied before the save, so a record is saved once, and is dropped if no image
    // is active.
    saveState(*std::exchange(m_pending, std::nullopt));
    m_lastSaveTime = std::chrono::steady_clock::now();
}

void UndoHistory::saveState(EditSettings record) {
    UndoList* const list = activeList();
    if (!list)
        return log("Invalid record list on saving state");
    record.clearNotices();
    auto& records = list->records;
    // With five records and position 2, records 3 and 4 go; at the newest record the range is
    // empty.
    records.erase(records.begin() + list->position + 1, records.end());
    records.push_back(std::move(record));
    // At least one record stays even if the setting is 0 or negative, which keeps the position
    // from becoming -1.
    const auto kept = static_cast<std::size_t>(std::max(m_settings.maxHistorySize, 1));
    // More than one record can go at once after the limit was lowered: 52 records with a limit of
    // 50 lose the first two.
    if (records.size() > kept)
        records.erase(records.begin(), records.end() - static_cast<std::ptrdiff_t>(kept));
    list->position = static_cast<int>(records.size()) - 1;
}

void UndoHistory::setFileSource(const SourceSettings& noted, const SourceSettings& source) {
    // A record that has a profile and differs from `noted` keeps its own source.
    const auto complete = [&](EditSettings& record) {
        if (record.source.icc_profile.empty() || record.source == noted)
            record.source = source;
    };
    // The waiting record is not in the list yet and would later be saved with the outdated source.
    if (m_pending)
        complete(*m_pending);
    if (UndoList* const list = activeList())
        std::ranges::for_each(list->records, complete);
}

void UndoHistory::undo() {
    // Turns a waiting edit into the newest record, so that the step back leads to the one before
    // it. At position 2 the flush moves to 3 and undo shows 2 again.
    flushPending();
    step(-1);
}

void UndoHistory::redo() {
    // A new edit leaves nothing to redo, also while it waits to be saved.
    flushPending();
    step(1);
}

void UndoHistory::step(int by) {
    const bool back = by < 0;
    const std::string name = back ? "undo" : "redo";
    if (!m_settings.enabled)
        return log(back ? "Undo system is disabled" : "Redo system is disabled");
    UndoList* const list = activeList();
    if (!list)
        return log("Invalid record list on " + name);
    if (!(back ? canUndo() : canRedo()))
        return log("Cannot " + name + " - already at " + (back ? "oldest" : "newest") + " state");

    list->position += by;
    EditSettings settings = presentRecord(*list);
    // Compared with the settings now in use, not with the record being left, since these are what
    // the image was last given.
    settings.changeLevel = changeBetween(EditManager::instance().currentContext().settings, settings);
    settings.fromHistory = true;
    EditManager::instance().setEditSettings(settings, true, false);
    UIStateService::instance().publish();
}

bool UndoHistory::canUndo() const {
    const UndoList* const list = activeList();
    // A waiting edit can be undone even at position 0, because undo saves it first.
    return m_settings.enabled && list && (list->position > 0 || m_pending);
}

bool UndoHistory::canRedo() const {
    const UndoList* const list = activeList();
    // A waiting edit will cut off the newer records once it is saved, so they no longer count.
    return m_settings.enabled && list && !m_pending &&
           list->position + 1 < static_cast<int>(list->records.size());
}
