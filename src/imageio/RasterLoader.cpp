/*
 * Decodes the file into m_image, then settles which colour profile goes with the pixels and writes
 * it through m_settings, which must not be null. The profile step runs even when decoding has
 * failed.
 */
#include "imageio/RasterLoader.h"

#include "app/Log.h"
#include "imageio/IccProfiles.h"
#include "imageio/ImageFile.h"

void UniLoader_Raster::load() {
    readPixels();
    recordProfile();
}

void UniLoader_Raster::readPixels() {
    if (m_path.empty()) {
        Logger::log(LogLevel::Error, LogCategory::Renderer, "File name is empty");
        m_failed = true;
        return;
    }
    // The reduction applies to 8 bits only; with 16 it is ignored.
    m_image = m_sixteenBit ? imreadBgr8or16(m_path, &m_damaged, &m_reason)
                           : imreadBgr8(m_path, m_reduction, &m_damaged, &m_reason);
    if (m_image.empty()) {
        Logger::log(LogLevel::Error, LogCategory::Renderer, "Failed to load image:", m_path);
        m_failed = true;
        return;
    }
    Logger::log(LogLevel::Debug, LogCategory::Renderer, "raster loaded:", m_image.cols, "x", m_image.rows,
                "type:", m_image.type(), "depth:", m_sixteenBit ? "16-bit" : "8-bit");
}

void UniLoader_Raster::recordProfile() {
    auto& profiles = IccProfileManager::instance();
    // Also makes the file's own profile known to those who look it up.
    const ImageProfile own = profiles.profileFromImage(m_path, true);
    SourceSettings& source = m_settings->source;
    // A named profile counts as chosen unless it is marked as coming from the file.
    const bool nobodyChose = source.from_file || source.icc_profile.empty();
    // Old edits name the file's own profile like a chosen one.
    if (!nobodyChose && source != SourceSettings{own.description})
        return profiles.recallProfile(source);
    source = {.icc_profile = own.name, .from_file = true};
    // from_file stays true for the default too, so that it doesn't count as a choice the next
    // time.
    if (own.name.empty()) {
        source.icc_profile = IccProfileManager::defaultProfileName();
        Logger::log(LogLevel::Debug, LogCategory::ICC,
                    "No embedded ICC profile, using default:", source.icc_profile, "for:", m_path);
    }
}
