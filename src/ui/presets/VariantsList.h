#pragma once

#include "app/Mailbox.h"
#include "engine/Thumbnail.h"
#include "ui/kit/BaseListView.h"

/// One picture of the browser with each of the listed film presets. A click leads back to the browser.
class VariantsList final : public BaseListView {
    Q_OBJECT

public:
    explicit VariantsList(QWidget* parent = nullptr);

protected:
    void onItemClicked(int index) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void enter();
    void leave();
    void loadSource(const std::string& path, const SourceSettings& chosen);
    void showSource(const Thumbnail& source);
    void showPresets();

    /// Tells the picture that is wanted now from those before.
    int m_visit = 0;
    Mailbox m_mailbox;
};
