/*
 * Checks three small units that share no state: the texts of errors, the coding of bytes as Base64
 * and the defaults of a stream space.
 */
#include "gpu/Base64.h"
#include "gpu/Error.h"
#include "gpu/StreamSpace.h"

using namespace orvitone;

TEST(Error, AnswersItsOwnTextOrThatOfItsCode) {
    EXPECT_FALSE(Error());
    EXPECT_EQ(Error().message(), "OK");
    // An empty text gives way to that of the code; notFound has none of its own and ends as
    // unknown.
    EXPECT_EQ(Error(ErrorCode::notSupported, "").message(), "Not supported format");
    EXPECT_EQ(Error(ErrorCode::notFound, "").message(), "Unknown error");
    EXPECT_TRUE(Error(ErrorCode::notFound, "no such film"));
    EXPECT_EQ(Error(ErrorCode::notFound, "no such film").message(), "no such film");
    // The text is cut at 1023 characters, and the prefix isn't counted in that.
    EXPECT_EQ(make_error_message("%s", std::string(2000, 'x').c_str()),
              "Orvitone error: " + std::string(1023, 'x'));
}

TEST(Base64, EncodesInLines) {
    EXPECT_EQ(base64_encode("abc", 72), "YWJj\r\n");
    EXPECT_EQ(base64_encode("a", 72), "YQ==\r\n");
    EXPECT_EQ(base64_encode("ab", 0), "YWI=\r\n");
    EXPECT_EQ(base64_encode("", 72), "");
    // 60 bytes make 80 letters: 76 fill the first line and 4 go to the second.
    std::string lines(76, 'A');
    lines += "\r\nAAAA\r\n";
    EXPECT_EQ(base64_encode(std::string(60, '\0'), 76), lines);
}

TEST(Base64, DecodesWhateverStandsBetweenTheLetters) {
    std::string bytes;
    for (int i = 0; i < 256; ++i)
        bytes += static_cast<char>(i);
    EXPECT_EQ(base64_decode(base64_encode(bytes, 8)), bytes);
    // Padding and blanks are skipped wherever they stand. YWJj gives three bytes, and the last Y
    // holds just 6 bits, too few for another.
    EXPECT_EQ(base64_decode(" Y=W\r\nJj Y"), "abc");
    // Missing padding does no harm: three letters carry 18 bits, enough for two bytes.
    EXPECT_EQ(base64_decode("YWI"), "ab");
    EXPECT_EQ(base64_decode("-=\n"), "");
}

TEST(StreamSpace, IsRec709UnlessToldOtherwise) {
    const StreamSpace space;
    EXPECT_EQ(space.type, ORVT_ColorSpace);
    EXPECT_EQ(space.id, "rec_709_g22");
    EXPECT_TRUE(space.transform_func.is_identity && space.transform_lut.is_identity);
    EXPECT_EQ(space.transform_func.cs_inverse_matrix.rows[3][3], 1);
    EXPECT_EQ(passThroughSpace().type, ORVT_Pass);
    EXPECT_EQ(passThroughSpace().id, "by_pass");
}
