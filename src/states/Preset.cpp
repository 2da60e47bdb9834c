/*
 * Reads and writes a film preset as versioned JSON through cereal. Opening reads the whole text
 * and then parses it; an exception from parsing ends there and comes back as an error value.
 * Saving builds the complete text before it hands it to the atomic write.
 */
#include "states/Preset.h"

#include "app/Files.h"
#include "states/StateJson.h"

CEREAL_CLASS_VERSION(orvitone::Preset, 3)
CEREAL_CLASS_VERSION(orvitone::Preset::Profile, 1)

namespace orvitone {

// The member's name is also its key in the document, so renaming a member changes the format.
#define MEMBER(name) cereal::make_nvp(#name, record.name)

template <class Archive>
void serialize(Archive& archive, Preset::Profile& record, std::uint32_t) {
    archive(MEMBER(caption));
}

template <class Archive>
void serialize(Archive& archive, Preset& record, std::uint32_t) {
    archive(MEMBER(caption), MEMBER(creator), MEMBER(time), MEMBER(image), MEMBER(film), MEMBER(print),
            MEMBER(state));
}

#undef MEMBER

std::expected<Preset, Error> Preset::open(const std::string& path) {
    std::string text = readDocument(path);
    // Empty text never reaches the parser.
    if (text.empty())
        return std::unexpected(Error(ErrorCode::failed, "Preset file " + path + " could not be opened"));
    try {
        Preset preset;
        readJson(std::move(text), "preset", preset);
        return preset;
    } catch (const std::exception& error) {
        return std::unexpected(Error(ErrorCode::unreadableContent, error.what()));
    }
}

Error Preset::save(const std::string& path) const {
    if (atomicWriteText(path, writeJson("preset", *this)))
        return {};
    return {ErrorCode::failed, "Preset file " + path + " could not be created"};
}

} // namespace orvitone
