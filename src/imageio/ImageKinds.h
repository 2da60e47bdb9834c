#pragma once

#include <string>
#include <vector>

// What a file is, told by its name alone; nothing here opens a file.

enum class ImageFileKind { Raster, Raw, PlatformApi, Unsupported };

const std::vector<std::string>& rasterExtensions();
const std::vector<std::string>& rawExtensions();

/// Formats that only the operating system's image service decodes: none on this platform.
const std::vector<std::string>& platformExtensions();

/// The three lists above, one after the other.
const std::vector<std::string>& supportedExtensions();

bool isRasterFile(const std::string& path);
bool isRawFile(const std::string& path);
bool isPlatformImageFile(const std::string& path);
bool isSupportedImageFile(const std::string& path);
bool isHeicFile(const std::string& path);

std::vector<std::string> filterSupportedImageFiles(const std::vector<std::string>& paths);

/// Which loader reads the file. A name of no known kind counts as raster: its loader tries the content.
ImageFileKind classifyImageFile(const std::string& path, const std::string& rawMode);
