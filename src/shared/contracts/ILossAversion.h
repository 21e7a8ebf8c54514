// The contracts of the flow that shows a player what would be lost by giving a level up.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Delegate.h"
#include "foundation/records/Events.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/LossAversionEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::records {
struct EventProgressLossAversion;
struct EventRewardLossAversion;
}  // namespace game::records

namespace game::contracts {

class ILossAversionFlowHandler {
public:
    virtual ~ILossAversionFlowHandler() = default;
    virtual void SendAnalytics(records::LossAversionPlayerAction playerAction) = 0;
    virtual void InitLossAversionFlow(const Ref<IPlayerStatistics>& playerStats, Action<> onLossAversionEndCallback,
                                      records::DifficultyLabelType difficultyLabel,
                                      records::LossAversionState initialState) = 0;
    virtual void AdvanceState() = 0;
};

class IState {  // One state of the flow.
public:
    virtual ~IState() = default;
    virtual bool CanBeShown() = 0;
    virtual std::optional<Parameters> GetAnalyticsData() = 0;
    virtual records::LossAversionState State() const = 0;
    virtual std::string PanelTemplate() const = 0;  // It is empty if the popup's own picture and message serve.
    virtual int Priority() const = 0;               // A lower number comes first.
    virtual void SetPriority(int priority) = 0;
    virtual bool NeedToShowFirstTry(int lossAversionShownAmount,
                                    const std::vector<std::string>& eventsShownInLossAversion) = 0;
};

struct StatePriorityComparer {  // Orders states for std::stable_sort. Missing states come first.

    bool operator()(const Ref<IState>& x, const Ref<IState>& y) const {
        return x && y ? x->Priority() < y->Priority() : !x && y;
    }
};

class ILossAversionPriority {  // Decides which live event comes first when several have something to show.
public:
    virtual ~ILossAversionPriority() = default;
    // A lower number comes first. It is -1 for an event that is not listed.
    virtual int GetPriorityForEvent(records::EventType eventType) = 0;
    virtual std::vector<std::string> GetEventPriorityList() = 0;
};

class ILossAversionChecker {  // Its amounts are what would be lost. They are empty if there is nothing to lose.
public:
    using Stats = const Ref<IPlayerStatistics>&;
    using Names = std::vector<std::string>;

    struct Collectible {
        Ref<Sprite> sprite;
        int amount = 0;
        bool doubled = false;
    };

    virtual ~ILossAversionChecker() = default;
    virtual bool CheckForLossAversion(Stats playerStatistics, const Names& ignoreEvents) = 0;
    virtual bool CheckForWagerLossAversion(Stats playerStatistics) = 0;
    virtual std::optional<int> CheckForReverOzuzLossAversion(Stats playerStatistics) = 0;
    virtual std::optional<int> CheckForMilestoneLossAversion(Stats playerStatistics) = 0;
    virtual std::optional<int> CheckForHatchlingHideawayLossAversion(Stats playerStatistics) = 0;
    virtual std::optional<int> CheckForFlowerCoopLossAversion(Stats playerStatistics) = 0;
    virtual std::optional<int> CheckForNimbraPassLossAversion(Stats playerStatistics) = 0;
    virtual std::optional<int> CheckForExpertModeLossAversion() = 0;
    virtual bool CheckForPhotoshotLossAversion() = 0;
    virtual std::vector<Collectible> GetLossAversionCollectibles(Stats playerStats) = 0;
    virtual std::vector<records::EventProgressLossAversion> GetProgressLossAversion(Stats playerStats,
                                                                                    const Names& ignoreEvents) = 0;
    virtual std::vector<records::EventRewardLossAversion> GetRewardLossAversion(Stats playerStats) = 0;
    virtual std::vector<records::EventProgressLossAversion> GetFirstAttemptLossAversion(Stats playerStats) = 0;
};

}  // namespace game::contracts
