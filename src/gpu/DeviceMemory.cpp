/*
 * Hands out OpenCL memory and keeps what is released as spares for later requests. allocate tries
 * a spare first and creates new memory otherwise; the deleter inside a Memory brings a reusable
 * object back to the spares and releases another at once. One lock guards the spares and the count
 * of released bytes per queue, and it is never held during a wait for a queue.
 */
#include "gpu/DeviceMemory.h"

#include "app/Platform.h"
#include "gpu/KernelLibrary.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <sys/mman.h>

namespace orvitone::opencl {
namespace {

constexpr std::size_t megabyte = 1 << 20;

/// Released memory, the latest last.
class SpareMemory {
public:
    static constexpr std::size_t limit = 512 * megabyte;
    /// Cards may have little memory: the film look works on some strips of 32 megabytes.
    static constexpr std::size_t cardLimit = 192 * megabyte;
    static constexpr std::size_t idleLimit = 128 * megabyte;

    /// Never destroyed, since textures may outlive it.
    static SpareMemory& instance() {
        static auto* const spare = new SpareMemory;
        return *spare;
    }

    // The lock is given back before trim, which takes it itself: the mutex isn't recursive. The
    // limit follows the queue of the new item, but the spares of all queues count towards it.
    void put(const MemoryKind& kind, cl_mem memory) {
        {
            const std::lock_guard guard(m_lock);
            m_items.push_back({kind, memory});
        }
        trim(limitOf(kind.queue), [](const MemoryKind&) { return true; });
    }

    /// The smallest that is large enough but no waste; null when there is none.
    Memory take(const MemoryKind& wanted) {
        const std::lock_guard guard(m_lock);
        auto best = m_items.end();
        for (auto item = m_items.begin(); item != m_items.end(); ++item)
            if (suits(item->kind, wanted) && (best == m_items.end() || item->kind.bytes < best->kind.bytes))
                best = item;
        if (best == m_items.end())
            return {};
        // Carries the spare's own kind, not the wanted one: a spare of 200 bytes lent for 100
        // comes back as 200, so that the sums in trim stay right.
        Memory memory(best->memory, {best->kind});
        m_items.erase(best);
        return memory;
    }

    /// Of the ones that match, releases the oldest until the others fit into so many bytes.
    template <class Matches>
    void trim(std::size_t bytes, Matches matches) {
        const std::lock_guard guard(m_lock);
        std::size_t kept = 0;
        // From the latest to the oldest. Released items stay in the sum, so after the first that
        // goes over, all older matches go too: with 128 megabytes allowed and 100, 40 and 20 from
        // the latest on, only the 100 stay.
        for (auto item = m_items.end(); item != m_items.begin();)
            if (matches((--item)->kind) && (kept += item->kind.bytes) > bytes) {
                clReleaseMemObject(item->memory);
                m_leaving[item->kind.queue] += item->kind.bytes;
                item = m_items.erase(item);
            }
    }

    /// Work that waits on the queue keeps what it uses after its release: new memory for the next work, and
    /// the next, would add up without end.
    void await_leaving(CommandQueue queue) {
        {
            const std::lock_guard guard(m_lock);
            std::size_t& leaving = m_leaving[queue];
            if (leaving <= limitOf(queue))
                return;
            leaving = 0;
        }
        clFinish(queue);
    }

private:
    struct Item {
        MemoryKind kind;
        cl_mem memory;
    };

    static std::size_t limitOf(CommandQueue queue) {
        return Context(queue).reachesTexels() ? limit : cardLimit;
    }
    static bool suits(const MemoryKind& spare, const MemoryKind& wanted) {
        // The halving bounds the waste: for 100 wanted bytes, spares of 100 to 201 are taken, as
        // 201 / 2 gives 100.
        return spare.queue == wanted.queue && spare.flags == wanted.flags && spare.type == wanted.type &&
               spare.size == wanted.size && spare.bytes >= wanted.bytes && spare.bytes / 2 <= wanted.bytes;
    }

    std::mutex m_lock;
    std::vector<Item> m_items;
    std::map<CommandQueue, std::size_t> m_leaving; ///< bytes released since we last waited for the queue
};

/// On large pages where they save time.
void* allocateHost(std::size_t bytes) {
    constexpr std::size_t largePage = 2 * megabyte, cacheLine = 128;
    // aligned_alloc gets a multiple of the alignment: 5 megabytes become 6 on large pages, 1,000
    // bytes become 1,024 in cache lines. Large pages begin at 4 megabytes.
    const std::size_t page = bytes < 2 * largePage ? cacheLine : largePage;
    const std::size_t length = (bytes + page - 1) / page * page;
    void* const memory = std::aligned_alloc(page, length);
    if (memory && page == largePage)
        madvise(memory, length, MADV_HUGEPAGE);
    return memory;
}

cl_mem createOnHost(const MemoryKind& kind, const void* data, const CreateMemory& create) {
    void* const host = allocateHost(kind.bytes);
    if (!host)
        return nullptr;
    if (data)
        std::memcpy(host, data, kind.bytes);
    const cl_mem memory =
        create((kind.flags & ~cl_mem_flags{CL_MEM_ALLOC_HOST_PTR}) | CL_MEM_USE_HOST_PTR, host);
    // The pages belong to the memory object from here on. The callback runs when it is destroyed,
    // not at its release, since queued work may still use them. Without an object they must be
    // freed here.
    if (memory)
        clSetMemObjectDestructorCallback(
            memory, [](cl_mem, void* pages) { std::free(pages); }, host);
    else
        std::free(host);
    return memory;
}

} // namespace

void ReleaseMemory::operator()(cl_mem memory) const {
    if (kind.queue)
        SpareMemory::instance().put(kind, memory);
    else
        clReleaseMemObject(memory);
}

Memory allocate(MemoryKind kind, const void* data, bool reusable, const CreateMemory& create) {
    // Spares hold old contents, so a request with data gets new memory, which doesn't become a
    // spare later either.
    reusable = reusable && !data;
    if (reusable)
        if (Memory spare = SpareMemory::instance().take(kind))
            return spare;
    const bool onHost = Context(kind.queue).reachesTexels();
    const auto make = [&] {
        return onHost
                   ? createOnHost(kind, data, create)
                   : create(data ? kind.flags | CL_MEM_COPY_HOST_PTR : kind.flags, const_cast<void*>(data));
    };
    SpareMemory::instance().await_leaving(kind.queue);
    cl_mem memory = make();
    // Tried once more after the spares are gone and the queue is idle; a second failure gives an
    // empty Memory.
    if (!memory) {
        make_room(kind.queue);
        memory = make();
    }
    return Memory(memory, {reusable ? kind : MemoryKind{}});
}

std::uint64_t availableMemory(CommandQueue queue) {
    const Context context(queue);
    if (context.reachesTexels())
        return ::availableMemory();
    cl_ulong bytes = 0;
    clGetDeviceInfo(context.device, CL_DEVICE_GLOBAL_MEM_SIZE, sizeof bytes, &bytes, nullptr);
    return bytes;
}

void release_spare_memory(CommandQueue queue) {
    SpareMemory::instance().trim(SpareMemory::idleLimit,
                                 [queue](const MemoryKind& kind) { return kind.queue == queue; });
}

void release_spare_memory() {
    SpareMemory::instance().trim(0, [](const MemoryKind&) { return true; });
}

void make_room(CommandQueue queue) {
    // Releasing alone may free nothing yet; once the queue is done, its work no longer holds the
    // objects.
    release_spare_memory();
    clFinish(queue);
}

} // namespace orvitone::opencl
