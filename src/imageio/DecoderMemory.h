#pragma once

#include <cstdint>
#include <opencv2/core.hpp>
#include <stdexcept>
#include <string>

/// What a decoder fails with for want of memory. The text is for the user.
struct TooLittleMemory : std::runtime_error {
    TooLittleMemory()
        : std::runtime_error("The picture needs more memory than is free") {}
};

/// To be held while a picture is decoded: small files may claim pictures that take all memory, and many are
/// decoded at the same time. Each waits until there is room for it besides the others.
class DecoderMemory {
public:
    /// For a picture, the copy that the next step makes of it, and what else the decoder takes. Throws
    /// TooLittleMemory when there is too little even for this picture alone.
    DecoderMemory(cv::Size size, int type, std::uint64_t otherBytes = 0);
    ~DecoderMemory();
    DecoderMemory(const DecoderMemory&) = delete;
    DecoderMemory& operator=(const DecoderMemory&) = delete;

private:
    const std::uint64_t m_bytes;
};

/// Every byte of an image file; nothing when it can't be read to its end, or is larger than the free memory.
std::string readImageBytes(const std::string& path);
