/*
 * Checks that DecoderMemory throws for a picture too large for any memory, and that two claims
 * which fit only singly never exist at once.
 */
#include "imageio/DecoderMemory.h"

#include "app/Platform.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

TEST(DecoderMemory, RefusesWhatCanNeverFit) {
    EXPECT_NO_THROW(DecoderMemory({6000, 4000}, CV_8UC3));
    // 2^48 pixels of 6 bytes each come to about 1.7 petabytes.
    EXPECT_THROW(DecoderMemory({1 << 24, 1 << 24}, CV_16UC3), TooLittleMemory);
    EXPECT_NO_THROW(DecoderMemory({6000, 4000}, CV_8UC3));
}

TEST(DecoderMemory, DecodersThatDontFitTogetherTakeTurns) {
    // One claim of six tenths fits, two would need twelve tenths.
    const std::uint64_t most = availableMemory() / 10 * 6;
    std::atomic<int> atWork = 0, together = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back([&] {
            for (int round = 0; round < 20; ++round) {
                const DecoderMemory memory({}, CV_8UC3, most);
                together += ++atWork > 1;
                std::this_thread::yield();
                --atWork;
            }
        });
    // Clearing joins the threads, so the count is final when read.
    threads.clear();
    EXPECT_EQ(together, 0);
}
