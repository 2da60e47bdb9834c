/*
 * Shows one browser image over the whole screen in a modal dialog, with arrow keys to step through
 * the listing and a bar for name and rating. showItem sets the path and slot, and startBuild makes
 * the picture on a background thread from copies of what it needs. The result is posted back
 * through the mailbox to endBuild, which shows either the picture or the reason for failing.
 * m_building is true from the start of a build until endBuild, and stepping is refused meanwhile.
 */
#include "ui/browser/BrowserImagePreview.h"

#include "app/AppRuntime.h"
#include "app/BackgroundWorkers.h"
#include "app/CommandKeys.h"
#include "app/Log.h"
#include "app/StyleSheet.h"
#include "app/UIStateService.h"
#include "catalog/BrowserFoldersModel.h"
#include "commands/CommandManager.h"
#include "engine/FinishedPicture.h"
#include "imageio/IccTransform.h"
#include "imageio/PixelConversions.h"
#include "ui/browser/ImageViewer.h"
#include "ui/kit/Controls.h"
#include "ui/thumbnails/ThumbnailRatingWidget.h"

#include <QGuiApplication>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScreen>
#include <algorithm>
#include <opencv2/imgproc.hpp>

namespace {
/// As the viewer takes it.
std::vector<QImage> toDisplay(const cv::Mat& picture) {
    // Gives the full size first, then halves as long as the shorter side is at least 400. From
    // 6000 x 4000 come 3000 x 2000, 1500 x 1000, 750 x 500 and 375 x 250. Failures are thrown and
    // become the reason that the dialog shows.
    IccProfileManager& profiles = IccProfileManager::instance();
    cv::Mat display;
    if (!iccTransformParallel(picture, profiles.defaultProfile(), display, profiles.currentDisplayProfile()))
        throw std::runtime_error("ICC transform failed");
    std::vector<QImage> sizes{mat_to_qimage(display)};
    if (sizes.front().isNull())
        throw std::runtime_error("Failed to build display image");
    while (std::min(display.cols, display.rows) >= 400) {
        cv::resize(display, display, {}, 0.5, 0.5, cv::INTER_AREA);
        sizes.push_back(mat_to_qimage(display));
    }
    return sizes;
}
} // namespace

BrowserImagePreview::BrowserImagePreview(QWidget* mainWindow)
    : QDialog(mainWindow, Qt::Dialog | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
    , m_viewer(new ImageViewer)
    , m_error(new QLabel)
    , m_info(new QWidget(this))
    , m_fileName(new QLabel)
    , m_rating(new ThumbnailRatingWidget(10, 5)) {
    setObjectName(QStringLiteral("BrowserImagePreview"));
    setStyleSheet(appStyleSheet());
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_viewer);
    layout->addWidget(m_error, 0, Qt::AlignCenter);
    m_viewer->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    // The viewer covers the dialog and gets the mouse moves, so they are watched there.
    m_viewer->installEventFilter(this);
    m_error->setTextFormat(Qt::PlainText);
    m_error->hide();

    m_info->setObjectName(QStringLiteral("FullscreenPreviewInfoWidget"));
    m_info->setAttribute(Qt::WA_StyledBackground);
    auto* const infoLayout = new QHBoxLayout(m_info);
    infoLayout->addWidget(m_fileName);
    infoLayout->addWidget(m_rating);
    m_fileName->setTextFormat(Qt::PlainText);
    m_info->hide();
    m_infoTimer.setSingleShot(true);
    m_infoTimer.setInterval(3000);
    connect(&m_infoTimer, &QTimer::timeout, this, [this] {
        // Not while the user aims at a star.
        if (m_info->underMouse())
            m_infoTimer.start();
        else
            m_info->hide();
    });

    connect(m_rating, &ThumbnailRatingWidget::ratingChanged, this, [](int rating) {
        CommandManager::instance().execute(ck::browser::grid::SetRating.at(static_cast<std::size_t>(rating)));
    });
    // The stars only issue a command. The bar is filled again when the model reports the change,
    // so it also follows ratings set by other means.
    m_subscriptions += browserFoldersModel().ratingChanged.subscribe([this](const std::string&) {
        showInfo();
        popUpInfo();
    });
    // The pixels were converted for the display's profile, so another display needs them built
    // again.
    m_subscriptions += UIStateService::instance().displaySubject.subscribe([this](const std::string&) {
        if (!m_building)
            startBuild();
    });
    bindKeys();
    coverScreen();
    // Needs a selection that isn't empty, which showFullscreenPreview sees to.
    showItem(browserFoldersModel().selection.front());
    UIStateService::instance().switchToFullscreenPreview();
}

BrowserImagePreview::~BrowserImagePreview() {
    // Undoes the switch at the end of the constructor, however the dialog was closed.
    UIStateService::instance().switchToBrowser();
}

// Over a full-screen main window the whole screen is covered; otherwise what the system keeps for
// its bars stays free.
void BrowserImagePreview::coverScreen() {
    const QWidget* const mainWindow = parentWidget();
    const QScreen* const screen = mainWindow ? mainWindow->screen() : QGuiApplication::primaryScreen();
    const QRect place =
        mainWindow && mainWindow->isFullScreen() ? screen->geometry() : screen->availableGeometry();
    setFixedSize(place.size());
    move(place.topLeft());
}

void BrowserImagePreview::bindKeys() {
    using namespace ck::fs_preview;
    CommandManager::instance().shareKeyboardWith(this);
    for (const auto& [command, distance] :
         {std::pair{ArrowUp, -1}, {ArrowLeft, -1}, {ArrowDown, 1}, {ArrowRight, 1}})
        CommandManager::instance().whenExecuted(command, this, [this, distance] { step(distance); });
}

void BrowserImagePreview::step(int distance) {
    BrowserFoldersModel& model = browserFoldersModel();
    const auto& items = model.visibleItems;
    // Items with a slot are listed under the slot's id, the others under their path.
    const auto present = std::ranges::find(items, m_slotId.empty() ? m_path : m_slotId);
    const auto next = present - items.begin() + distance;
    // Stops at both ends: at the last of 3 items, a step of 1 gives 3 and is refused. An image
    // that has left the listing has no neighbours.
    if (m_building || present == items.end() || next < 0 || next >= std::ssize(items))
        return;
    // A copy, since items refers to the model's own list, which setSelection might change.
    const std::string key = items[static_cast<std::size_t>(next)];
    model.setSelection({key});
    showItem(key);
}

void BrowserImagePreview::showItem(const std::string& key) {
    const SelectionItem item = BrowserSelection::makeItem(key);
    m_path = item.path;
    m_slotId = item.slotId.value_or("");
    showInfo();
    startBuild();
}

void BrowserImagePreview::showInfo() {
    m_fileName->setText(captionOf(m_path));
    m_rating->setRating(catalogInstance().ratings({m_path})[0]);
    m_info->adjustSize();
}

void BrowserImagePreview::popUpInfo() {
    m_info->show();
    m_info->raise(); // above the picture
    m_infoTimer.start();
}

void BrowserImagePreview::startBuild() {
    m_building = true;
    setCursor(Qt::WaitCursor);
    // Without saved edits, defaults are passed and applyEdits is false. With them, the browser's
    // preview setting decides.
    const auto saved = catalogInstance().loadSavedEdits(m_path, m_slotId);
    // Everything the worker reads is captured by value, since the members may change meanwhile.
    // this is used only in the posted part.
    const auto build = [this, number = ++m_buildNumber, path = m_path, edits = saved.value_or(EditSettings()),
                        applyEdits = saved && uiState().browser.previewEdits, owner = m_mailbox.address()] {
        // Lets the work be given up once the dialog is gone or the program is ending.
        const auto isWanted = [&] { return owner.isInUse() && !AppRuntime::instance().isShuttingDown(); };
        std::vector<QImage> picture;
        std::string reason;
        // Nothing may escape from the worker's function, so even an exception of unknown type is
        // turned into a reason.
        try {
            const cv::Mat finished =
                makeFinishedPicture(path, edits, {.applyEdits = applyEdits, .isWanted = isWanted}).image;
            if (finished.empty())
                return;
            picture = toDisplay(finished);
        } catch (const std::exception& error) {
            reason = error.what();
        } catch (...) {
            reason = "Unhandled non-standard error during preview build";
        }
        if (!reason.empty())
            Logger::log(LogLevel::Error, LogCategory::Browser, "Preview load error:", reason);
        owner.post([this, number, picture, reason] {
            // A result counts only if no later build was started: number 3 is dropped once number
            // 4 has begun.
            if (number == m_buildNumber)
                endBuild(picture, reason);
        });
    };
    // When no thread can be started, no result would ever be posted. Ending the build here shows
    // the reason and lets stepping go on.
    try {
        BackgroundWorkers::instance().start(build);
    } catch (const std::system_error& error) {
        endBuild({}, error.what());
    }
}

// An empty list of pictures stands for failure; viewer and error text take turns in the same
// place.
void BrowserImagePreview::endBuild(const std::vector<QImage>& picture, const std::string& reason) {
    m_building = false;
    unsetCursor();
    m_viewer->setVisible(!picture.empty());
    m_error->setVisible(picture.empty());
    if (picture.empty())
        m_error->setText(tr("Unable to show image. Reason: %1.").arg(QString::fromStdString(reason)));
    else
        m_viewer->setImage(picture);
}

void BrowserImagePreview::resizeEvent(QResizeEvent*) {
    // The bar is in no layout, so it is placed by hand near the lower left corner.
    m_info->move(40, height() - 70);
}

void BrowserImagePreview::keyPressEvent(QKeyEvent* event) {
    // Return and the like must not close it.
    if (!event->isAutoRepeat() && (event->key() == Qt::Key_Space || event->key() == Qt::Key_Escape))
        close();
}

bool BrowserImagePreview::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::MouseMove) {
        const QPointF place = static_cast<QMouseEvent*>(event)->position();
        // The lower left corner, a quarter of each side: in 1600 x 1000, x below 400 and y above
        // 750.
        if (place.x() < width() / 4 && place.y() > 3 * height() / 4)
            popUpInfo();
    }
    return QDialog::eventFilter(object, event);
}

// Does nothing unless exactly one image is selected. exec returns when the dialog is closed, and
// the dialog is destroyed right after.
void showFullscreenPreview() {
    if (browserFoldersModel().selection.size() == 1)
        BrowserImagePreview(UIStateService::instance().mainWindow()).exec();
}
