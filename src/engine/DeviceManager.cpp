#include "engine/DeviceManager.h"

#include "app/GpuCompileDialog.h"
#include "app/Log.h"
#include "app/SettingsStore.h"
#include "gpu/KernelLibrary.h"
#include "gpu/Memory.h"

#include <QApplication>
#include <QFutureWatcher>
#include <QtConcurrentRun>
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

bool buildKernels(CommandQueue queue, const std::string& librarySource) {
    const auto fail = [](const char* reason) {
        Logger::log(LogLevel::Error, category, "GPU cache compile failed (background):", reason);
        return false;
    };
    try {
        return GPULibraryCache(queue).compile_cache(librarySource) || fail("the cache can't be written");
    } catch (const std::exception& error) {
        return fail(error.what());
    }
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
    for (const auto& [mark, score, numbers] : families)
        if (name.contains(mark)) {
            for (const char* word : numbers)
                if (const int number = numberAfter(name, word))
                    return score + number;
            return score;
        }
    return 1;
}

DeviceManager& DeviceManager::instance() {
    static DeviceManager manager;
    return manager;
}

DeviceManager::DeviceManager()
    : m_chosen(SettingsStore::instance().settings.system.deviceId) {
    for (const DevicePointer& device : gpu_device_cache::instance().get_device_list())
        m_devices.push_back({device::get_name(device), device::get_id(device)});
    if (hasSelectedDevice())
        return;
    if (selectAutomatically())
        SettingsStore::instance().saveAll();
    else
        Logger::log(LogLevel::Error, category, "No GPU devices available");
}

int DeviceManager::selectedDeviceIndex() const {
    const std::lock_guard lock(m_lock);
    const auto entry = std::ranges::find(m_devices, m_chosen, &DeviceEntry::name);
    return entry == m_devices.end() ? -1 : static_cast<int>(entry - m_devices.begin());
}

void DeviceManager::choose(const std::string& name) {
    SettingsStore::instance().settings.system.deviceId = name;
    const std::lock_guard lock(m_lock);
    m_chosen = name;
}

bool DeviceManager::selectAutomatically() {
    if (m_devices.empty())
        return false;
    Logger::log(LogLevel::Info, category, "Auto selecting GPU from", m_devices.size(), "devices");
    for (const DeviceEntry& device : m_devices)
        Logger::log(LogLevel::Info, category, "  GPU:", device.name, "score:", scoreDeviceName(device.name));
    const auto best = std::ranges::max_element(
        m_devices, {}, [](const DeviceEntry& device) { return scoreDeviceName(device.name); });
    Logger::log(LogLevel::Info, category, "Auto selected GPU:", best->name,
                "score:", scoreDeviceName(best->name));
    choose(best->name);
    return true;
}

void DeviceManager::setDevice(const std::string& name) {
    choose(name);
    prepareKernels(std::string(kernelLibraryText));
}

void DeviceManager::prepareKernels(const std::string& librarySource) {
    const Queue queue = getCommandQueue();
    if (!queue || GPULibraryCache(queue).has_cache(librarySource))
        return;
    GpuCompileDialog dialog(QApplication::activeWindow());
    dialog.setWindowModality(Qt::ApplicationModal);
    QFutureWatcher<bool> build;
    QObject::connect(&build, &QFutureWatcher<bool>::finished, &dialog, &QDialog::accept);
    build.setFuture(QtConcurrent::run([&] { return buildKernels(queue, librarySource); }));
    dialog.exec();
    // The end of the program closes the dialog too.
    if (!build.result())
        Logger::log(LogLevel::Error, category, "GPU cache compile finished with error");
}

DeviceManager::Queue DeviceManager::getCommandQueue() {
    if (m_devices.empty()) {
        Logger::log(LogLevel::Error, category, "Could not find GPU devices");
        return {};
    }
    const int index = selectedDeviceIndex();
    {
        const std::lock_guard lock(m_lock);
        if (index < 0) {
            Logger::log(LogLevel::Error, category, "Could not select a device from settings", m_chosen);
            return {};
        }
        if (std::exchange(m_announced, index) != index)
            Logger::log(LogLevel::Info, category, "Using device", index, m_devices[index].name);
    }
    m_places.acquire();
    Place place(&m_places);
    return {std::move(place),
            LentQueue(gpu_device_cache::instance().get_command_queue(m_devices[index].handle))};
}

void DeviceManager::applySharedMemoryPreference() const {
    shared_memory_enabled = SettingsStore::instance().settings.system.preferSharedMemory;
}
