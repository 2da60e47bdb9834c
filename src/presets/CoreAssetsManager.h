#pragma once

/// The film profiles and print media that the user has downloaded.
class CoreAssetsManager {
public:
    static CoreAssetsManager& instance();

    void reload();
    bool hasFilmProfiles() const { return false; }

private:
    CoreAssetsManager() = default;
};
