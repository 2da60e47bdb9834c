#include "profiles/Install.h"

#include <QCoreApplication>
#include <iostream>

/// The helper program behind "Update Film Profiles". Its arguments name the product that asks and change
/// nothing.
int main(int argc, char** argv) {
    const QCoreApplication application(argc, argv);
    try {
        installProfiles();
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
