// What the event framework needs from the game server's client, the player's profile, the teams and analytics.
// The contracts for preferences, time, progress and the inventory are in contracts/IEventServices.h.
#pragma once
#include "engine/core/Json.h"
#include "engine/core/Task.h"
#include "foundation/records/ITeam.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"
#include "shared/events/EventEnums.h"

namespace game::records {
struct OrbUnlockData;
}  // namespace game::records

namespace game::events {

class LeaderboardEvent;
class LevelCollectionEvent;

struct OperationInfo {
    std::string operationId;
    Json payload;
};

struct Response {
    EventRequestResponse error = EventRequestResponse::NoError;
    std::string response;
};

class IEventOperationManager {
public:
    virtual ~IEventOperationManager() = default;
    // Applies the operations on this device at once, and queues them for the game server.
    virtual Task<Response> SendOperations(std::string eventId, std::vector<OperationInfo> operationInfos,
                                          CancelToken ct = {}) = 0;
    virtual bool LastSyncSuccessful() = 0;
    virtual bool HasPendingOperationsForEvent(const std::string& eventId) = 0;
    // Sends what still waits of the event, apart from its state. Returns nothing, and at once, if nothing waits.
    virtual Task<std::optional<Response>> SendWaitingOperations(std::string eventId, CancelToken ct = {}) = 0;
};

class IEventUserPrefsRemote {  // The server keeps this data, so it is the same on all of the player's devices.
public:
    virtual ~IEventUserPrefsRemote() = default;
    virtual void SetString(const std::string& key, const std::optional<std::string>& value) = 0;
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual void SetBool(const std::string& key, bool value) = 0;
    virtual void SetLong(const std::string& key, int64_t value) = 0;
    virtual std::string GetString(const std::string& key, const std::string& defaultValue) = 0;
    virtual int GetInt(const std::string& key, int defaultValue) = 0;
    virtual bool GetBool(const std::string& key, bool defaultValue) = 0;
    virtual int64_t GetLong(const std::string& key, int64_t defaultValue) = 0;
    virtual void DeleteKey(const std::string& key) = 0;
    virtual bool IsInit() const = 0;  // It is true once the data has arrived.
    virtual Actions<>& OnDataLoaded() = 0;
};

class IEventPlayerProfile {
public:
    virtual ~IEventPlayerProfile() = default;
    virtual std::string GetPlayerName() = 0;
    virtual std::string GetPlayerTag() = 0;  // The tag is public. The id is not.
    virtual std::string GetPlayerId() = 0;
    virtual int GetPlayerAvatar() = 0;
    virtual int GetUnlockedAvatarsAmount() = 0;
    virtual Actions<const std::vector<records::OrbUnlockData>&>& OnUnlockedOrbsUpdated() = 0;
    virtual const std::vector<records::OrbUnlockData>& UnlockedOrbs() = 0;
};

class IEventFrameworkAnalytics {
public:
    virtual ~IEventFrameworkAnalytics() = default;
    virtual void SendAnalytics(const std::string& eventName, const contracts::Parameters& parameters) = 0;
};

class IEventTeamManager {
public:
    virtual ~IEventTeamManager() = default;
    virtual bool HasTeam() = 0;
    virtual Ref<records::ITeam> EventTeam() = 0;  // Returns the player's team, or null.

    virtual std::string OwnTag() {
        auto team = EventTeam();
        auto player = team ? team->GetLocalPlayer() : nullptr;
        return player ? player->PlayerTag() : "";
    }

    virtual int GetTeamRaceJoinCount(const std::string& eventId) = 0;
    virtual void IncrementTeamRaceJoinCount(const std::string& eventId) = 0;
    virtual int GetMaxTeamRaceJoins() = 0;
};

class ILeaderboardHelper {
public:
    using Items = std::vector<records::InventoryItemStacked>;
    virtual ~ILeaderboardHelper() = default;
    virtual Items GetPlayerRewardsForPlacement(const LevelCollectionEvent& event, const std::string& playerTag) = 0;
    virtual Items GetPlayerRewardsForPlacement(const LevelCollectionEvent& event) = 0;
    virtual Ref<records::Player> GetCurrentPlayer(const LeaderboardEvent& event) = 0;
    virtual int GetCurrentPlayerLeaderboardPosition(const LeaderboardEvent& event) = 0;
    virtual int GetCurrentPlayerLeaderboardScore(const LeaderboardEvent& event) = 0;
};

}  // namespace game::events
