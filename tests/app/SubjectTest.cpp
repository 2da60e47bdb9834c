/*
 * Checks who receives a published value: those subscribed at that moment, in the order they
 * joined. A subscription lasts as long as its object, may be ended during a delivery, and may
 * outlive the subject itself.
 */
#include "app/Subject.h"

#include <gmock/gmock.h>
#include <string>

using testing::ElementsAre;

TEST(Subject, DeliversInOrderWithoutReplay) {
    Subject<int> subject;
    std::vector<std::string> seen;
    // Nobody listens yet, and the value isn't kept for those who subscribe later.
    subject.publish(0);
    const auto first = subject.subscribe([&](int value) { seen.push_back("a" + std::to_string(value)); });
    {
        const auto second =
            subject.subscribe([&](int value) { seen.push_back("b" + std::to_string(value)); });
        subject.publish(1);
    }
    // The second subscription ended with its scope, so only the first hears this.
    subject.publish(2);
    EXPECT_THAT(seen, ElementsAre("a1", "b1", "a2"));
}

TEST(Subject, SubscribersMayJoinLeaveAndPublishDuringADelivery) {
    Subject<int> subject;
    std::vector<std::string> seen;
    Subscriptions later;
    Subscription second;
    // While 1 is delivered, this ends the second subscription before its turn, adds a late one and
    // publishes 2. The late one gets the 2 but not the 1 already under way.
    const auto first = subject.subscribe([&](int value) {
        seen.push_back("first" + std::to_string(value));
        if (value == 1) {
            second.end();
            later += subject.subscribe([&](int next) { seen.push_back("late" + std::to_string(next)); });
            subject.publish(2);
        }
    });
    second = subject.subscribe([&](int) { seen.emplace_back("second"); });
    subject.publish(1);
    EXPECT_THAT(seen, ElementsAre("first1", "first2", "late2"));
}

TEST(Subject, SubscriptionsOutliveTheirSubject) {
    Subscriptions subscriptions;
    {
        Subject<int> subject;
        subscriptions += subject.subscribe([](int) {});
    }
    // Ending must do no harm although the subject is already destroyed.
    subscriptions.end();
}
