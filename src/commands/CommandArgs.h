#pragma once

#include <optional>
#include <string>
#include <vector>

struct CommandArgs;
struct EditSettings;

struct SelectionItem {
    std::string path;
    /// The image's place in a project, while a project is shown.
    std::optional<std::string> slotId;
};

/// By what the Browser's model knows the item.
const std::string& selectionItemKey(const SelectionItem& item);
/// The item's saved edits: a slot has its own.
std::optional<EditSettings> loadItemEditState(const SelectionItem& item);
bool hasItemEditState(const SelectionItem& item);

/// The images of the Browser that a command may act on.
struct BrowserSelection {
    /// The image whose context menu was opened.
    std::optional<SelectionItem> contextItem;
    std::vector<SelectionItem> items;
    bool contextSelected = false;

    /// What is selected now as far as it can be seen, and the item of that key as context item unless the key
    /// is empty.
    static BrowserSelection fromModel(const std::string& contextKey = {});
    /// The one that the arguments carry. Keys and buttons carry none: then what is selected now.
    static BrowserSelection ofArgs(const CommandArgs& args);
    static SelectionItem makeItem(const std::string& key);

    bool isEmpty() const { return !contextItem && items.empty(); }
    /// The images that a command works on: the selected ones, unless the context menu belongs to another one.
    std::vector<SelectionItem> targets() const;
};

/// What a command acts on; what is absent, the command finds itself.
struct CommandArgs {
    std::optional<std::string> imageFile = {};
    std::optional<std::string> project = {};
    std::optional<std::string> preset = {};
    std::optional<std::string> snapshot = {};
    std::optional<std::string> directory = {};
    BrowserSelection selection = {};
};
