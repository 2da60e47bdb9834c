#include "engine/DeviceManager.h"

#include "app/Host.h"
#include "app/Log.h"
#include "app/SettingsStore.h"
#include "gpu/KernelLibrary.h"
#include "gpu/Memory.h"

#include <algorithm>
#include <limits>

using namespace orvitone;

namespace {
constexpr LogCategory category = LogCategory::DeviceMan;

/// The first number after the first occurrence of the keyword, or 0.
int numberAfter(const std::string& text, const std::string& keyword) {
    constexpr char digits[] = "0123456789";
    const auto found = text.find(keyword);
    if (found == std::string::npos)
        return 0;
    // Anything between the keyword and the digits is skipped: "RTX A4000" gives 4000 after "RTX".
    const auto start = text.find_first_of(digits, found + keyword.size());
    if (start == std::string::npos)
        return 0;
    // Names may hold serial numbers of any length.
    constexpr int largest = 1'000'000;
    int number = 0;
    for (auto i = start; i < text.size() && text[i] >= '0' && text[i] <= '9'; ++i)
        number = std::min(number * 10 + (text[i] - '0'), largest);
    return number;
}

// The generation outweighs the variant: "M2" gives 10200 and "M1 Ultra" 10140. In each list the
// first mark found counts, and a name without marks gets 10000.
int scoreApple(const std::string& name) {
    const auto rate = [&](std::initializer_list<std::pair<const char*, int>> marks) {
        for (const auto& [mark, score] : marks)
            if (name.contains(mark))
                return score;
        return 0;
    };
    return 10000 + rate({{"M4", 400}, {"M3", 300}, {"M2", 200}, {"M1", 100}}) +
           rate({{"Ultra", 40}, {"Max", 30}, {"Pro", 20}});
}

/// Whether the device can run the kernels.
bool buildKernels(const GPULibraryCache& cache, const std::string& librarySource) {
    const auto report = [](const char* reason) {
        Logger::log(LogLevel::Error, category, "GPU cache compile failed (background):", reason);
    };
    try {
        // A cache that can't be written is only logged, since the kernels did compile. An
        // exception alone makes the device unusable.
        if (!cache.compile_cache(librarySource))
            report("the cache can't be written");
        return true;
    } catch (const std::exception& error) {
        report(error.what());
        return false;
    }
}

std::vector<DeviceEntry> listDevices() {
    std::vector<DeviceEntry> devices;
    // Devices listed before an exception are kept; at worst the list is empty, which the manager
    // treats as having no device.
    try {
        for (const DevicePointer& device : gpu_device_cache::instance().get_device_list())
            devices.push_back(
                {device::get_name(device), device::get_id(device), device::get_type(device) == device::GPU});
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, category, error.what());
    }
    return devices;
}
} // namespace

int scoreDeviceName(const std::string& name) {
    struct Family {
        const char* mark;
        int score;
        std::vector<const char*> numbers; ///< after the first of these words with a number
    };
    // The first family that fits counts.
    static const Family families[] = {
        {"Titan", 9000, {"Titan"}},     {"Quadro", 7000, {"RTX", "Quadro"}},
        {"RTX A", 7000, {"RTX"}},       {"RTX", 6000, {"RTX"}},
        {"GTX", 5000, {"GTX"}},         {"GeForce", 4000, {"GeForce"}},
        {"Radeon RX", 6000, {"RX"}},    {"Radeon Pro", 5000, {"Pro"}},
        {"FirePro", 4000, {"FirePro"}}, {"Radeon", 3000, {"Radeon"}},
        {"Iris Xe Max", 2000, {}},      {"Intel", 100, {"UHD", "Iris"}},
        {"UHD", 100, {"UHD", "Iris"}},  {"Iris", 100, {"Iris"}},
    };
    if (name.contains("Apple"))
        return scoreApple(name);
    // Special names stand before the general ones they contain, so the order matters. "GeForce RTX
    // 3080" fits "RTX" before "GeForce" and gets 6000 + 3080 = 9080; "Quadro RTX 4000" gets 7000 +
    // 4000. Without a number the family's score stands alone, and an unknown name gets 1.
    for (const auto& [mark, score, numbers] : families)
        if (name.contains(mark)) {
            for (const char* word : numbers)
                if (const int number = numberAfter(name, word))
                    return score + number;
            return score;
        }
    return 1;
}

std::vector<DeviceEntry> bestFirst(std::vector<DeviceEntry> devices) {
    // Pairs compare the GPU flag first and the score second, both descending. The stable sort
    // keeps devices that tie in the order the system listed them.
    std::ranges::stable_sort(devices, std::greater(), [](const DeviceEntry& device) {
        return std::pair(device.isGpu, scoreDeviceName(device.name));
    });
    return devices;
}

DeviceManager& DeviceManager::instance() {
    static DeviceManager manager;
    return manager;
}

DeviceManager::DeviceManager()
    : m_devices(listDevices())
    , m_chosen(SettingsStore::instance().settings.system.deviceId) {
    // A stored name is kept as long as such a device is present. Otherwise the automatic choice
    // replaces it and is saved at once. Kernels aren't built here.
    if (hasSelectedDevice())
        return;
    if (selectAutomatically())
        SettingsStore::instance().saveAll();
    else
        Logger::log(LogLevel::Error, category, "No GPU devices available");
}

// Of several devices with the same name, the first is found.
const DeviceEntry* DeviceManager::findDevice(const std::string& name) const {
    const auto entry = std::ranges::find(m_devices, name, &DeviceEntry::name);
    return entry == m_devices.end() ? nullptr : &*entry;
}

const DeviceEntry* DeviceManager::selectedDevice() const {
    const std::lock_guard lock(m_lock);
    return findDevice(m_chosen);
}

// Changes the setting in memory and the device in use together; writing the settings out takes a
// separate saveAll.
void DeviceManager::choose(const std::string& name) {
    SettingsStore::instance().settings.system.deviceId = name;
    use(name);
}

void DeviceManager::use(const std::string& name) {
    const std::lock_guard lock(m_lock);
    m_chosen = name;
}

bool DeviceManager::selectAutomatically() {
    if (m_devices.empty())
        return false;
    Logger::log(LogLevel::Info, category, "Auto selecting GPU from", m_devices.size(), "devices");
    for (const DeviceEntry& device : m_devices)
        Logger::log(LogLevel::Info, category, "  GPU:", device.name, "score:", scoreDeviceName(device.name));
    // Remembered so that standInFor can tell the program's own choice, which it may replace for
    // good, from the user's.
    m_automaticChoice = bestFirst(m_devices).front().name;
    Logger::log(LogLevel::Info, category, "Auto selected GPU:", m_automaticChoice,
                "score:", scoreDeviceName(m_automaticChoice));
    choose(m_automaticChoice);
    return true;
}

bool DeviceManager::setDevice(const std::string& name) {
    const DeviceEntry* const device = findDevice(name);
    if (device && prepareKernels(*device, std::string(kernelLibraryText))) {
        choose(name);
        return true;
    }
    Logger::log(LogLevel::Error, category, "This device can't be used:", name);
    if (device && device == selectedDevice())
        standInFor(name);
    return false;
}

void DeviceManager::standInFor(const std::string& name) {
    // Cleared first, so that no device is in use if none of the others can run the kernels. Until
    // one is found, getCommandQueue returns an empty queue.
    use({});
    for (const DeviceEntry& other : bestFirst(m_devices)) {
        if (other.name == name || !prepareKernels(other, std::string(kernelLibraryText)))
            continue;
        // A stored choice stays: the device may work again at the next start.
        if (name != m_automaticChoice)
            return use(other.name);
        choose(other.name);
        SettingsStore::instance().saveAll();
        return;
    }
}

bool DeviceManager::prepareKernels(const DeviceEntry& device, const std::string& librarySource) {
    try {
        // This takes one of the lent places until the function returns, so the caller shouldn't
        // hold a queue of its own.
        const Queue queue = borrowQueue(device);
        const GPULibraryCache cache(queue);
        bool usable = true;
        // The build must be finished when waitForGpuCache returns, because it writes to a local
        // variable that is read right after. With a cache present, nothing is built.
        if (!cache.has_cache(librarySource))
            host().waitForGpuCache([&] { usable = buildKernels(cache, librarySource); });
        return usable;
    } catch (const std::exception& error) {
        Logger::log(LogLevel::Error, category, error.what());
        return false;
    }
}

DeviceManager::Queue DeviceManager::getCommandQueue() {
    if (m_devices.empty()) {
        Logger::log(LogLevel::Error, category, "Could not find GPU devices");
        return {};
    }
    // Must come before the block below: selectedDevice takes the same lock, which a thread can't
    // take twice.
    const DeviceEntry* const device = selectedDevice();
    {
        const std::lock_guard lock(m_lock);
        if (!device) {
            Logger::log(LogLevel::Error, category, "Could not select a device from settings", m_chosen);
            return {};
        }
        // Logs only when the device differs from the last one announced, not for each queue. The
        // number is its index in the list.
        if (std::exchange(m_announced, device) != device)
            Logger::log(LogLevel::Info, category, "Using device", device - m_devices.data(), device->name);
    }
    // Called without the lock, since it may wait for a free place and would hold up every other
    // thread that asks for the device.
    return borrowQueue(*device);
}

DeviceManager::Queue DeviceManager::borrowQueue(const DeviceEntry& device) {
    // With eight queues lent, the ninth borrower waits here. The place gets its owner before the
    // queue is fetched, so an exception there still frees it. On return the queue goes back first
    // and the place after it, as members are destroyed in reverse order.
    m_places.acquire();
    Place place(&m_places);
    return {std::move(place), LentQueue(gpu_device_cache::instance().get_command_queue(device.handle))};
}

// Copies the setting to a flag outside this class, so a later change of the setting has no effect
// until this is called again.
void DeviceManager::applySharedMemoryPreference() const {
    shared_memory_enabled = SettingsStore::instance().settings.system.preferSharedMemory;
}
