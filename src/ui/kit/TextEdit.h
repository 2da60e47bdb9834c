#pragma once

#include <QLineEdit>

/// A field for a number. A click opens it for editing; whatever ends the edit commits it.
class TextEdit : public QLineEdit {
    Q_OBJECT

public:
    explicit TextEdit(QWidget* parent = nullptr);

    /// Ends the edit without committing it or moving the focus.
    void deactivate();

Q_SIGNALS:
    void textEditedByArrowKeys();
    void textEditedByEnterKey();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

private:
    void commit();
    void setBorder(const QString& state);
    void step(double difference);

    bool m_doubleClickSelected = false;
};
