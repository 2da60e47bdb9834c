/*
 * Puts the folder model's counts and sizes into one line of text, with name and exposure data if a
 * single image is selected. Changes of the UI state and newly loaded pictures don't write the text
 * themselves but start a short timer. When it runs out, showText reads the model as it is then, so
 * a burst of changes costs one update.
 */
#include "ui/browser/BrowserStatusBar.h"

#include "app/CommandKeys.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"
#include "imageio/ImageInfoCache.h"
#include "ui/kit/Controls.h"

#include <QLabel>

namespace {
/// What is known of the picture without reading its file.
QString exposureOf(const std::string& path) {
    const auto exif = thumbnailCache().getExif(path);
    if (!exif)
        return {};
    // Each part brings its own leading blanks, so a missing one leaves no gap: ISO 200 and a time
    // of 1/250 without an f-number give "  ISO200  1/250".
    QString text;
    if (exif->iso != 0)
        text += QStringLiteral("  ISO%1").arg(exif->iso);
    for (const std::string& part : {exif->exposureTime, exif->fNumber})
        if (!part.empty())
            text += QStringLiteral("  ") + QString::fromStdString(part);
    return text;
}

QString describe(const BrowserFoldersModel& model) {
    const FolderStats& stats = model.stats;
    if (stats.totalCount == 0)
        return BrowserStatusBar::tr("No items");
    if (stats.selectedCount == 1) {
        // Reading the front relies on the selection holding an item whenever the stats count one.
        const SelectionItem item = BrowserSelection::makeItem(model.selection.front());
        // A key that yields no path is itself taken as the path.
        const std::string& path = item.path.empty() ? model.selection.front() : item.path;
        // Both values are filled in by one call. With chained calls, a "%2" in the file name would
        // be taken for a placeholder.
        return BrowserStatusBar::tr("%1 (%2 MB)")
                   .arg(captionOf(path), QString::number(stats.selectedMegabytes)) +
               exposureOf(path);
    }
    if (stats.selectedCount == 0)
        return BrowserStatusBar::tr("%1 items total (%2 MB)").arg(stats.totalCount).arg(stats.totalMegabytes);
    return BrowserStatusBar::tr("%1 items (%2 MB), %3 selected (%4 MB)")
        .arg(stats.totalCount)
        .arg(stats.totalMegabytes)
        .arg(stats.selectedCount)
        .arg(stats.selectedMegabytes);
}

QString leftOut(const FolderStats& stats) {
    return stats.leftOutCount == 0
               ? QString()
               : BrowserStatusBar::tr("  Left out: %1 with names that aren't UTF-8").arg(stats.leftOutCount);
}
} // namespace

BrowserStatusBar::BrowserStatusBar(QWidget* parent)
    : BaseStatusBar(parent)
    , m_label(new QLabel) {
    // File names may contain characters that would otherwise be read as markup.
    m_label->setTextFormat(Qt::PlainText);
    leftSection->addWidget(m_label);
    connect(closeButton, &QAbstractButton::clicked, this,
            [] { CommandManager::instance().execute(ck::browser::view::HideStatusBar); });

    // Publications come in bursts.
    m_timer.setSingleShot(true);
    // Starting a running timer begins the interval again, so the text follows 10 ms after the last
    // change.
    m_timer.setInterval(10);
    connect(&m_timer, &QTimer::timeout, this, &BrowserStatusBar::showText);
    UIStateService& service = UIStateService::instance();
    subscriptions += service.follow([](const UIState& ui) { return ui.browser.panels.statusBar; },
                                    [this](bool shown) { setVisible(shown); });
    subscriptions += service.stateSubject.subscribe([this](const UIState&) { m_timer.start(); });
    subscriptions += browserFoldersModel().pictureLoaded.subscribe([this](const std::string& item) {
        // The text has exposure data of a selected image only, so other pictures don't matter
        // here.
        if (browserFoldersModel().isSelected(item))
            m_timer.start();
    });
}

void BrowserStatusBar::showText() {
    // In other workspaces the label keeps its last text.
    if (UIStateService::instance().isBrowserWorkspace())
        m_label->setText(describe(browserFoldersModel()) + leftOut(browserFoldersModel().stats));
}
