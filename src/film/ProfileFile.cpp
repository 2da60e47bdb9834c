/*
 * Writes and reads profile files, XMP documents whose numbered properties hold enciphered tables
 * in Base64. Reading first tries a cache file named after the document's hash and parses the XMP
 * only when that gives no tables. The cache holds the payloads still enciphered, so both ways end
 * in decipher, which checks each table. Work with Exiv2 runs under the lock that lockWithNamespace
 * returns.
 */
#include "film/ProfileFile.h"

#include "app/Files.h"
#include "app/Hash.h"
#include "app/Log.h"
#include "app/MetadataLock.h"
#include "app/Paths.h"
#include "film/ProfileJson.h"
#include "gpu/Base64.h"

#include <exiv2/exiv2.hpp>
#include <filesystem>
#include <limits>
#include <sodium.h>
#include <sstream>

namespace fs = std::filesystem;
using nlohmann::json;

namespace orvitone {
namespace {
constexpr size_t nonceSize = crypto_aead_xchacha20poly1305_ietf_NPUBBYTES;
constexpr size_t tagSize = crypto_aead_xchacha20poly1305_ietf_ABYTES;
constexpr size_t keySize = crypto_aead_xchacha20poly1305_ietf_KEYBYTES;
constexpr int maxTables = 4;

const unsigned char* bytesOf(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* bytesOf(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

std::string readKey() {
    const std::string path = resourcesDir() + "/payload.key";
    std::string digits;
    // Extraction stops at white space, so a line break after the digits does no harm.
    std::istringstream(readDocument(path)) >> digits;
    std::string key(keySize, '\0');
    size_t size = 0;
    // Two hex digits make one byte, so a key of 32 bytes needs exactly 64 digits. Anything else
    // ends in the error below and an empty key.
    if (digits.size() == 2 * keySize &&
        sodium_hex2bin(bytesOf(key), keySize, digits.data(), digits.size(), nullptr, &size, nullptr) == 0 &&
        size == keySize)
        return key;
    Logger::log(LogLevel::Error, LogCategory::CoreAssets, "Profile payload key not found:", path);
    return {};
}

/// The nonce follows from the content, so that the same table always gives the same bytes.
std::string encipher(const std::string& table, const std::string& key) {
    unsigned char hash[crypto_hash_sha256_BYTES];
    crypto_hash_sha256(hash, bytesOf(table), table.size());
    std::string payload(nonceSize + table.size() + tagSize, '\0');
    // A payload is the nonce, the enciphered table and the tag, in this order. The nonce is the
    // first 24 of the hash's 32 bytes, so a table of 100 bytes becomes 24 + 100 + 16 = 140.
    std::copy_n(hash, nonceSize, bytesOf(payload));
    crypto_aead_xchacha20poly1305_ietf_encrypt(bytesOf(payload) + nonceSize, nullptr, bytesOf(table),
                                               table.size(), nullptr, 0, nullptr, hash, bytesOf(key));
    return payload;
}

std::vector<std::string> decipher(const std::vector<std::string>& payloads, const std::string& key) {
    // The cipher reads keySize bytes whatever the string holds, so the empty key of a failed
    // readKey must stop here.
    if (key.size() != keySize)
        return {};
    std::vector<std::string> tables;
    for (const std::string& payload : payloads) {
        // A shorter payload would make the unsigned subtraction below wrap round to a huge size.
        // 40 bytes are the least and stand for an empty table.
        if (payload.size() < nonceSize + tagSize)
            return {};
        std::string& table = tables.emplace_back(payload.size() - nonceSize - tagSize, '\0');
        // Fails when the tag does not match the content, nonce and key. One failure discards the
        // tables already deciphered, so a caller gets all of them or none.
        if (crypto_aead_xchacha20poly1305_ietf_decrypt(
                bytesOf(table), nullptr, nullptr, bytesOf(payload) + nonceSize, payload.size() - nonceSize,
                nullptr, 0, bytesOf(payload), bytesOf(key)) != 0)
            return {};
    }
    return tables;
}

// Returns the held lock, which the caller must keep for as long as it works with Exiv2.
std::unique_lock<std::mutex> lockWithNamespace() {
    auto lock = lockMetadataLibrary();
    // Runs once, after the lock is taken, since the namespaces are global to Exiv2. Without it,
    // keys with this prefix would be refused.
    [[maybe_unused]] static const bool isRegistered = [] {
        Exiv2::XmpProperties::registerNs("http://orvitone.app/profile/1.0/", "ovprofile");
        return true;
    }();
    return lock;
}

std::string tableProperty(size_t index) {
    return "Xmp.ovprofile.Lut" + std::to_string(index);
}

std::vector<std::string> parsePayloads(const std::string& document) {
    const auto lock = lockWithNamespace();
    Exiv2::XmpData data;
    if (Exiv2::XmpParser::decode(data, document) != 0)
        return {};
    std::vector<std::string> payloads;
    // Counts up from Lut0 and stops at the first gap: a document with Lut0, Lut1 and Lut3 gives
    // two payloads.
    while (payloads.size() < maxTables) {
        const auto property = data.findKey(Exiv2::XmpKey(tableProperty(payloads.size())));
        if (property == data.end())
            break;
        payloads.push_back(base64_decode(property->toString()));
    }
    return payloads;
}

/// Presets name a cache folder too, and must not make the program write just anywhere.
bool isAmongProfiles(const std::string& folder) {
    // Both paths are compared as text after "." and ".." are resolved. A folder
    // "LUTs/film/../../x" below the root becomes "x" beside LUTs, so its relative path starts with
    // ".." and is refused. The result is empty when no relative path exists, as between a relative
    // and an absolute one.
    const fs::path inside = fs::path(folder).lexically_normal().lexically_relative(
        fs::path(platform::storageRootFolder() + "/LUTs").lexically_normal());
    return !inside.empty() && *inside.begin() != "..";
}

std::vector<std::string> readCachedTables(const std::string& path, const std::string& key) {
    try {
        // An empty or damaged cache file makes the JSON library throw and then counts as no cache,
        // so the profile is parsed again.
        return decipher(json::from_msgpack(readDocument(path)).get<std::vector<std::string>>(), key);
    } catch (const json::exception&) {
        return {};
    }
}

void writeCache(const std::string& path, const std::vector<std::string>& payloads) {
    const std::vector<std::uint8_t> bytes = json::to_msgpack(payloads);
    atomicWriteText(path, {bytes.begin(), bytes.end()});
}
} // namespace

const std::string& profilePayloadKey() {
    // Read at the first call only; an empty result stays as well until the program ends.
    static const std::string key = readKey();
    return key;
}

std::string encodeProfileFile(const platform::ProfileDescriptor& descriptor,
                              const std::vector<std::string>& tables, const std::string& key) {
    const auto base64 = [](const std::string& bytes) {
        return base64_encode(bytes, std::numeric_limits<int>::max());
    };
    const std::vector<std::uint8_t> packed = json::to_msgpack(descriptor);

    // Taken before the first property is set, because the namespace must be registered by then,
    // and held until the document is encoded.
    const auto lock = lockWithNamespace();
    Exiv2::XmpData data;
    data["Xmp.ovprofile.Descriptor"] = base64({packed.begin(), packed.end()});
    // Numbered from 0 without gaps, as parsePayloads looks for them; it reads no more than
    // maxTables.
    for (size_t i = 0; i < tables.size(); ++i)
        data[tableProperty(i)] = base64(encipher(tables[i], key));
    std::string document;
    if (Exiv2::XmpParser::encode(
            document, data, Exiv2::XmpParser::omitPacketWrapper | Exiv2::XmpParser::useCompactFormat) != 0)
        throw std::runtime_error("Profile " + descriptor.id + " could not be encoded");
    return document;
}

std::vector<std::string> readProfileTables(const std::string& path, const std::string& cacheFolder,
                                           const std::string& key) {
    const std::string document = readDocument(path);
    if (document.empty())
        return {};
    // The name follows from the content, so a changed profile file never meets the cache of its
    // former version. An empty name switches off both reading and writing of the cache.
    const std::string cached =
        isAmongProfiles(cacheFolder) ? cacheFolder + "/" + sha256Hex(document) + ".luts" : std::string();
    if (!cached.empty())
        if (auto tables = readCachedTables(cached, key); !tables.empty())
            return tables;

    const std::vector<std::string> payloads = parsePayloads(document);
    std::vector<std::string> tables = decipher(payloads, key);
    // Only payloads that could be deciphered are kept, so a wrong key or a damaged file leaves no
    // cache behind.
    if (!tables.empty() && !cached.empty())
        writeCache(cached, payloads);
    return tables;
}

} // namespace orvitone
