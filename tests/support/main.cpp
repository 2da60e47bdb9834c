/*
 * Prepares the environment, then makes the application and runs the tests.
 */
#include "support/TestData.h"

#include <QApplication>

int main(int argc, char** argv) {
    prepareTests(argc, argv);
    const QApplication application(argc, argv);
    return runTests();
}
