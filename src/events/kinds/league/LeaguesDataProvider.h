// LeaguesDataProvider answers the questions of all league screens: ranks, points, and the models of the leaderboards.
#pragma once
#include "events/hub/EventStateDataContainer.h"
#include "events/kinds/league/LeaguesEvent.h"
#include "events/ui/LeaderboardControl.h"
#include "foundation/records/enums/LiveEventEnums.h"
#include "shared/Forward.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IEventScreens.h"

namespace game::player {
class PlayerProfile;
}

namespace game::skins {
class LeagueEventTemplates;
class LeagueRanksConfig;
struct LeagueRank;
}  // namespace game::skins

namespace game::events::league {

class LeaguesRewardsConfigLoader;

ENUM(LeaguesRankEndState, RankUp, RankDown, SameRank)
ENUM(LeagueRankState, Selected, Locked, Unlocked)

// For the league's own page, which also shows the prizes.
struct LeaguesLeaderboardControlModel : LeaderboardControlModel {};

// For the strip after a level, which moves the player's row from the old place to the new one.
struct LeaguesLeaderboardLevelCompleteModel : LeaderboardControlModel {
    int PlayerOldPositionOneBased = 0;
};

struct LeaguesUserData {  // What the player has seen of all leagues. The server keeps it.
    int LastSeenRank = 0, HighestSeenRank = 0;
    bool TutorialShown = false;
    int SagaUnlockLevel = 0;
    bool BadgeFrameAutoEnableFulfilled = false;

    void Describe(Fields& f);
};

// A store of small values like that of an event's state, but for the whole account.
class UserDataDecoratorContainer : public Object, public IEventDataContainer {
public:
    std::optional<std::string> GetStringEventState(const std::string& key) override;
    int GetInt(const std::string& key) override;
    void SetEventStateValue(const std::string& key, const std::string& value) override;

private:
    Inject<bases::UserDataBase> m_userData;
};

class LeaguesDataContainerAdapter : public Object, public contracts::ILeaguesDataContainer {
public:
    static constexpr const char* LeaguesKey = "Leagues";

    LeaguesUserData GetLeaguesUserData();

    int GetLastSeenRank() override { return GetLeaguesUserData().LastSeenRank; }

    int GetHighestRankSeen() override { return GetLeaguesUserData().HighestSeenRank; }

    bool GetTutorialShown() { return GetLeaguesUserData().TutorialShown; }

    bool GetBadgeFrameAutoEnableFulfilled() { return GetLeaguesUserData().BadgeFrameAutoEnableFulfilled; }

    void SetLastSeenRank(int rank) override;
    void SetHighestRankSeen(int rank) override;
    void SetTutorialShown(bool shown) override;
    void SetSagaUnlockLevel(int level);
    void SetBadgeFrameAutoEnableFulfilled(bool fulfilled);

private:
    template <class T> void Change(T LeaguesUserData::* field, T value);

    Ref<UserDataDecoratorContainer> m_container = New<UserDataDecoratorContainer>();
};

class LeaguesDataProvider : public Object, public contracts::ILeaguesDataProvider, public contracts::ILeagueAnalytics {
public:
    using BoardModel = Ref<LeaderboardControlModel>;

    // --- the league; null if there is none. An inactive one is one that the hub hides.
    Ref<contracts::IEvent> PlimvaleEvent() override { return GetLeaguesEvent(); }

    Ref<contracts::IEvent> GetEvent(bool includeInactive) override { return GetLeaguesEvent(includeInactive); }

    Ref<LeaguesEvent> GetLeaguesEvent(bool includeInactive = false);
    int GetLeaderboardCurrentPosition() override;

    // --- ranks count from 1. Without a league, the present one is the rank that the player last saw.
    int GetCurrentRankId();
    std::optional<int> GetRankIdUnlockedAtEnd();
    LeaguesRankEndState GetRankEndState();
    LeagueRankState GetRankState(int rankId, std::optional<int> currentRankOverride = {});
    int GetMaxRankToShow();
    bool AvatarFrameEnabled() override;
    LeagueRank GetLeagueRank() override;

    // --- looks
    Ref<skins::LeagueEventTemplates> GetTemplates();  // Null if there is no league.
    Ref<skins::LeagueRanksConfig> GetRankConfig();    // Without a league, it is the one that the game ships with.
    Ref<skins::LeagueRank> GetRankByRankId(int rankId);
    std::string GetRankNameLocalized(int rankId);
    std::string GetRankTitle(int rankId);  // Such as "Pearl League". Its words are in the order of the language.

    // --- leaderboards. Each model holds a copy, so that it can be changed. It is null without a group.
    // In a level, the model has the player's old place too.
    BoardModel GetLeaguesLeaderboardModel(std::optional<int> overrideScore = {});
    BoardModel GetLeaderboardTutorialModel();  // Empty places have made-up players.

private:
    Leaderboard FilledBoard(const LeaguesEvent& evt);
    int PositionWith(Leaderboard board, int score);

    Inject<EventManager> m_eventManager;
    Inject<LeaguesEventManager> m_leaguesEventManager;
    Inject<LeaguesDataContainerAdapter> m_container;
    Inject<LeaguesRewardsConfigLoader> m_rewards;
    Inject<player::PlayerProfile> m_playerProfile;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreManager> m_coreManager;
};

}  // namespace game::events::league
