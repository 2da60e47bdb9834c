/*
 * Turns edit settings into JSON text and back. Both directions must name the same root member, and
 * a text that throws part-way yields nothing instead of half-filled settings.
 */
#include "presets/EditDocument.h"

#include "app/Log.h"
#include "edit/EditJson.h"

std::string serializeEditSettings(const EditSettings& settings) {
    return writeJson("edit_settings", settings);
}

std::optional<EditSettings> deserializeEditSettings(const std::string& text) {
    try {
        EditSettings settings;
        readJson(text, "edit_settings", settings);
        return settings;
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, LogCategory::Catalog,
                    "Failed to deserialize edit settings:", error.what());
        return {};
    }
}
