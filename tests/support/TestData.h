#pragma once

#include "app/Files.h"

#include <filesystem>
#include <string>

/// A folder of its own for each test program, removed when it ends. The user's data lies in it too, so that
/// no test meets the data of a person or of another test. A program that a test starts works on with that of
/// the test when its environment names it as ORVITONE_TEST_DATA.
const std::filesystem::path& testDataDir();

/// What every test program does before it makes its application object.
void prepareTests(int& argc, char** argv);

/// Runs them and ends the session.
int runTests();

/// As when the user closes the window: waits for all that still works in the background, which uses services
/// that the end of main destroys.
void endSession();

/// Gives this program's user the films and print media that the helper program makes. Its target must depend
/// on `film_profiles`.
void useFilmProfiles();

/// A file that lies under tests/.
std::filesystem::path testFile(const std::string& name);

void writeFile(const std::filesystem::path& path, const std::string& bytes);
