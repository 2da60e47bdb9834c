#pragma once

#include "app/Subject.h"

#include <QElapsedTimer>
#include <QPointer>
#include <QWidget>
#include <QWindow>
#include <fstream>
#include <random>
#include <string>
#include <vector>

/// Somebody who does whatever comes to mind with the program's windows, and with the files that it shows.
/// Works by itself once the event loop runs; every action is in the log before it is done.
class RandomUser : public QObject {
public:
    RandomUser(unsigned seed, std::string photos, const std::string& log);

private:
    void act();
    void start();

    int below(int end) { return std::uniform_int_distribution(0, end - 1)(m_random); }
    template <class List>
    auto oneOf(const List& list) {
        return *std::next(std::begin(list), below(static_cast<int>(std::size(list))));
    }
    void note(const std::string& text);

    QWidget* pickWidget();
    /// A place that can be seen, in the window's own measure.
    QPoint placeIn(const QWidget& widget);
    Qt::KeyboardModifiers pickModifiers();
    std::vector<std::string> pickPhotos();

    void click();
    void drag();
    void turnWheel();
    void pressKey();
    void type();
    void runCommand();
    void dropFiles();
    void openFiles();
    void goToPhotos();
    void resizeWindow();
    void changeFiles();
    void saveEdits();
    void answerDialog(QWidget& dialog);

    void checkSavedEdits();

    std::mt19937 m_random;
    const std::string m_photos;
    std::ofstream m_log;
    QElapsedTimer m_time;
    int m_actingInLoop = -1;
    QPointer<QWindow> m_dragged;
    QPointer<QWidget> m_dialog;
    int m_dialogSteps = 0;

    struct SavedEdits {
        std::string path, slot, id;
    };
    std::vector<SavedEdits> m_finalized;
    Subscription m_finalizing;
};
