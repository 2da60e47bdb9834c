/*
 * Describes the active image and its film in two labels. Changes of the UI state and of the edits
 * only start a short timer, after which refresh reads everything anew, so it doesn't matter in
 * which order they come. A failed load is written at once instead, and refresh leaves that text
 * alone as long as the renderer has no source.
 */
#include "ui/editor/EditorStatusBar.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "commands/CommandManager.h"
#include "engine/EditManager.h"
#include "imageio/ImageInfoCache.h"
#include "presets/CoreAssetsManager.h"
#include "ui/kit/Controls.h"

namespace {
QString describe(const Renderer& renderer) {
    const cv::Size size = renderer.sourceSize();
    // All four values are filled in by one call, so a percent sign with a digit in the file's name
    // isn't taken for a placeholder. The result reads like "name  RGB16  6000x4000".
    QString text = QStringLiteral("%1  RGB%2  %3x%4")
                       .arg(captionOf(renderer.path()), QString::number(renderer.sourceBitDepth()),
                            QString::number(size.width), QString::number(size.height));
    // Only what the Browser has read: this bar waits for no file.
    const ExifSummary exif = thumbnailCache().getExif(renderer.path()).value_or(ExifSummary());
    // Zero and empty values stand for data that is not known and are left out, without a gap.
    if (exif.iso != 0)
        text += QStringLiteral("  ISO%1").arg(exif.iso);
    for (const std::string& value : {exif.exposureTime, exif.fNumber})
        if (!value.empty())
            text += QStringLiteral("  ") + QString::fromStdString(value);
    return text;
}
} // namespace

EditorStatusBar::EditorStatusBar(QWidget* parent)
    : BaseStatusBar(parent) {
    // A file name that happens to contain markup is shown letter by letter.
    for (QLabel* label : {m_image, m_film})
        label->setTextFormat(Qt::PlainText);
    leftSection->addWidget(m_image);
    rightSection->insertWidget(1, m_film);
    mainLayout->setStretchFactor(rightSection, 1);
    CommandManager::instance().addControl(ck::editor::view::HideStatusBar, closeButton);

    // Publications come in bursts.
    m_refreshTimer.setSingleShot(true);
    // Each publication starts the 10 ms anew, so a burst leads to one refresh after its last.
    m_refreshTimer.setInterval(10);
    connect(&m_refreshTimer, &QTimer::timeout, this, &EditorStatusBar::refresh);
    subscriptions += UIStateService::instance().stateSubject.subscribe([this](const UIState& state) {
        setVisible(state.editor.panels.statusBar);
        m_refreshTimer.start();
    });
    subscriptions += EditManager::instance().subject_EditSettings.subscribe(
        [this](const EditSettings&) { m_refreshTimer.start(); });
    subscriptions += EditManager::instance().gotNoSource.subscribe([this](int) {
        const Renderer& renderer = *EditManager::instance().currentContext().renderer;
        // A renderer that has a source keeps its description.
        if (!renderer.sourceSize().empty())
            return;
        const QString text = tr("%1  Error loading").arg(captionOf(renderer.path()));
        const std::string reason = renderer.loadFault();
        m_image->setText(reason.empty() ? text
                                        : text + QStringLiteral(": ") + QString::fromStdString(reason));
    });
}

void EditorStatusBar::refresh() {
    EditManager& manager = EditManager::instance();
    // A hidden bar does no work. The state change that shows it again starts the timer too.
    if (!uiState().editor.panels.statusBar || !manager.hasActiveRenderer())
        return;
    // While the next image is being read the bar still tells of the last one.
    if (const Renderer& renderer = *manager.currentContext().renderer; !renderer.sourceSize().empty())
        m_image->setText(describe(renderer));
    const orvitone::states::FilmProfile& film = manager.currentEditSettings()->state.film;
    // The label is emptied, not left, when the film is switched off, or it would go on naming the
    // last one.
    m_film->setText(film.enabled ? QString::fromStdString(
                                       CoreAssetsManager::instance().filmProfileCaption(film.profile.id))
                                 : QString());
}
