/*
 * Compares the two hash functions with known values.
 */
#include "app/Hash.h"

#include <gtest/gtest.h>

TEST(Hash, IsTheStandardDigestAsLowercaseHexDigits) {
    // SHA-256 works on blocks of 64 bytes. 55 bytes plus 9 of padding just fill one; 64 bytes need
    // a second. The last case has a null inside, which must not end the text.
    const std::pair<std::string, std::string> cases[] = {
        {"", "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855"},
        {std::string(55, 'a'), "9f4390f8d30c2dd92ec9f095b65e2b9ae9b0a925a5258e241c9f1e910f734318"},
        {std::string(64, 'a'), "ffe054fe7ae0cb6dc65c3af9b61d5209f439851db43d0ba5997337df154668eb"},
        {std::string("a\0B", 3), "b8f5ef6e8c5a3d996619f7c18835e0912373788d34502076ff20c3a7aa874b0c"},
    };
    for (const auto& [bytes, digest] : cases)
        EXPECT_EQ(sha256Hex(bytes), digest);
}

TEST(Hash, OfNamesIsFnv1a) {
    EXPECT_EQ(fnv1a64("abc"), 0xe71fa2190541574bu);
    EXPECT_EQ(fnv1a64("GPU 100"), 0xe094b05124288cau);
    // A number is hashed as its eight bytes, lowest first: 0x61 'a', 0x62 'b', then six nulls.
    EXPECT_EQ(fnv1a64(0x6261), fnv1a64(std::string_view("ab\0\0\0\0\0\0", 8)));
}
