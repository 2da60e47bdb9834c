#include "program/OrvitoneApp.h"
#include "support/Program.h"

/// The browser's screen meets the program's own services, films and keys.
int main(int argc, char** argv) {
    const TestProgram<OrvitoneApp> program(argc, argv);
    return runTests();
}
