/*
 * Keeps colour profiles in three lists: bundled ones, loaded once by the constructor; those found
 * in pictures, added as pictures are read; and those of the displays, replaced as a whole on
 * reload. Each enters through openProfile, which rejects damaged ones and turns grey ones into
 * RGB. Profiles are found by name, while a hash of the content tells apart those that share a
 * description. chooseProfile writes a picture's profile to disk under its hash, from where
 * recallProfile gets it back for stored edits. One lock guards the lists that change; profile
 * files are read and written outside of it.
 */
#include "imageio/IccProfiles.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "app/Log.h"
#include "app/Paths.h"
#include "app/UIStateService.h"
#include "imageio/DecoderMemory.h"
#include "imageio/ImageMetadata.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>
#include <array>
#include <lcms2.h>

namespace {
struct BuiltinProfile {
    const char* description;
    const char* file;
};
// The order counts: defaultProfile takes the first that could be loaded. The descriptions are the
// names by which these profiles are found.
constexpr std::array builtinIccProfiles = {
    BuiltinProfile{"sRGB IEC61966-2.1", "sRGB Profile.icc"},
    BuiltinProfile{"Adobe RGB (1998)", "AdobeRGB1998.icc"},
    BuiltinProfile{"ProPhoto RGB", "ROMM RGB.icc"},
    BuiltinProfile{"Display P3", "Display P3.icc"},
    BuiltinProfile{"Beta RGB", "BetaRGB.icc"},
};

using LcmsTransform = std::unique_ptr<void, decltype(&cmsDeleteTransform)>;

/// From floats to floats; null when the profile is damaged.
LcmsTransform makeTransformToXyz(cmsHPROFILE profile) {
    const IccProfile xyz(cmsCreateXYZProfile(), cmsCloseProfile);
    // The input has as many channels as the profile's colour space, one for grey. Little CMS needs
    // neither profile once the transform is made, so the XYZ one may be closed on return.
    return {cmsCreateTransform(profile, cmsFormatterForColorspaceOfProfile(profile, sizeof(float), TRUE),
                               xyz.get(), TYPE_XYZ_FLT, INTENT_PERCEPTUAL, cmsFLAGS_NOOPTIMIZE),
            cmsDeleteTransform};
}

/// Grey pictures are decoded to RGB, so that their profile's curve holds for all three colours.
IccProfile greyAsRgb(cmsHPROFILE grey, const LcmsTransform& toXyz) {
    // All values of 8 bits are among its points.
    constexpr cmsUInt32Number points = 16 * 255 + 1;
    // Point 16 * v is exactly the 8-bit value v: for 128, 2048 / 4080 equals 128 / 255.
    std::vector<float> levels(points);
    for (size_t i = 0; i < points; ++i)
        levels[i] = static_cast<float>(i) / (points - 1);
    std::vector<std::array<float, 3>> light(points);
    cmsDoTransform(toXyz.get(), levels.data(), light.data(), points);
    // Y alone, the luminance, becomes the curve; it overwrites the input values, which have served
    // their purpose.
    std::ranges::transform(light, levels.begin(), [](const auto& xyz) { return xyz[1]; });

    const std::unique_ptr<cmsToneCurve, decltype(&cmsFreeToneCurve)> curve(
        cmsBuildTabulatedToneCurveFloat(nullptr, points, levels.data()), cmsFreeToneCurve);
    // Grey pixels have three equal values, which the primaries of sRGB leave neutral, so only its
    // curves have to give way.
    IccProfile rgb(cmsCreate_sRGBProfile(), cmsCloseProfile);
    for (const auto tag : {cmsSigRedTRCTag, cmsSigGreenTRCTag, cmsSigBlueTRCTag})
        cmsWriteTag(rgb.get(), tag, curve.get());
    // With the grey profile's description, the new one goes by the same name.
    cmsWriteTag(rgb.get(), cmsSigProfileDescriptionTag, cmsReadTag(grey, cmsSigProfileDescriptionTag));
    return rgb;
}

std::string descriptionOf(const IccProfile& profile) {
    // Filled with zeros, so that a profile without a description gives an empty text.
    std::array<char, 512> text{};
    cmsGetProfileInfoASCII(profile.get(), cmsInfoDescription, "en", "US", text.data(), text.size());
    // Little CMS cuts each character to one byte, which for those of Western Europe leaves Latin 1.
    return QString::fromLatin1(text.data()).toStdString();
}

/// All profiles that a calibration program makes may have one description.
std::string distinctName(const std::string& name, const std::string& hash) {
    // A hash that starts with 3fa9c04e turns "Monitor" into "Monitor (3fa9c04e)"; a name that
    // already ends so stays as it is.
    const std::string mark = " (" + hash.substr(0, 8) + ")";
    return name.ends_with(mark) ? name : name + mark;
}

std::string chosenProfilePath(const std::string& hash) {
    return chosenIccProfilesDir() + "/" + hash + ".icc";
}
} // namespace

IccProfile openProfile(const void* bytes, size_t size) {
    IccProfile profile(cmsOpenProfileFromMem(bytes, static_cast<cmsUInt32Number>(size)), cmsCloseProfile);
    if (!profile)
        return nullptr;
    // Made for every profile, as its failure shows damage that opening alone lets pass; only grey
    // ones use it further.
    const LcmsTransform toXyz = makeTransformToXyz(profile.get());
    if (!toXyz)
        return nullptr;
    return cmsGetColorSpace(profile.get()) == cmsSigGrayData ? greyAsRgb(profile.get(), toXyz) : profile;
}

IccProfileManager& IccProfileManager::instance() {
    static IccProfileManager manager({[] { return findDisplayIccProfiles(); },
                                      [] {
                                          // Without a primary screen the name is empty, which
                                          // chooseDisplayProfile passes over.
                                          const QScreen* primary = QGuiApplication::primaryScreen();
                                          return primary ? primary->name().toStdString() : std::string();
                                      },
                                      [] { return UIStateService::instance().mainWindowScreenName(); }});
    return manager;
}

// The bundled list is const from here on, so a search in it needs no lock.
IccProfileManager::IccProfileManager(DisplaySource displays)
    : m_displaySource(std::move(displays))
    , m_builtin(loadBuiltinProfiles()) {}

IccProfileManager::Entries IccProfileManager::loadBuiltinProfiles() {
    Entries entries;
    // A profile that can't be read or parsed is logged and left out, and the others still load.
    for (const auto& [description, file] : builtinIccProfiles) {
        const std::string path = iccResourcePath(file);
        const std::string bytes = readFile(path);
        if (bytes.empty())
            Logger::log(LogLevel::Error, LogCategory::ICC, "Cannot open ICC profile:", path);
        else if (IccProfile profile = openProfile(bytes.data(), bytes.size())) {
            Logger::log(LogLevel::Info, LogCategory::ICC, "Loaded bundled ICC profile:", description);
            entries.push_back({description, std::move(profile)});
        } else
            Logger::log(LogLevel::Error, LogCategory::ICC,
                        "Failed to parse ICC profile from memory, size:", bytes.size(), path);
    }
    return entries;
}

IccProfileManager::Entries IccProfileManager::loadDisplayProfiles() const {
    Entries entries;
    for (const auto& [screen, bytes] : m_displaySource.profiles()) {
        const std::string name = screen.toStdString();
        if (IccProfile profile = openProfile(bytes.constData(), bytes.size())) {
            Logger::log(LogLevel::Info, LogCategory::ICC, "Loaded display ICC profile:", name);
            entries.push_back({name, std::move(profile)});
        } else
            Logger::log(LogLevel::Error, LogCategory::ICC,
                        "Failed to parse display ICC profile from memory, mem size:", bytes.size(), name);
    }
    return entries;
}

IccProfile IccProfileManager::defaultProfile() const {
    return m_builtin.empty() ? nullptr : m_builtin.front().profile;
}

std::string IccProfileManager::defaultProfileName() {
    return builtinIccProfiles.front().description;
}

IccProfile IccProfileManager::find(const Entries& entries, const std::string& name) {
    const auto entry = std::ranges::find(entries, name, &Entry::name);
    return entry == entries.end() ? nullptr : entry->profile;
}

// A bundled profile wins over one from a picture with the same name. Display profiles aren't
// searched.
IccProfile IccProfileManager::findProfile(const std::string& description) const {
    if (IccProfile builtin = find(m_builtin, description))
        return builtin;
    const std::lock_guard lock(m_lock);
    const Entry* const known = findImageProfile(description);
    return known ? known->profile : nullptr;
}

IccProfile IccProfileManager::findProfileOrDefault(const std::string& description) const {
    const IccProfile found = findProfile(description);
    return found ? found : defaultProfile();
}

std::string IccProfileManager::faultOf(const std::string& description) const {
    return findProfile(description) ? "" : "The color profile \"" + description + "\" is missing.";
}

// The caller must hold m_lock, and use the pointer only while it does, since other threads may add
// entries.
const IccProfileManager::Entry* IccProfileManager::findImageProfile(const std::string& name) const {
    // Stored edits may have a distinct name that isn't needed now.
    const auto known = std::ranges::find_if(m_fromImages, [&](const Entry& entry) {
        return entry.name == name || distinctName(entry.name, entry.hash) == name;
    });
    return known == m_fromImages.end() ? nullptr : &*known;
}

ImageProfile IccProfileManager::profileFromImage(const std::string& path, bool keep) {
    const std::string file = readImageBytes(path);
    // The byte array shares the string's memory, so the string must outlive this call.
    const std::string bytes =
        readIccProfile(QByteArray::fromRawData(file.data(), static_cast<qsizetype>(file.size())));
    if (bytes.empty())
        return {};
    IccProfile profile = openProfile(bytes.data(), bytes.size());
    if (!profile) {
        Logger::log(LogLevel::Error, LogCategory::ICC,
                    "Failed to parse temporary ICC profile from memory, size:", bytes.size(), path);
        return {};
    }
    // Others count when the picture is decoded, which makes it RGB.
    if (cmsGetColorSpace(profile.get()) != cmsSigRgbData)
        return {};

    const std::string description = descriptionOf(profile);
    Logger::log(LogLevel::Debug, LogCategory::ICC, "Parsed temporary ICC Profile from image:", description);
    // Where a bundled profile has the same description, that one is used and nothing is kept.
    // Without keep, the list stays unchanged, so findProfile may not know the returned name.
    if (!keep || description.empty() || find(m_builtin, description))
        return {description, description};
    return {keepImageProfile(description, std::move(profile), bytes), description};
}

// The same content is kept once, under its first name. Other content whose description is taken
// gets its hash added: the first "Monitor" keeps that name, and the second becomes "Monitor
// (3fa9c04e)".
std::string IccProfileManager::keepImageProfile(const std::string& description, IccProfile profile,
                                                std::string bytes) {
    std::string hash = sha256Hex(bytes);
    const std::lock_guard lock(m_lock);
    if (const auto known = std::ranges::find(m_fromImages, hash, &Entry::hash); known != m_fromImages.end())
        return known->name;
    const std::string name = findImageProfile(description) ? distinctName(description, hash) : description;
    m_fromImages.push_back({name, std::move(profile), std::move(bytes), std::move(hash)});
    return name;
}

// A profile from a picture comes back with name and hash; a bundled or unknown name comes back
// alone, as the entry's hash stays empty.
SourceSettings IccProfileManager::chooseProfile(const std::string& name) {
    Entry chosen;
    if (!find(m_builtin, name)) {
        const std::lock_guard lock(m_lock);
        // Copied, so that the file work below can do without the lock.
        if (const Entry* const known = findImageProfile(name))
            chosen = *known;
    }
    if (chosen.hash.empty())
        return {name};
    const std::string path = chosenProfilePath(chosen.hash);
    // Comparing the bytes spares a needless write, and replaces a file whose content has changed.
    // A failed write is only logged; the settings still get the hash.
    const bool isKept = fileExists(path) && readFile(path) == chosen.bytes;
    if (!isKept && !replaceFile(path, chosen.bytes))
        Logger::log(LogLevel::Error, LogCategory::ICC, "Cannot keep the chosen ICC profile:", path);
    return {chosen.name, chosen.hash};
}

std::string IccProfileManager::nameOfContent(const std::string& hash) {
    {
        const std::lock_guard lock(m_lock);
        const auto known = std::ranges::find(m_fromImages, hash, &Entry::hash);
        if (known != m_fromImages.end())
            return known->name;
    }
    std::string bytes = readFile(chosenProfilePath(hash));
    // The file's name is no proof of its content: a file that was changed fails this comparison,
    // and the caller gets an empty name.
    IccProfile profile = sha256Hex(bytes) == hash ? openProfile(bytes.data(), bytes.size()) : nullptr;
    if (!profile)
        return {};
    const std::string description = descriptionOf(profile);
    // This takes the lock itself, which is why the search above gives it back first.
    return keepImageProfile(description, std::move(profile), std::move(bytes));
}

void IccProfileManager::recallProfile(SourceSettings& chosen) {
    // Old edits have a name alone.
    const std::string name = chosen.icc_hash.empty() ? chosen.icc_profile : nameOfContent(chosen.icc_hash);
    // Choosing again writes the profile's file if it is gone, and adds the hash that an old edit
    // lacks when its name is known from a picture.
    if (!name.empty())
        chosen = chooseProfile(name);
    else // Another profile may have the same description.
        chosen.icc_profile = distinctName(chosen.icc_profile, chosen.icc_hash);
}

std::vector<std::string> IccProfileManager::profileNames() const {
    std::vector<std::string> names;
    const std::lock_guard lock(m_lock);
    // The list needs pointers of one type, hence as_const. Profiles from pictures come before the
    // bundled ones.
    for (const Entries* entries : {&std::as_const(m_fromImages), &m_builtin})
        for (const Entry& entry : *entries)
            names.push_back(entry.name);
    return names;
}

// The displays are read before the lock is taken, so other threads wait only for the swaps. The
// old list is freed after the lock is released, as the lock is declared later. Dropping m_current
// makes currentDisplayProfile choose anew.
void IccProfileManager::reloadDisplayProfiles() {
    Logger::log(LogLevel::Info, LogCategory::ICC, "Reloading display ICC profiles...");
    Entries displays = loadDisplayProfiles();
    std::string primary = m_displaySource.primaryScreen();
    const std::lock_guard lock(m_lock);
    m_displays.swap(displays);
    m_primaryScreen.swap(primary);
    m_current.reset();
}

// The caller must hold m_lock. The given screen is tried on all displays before the primary one
// is. Part of a display's name is enough: "DP-1" finds "Monitor DP-1". An empty name is skipped,
// since every text contains it.
IccProfile IccProfileManager::chooseDisplayProfile(const std::string& screen) const {
    for (const std::string& name : {screen, m_primaryScreen})
        for (const Entry& display : m_displays)
            if (!name.empty() && display.name.contains(name))
                return display.profile;
    Logger::log(LogLevel::Debug, LogCategory::ICC, "No display ICC profile matched for:", screen);
    return defaultProfile();
}

// The choice is kept until the main window's screen has another name or the displays are reloaded.
// The screen is asked for before the lock is taken.
IccProfile IccProfileManager::currentDisplayProfile() {
    const std::string screen = m_displaySource.mainWindowScreen();
    const std::lock_guard lock(m_lock);
    if (!m_current || m_current->name != screen)
        m_current = {screen, chooseDisplayProfile(screen)};
    return m_current->profile;
}
