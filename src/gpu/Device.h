#pragma once

#include <CL/cl.h>
#include <array>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

namespace orvitone {

/// An OpenCL device as its runtime describes it.
struct Device {
    cl_device_id clDeviceID = nullptr;
    std::string name;
    std::string vendor;
    std::uint64_t globalMemSize = 0;
    std::uint64_t globalCacheSize = 0;
    std::uint64_t cacheLineSize = 0;
    std::uint64_t localMemSize = 0;
    std::uint64_t maxMemAllocSize = 0;
    std::uint64_t maxComputeUnits = 0;
    std::uint64_t maxWorkGroupSize = 0;
    std::uint64_t vectorWidthInt = 0;
    double maxClockFrequency = 0; ///< MHz times 2^20
};
using DevicePointer = std::shared_ptr<const Device>;

namespace device {
enum Type { GPU = 2, CPU = 4, Other = 8 };
constexpr std::uint64_t none = ~std::uint64_t{0};

/// The runtime's handle: tells devices apart while the program runs, but changes at each start.
std::uint64_t get_id(const DevicePointer& device);
/// The name under which the user chooses the device and settings store it.
std::string get_name(const DevicePointer& device);
Type get_type(const DevicePointer& device);
} // namespace device

using CommandQueue = cl_command_queue;

/// Every OpenCL device that works, and command queues on them that are lent to one user at a time. Callable
/// from any thread.
class gpu_device_cache {
public:
    /// The program's pool; throws when the OpenCL runtime fails. No runtime and no device are no failures.
    static gpu_device_cache& instance();

    std::vector<DevicePointer> get_device_list(int types = device::GPU | device::CPU) const;
    DevicePointer get_device(std::uint64_t id) const;
    DevicePointer get_default_device() const;

    /// Never waits: when all queues of the device are lent, it gets more. Null for an unknown device.
    CommandQueue get_command_queue(std::uint64_t deviceId);
    CommandQueue get_default_command_queue();
    bool return_command_queue(CommandQueue queue);
    /// Waits for all work that was given to any queue before.
    void finish_all() const;

private:
    gpu_device_cache();
    void addDevice(const DevicePointer& device);

    struct Release {
        void operator()(cl_context context) const;
        void operator()(cl_command_queue queue) const;
    };
    /// A context on one device with its queues.
    struct Item {
        explicit Item(DevicePointer onDevice);

        struct Queue {
            std::unique_ptr<_cl_command_queue, Release> handle;
            bool lent = false;
        };
        DevicePointer device;
        std::unique_ptr<_cl_context, Release> context;
        std::array<Queue, 16> queues;
    };

    std::vector<DevicePointer> m_devices;
    std::vector<std::unique_ptr<Item>> m_items;
    mutable std::mutex m_lock;
};

/// A queue that goes back to the program's pool by itself.
class LentQueue {
public:
    explicit LentQueue(CommandQueue queue)
        : m_queue(queue) {}
    LentQueue(LentQueue&& other) noexcept
        : m_queue(std::exchange(other.m_queue, nullptr)) {}
    LentQueue& operator=(LentQueue&& other) noexcept {
        std::swap(m_queue, other.m_queue);
        return *this;
    }
    ~LentQueue() {
        if (m_queue)
            gpu_device_cache::instance().return_command_queue(m_queue);
    }

    operator CommandQueue() const { return m_queue; }

private:
    CommandQueue m_queue;
};

} // namespace orvitone
