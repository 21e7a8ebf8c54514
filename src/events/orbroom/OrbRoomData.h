// What the player owns of the orb room. IOrbRoomDataContainer merges the copy on this device, the player's profile, and
// the orbs that are being won. IOrbRoomDataProvider answers the questions of the screens.
#pragma once
#include "engine/core/Task.h"
#include "foundation/records/Display.h"

namespace game::orbroom {

class OrbsConfiguration;

using Unlocks = std::vector<records::OrbUnlockData>;
using Orbs = std::vector<Ref<records::OrbData>>;

class IOrbRoomDataContainer {
public:
    virtual ~IOrbRoomDataContainer() = default;
    virtual Ref<records::OrbData> GetOrbData(const std::string& orbType) = 0;  // Returns null for an unknown orb.
    virtual Orbs GetUnlockedOrbs() = 0;
    // Returns false for an unknown orb.
    virtual bool TryUnlockOrbLocally(const std::string& orbType, const records::OrbUnlockData& unlockData,
                                     bool saveAfterUpdate, bool notifyUnlock) = 0;
    virtual bool GetOrbRoomWasSeen() = 0;
    virtual void SetOrbRoomWasSeen(bool visited) = 0;
    virtual Actions<const Unlocks&>& OnOrbsUnlocked() = 0;  // An orb may be announced twice.
    virtual void SetOrbRoomNotificationActive(bool active) = 0;
    virtual bool GetOrbRoomNotificationActive() = 0;  // True while a new orb waits to be looked at.
    virtual bool IsInitialized() const = 0;           // True once the orbs' configuration has been loaded.
    virtual Actions<>& OnOrbRoomDataInitialized() = 0;
};

class IOrbRoomDataProvider {
public:
    static constexpr const char* LOCKED_ORB = "Locked";  // The type of the orb that stands for an empty room.

    virtual ~IOrbRoomDataProvider() = default;
    virtual Ref<records::OrbData> GetOrbData(const std::string& orbType) = 0;
    // Waits until the orbs are known. Returns null after the timeout.
    virtual Task<Ref<records::OrbData>> GetOrbDataAsync(std::string orbType, CancelToken ct, double timeoutSeconds) = 0;
    virtual records::OrbUIData GetOrbUIData(const std::string& orbType) = 0;
    virtual Orbs GetUnlockedOrbs() = 0;                        // An empty room has one locked orb.
    virtual Ref<records::OrbData> GetLatestUnlockedOrb() = 0;  // Returns null if there is none.
    virtual bool IsOrbRoomUnlocked() = 0;
    virtual bool IsConfigurationLoaded() = 0;
    virtual Ref<Entity> GetOrbRevealPopup() = 0;  // Returns the template, or null until it is loaded.
};

}  // namespace game::orbroom
