/*
 * Lets the user narrow the films by type and pick one, and writes the picked film's id into the
 * settings. The two lists aren't bound like the other controls, so refresh and write handle the
 * film themselves. The type is only a filter and isn't stored.
 */
#include "ui/tools/FilmProfileTool.h"

#include "presets/CoreAssetsManager.h"

using orvitone::State;

FilmProfileTool::FilmProfileTool(StylingCode place)
    : EditTool(place, tr("Film Profile"), ::toolName::filmProfiles) {
    addSwitch([](State& s) -> bool& { return s.film.enabled; });
    Choices types;
    for (const char* const type : CoreAssetsManager::filmTypes)
        types.push_back({type, tr(type)});
    m_type = addList(tr("Film Type"), types);
    m_film = addList(tr("Profile"));
    column->addSpacing(12);
    addSlider(tr("Push/Pull, Ev"), [](State& s) -> Adjustable { return {s.film.iso_index, -2, 2}; });

    connect(m_type, &ComboBox::activated, this, &FilmProfileTool::showFilms);
    connect(m_film, &ComboBox::activated, this, [this] { handleChange(m_film); });
    subscriptions += CoreAssetsManager::instance().stateSubject.subscribe([this](const FilmProfilesState&) {
        // Refilled first, because refresh then looks the image's film up in the new list.
        showAllFilms();
        refreshFromCurrent();
    });
}

void FilmProfileTool::showFilms() {
    m_film->setChoices(CoreAssetsManager::instance().profilesOfGroup(m_type->currentId()));
}

void FilmProfileTool::showAllFilms() {
    m_type->setCurrentIndex(0);
    showFilms();
}

void FilmProfileTool::refresh(EditSettings& settings) {
    EditTool::refresh(settings);
    const std::string& id = settings.state.film.profile.id;
    if (m_film->findId(id) < 0)
        showAllFilms();
    // Looked up again, as the list may have been refilled; -1 leaves no entry selected, and write
    // then keeps the image's film.
    m_film->setCurrentIndex(m_film->findId(id));
}

/// Every change applies the film that the list shows, also after the user has chosen another film type.
/// Without one the picture keeps its film.
void FilmProfileTool::write(EditSettings& settings, const QWidget* control) {
    EditTool::write(settings, control);
    if (m_film->currentIndex() >= 0)
        settings.state.film.profile.id = m_film->currentId();
}

// The film has no binding, so only push/pull gets its default, and the image keeps its film.
void FilmProfileTool::reset(EditSettings& settings, EditSettings& defaults) {
    showAllFilms();
    EditTool::reset(settings, defaults);
}
