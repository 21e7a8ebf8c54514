// The flash race: a few players race to a number of won levels, in rounds that the player starts.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/LeaderboardEvent.h"

namespace game::events::flashrace {

class FlashRaceEventManager;

class FlashRaceEvent : public LevelCollectionEvent {
public:
    int targetScore = 0;
    bool ableToPostpone = false;  // If true, the race has rounds that the player starts.
    int closingTimeMinutes = 0;   // No round starts so shortly before the end.
    int maxRounds = 0, roundsComplete = 0;

    FlashRaceEvent();

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "FlashRaceEvent"; }

    bool IsRaceWon() const { return targetScore > 0 && score >= targetScore; }

    bool HasPrize() const { return IsRaceWon() && !rewardsClaimed; }

    bool DontClearOnEnd() const override { return true; }

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool RequiresToShowPopup(bool& handled) const override;

private:
    Ref<FlashRaceEventManager> RaceManager() const;
};

class FlashRaceEventManager : public EventManagerBase<FlashRaceEvent, NullState>, public ILeaderboardAnalytics {
public:
    FlashRaceEventManager() : EventManagerBase("FlashRaceEventManager", records::EventType::FlashRace) {}

    bool IsCurrentEventStartedByPlayer(const FlashRaceEvent& evt) const;
    bool IsNextRoundEventStartedByPlayer(const FlashRaceEvent& evt) const;
    bool ShouldSkipLevelRewards(const FlashRaceEvent& evt) const;
    bool IsAllowedToStartOrContinue(const FlashRaceEvent& evt) const;
    bool CanEventBeRestarted(const FlashRaceEvent& evt) const;
    void SetEventStartedByPlayer(const FlashRaceEvent& evt);
    int RoundNumber(const FlashRaceEvent& evt) const;  // Counts from 1.

    // --- analytics
    std::string GetOpponentType(const Event&) override { return "player"; }

    int GetOpponentCount(const Event& evt) override;

    int GetLeaderboardPosition(const Event& evt) override { return GetOpponentCount(evt) < 0 ? -1 : evt.position; }

protected:
    bool IsEventJoined(const Event& evt) override { return IsEventOnTime(evt); }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

    void ApplyScore(Event& evt, int score) override;

private:
    int StartedRound(const FlashRaceEvent& evt) const;
    bool HasTimeForRound(const FlashRaceEvent& evt) const;
};

}  // namespace game::events::flashrace
