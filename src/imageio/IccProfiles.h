#pragma once

#include "app/Platform.h"
#include "edit/RawSettings.h"

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

/// A colour profile opened by Little CMS (a cmsHPROFILE), which closes with its last user. Null is no
/// profile.
using IccProfile = std::shared_ptr<void>;

/// Null for damaged ones. A grey one becomes the RGB profile with the same curve.
IccProfile openProfile(const void* bytes, size_t size);

/// What the manager asks of the system.
struct DisplaySource {
    // On the GUI thread alone, which is the only one that may look at screens.
    std::function<QList<DisplayIccProfile>()> profiles;
    std::function<std::string()> primaryScreen;

    std::function<std::string()> mainWindowScreen; ///< on any thread; empty without a window
};

/// What an image's own profile is called; empty when it has none.
struct ImageProfile {
    std::string name;        ///< for `findProfile`, while the program runs
    std::string description; ///< by itself, which other profiles may share
};

/// All colour profiles by their description: the built-in ones, those met in images, and those of the
/// displays. Any thread may use it.
class IccProfileManager {
public:
    static IccProfileManager& instance();

    explicit IccProfileManager(DisplaySource displays);

    /// What pictures without a profile are in, and what the film is made in: sRGB.
    IccProfile defaultProfile() const;
    static std::string defaultProfileName();

    /// Null when there is no built-in or image profile of that description.
    IccProfile findProfile(const std::string& description) const;
    /// The default one instead.
    IccProfile findProfileOrDefault(const std::string& description) const;
    /// Tells the user when there is none; else empty.
    std::string faultOf(const std::string& description) const;

    /// The image's own RGB profile. `keep` makes it known to `findProfile`.
    ImageProfile profileFromImage(const std::string& path, bool keep);

    /// What the edits of an image for which the profile was chosen say of it. One that came from another
    /// image is kept in the user's data.
    SourceSettings chooseProfile(const std::string& name);
    /// Makes a profile that was chosen once known to `findProfile`, under the name that the settings then
    /// have. That name stays unknown if the profile is lost.
    void recallProfile(SourceSettings& chosen);

    /// Image profiles in the order they were met, then the built-in ones.
    std::vector<std::string> profileNames() const;

    /// The GUI thread calls it at the start and when displays change. Until then none has a profile.
    void reloadDisplayProfiles();

    /// Of the display that shows the main window, else of the primary one, else the default profile.
    IccProfile currentDisplayProfile();

private:
    struct Entry {
        std::string name;
        IccProfile profile;
        std::string bytes = {}; ///< of an image profile
        std::string hash = {};  ///< of these bytes
    };
    using Entries = std::vector<Entry>;

    static Entries loadBuiltinProfiles();
    Entries loadDisplayProfiles() const;
    std::string keepImageProfile(const std::string& description, IccProfile profile, std::string bytes);
    /// Null if there is none. Only under the lock.
    const Entry* findImageProfile(const std::string& name) const;
    /// Reads it if need be; empty if it is lost.
    std::string nameOfContent(const std::string& hash);
    IccProfile chooseDisplayProfile(const std::string& screen) const;
    static IccProfile find(const Entries& entries, const std::string& name);

    const DisplaySource m_displaySource;
    const Entries m_builtin;
    mutable std::mutex m_lock; ///< guards all that follows
    Entries m_fromImages;
    Entries m_displays;
    std::string m_primaryScreen;
    std::optional<Entry> m_current; ///< the choice for the main window's screen
};
