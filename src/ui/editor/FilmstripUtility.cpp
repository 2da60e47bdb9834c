/*
 * Wraps the filmstrip in a utility tool and renews its title whenever an edit starts.
 */
#include "ui/editor/FilmstripUtility.h"

#include "app/CommandKeys.h"
#include "catalog/Catalog.h"
#include "engine/EditManager.h"
#include "ui/editor/FilmStrip.h"

FilmstripUtility::FilmstripUtility()
    : UtilityTool(new FilmStrip, ck::editor::view::HideFilmstrip) {
    updateTitle();
    subscriptions += EditManager::instance().editStarted.subscribe([this](int) { updateTitle(); });
}

void FilmstripUtility::updateTitle() {
    QString title = tr("Filmstrip");
    // With no project id, or an id the catalog doesn't find, the title stays the plain word; for a
    // project named Coast it is "Filmstrip - Coast".
    if (const std::string& id = EditManager::instance().project(); !id.empty())
        if (const auto project = catalogInstance().getProject(id))
            title += QStringLiteral(" - ") + QString::fromStdString(project->name);
    header->titleLabel->setText(title);
}
