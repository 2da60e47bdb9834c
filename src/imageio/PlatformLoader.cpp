/*
 * Decodes nothing: load only logs the empty image and sets m_failed for HEIC files alone, so for
 * other files the flag ends up false.
 */
#include "imageio/PlatformLoader.h"

#include "app/Log.h"
#include "imageio/ImageKinds.h"

void UniLoader_MacosApi::load() {
    m_failed = isHeicFile(m_path);
    Logger::log(LogLevel::Warning, LogCategory::Renderer,
                m_failed ? "MacOS HEIC loader returned empty image for:"
                         : "MacOS loader returned empty image for:",
                m_path);
}

std::shared_ptr<UniLoader> UniLoader_MacosApi::makeFullSizeLoader() const {
    return std::make_shared<UniLoader_MacosApi>(m_path, m_settings);
}
