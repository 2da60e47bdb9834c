#include "engine/DeviceManager.h"

#include "app/SettingsStore.h"

#include <algorithm>

namespace {
std::string& chosenDevice() {
    return SettingsStore::instance().settings.system.deviceId;
}
} // namespace

DeviceManager& DeviceManager::instance() {
    static DeviceManager manager;
    return manager;
}

bool DeviceManager::hasSelectedDevice() const {
    return std::ranges::find(m_devices, chosenDevice()) != m_devices.end();
}

bool DeviceManager::selectAutomatically() {
    if (m_devices.empty())
        return false;
    chosenDevice() = m_devices.front();
    return true;
}

void DeviceManager::setDevice(const std::string& name) {
    chosenDevice() = name;
}
