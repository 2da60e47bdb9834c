#pragma once

#include <QByteArray>
#include <span>
#include <string>

// Whole files by UTF-8 path, for libraries that work on memory.

/// Empty when the file cannot be read.
QByteArray readFileBytes(const std::string& path);

/// Puts the bytes in place of the file at the path. False leaves that file as it was.
bool replaceFileBytes(const std::string& path, std::span<const unsigned char> bytes);
