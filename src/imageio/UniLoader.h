#pragma once

#include "edit/EditSettings.h"

#include <memory>
#include <opencv2/core.hpp>
#include <string>

/// Decodes one image file. The caller runs `load`, then `process`, and takes `image`, which is empty when
/// either failed. One thread at a time drives a loader.
class UniLoader {
public:
    UniLoader(std::string path, EditSettings* settings)
        : m_path(std::move(path))
        , m_settings(settings) {}
    virtual ~UniLoader() = default;

    /// Reads the file.
    virtual void load() = 0;

    /// Develops what `load` has read, with the present settings; only camera RAW files need it. May run again
    /// when the settings have changed.
    virtual void process() {}

    /// Whether the image has but half the detail that `makeFullSizeLoader` promises.
    virtual bool isReduced() const { return false; }
    virtual std::shared_ptr<UniLoader> makeFullSizeLoader() const { return {}; }

    /// BGR of 8 or 16 bits; shares its pixels with the loader.
    cv::Mat image() const { return m_image; }
    bool failed() const { return m_failed; }
    /// Tells the user why the file can't be read; empty when that isn't known.
    const std::string& reason() const { return m_reason; }
    /// Whether a part of the picture is missing in the file.
    bool isDamaged() const { return m_damaged; }

    /// The settings are borrowed: RAW settings are read from them, and the source profile is written.
    void setEditSettings(EditSettings* settings) { m_settings = settings; }

protected:
    const std::string m_path;
    EditSettings* m_settings;
    cv::Mat m_image;
    bool m_failed = false;
    std::string m_reason;
    bool m_damaged = false;
};

/// The loader for a file of this name; null when there is none. Opens nothing yet. `decoderThreads` limits
/// what one RAW file takes of the machine; 0 doesn't.
std::shared_ptr<UniLoader> makeUniLoader(const std::string& path, EditSettings* settings, bool halfSize,
                                         bool sixteenBit, int decoderThreads);

/// The size of the picture that the loader would make, without decoding it; empty when that isn't known.
cv::Size readPictureSize(const std::string& path);
