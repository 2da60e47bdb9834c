#pragma once

#include <QLabel>
#include <QTimer>

/// A line of text that can be moved along when it is too long to be seen as a whole.
class ScrollingLabel : public QLabel {
    Q_OBJECT

public:
    explicit ScrollingLabel(const QString& text);

    /// After a pause, to the end of the text.
    void startScrolling();
    void stopScrolling();

protected:
    void paintEvent(QPaintEvent* event) override;
    QSize minimumSizeHint() const override { return {0, QLabel::minimumSizeHint().height()}; }

private:
    int overflow() const { return fontMetrics().horizontalAdvance(text()) - width(); }

    QTimer m_timer;
    int m_offset = 0;
};
