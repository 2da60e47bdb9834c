#pragma once

#include <algorithm>
#include <cstddef>
#include <list>
#include <mutex>
#include <utility>

namespace orvitone {

/// Textures or buffers that take long to make. Keeps those that were used last, up to so many bytes. Any
/// thread may call.
template <class Key, class Pointer>
class RecentlyUsed {
public:
    explicit RecentlyUsed(std::size_t bytes)
        : m_bytes(bytes) {}

    /// Made once, even when many threads ask at the same time. Empty results are not kept.
    template <class Make>
    Pointer get(const Key& key, Make make) {
        const std::lock_guard guard(m_lock);
        const auto found = std::ranges::find(m_items, key, &Item::first);
        if (found != m_items.end()) {
            m_items.splice(m_items.begin(), m_items, found);
            return found->second;
        }
        Pointer value = make();
        if (value)
            m_items.emplace_front(key, value);
        std::size_t bytes = 0;
        std::erase_if(m_items,
                      [&](const Item& item) { return (bytes += item.second->get_length()) > m_bytes; });
        return value;
    }

private:
    using Item = std::pair<Key, Pointer>;
    std::size_t m_bytes;
    std::mutex m_lock;
    std::list<Item> m_items; ///< the last used one first
};

} // namespace orvitone
