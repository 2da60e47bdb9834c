/*
 * Declares the film panel, which keeps a type list and a film list in step with the image by
 * overriding refresh, write and reset.
 */
#pragma once

#include "ui/tools/EditTool.h"

/// The film on which the picture is taken.
class FilmProfileTool : public EditTool {
    Q_OBJECT

public:
    explicit FilmProfileTool(StylingCode place);

protected:
    void refresh(EditSettings& settings) override;
    void write(EditSettings& settings, const QWidget* control) override;
    void reset(EditSettings& settings, EditSettings& defaults) override;

private:
    void showFilms();
    void showAllFilms();

    ComboBox* m_type;
    ComboBox* m_film;
};
