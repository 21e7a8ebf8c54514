// The player's place in the leaderboard of an event.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/events/EventContracts.h"

namespace game::events {

class LeaderboardHelper : public Object, public ILeaderboardHelper {
public:
    ENUM_MEMBER(RankChangeState, Unchanged, Increased, Decreased)

    static std::string GetPreviousPosPrefsKey(const contracts::IEvent& ev);
    int GetLeaderboardPreviousPosition(const LeaderboardEvent& ev);  // It is -1 if none is stored.
    void SetPreviousPosition(int pos, const LeaderboardEvent& ev);
    RankChangeState GetRankChangeStatus(const LeaderboardEvent& ev);

    Items GetPlayerRewardsForPlacement(const LevelCollectionEvent& ev, const std::string& playerTag) override;
    Items GetPlayerRewardsForPlacement(const LevelCollectionEvent& ev) override;
    Ref<records::Player> GetCurrentPlayer(const LeaderboardEvent& ev) override;  // It returns a copy, or null.
    int GetCurrentPlayerLeaderboardPosition(const LeaderboardEvent& ev) override;
    int GetCurrentPlayerLeaderboardScore(const LeaderboardEvent& ev) override;  // It is -1 if the player is not listed.

private:
    Inject<IEventPlayerProfile> m_playerProfile;
    Inject<bases::UserDataBase> m_userData;
};

}  // namespace game::events
