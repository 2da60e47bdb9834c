#pragma once

#include "app/Mailbox.h"
#include "app/Subject.h"

#include <QImage>
#include <QWidget>
#include <opencv2/core.hpp>

/// Shows a picture that comes later, and until then what is the matter. Its subclasses get the picture; where
/// they can't do so at once, they wait for their turn, in which only pictures in view have a part.
class DeferredImage : public QWidget {
    Q_OBJECT

public:
    struct Config {
        int width = 0;
        int height = 0;
        bool cropToFill = false; ///< a picture from a file fills the widget and loses what protrudes
        int cornerRadius = 0;
        bool keepSize = false; ///< else the widget shrinks to its picture
    };
    enum class ErrorStatus { None, NotFound, LoadFailed };

    explicit DeferredImage(const Config& config, QWidget* parent = nullptr);
    ~DeferredImage() override;

    /// In the colours in which the film works; empty while there is none or it is being prepared for the
    /// screen.
    cv::Mat currentMat() const { return m_converting ? cv::Mat() : m_source; }
    /// What is said in place of a picture; empty when there is one.
    const QString& status() const { return m_status; }
    /// Prepares the picture anew, for another screen.
    void reconvert();

    void setSelected(bool selected);
    void setCropped(bool cropped);

Q_SIGNALS:
    /// There is another picture, or none any more.
    void ready();

protected:
    friend class DeferredImageQueue;

    /// BGR, in the default colour profile. An empty one shows the status, and why it failed if that is known.
    void setImage(const cv::Mat& image, ErrorStatus status = ErrorStatus::None,
                  const std::string& reason = {});

    /// Asks for new work, which makes all earlier work void: `startWork` is called, while the widget is in
    /// view, until it has begun.
    void waitForTurn();
    void dropWork();
    /// Work that this tells apart from the present one is void.
    std::uint64_t workNumber() const { return m_workNumber; }
    /// False when the work can't begin yet.
    virtual bool startWork() = 0;
    /// Whether a picture would be seen. Where another widget is shown in place of this one, as long as it has
    /// none, that depends on the place of both.
    bool isInView() const;

    /// Shows what the present work renders, float RGBA. An empty result changes nothing.
    std::function<void(const cv::Mat&)> renderCallback();

    /// In the screen's pixels.
    QSize deviceSize(QSize size) const;

    void paintEvent(QPaintEvent* event) override;

    const Config m_config;
    Mailbox m_mailbox;

private:
    void stopWaiting();
    void startConversion();
    void finishConversion(const QImage& image);
    void paintBadge(QPainter& painter) const;
    void paintSelection(QPainter& painter) const;

    bool m_waiting = false;
    std::uint64_t m_workNumber = 0;
    bool m_selected = false;
    bool m_cropped = false;
    QString m_status;
    cv::Mat m_source;
    QImage m_displayImage;
    bool m_converting = false;
    bool m_convertAgain = false; ///< the picture or the screen has changed meanwhile
    Subscriptions m_subscriptions;
};
