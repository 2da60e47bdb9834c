#pragma once

#include <array>
#include <string>

/// The store of film presets.
class PresetsManager {
public:
    /// An entry of a selection box; the id is what settings hold.
    struct Choice {
        const char* id;
        const char* title;
    };
    /// The first of each is the default.
    static constexpr std::array<Choice, 4> sortModes{{{"name_ascending", "By Name A-Z"},
                                                      {"name_descending", "By Name Z-A"},
                                                      {"date_ascending", "By Date, Oldest First"},
                                                      {"date_descending", "By Date, Newest First"}}};
    static constexpr std::array<Choice, 4> categories{{{"branded_presets", "Orvitone™"},
                                                       {"favorite_presets", "Favorites"},
                                                       {"my_presets", "My Presets"},
                                                       {"imported_presets", "Imported Presets"}}};

    static PresetsManager& instance();

    /// -1 for an id that is not listed.
    int sortModeIndex(const std::string& id) const;
    int categoryIndex(const std::string& id) const;

private:
    PresetsManager() = default;
};
