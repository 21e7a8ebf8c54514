// The bird races: a leaderboard for each of the three booster birds. Only that bird's boosters earn points.
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "foundation/records/Tokens.h"
#include "server/operations/LevelCompleteOperations.h"
#include "shared/contracts/IBoosters.h"

namespace game::events::birdrace {
namespace {

using records::BoosterType;
using records::EventType;
using Level = server::LevelCompleteOperationBase;
using Stats = server::CollectableStats;

class BirdRaceManager : public EventManagerBase<LevelCollectionEvent, NullState>,
                        public ILeaderboardAnalytics,
                        public ITokenRewardsAnalytics,
                        public IWinstreakAnalytics {
public:
    using EventManagerBase::EventManagerBase;

    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override {
        auto& board = Typed(evt).leaderboard;
        return board && !board->players.empty() ? static_cast<int>(board->players.size()) : -1;
    }

    int GetLeaderboardPosition(const Event& evt) override {
        auto& board = Typed(evt).leaderboard;
        return board ? board->GetPlayerPosition(m_playerProfile->GetPlayerTag()) : -1;
    }

    int TokenRequiredNextReward(const Event&) override { return -1; }

    int GetTokenBalance(const Event& evt) override { return evt.score; }

    std::string GetLoseStreakEffect(const Event&) override { return "lose_multiplier"; }

protected:
    bool Accepts(const Event& evt) const override {
        return EventManagerBase::Accepts(evt) && evt.eventType == EventType();
    }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }
};

struct Racer {
    const char* manager;  // It begins the keys of what is stored, so it must never change.
    EventType event;
    BoosterType booster;
    int bird;  // Levels count made boosters by this number.
    const char *used, *made;
};

// In the order in which the hub asks for them.
constexpr Racer RACERS[] = {{"RuskCollectionEventManager", EventType::Rusk, BoosterType::Rusk, 0,
                             Level::RuskBoostersKey, Level::RuskBoostersCreatedKey},
                            {"GuskCollectionEventManager", EventType::Gusk, BoosterType::Gusk, 2,
                             Level::GuskBoostersKey, Level::GuskBoostersCreatedKey},
                            {"QuilloCollectionEventManager", EventType::Quillo, BoosterType::Quillo, 1,
                             Level::QuilloBoostersKey, Level::QuilloBoostersCreatedKey}};

constexpr int FIRST_TRY_MULTIPLIER = 2;

class BirdRaceRules : public EventRules {
public:
    explicit BirdRaceRules(const Racer& racer) : EventRules(racer.event), m_racer(racer) {}

    int Points(const Ref<Event>& ev, const Stats& stats) override {
        return stats.stats.Get(ev->countCreatedBoosters ? m_racer.made : m_racer.used);
    }

    std::optional<int> CountedBird(const Event&) override { return m_racer.bird; }

    std::optional<Ref<Sprite>> TokenIcon(const Ref<Event>&, skins::EventSkin&) override {
        // A super bomb changes Gusk's usual icon, but not his race.
        return m_racer.booster == BoosterType::Gusk ? m_boosterSkins->GetGuskSprite()
                                                    : m_boosterSkins->GetBoosterIcon(m_racer.booster);
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event& ev, bool, int) override {
        bool isDoubled = m_eventManager->HasDoubledOrMultipliedScoreAvailable(
            m_eventManager->GetEventById(ev.Id()), /*levelCompleted=*/false, /*isMultiTokenLossAversion=*/false);
        if (!isDoubled) return PreLevelEntry{.showsAmount = true};
        return PreLevelEntry{.place = PreLevelEntry::Place::AfterPasses, .multiplier = FIRST_TRY_MULTIPLIER};
    }

    bool AdjustEarned(const Event&, const Stats&, bool, records::TokenInfo& token) override {
        if (token.HasScoreDoubler) token.ScoreMultiplier = FIRST_TRY_MULTIPLIER;
        return true;
    }

private:
    const Racer& m_racer;

    Inject<EventManager> m_eventManager;
    Inject<contracts::IBoosterSkinHandler> m_boosterSkins;
};

void InstallBirdRaces(Container& c) {
    for (auto& racer : RACERS) {
        c.SingleFrom<BirdRaceManager, EventKindManager>(
            [&racer](Container&) { return New<BirdRaceManager>(racer.manager, racer.event); });
        c.SingleFrom<BirdRaceRules, EventRules>([&racer](Container&) { return New<BirdRaceRules>(racer); });
    }
}

INSTALLER("App", InstallBirdRaces, 1005);

}  // namespace
}  // namespace game::events::birdrace
