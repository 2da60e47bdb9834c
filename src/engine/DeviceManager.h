#pragma once

#include <string>
#include <vector>

/// Chooses the GPU device for the whole program. The choice is the setting "device id", a device's name.
class DeviceManager {
public:
    static DeviceManager& instance();

    /// Names of the devices found.
    const std::vector<std::string>& devices() const { return m_devices; }
    bool hasSelectedDevice() const;

    /// False when there is no device to choose.
    bool selectAutomatically();
    void setDevice(const std::string& name);

private:
    DeviceManager() = default;

    std::vector<std::string> m_devices;
};
