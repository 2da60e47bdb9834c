/*
 * Finds the OpenCL devices once, when the pool is first asked for, and lends out command queues on
 * them. Each item holds a context and its queues for one device; a queue is marked as lent until
 * it is returned, and a device without a free one gets a further item. `m_lock` guards the items
 * and the marks. The list of devices is filled by the constructor and afterwards only read, so it
 * is used without the lock.
 */
#include "gpu/Device.h"

#include "app/Log.h"
#include "gpu/DeviceMemory.h"

#include <cstdio>
#include <stdexcept>

namespace orvitone {
namespace {

// What the loader answers when no OpenCL runtime is installed.
constexpr cl_int noPlatform = -1001;

void check(cl_int status, const std::string& call) {
    if (status != CL_SUCCESS)
        throw std::runtime_error("opencl call returned error " + std::to_string(status) + " in " + call);
}

// Asks for the number first, then for the handles. A machine without a runtime gives an empty
// list, not an error.
std::vector<cl_platform_id> findPlatforms() {
    cl_uint count = 0;
    const cl_int status = clGetPlatformIDs(0, nullptr, &count);
    if (status == noPlatform)
        return {};
    check(status, "GetPlatformIDs(0,0,&numPlatforms)");
    std::vector<cl_platform_id> platforms(count);
    if (count > 0)
        check(clGetPlatformIDs(count, platforms.data(), nullptr),
              "GetPlatformIDs(numPlatforms,clPlatformIDs,0)");
    return platforms;
}

std::vector<cl_device_id> findDevices(cl_platform_id platform) {
    cl_uint count = 0;
    const cl_int status = clGetDeviceIDs(platform, CL_DEVICE_TYPE_ALL, 0, nullptr, &count);
    if (status == CL_DEVICE_NOT_FOUND)
        return {};
    check(status, "GetDeviceIDs(clPlatformID,0xFFFFFFFF,0,0,&numDevices)");
    std::vector<cl_device_id> devices(count);
    if (count > 0)
        check(clGetDeviceIDs(platform, CL_DEVICE_TYPE_ALL, count, devices.data(), nullptr),
              "GetDeviceIDs(clPlatformID,0xFFFFFFFF,numDevices,clDeviceIDs,0)");
    return devices;
}

/// The runtime answers some of the numbers with 32 bits, which leaves the upper half 0.
std::uint64_t readNumber(cl_device_id id, cl_device_info what, const std::string& target) {
    std::uint64_t value = 0;
    // Serves the error text only, as does `target`. The longest value, 0x and eight digits, fits.
    char parameter[16];
    std::snprintf(parameter, sizeof parameter, "0x%X", what);
    check(clGetDeviceInfo(id, what, sizeof value, &value, nullptr), std::string("GetDeviceInfo(clDeviceID,") +
                                                                        parameter + ", sizeof(" + target +
                                                                        "),&" + target + ",0)");
    return value;
}

std::string readText(cl_device_id id, cl_device_info what, const char* parameter) {
    // A text that doesn't fit with its final zero isn't cut off: the call fails, and `check`
    // throws.
    char buffer[10000] = "";
    check(clGetDeviceInfo(id, what, sizeof buffer, buffer, nullptr),
          std::string("GetDeviceInfo(clDeviceID,") + parameter + ", 10000,buffer,0)");
    return buffer;
}

DevicePointer describe(cl_device_id id) {
    auto device = std::make_shared<Device>();
    device->clDeviceID = id;
    device->globalMemSize = readNumber(id, CL_DEVICE_GLOBAL_MEM_SIZE, "device->globalMemSize");
    device->globalCacheSize = readNumber(id, CL_DEVICE_GLOBAL_MEM_CACHE_SIZE, "device->globalCacheSize");
    device->localMemSize = readNumber(id, CL_DEVICE_LOCAL_MEM_SIZE, "device->localMemSize");
    device->maxMemAllocSize = readNumber(id, CL_DEVICE_MAX_MEM_ALLOC_SIZE, "device->maxMemAllocSize");
    device->maxComputeUnits = readNumber(id, CL_DEVICE_MAX_COMPUTE_UNITS, "maxComputeUnits");
    // OpenCL gives MHz, and the shift multiplies by 1048576: 1000 is stored as 1048576000. It
    // needs the 64 bits of `readNumber`, as 4096 would already overflow 32.
    device->maxClockFrequency =
        static_cast<double>(readNumber(id, CL_DEVICE_MAX_CLOCK_FREQUENCY, "maxClockFrequency") << 20);
    device->vectorWidthInt = readNumber(id, CL_DEVICE_PREFERRED_VECTOR_WIDTH_INT, "vectorWidthInt");
    device->cacheLineSize = readNumber(id, CL_DEVICE_GLOBAL_MEM_CACHELINE_SIZE, "cacheLineSize");
    device->maxWorkGroupSize = readNumber(id, CL_DEVICE_MAX_WORK_GROUP_SIZE, "maxWorkGroupSize");
    device->name = readText(id, CL_DEVICE_NAME, "0x102B");
    device->vendor = readText(id, CL_DEVICE_VENDOR, "0x102C");
    return device;
}

} // namespace

// The handle itself serves as the id, so an id holds for this run of the program only.
std::uint64_t device::get_id(const DevicePointer& device) {
    return device ? reinterpret_cast<std::uintptr_t>(device->clDeviceID) : none;
}

std::string device::get_name(const DevicePointer& device) {
    return device ? device->vendor + ": " + device->name : "unknown";
}

device::Type device::get_type(const DevicePointer& device) {
    // Stays 0 if there is no device or the call fails, which gives `Other`.
    cl_device_type type = 0;
    if (device)
        clGetDeviceInfo(device->clDeviceID, CL_DEVICE_TYPE, sizeof type, &type, nullptr);
    return type == CL_DEVICE_TYPE_GPU ? GPU : type == CL_DEVICE_TYPE_CPU ? CPU : Other;
}

void gpu_device_cache::Release::operator()(cl_context context) const {
    clReleaseContext(context);
}
void gpu_device_cache::Release::operator()(cl_command_queue queue) const {
    clReleaseCommandQueue(queue);
}

// The context is made from the member `device`, as the argument has been moved from, so `device`
// has to be declared before `context`. If a queue can't be made, the exception lets the members
// release what exists.
gpu_device_cache::Item::Item(DevicePointer onDevice)
    : device(std::move(onDevice))
    , context(clCreateContext(nullptr, 1, &device->clDeviceID, nullptr, nullptr, nullptr)) {
    if (!context)
        throw std::runtime_error("Unable to create new OpenCL context for device: " + device->name);
    for (Queue& queue : queues) {
        // No properties are set, so the queue runs its commands in the order in which they were
        // added.
        queue.handle.reset(clCreateCommandQueue(context.get(), device->clDeviceID, 0, nullptr));
        if (!queue.handle)
            throw std::runtime_error("Unable to create new OpenCL command queue for device: " + device->name);
    }
}

gpu_device_cache& gpu_device_cache::instance() {
    static gpu_device_cache pool;
    return pool;
}

gpu_device_cache::gpu_device_cache() {
    for (const cl_platform_id platform : findPlatforms())
        for (const cl_device_id id : findDevices(platform))
            addDevice(describe(id));
}

void gpu_device_cache::addDevice(const DevicePointer& device) {
    try {
        // The item comes first: if it throws, the device gets into neither list.
        m_items.push_back(std::make_unique<Item>(device));
        m_devices.push_back(device);
    } catch (const std::runtime_error& error) {
        // One broken driver must not keep the others from being used.
        Logger::log(LogLevel::Error, LogCategory::DeviceMan, error.what());
    }
}

// `types` is a mask of `device::Type` values, so one call can ask for several kinds.
std::vector<DevicePointer> gpu_device_cache::get_device_list(int types) const {
    std::vector<DevicePointer> list;
    for (const DevicePointer& device : m_devices)
        if (device::get_type(device) & types)
            list.push_back(device);
    return list;
}

DevicePointer gpu_device_cache::get_device(std::uint64_t id) const {
    for (const DevicePointer& device : m_devices)
        if (device::get_id(device) == id)
            return device;
    return nullptr;
}

DevicePointer gpu_device_cache::get_default_device() const {
    const std::lock_guard lock(m_lock);
    // The last item decides, and `get_command_queue` can add items, so the default may change
    // while the program runs.
    return m_items.empty() ? nullptr : m_items.back()->device;
}

CommandQueue gpu_device_cache::get_command_queue(std::uint64_t deviceId) {
    const DevicePointer device = get_device(deviceId);
    if (!device)
        return nullptr;
    const std::lock_guard lock(m_lock);
    for (const auto& item : m_items)
        if (item->device == device)
            for (Item::Queue& queue : item->queues)
                if (!std::exchange(queue.lent, true))
                    return queue.handle.get();
    // All are lent, so the device gets another context with queues of its own. Memory objects of
    // one context can't be used in another, so two queues of the same device don't always share
    // textures.
    m_items.push_back(std::make_unique<Item>(device));
    Item::Queue& queue = m_items.back()->queues.front();
    queue.lent = true;
    return queue.handle.get();
}

CommandQueue gpu_device_cache::get_default_command_queue() {
    return get_command_queue(device::get_id(get_default_device()));
}

bool gpu_device_cache::return_command_queue(CommandQueue handle) {
    // Done before the queue is marked as free: afterwards another thread might already have
    // borrowed it.
    opencl::release_spare_memory(handle);
    const std::lock_guard lock(m_lock);
    for (const auto& item : m_items)
        for (Item::Queue& queue : item->queues)
            if (queue.handle.get() == handle) {
                queue.lent = false;
                return true;
            }
    return false;
}

// Collects the lent queues under the lock but waits without it, so that others can borrow and
// return queues meanwhile.
void gpu_device_cache::finish_all() const {
    std::vector<CommandQueue> all;
    {
        const std::lock_guard lock(m_lock);
        for (const auto& item : m_items)
            for (const Item::Queue& queue : item->queues)
                if (queue.lent)
                    all.push_back(queue.handle.get());
    }
    // They live as long as the program.
    for (const CommandQueue queue : all)
        clFinish(queue);
}

} // namespace orvitone
