#pragma once

#include "ui/kit/BaseLayoutWorkspace.h"
#include "ui/kit/BaseToolbar.h"

class VariantsToolbar final : public BaseToolbar {
    Q_OBJECT

public:
    explicit VariantsToolbar(QWidget* parent = nullptr);
};

/// The screen that shows one picture in every film.
class VariantsWorkspace final : public BaseLayoutWorkspace {
    Q_OBJECT

public:
    explicit VariantsWorkspace(QWidget* parent = nullptr);
};
