/*
 * Checks a cache that is limited by bytes and drops what was used longest ago.
 */
#include "gpu/RecentlyUsed.h"

#include <memory>

using namespace orvitone;

TEST(RecentlyUsed, KeepsWhatWasUsedLastWithinItsBytes) {
    struct Item {
        std::size_t get_length() const { return 10; }
    };
    RecentlyUsed<int, std::shared_ptr<Item>> items(25);
    int made = 0;
    const auto get = [&](int key) {
        return items.get(key, [&] {
            ++made;
            return std::make_shared<Item>();
        });
    };
    const auto first = get(1);
    get(2);
    EXPECT_EQ(get(1), first);
    get(3);
    // Two items of 10 bytes fit into 25. Key 3 pushes out key 2, because key 1 was asked for again
    // in between.
    EXPECT_EQ(made, 3);
    EXPECT_EQ(get(1), first);
    get(2);
    EXPECT_EQ(made, 4);

    // An empty result is returned but not kept, so the next call makes the item.
    EXPECT_FALSE(items.get(4, [] { return std::shared_ptr<Item>(); }));
    EXPECT_TRUE(get(4));
}
