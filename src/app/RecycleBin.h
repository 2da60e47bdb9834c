#pragma once

#include <string>

/// Moves a file or folder to the trash that the user's file manager shows. It never deletes or copies
/// anything: where there is no trash on the same file system, the file stays and the answer is false.
bool moveToRecycleBin(const std::string& path);
