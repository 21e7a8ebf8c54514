// Holds the plain leaderboard events: the level race, and the challenge at the end of a season.
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "shared/contracts/IEventServices.h"

namespace game::events {
namespace {

class LevelCollectionEventManager : public EventManagerBase<LevelCollectionEvent, NullState>,
                                    public ILeaderboardAnalytics,
                                    public ITokenRewardsAnalytics {
public:
    LevelCollectionEventManager() : EventManagerBase("LevelCollectionEventManager", records::EventType::Level) {}

    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override {
        auto& leaderboard = Typed(evt).leaderboard;
        return leaderboard ? static_cast<int>(leaderboard->players.size()) : AnalyticsSkipDefault;
    }

    int GetLeaderboardPosition(const Event& evt) override {
        auto& leaderboard = Typed(evt).leaderboard;
        return leaderboard ? leaderboard->GetPlayerPosition(m_playerProfile->GetPlayerTag()) : AnalyticsSkipDefault;
    }

    int TokenRequiredNextReward(const Event&) override { return AnalyticsSkipDefault; }

    int GetTokenBalance(const Event& evt) override { return evt.BadgeProgress(); }

protected:
    // Other kinds share the list, or derive their records from the same class. An event has only one manager.
    bool Accepts(const Event& evt) const override {
        return typeid(evt) == typeid(LevelCollectionEvent) && evt.eventType == records::EventType::Level;
    }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    std::string GetEventAnalyticsName(const Event&) override { return "Level Race"; }
};

void InstallLevelCollection(Container& c) { c.Single<LevelCollectionEventManager, EventKindManager>(); }

INSTALLER("App", InstallLevelCollection, 1036);

}  // namespace
}  // namespace game::events
