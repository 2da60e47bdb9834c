#pragma once

#include <optional>
#include <string>
#include <vector>

struct SelectionItem {
    std::string path;
    /// The image's place in a project, while a project is shown.
    std::optional<std::string> slotId;
};

/// The images of the Browser that a command may act on.
struct BrowserSelection {
    /// The image whose context menu was opened.
    std::optional<SelectionItem> contextItem;
    std::vector<SelectionItem> items;
    bool contextSelected = false;

    bool isEmpty() const { return !contextItem && items.empty(); }
};

/// What a command acts on; what is absent, the command finds itself.
struct CommandArgs {
    std::optional<std::string> imageFile;
    std::optional<std::string> project;
    std::optional<std::string> preset;
    std::optional<std::string> snapshot;
    std::optional<std::string> directory;
    BrowserSelection selection;
};
