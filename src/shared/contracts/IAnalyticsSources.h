// What analytics ask of the live events and of the platform.
#pragma once
#include <optional>
#include <string>
#include <vector>

namespace game::contracts {

class IEventHubAnalyticsSource {
public:
    struct WinStreak {
        std::string Id, AssetBundle;
        int TiersCount = 0;
    };

    struct NameAndId {
        std::string AnalyticsName, Id;
    };

    virtual ~IEventHubAnalyticsSource() = default;
    virtual std::optional<WinStreak> GetWinStreak() = 0;
    virtual int GetWinStreakLevel() = 0;                     // It is limited to the event's number of tiers.
    virtual std::vector<NameAndId> GetEligibleEvents() = 0;  // Those in which the player takes part.
};

// Each answer is empty while its event does not run.
class ILiveEventAnalyticsSource {
public:
    struct Photoshoot {  // It is also reported after it has ended.
        int TokenMultiplier = 1;
        std::string SpawnGuid;  // These two belong to its first spawnable definition.
        int CappedTotalCount = 0;
    };

    struct ExpertModeRun {
        std::vector<int> LevelsToPlay;
        int LevelsCompleted = 0;
    };

    struct LeagueRank {
        std::string Name;
        int Id = 0;
    };

    virtual ~ILiveEventAnalyticsSource() = default;
    virtual std::optional<Photoshoot> GetPhotoshoot() = 0;
    virtual ExpertModeRun GetExpertModeRun() = 0;
    virtual LeagueRank GetLeagueRank() = 0;
    virtual bool IsChargedBoosterEnabled() = 0;
    virtual bool IsSuperBombActive() = 0;
    virtual std::vector<std::string> GetOfferProductIds() = 0;  // Those of the rolling offer, then the piggy bank's.
};

// The bridge to the crash reporter. It ignores all calls until that is initialised.
class ICrashlyticsIntegration {
public:
    virtual ~ICrashlyticsIntegration() = default;
    virtual void SetUserId(const std::string& userId) = 0;  // Only a hash of the id is reported.
    virtual void SetCustomKey(const std::string& key, const std::string& value) = 0;
};

class IAgeRestrictions {
public:
    virtual ~IAgeRestrictions() = default;
    virtual bool IsGameExperienceLimitedByAge() = 0;
};

}  // namespace game::contracts
