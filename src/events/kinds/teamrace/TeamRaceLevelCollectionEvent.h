// The team race: teams compete with the levels that their members win. Its positions count from 0, and are -1 for
// somebody who is not listed.
#pragma once
#include "events/framework/TeamEventScores.h"
#include "foundation/records/ITeam.h"
#include "shared/events/Event.h"

namespace game::events {

class TeamRaceLevelCollectionEventManager;

class TeamRaceLevelCollectionEvent : public Event {
public:
    using RewardLists = std::vector<std::vector<records::InventoryItemStacked>>;

    struct Team {
        std::string teamId, name;
        int emblem = 0, score = 0, previousScore = 0;
        int64_t spExpiry = 0;  // The end of the team's season pass, in milliseconds since 1970.

        void Describe(Fields& f);

        bool HasGoldenName(int64_t now) const { return now < spExpiry; }
    };

    struct Leaderboard {
        std::vector<Team> teams;  // The best comes first.

        void Describe(Fields& f) { f("teams", teams); }
    };

    int totalScore = 0, minTeamSize = 0;
    RewardLists rewards, contributionRewards;  // They go by the team's position, and by the player's in the team.
    std::optional<TeamEventScores> playerScores;
    Leaderboard leaderboard;

    TeamRaceLevelCollectionEvent();

    void Describe(Fields& f) override;
    void Setup(const Ref<IEventManager>& manager) override;  // It derives the player's score and position.

    std::string PlayerPrefsName() const override { return "TeamVsTeamLevelEvent"; }

    int GetPlayerPosition(const std::string& playerTag) const;
    int GetTeamPosition(const std::string& teamId) const;
    int GetOwnTeamPosition() const;
    bool HasStarted() const;
    bool HasEnoughParticipants(const records::ITeam& team) const;
    bool IsPlayerParticipating(const std::string& playerTag) const;
    bool ShouldGetRewardAtEnd() const;

    bool IsPlayerEligible() const override;
    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;
    int GetChestType() const override;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

private:
    Ref<TeamRaceLevelCollectionEventManager> RaceManager() const;
    int GetOwnPosition() const;
    bool HasTeam() const;
    bool HasRewardToClaim() const;
};

}  // namespace game::events
