#pragma once

#include "app/Subject.h"
#include "ui/kit/BaseLayoutWorkspace.h"

/// The editor's screen: the canvas, and around it the toolbar, two columns of panels, the strip with scopes
/// and filmstrip, and the status bar.
class EditorWorkspace final : public BaseLayoutWorkspace {
    Q_OBJECT

public:
    explicit EditorWorkspace(QWidget* parent = nullptr);

private:
    void addUtilityPanel();

    Subscriptions m_subscriptions;
};
