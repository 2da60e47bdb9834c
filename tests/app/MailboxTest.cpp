/*
 * Checks that a call posted from another thread runs on the thread that processes events, and is
 * dropped once the mailbox is gone.
 */
#include "app/Mailbox.h"

#include <QCoreApplication>
#include <gmock/gmock.h>
#include <optional>
#include <thread>

TEST(Mailbox, DeliversOnTheGuiThreadWhileTheOwnerLives) {
    std::optional<Mailbox> mailbox(std::in_place);
    const Mailbox::Address address = mailbox->address();
    std::vector<std::thread::id> calls;
    const auto post = [&] {
        // Joined at once, so the call has been posted when this returns.
        std::thread([&] { address.post([&] { calls.push_back(std::this_thread::get_id()); }); }).join();
    };
    post();
    EXPECT_THAT(calls, testing::IsEmpty());
    QCoreApplication::processEvents();
    EXPECT_THAT(calls, testing::ElementsAre(std::this_thread::get_id()));

    // Still waiting when the mailbox goes; neither this call nor the later one may arrive.
    post();
    EXPECT_TRUE(address.isInUse());
    mailbox.reset();
    EXPECT_FALSE(address.isInUse());
    post();
    QCoreApplication::processEvents();
    EXPECT_EQ(calls.size(), 1U);
}
