#pragma once

#include "app/Names.h"
#include "app/Relaxed.h"

#include <array>
#include <map>
#include <string>
#include <vector>

/// What many widgets show in common. UIStateService publishes it. Members marked "notice" tell the
/// subscribers of the next publication what happened, and are cleared after it.
struct UIState {
    struct Browser {
        struct Directory {
            std::string current;
            std::vector<std::string> favorites;
            /// One of foldersMode.
            std::string foldersMode;
            bool hiddenFolders = false;

            bool operator==(const Directory&) const = default;
        };
        struct Panels {
            /// The function page shown; empty while the panel is hidden.
            std::string function = functionPage::folders;
            /// The page to show again.
            std::string lastFunction;
            bool statusBar = true;

            bool operator==(const Panels&) const = default;
        };
        struct Projects {
            std::string selectedId;

            bool operator==(const Projects&) const = default;
        };
        struct Sorting {
            /// One of sortingMode.
            std::string mode;

            bool operator==(const Sorting&) const = default;
        };
        struct Filter {
            bool showRaster = true;
            bool showRaw = true;
            /// For the ratings 0 to 5.
            std::array<bool, 6> ratingFilter{true, true, true, true, true, true};

            bool operator==(const Filter&) const = default;
        };
        struct Grid {
            bool square = false;
            bool showInfo = true;

            bool operator==(const Grid&) const = default;
        };

        Directory directory;
        Panels panels;
        bool previewEdits = true;
        Projects projects;
        Sorting sorting;
        Filter filter;
        Grid grid;

        bool operator==(const Browser&) const = default;
    };

    struct Editor {
        struct Selection {
            std::string presetId;
            std::string presetSorting;
            std::string presetCategory;
            std::string presetFilmFilter;
            std::string snapshotId;

            bool operator==(const Selection&) const = default;
        };
        struct Panels {
            /// The function page shown; empty while the panel is hidden.
            std::string function = functionPage::presets;
            std::string lastFunction = functionPage::presets;
            std::string tools = "Tools";
            std::string lastTools = "Tools";
            bool filmstrip = true;
            bool savedFilmstrip = true;
            bool histogram = true;
            bool savedHistogram = true;
            bool statusBar = true;
            bool savedStatusBar = true;
            int utilityPanelHeight = 117;
            int inspectorPanelWidth = 300;

            bool operator==(const Panels&) const = default;
        };
        struct Tools {
            /// Whether a tool is expanded; one that is absent is.
            std::map<std::string, bool> open{
                {toolName::filmProfiles, true},
                {"Presets Tool", true},
                {"Source Tool", true},
                {"Output Tool", true},
                {"Expand Tool", true},
                {"Print Tool", true},
                {"Color Head Tool", true},
                {"Film Grain Tool", true},
                {"Halation Tool", true},
                {"Bloom Tool", true},
                {"Vignette Tool", true},
                {toolName::folderList, true},
                {toolName::filmCompression, true},
                {toolName::filmDeveloper, true},
                {toolName::filmDamage, true},
            };
            bool largeThumbnails = false;
            bool sourceLocked = false;
            bool filmDamageLocked = false;
            bool overscanLocked = false;

            bool operator==(const Tools&) const = default;
        };
        struct Crop {
            /// The guide drawn over the image: 3x3, 9x9 or none.
            int grid = 0;

            bool operator==(const Crop&) const = default;
        };

        Selection selection;
        Panels panels;
        Tools tools;
        bool cropMode = false;
        Crop crop;
        bool previewEdits = true;
        bool showOriginal = false;
        /// 1 fits the view, 2 is actual size, 3 is free.
        int zoomMode = 1;
        bool zoomModeChanged = false;     ///< notice: by the canvas itself
        bool presetsRefresh = false;      ///< notice
        bool presetListRebuild = false;   ///< notice
        bool snapshotListRebuild = false; ///< notice
        bool viewReset = false;           ///< notice: the canvas drops its images

        bool operator==(const Editor&) const = default;
    };

    struct Settings {
        Relaxed<bool> clipping = false;
        bool tooltips = true;
        bool lastEditsInList = true;
        bool originalInList = true;

        bool operator==(const Settings&) const = default;
    };

    /// The main window's place; -1 when none is stored.
    struct Window {
        int x = -1;
        int y = -1;
        int w = -1;
        int h = -1;
        int screen = -1;

        bool operator==(const Window&) const = default;
    };

    /// One of workspace.
    std::string workspace = ::workspace::browser;
    bool showPresetCaptions = true;
    Browser browser;
    Editor editor;
    Settings settings;
    Window window;

    bool operator==(const UIState&) const = default;
};
