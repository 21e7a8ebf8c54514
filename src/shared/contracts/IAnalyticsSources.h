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

// --- What analytics ask of single kinds of live events. Each answer is empty while the event does not run.

class IPhotoshootAnalytics {
public:
    struct Photoshoot {  // It is also reported after it has ended.
        int TokenMultiplier = 1;
        std::string SpawnGuid;  // These two belong to its first spawnable definition.
        int CappedTotalCount = 0;
    };

    virtual ~IPhotoshootAnalytics() = default;
    virtual std::optional<Photoshoot> GetPhotoshoot() = 0;
};

class IExpertModeAnalytics {
public:
    struct ExpertModeRun {
        std::vector<int> LevelsToPlay;
        int LevelsCompleted = 0;
    };

    virtual ~IExpertModeAnalytics() = default;
    virtual ExpertModeRun GetExpertModeRun() = 0;
};

class ILeagueAnalytics {
public:
    struct LeagueRank {
        std::string Name;
        int Id = 0;
    };

    virtual ~ILeagueAnalytics() = default;
    virtual LeagueRank GetLeagueRank() = 0;
};

class IChargedBoosterAnalytics {
public:
    virtual ~IChargedBoosterAnalytics() = default;
    virtual bool IsChargedBoosterEnabled() = 0;
};

class ISuperBombAnalytics {
public:
    virtual ~ISuperBombAnalytics() = default;
    virtual bool IsSuperBombActive() = 0;
};

class IRollingOfferAnalytics {
public:
    virtual ~IRollingOfferAnalytics() = default;
    virtual std::vector<std::string> GetRollingOfferProductIds() = 0;
};

class IPiggyBankAnalytics {
public:
    virtual ~IPiggyBankAnalytics() = default;
    virtual std::string GetPiggyBankProductId() = 0;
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
