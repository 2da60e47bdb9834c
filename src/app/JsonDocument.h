#pragma once

#include <cereal/archives/json.hpp>
#include <sstream>
#include <string>

// Documents of one record, such as settings or the edits of an image. A record's serialize function names its
// members for both directions; CEREAL_CLASS_VERSION beside that function gives its version. Whoever writes
// the record must see that line, or 0 is written without a word.

/// The record as the only member of a JSON object.
template <class T>
std::string writeJson(const char* root, const T& record) {
    std::ostringstream text;
    {
        // The archive completes the text when it is destroyed.
        cereal::JSONOutputArchive archive(text);
        archive(cereal::make_nvp(root, record));
    }
    return std::move(text).str();
}

/// Throws for numbers with so many digits or so extreme a power of ten that the JSON library would read
/// beyond its tables, and crash.
void refuseExtremeNumbers(const std::string& text);

/// Fills the record from the member called root, or from the first one if root is null. Throws a
/// std::exception at the first missing or unfitting value; what was read before it stays in the record.
template <class T>
void readJson(std::string document, const char* root, T& record) {
    refuseExtremeNumbers(document);
    std::istringstream stream(std::move(document));
    cereal::JSONInputArchive archive(stream);
    archive(cereal::make_nvp(root, record));
}
