/*
 * Checks in which order a sequencer runs its steps when requests arrive before, during and after a
 * run. Steps 5, 6 and 7 note themselves; 5 then waits for the test, and 6 throws. Tests that
 * schedule 5 wait for started before they send further requests and release mayEnd once, which is
 * enough for a single run of step 5. The notes have no lock and are read only after the run.
 */
#include "engine/Sequencer.h"

#include "support/LogCapture.h"

#include <gmock/gmock.h>
#include <semaphore>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
/// Notes which steps ran; step 5 waits until it may end.
class SequencerTest : public testing::Test {
protected:
    void note(int step) {
        ran.push_back(step);
        threads.push_back(std::this_thread::get_id());
    }
    void waitUntilIdle() const {
        // Relies on isRunning() being true as soon as schedule() returns; otherwise the notes
        // could be read too early.
        while (sequencer.isRunning())
            std::this_thread::yield();
    }

    std::vector<int> ran;
    std::vector<std::thread::id> threads;
    std::binary_semaphore started{0}, mayEnd{0};
    // Declared last and so destroyed first, while the lists and semaphores its steps use still
    // exist.
    Sequencer sequencer{{{5,
                          [this] {
                              note(5);
                              started.release();
                              mayEnd.acquire();
                          }},
                         {6,
                          [this] {
                              note(6);
                              throw std::runtime_error("no film");
                          }},
                         {7, [this] { note(7); }}}};
};
} // namespace

TEST_F(SequencerTest, ServesAllRequestsOfARunByOneMore) {
    sequencer.schedule(5);
    started.acquire();
    for (const int first : {7, 6, 6, 7})
        sequencer.schedule(first);
    mayEnd.release();
    waitUntilIdle();
    // The requests 7, 6, 6, 7 arrive during step 5. The run goes on to its end, then a single
    // further one starts at the lowest of them, 6.
    EXPECT_THAT(ran, ElementsAre(5, 6, 7, 6, 7));
    EXPECT_THAT(threads, testing::Each(threads.front()));

    ran.clear();
    sequencer.schedule(7);
    waitUntilIdle();
    EXPECT_THAT(ran, ElementsAre(7));
}

TEST_F(SequencerTest, GoesOnAfterAFailedStep) {
    const LogCapture log;
    sequencer.schedule(6);
    waitUntilIdle();
    EXPECT_THAT(ran, ElementsAre(6, 7));
    EXPECT_THAT(log.text(), HasSubstr("Exception in step 6 no film"));
}

TEST_F(SequencerTest, StopsAfterTheStepThatRuns) {
    sequencer.schedule(5);
    started.acquire();
    sequencer.schedule(5);
    sequencer.stop();
    // stop() doesn't wait for the step. What follows it, the second request for 5 and the later
    // one for 7 are all dropped.
    EXPECT_TRUE(sequencer.isRunning());
    mayEnd.release();
    waitUntilIdle();
    sequencer.schedule(7);
    EXPECT_THAT(ran, ElementsAre(5));
}
