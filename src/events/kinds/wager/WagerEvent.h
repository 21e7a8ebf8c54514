// The wager: won levels pile up points that count only once the player hands them in. A lost level topples the pile.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"

namespace game::events::wager {

struct WagerEventState : CoreEventState {  // CurrentScore is the pile, and TotalScore all that was ever earned.
    int TotalLevelsComplete = 0;
    int LevelsComplete = 0, PreviousLevelsComplete = 0;  // The levels in the pile, and in the one before it.
    std::vector<int> RandomPile;                         // The picture of each piece, from the bottom up.
    int LastShownPieceCount = 0, CurrentCastleIndex = 0;

    void Describe(Fields& f) override;
    void Empty();  // Begins a new pile.
};

class WagerEventManager : public EventManagerBase<LevelCollectionEvent, WagerEventState>,
                          public ILeaderboardAnalytics,
                          public IWinstreakAnalytics,
                          public ITokenRewardsAnalytics {
public:
    using Saving = Task<EventRequestResponse>;
    static constexpr const char* SUBMIT_OPERATION = "WagerScoreSubmit";
    static constexpr int PILE_SPRITE_COUNT = 10;

    WagerEventManager() : EventManagerBase("WagerEventManager", records::EventType::Wager) {}

    // No picture is followed by the same one.
    static std::vector<int> GenerateRandomPile();

    Saving AddLevel(const std::string& eventId, int points);
    Saving DropPile(const std::string& eventId);
    Saving SubmitScore(std::string eventId, CancelToken ct = {});

    // --- the leaderboard, which holds only scores that were handed in
    bool CurrentPlayerHasScoreInLeaderboard(const Event& evt) const;
    int GetWagerScore(const Event& evt) const;
    int GetWagerPosition(const Event& evt) const;  // It is -1 without a score.
    // The index of the first player whom the pile would overtake. There is none if the own score is as good.
    std::optional<int> PlaceOfPile(const Event& evt);

    int BadgeScore(const Event& evt) override { return GetWagerScore(evt); }

    int BadgePosition(const Event& evt) override { return GetWagerPosition(evt); }

    bool ShowsFliers() const override { return false; }  // The score grows in the popup, where the pile is handed in.

    // --- the protection of win streaks
    bool WinStreakResetConditionsAreMet(const std::string& eventId) override;

    void ResetWinStreak(const std::string& eventId) override { DropPile(eventId).Forget(); }

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;

    int GetLeaderboardPosition(const Event& evt) override { return GetWagerPosition(evt); }

    std::string GetLoseStreakEffect(const Event&) override { return "lose_score"; }

    int TokenRequiredNextReward(const Event&) override { return -1; }

    int GetTokenBalance(const Event& evt) override { return GetEventState(evt)->CurrentScore; }

protected:
    bool Accepts(const Event& evt) const override {
        return EventManagerBase::Accepts(evt) && evt.eventType == EventType();
    }

    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string EventStateKey() const override { return "WagerState"; }

    bool IsEventJoined(const Event& evt) override { return Typed(evt).leaderboard.has_value(); }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    void PlaceOnLeaderboard(LevelCollectionEvent& evt, int score);
};

}  // namespace game::events::wager
