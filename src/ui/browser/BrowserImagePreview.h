#pragma once

#include "app/Mailbox.h"
#include "app/Subject.h"

#include <QDialog>
#include <QLabel>
#include <QTimer>
#include <string>

class ImageViewer;
class ThumbnailRatingWidget;

/// One image of the browser as large as the screen, finished as its edits say. Steps through the listed
/// images, and takes the browser's selection along.
class BrowserImagePreview : public QDialog {
    Q_OBJECT

public:
    explicit BrowserImagePreview(QWidget* mainWindow);
    ~BrowserImagePreview() override;

protected:
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void coverScreen();
    void bindKeys();
    void step(int distance);
    void showItem(const std::string& key);
    void showInfo();
    void popUpInfo();
    void startBuild();
    /// Shows the picture, or why there is none.
    void endBuild(const std::vector<QImage>& picture, const std::string& reason);

    std::string m_path;
    std::string m_slotId; ///< when a project is listed
    ImageViewer* const m_viewer;
    QLabel* const m_error;
    QWidget* const m_info;
    QLabel* const m_fileName;
    ThumbnailRatingWidget* const m_rating;
    bool m_building = false;
    int m_buildNumber = 0; ///< only the newest one counts
    QTimer m_infoTimer;
    Subscriptions m_subscriptions;
    Mailbox m_mailbox;
};

/// Shows the selected image, if there is exactly one, and returns when the user has seen enough.
void showFullscreenPreview();
