/*
 * Makes all pages of the left column at once and shows the one named in the UI state. The pages
 * stay alive while hidden, so a change of page only switches their visibility.
 */
#include "ui/editor/FunctionPanel.h"

#include "app/UIStateService.h"
#include "ui/presets/PresetsPanel.h"
#include "ui/presets/SnapshotsPanel.h"

namespace {
/// One of functionPage, and what it shows.
using Page = std::pair<const char*, QWidget* (*)()>;
// Lambdas without captures turn into plain function pointers, so no page is made before its
// function is called.
std::vector<Page> pages() {
    return {{functionPage::presets, [] -> QWidget* { return new PresetsPanel; }},
            {functionPage::snapshots, [] -> QWidget* { return new SnapshotsPanel; }}};
}
} // namespace

FunctionPanel::FunctionPanel(QWidget* parent)
    : QWidget(parent) {
    setAttribute(Qt::WA_StyledBackground);
    for (const auto& [name, make] : pages()) {
        m_pages.emplace_back(name, make());
        m_pages.back().second->setParent(this);
    }
    m_subscriptions +=
        UIStateService::instance().follow([](const UIState& ui) { return ui.editor.panels.function; },
                                          [this](const std::string& name) { showPage(name); });
}

void FunctionPanel::showPage(const std::string& name) {
    for (const auto& [pageName, page] : m_pages)
        page->setVisible(pageName == name);
    // An empty name closes the whole panel.
    setVisible(!name.empty() && !m_pages.empty());
}

void FunctionPanel::resizeEvent(QResizeEvent*) {
    // No layout manages the pages, so hidden ones are resized too and fit when they are shown.
    for (const auto& [name, page] : m_pages)
        page->setFixedSize(size());
}
