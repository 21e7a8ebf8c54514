// The super bomb. Won levels charge it. Full, it sends a second and larger disc bird after each one, until a level is
// lost. The charge is in the event's state.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/IBoosters.h"

namespace game::events {

namespace superbomb {
class SuperBombEventManager;
}

class SuperBombEvent : public Event, public contracts::ISuperBombEvent {
public:
    int fullBombScore = 0;
    float waitBeforeExplode = 0, sizeModifier = 0;  // A value of 0 counts as 1.
    bool showActivationPopup = false;

    SuperBombEvent();
    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "SuperBombEvent"; }

    bool ShowMetaFlyers() const override { return false; }

    bool ShowProgressRingInBadge() const override { return true; }

    bool RequiresBadgeTutorial() const override { return true; }

    int Score() const override;

    int GetMaxScore() const override { return fullBombScore; }

    float GetProgressToNextReward(int currentScore) const override {
        return static_cast<float>(currentScore) / static_cast<float>(fullBombScore);
    }

    bool IsFull() const { return Score() >= fullBombScore; }

    bool SuperBombActive() override { return IsFull(); }

    float WaitBeforeExplode() override { return waitBeforeExplode == 0 ? 1 : waitBeforeExplode; }

    float SizeModifier() override { return sizeModifier == 0 ? 1 : sizeModifier; }

    bool TriggerActivated() const;  // The last won level has filled the bomb, and the player has not seen that yet.
    bool RequiresToShowPopup(bool& handled) const override;

    contracts::Parameters GetAnalyticsParameters(bool reset, int streakOffset) const;
    contracts::Parameters GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const override;

private:
    Ref<superbomb::SuperBombEventManager> BombManager() const;
};

namespace superbomb {

class SuperBombEventState : public EventStateBase {
public:
    int CurrentRound = 0;  // The bombs that were filled so far.
    int CurrentScore = 0, TotalScore = 0;
    bool TriggerActivated = false, ClearScoreInQuit = false;
    int RoundAttemptNumber = 0;  // The filled bombs that the player has seen.

    void Describe(Fields& f) override;
};

class SuperBombEventManager : public EventManagerBase<SuperBombEvent, SuperBombEventState>,
                              public IRoundEventAnalytics,
                              public ITokenRewardsAnalytics,
                              public IWinstreakAnalytics,
                              public contracts::ISuperBombAnalytics {
public:
    using Saving = Task<EventRequestResponse>;

    SuperBombEventManager() : EventManagerBase("SuperBomb", records::EventType::SuperBomb) {}

    Saving AddScore(const std::string& eventId, CancelToken ct = {});
    Saving ClearActivatedState(const std::string& eventId, CancelToken ct = {});
    Saving ClearState(std::string eventId, CancelToken ct = {}) override;  // Only a full bomb loses its points.

    void ResetWinStreak(const std::string& eventId) override;
    Saving RestoreWinStreak(std::string eventId, int streak, CancelToken ct = {}) override;

    bool IsSuperBombActive() override;

    int GetRoundsTotal(const Event&) override { return 1; }

    int GetRoundCurrent(const Event& evt) override { return GetEventState(evt)->CurrentRound; }

    int RoundAttemptNumber(const Event& evt) override { return GetEventState(evt)->RoundAttemptNumber; }

    int TokenRequiredNextReward(const Event& evt) override { return Typed(evt).fullBombScore - evt.Score(); }

    int GetTokenBalance(const Event& evt) override { return evt.Score(); }

    std::string GetLoseStreakEffect(const Event&) override { return "lose_unlocked_benefit"; }

protected:
    bool Accepts(const Event& evt) const override;

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "passive"; }

private:
    Inject<IEventFrameworkAnalytics> m_analytics;
};

}  // namespace superbomb
}  // namespace game::events
