/*
 * Checks that waitUntilIdle times out while a worker runs and succeeds once it has ended, even by
 * an exception.
 */
#include "app/BackgroundWorkers.h"

#include <gmock/gmock.h>
#include <semaphore>

using namespace std::chrono_literals;

TEST(BackgroundWorkers, TheEndWaitsForThemEvenWhenTheyFail) {
    BackgroundWorkers& workers = BackgroundWorkers::instance();
    std::binary_semaphore mayEnd(0);
    workers.start([&] {
        mayEnd.acquire();
        throw std::runtime_error("failed");
    });
    // The worker is still held by the semaphore.
    EXPECT_FALSE(workers.waitUntilIdle(10ms));
    mayEnd.release();
    EXPECT_TRUE(workers.waitUntilIdle(10s));
}
