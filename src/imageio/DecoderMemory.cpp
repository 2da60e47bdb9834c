/*
 * Makes decoders wait for one another's memory. They share a sum of promised bytes under one lock:
 * the constructor adds its picture's need, and the destructor takes it off and wakes the others.
 */
#include "imageio/DecoderMemory.h"

#include "app/Files.h"
#include "app/Log.h"
#include "app/Platform.h"

#include <condition_variable>
#include <mutex>

namespace {
std::mutex lock;
std::condition_variable decoderEnded;
/// To all decoders that are at work. What they have taken of it counts twice, which only makes others wait.
std::uint64_t promisedBytes = 0;
} // namespace

// Twice 6000 by 4000 pixels of 6 bytes are 288,000,000 bytes.
DecoderMemory::DecoderMemory(cv::Size size, int type, std::uint64_t otherBytes)
    : m_bytes(2 * static_cast<std::uint64_t>(size.width) * static_cast<std::uint64_t>(size.height) *
                  CV_ELEM_SIZE(type) +
              otherBytes) {
    std::unique_lock guard(lock);
    std::uint64_t available = 0;
    // A lone picture never waits, since no other decoder's end would wake it; if it is too large,
    // it fails below before anything is promised.
    decoderEnded.wait(guard, [&] {
        available = availableMemory();
        return promisedBytes == 0 || promisedBytes + m_bytes <= available;
    });
    if (m_bytes > available) {
        Logger::log(LogLevel::Error, LogCategory::ImageProc, "Too little memory for a picture: MB needed",
                    m_bytes >> 20, "free", available >> 20);
        throw TooLittleMemory();
    }
    promisedBytes += m_bytes;
}

DecoderMemory::~DecoderMemory() {
    {
        const std::lock_guard guard(lock);
        promisedBytes -= m_bytes;
    }
    decoderEnded.notify_all();
}

std::string readImageBytes(const std::string& path) {
    return readFile(path, availableMemory());
}
