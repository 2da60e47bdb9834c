#pragma once

#include "gpu/Device.h"

#include <mutex>
#include <semaphore>
#include <string>
#include <vector>

struct DeviceEntry {
    std::string name; ///< maker and model, by which the user chooses
    std::uint64_t handle;
    bool isGpu;
};

/// Chooses the GPU device for the whole program, and lends its command queues. The choice is the setting
/// "device id", a device's name. Choosing is for the GUI thread, after the settings were loaded; any thread
/// may ask and borrow.
class DeviceManager {
    static constexpr int maxLentQueues = 8;
    using Places = std::counting_semaphore<maxLentQueues>;
    struct Leave {
        void operator()(Places* places) const { places->release(); }
    };
    using Place = std::unique_ptr<Places, Leave>;

public:
    /// A borrowed command queue, or null when no device is chosen. Goes back when destroyed.
    struct Queue {
        Place place;
        orvitone::LentQueue queue{nullptr};
        operator orvitone::CommandQueue() const { return queue; }
    };

    static DeviceManager& instance();

    const std::vector<DeviceEntry>& devices() const { return m_devices; }
    /// The one in use; null when there is none.
    const DeviceEntry* selectedDevice() const;
    bool hasSelectedDevice() const { return selectedDevice() != nullptr; }

    /// The best device; false when there is none.
    bool selectAutomatically();
    /// Makes its kernels ready too, which takes a while for a new device: the user is asked to wait. A device
    /// that can't run them isn't chosen; if it was, the best one that can takes its place.
    bool setDevice(const std::string& name);
    /// Builds this library for the device unless that was done before.
    bool prepareKernels(const DeviceEntry& device, const std::string& librarySource);

    /// Waits while many are lent, so don't hold one while asking for another.
    Queue getCommandQueue();

    /// Follows the setting "prefer shared memory" from here on.
    void applySharedMemoryPreference() const;

private:
    DeviceManager();

    const DeviceEntry* findDevice(const std::string& name) const;
    Queue borrowQueue(const DeviceEntry& device);
    void choose(const std::string& name);
    void use(const std::string& name);
    void standInFor(const std::string& name);

    const std::vector<DeviceEntry> m_devices;
    std::string m_automaticChoice; ///< if this run has made one
    Places m_places{maxLentQueues};
    mutable std::mutex m_lock; ///< guards what follows
    std::string m_chosen; ///< the setting, for other threads; when that device fails, its stand-in or empty
    const DeviceEntry* m_announced = nullptr;
};

/// How good a device is, as far as its name tells.
int scoreDeviceName(const std::string& name);
/// Any GPU comes before any CPU; among equals, their names decide.
std::vector<DeviceEntry> bestFirst(std::vector<DeviceEntry> devices);
