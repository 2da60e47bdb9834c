/*
 * Prepares the tests before the application object exists, then runs them.
 */
#include "program/OrvitoneApp.h"
#include "support/TestData.h"

int main(int argc, char** argv) {
    prepareTests(argc, argv);
    const OrvitoneApp application(argc, argv);
    return runTests();
}
