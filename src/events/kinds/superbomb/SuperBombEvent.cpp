/*
 * Keeps the charge of the super bomb and reports it. The event record holds the settings and asks
 * its manager for the stored state. SuperBombRules turns won and lost levels into calls on that
 * manager, and sends its progress report before each change. The manager changes the state through
 * ChangeState, so that score, round and activation flag move in one step. Filling the bomb raises
 * TriggerActivated, which stays up until ClearActivatedState or the next win.
 */
#include "events/kinds/superbomb/SuperBombEvent.h"

#include "events/framework/EventClass.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRules.h"
#include "foundation/records/GameModes.h"
#include "framework/data/StoredFields.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IGameMode.h"

namespace game::events {

using records::EventType;
using superbomb::SuperBombEventManager;
using superbomb::SuperBombEventState;
using Saving = SuperBombEventManager::Saving;

// --- the record

SuperBombEvent::SuperBombEvent() {
    eventType = EventType::SuperBomb;
    configuration = "SuperBomb";
}

void SuperBombEvent::Describe(Fields& f) {
    Event::Describe(f);
    STORED(fullBombScore, waitBeforeExplode, sizeModifier, showActivationPopup);
}

Ref<SuperBombEventManager> SuperBombEvent::BombManager() const { return Manager().As<SuperBombEventManager>(); }

int SuperBombEvent::Score() const { return BombManager()->GetEventState(*this)->CurrentScore; }

bool SuperBombEvent::TriggerActivated() const { return BombManager()->GetEventState(*this)->TriggerActivated; }

bool SuperBombEvent::RequiresToShowPopup(bool& handled) const {
    // Set even when the answer is no, so a caller has to look at the return value to know whether
    // there is a popup.
    handled = true;
    return showActivationPopup && IsFull() && TriggerActivated();
}

contracts::Parameters SuperBombEvent::GetAnalyticsParameters(bool reset, int streakOffset) const {
    auto state = BombManager()->GetEventState(*this);
    // The streak beyond a full bomb. On a win the offset of 1 stands for the level that is not in
    // the score yet. With 5 points needed, a score of 4 gives 1 + 4 - 5 = 0, so the win that fills
    // the bomb earns no reward level. A score of 7 gives 3, while score_count stays at 5.
    int over = std::max(streakOffset + state->CurrentScore - fullBombScore, 0);
    auto begin = std::to_string(start);
    return {{"event_name", "SuperBomb"},
            {"event_id", Id()},
            {"event_start_time", begin},
            {"event_player_start_time", begin},
            {"score_count", std::to_string(std::min(state->CurrentScore, fullBombScore))},
            {"reward_level", over >= 1 && state->CurrentScore >= 1 ? "1" : "0"},
            {"latest_streak_length", std::to_string(over)},
            {"event_progress_reset", reset ? "1" : "0"},
            {"current_round", std::to_string(state->CurrentRound)}};
}

contracts::Parameters SuperBombEvent::GetEndAnalyticsParameters(const Ref<ILeaderboardHelper>&) const {
    auto state = BombManager()->GetEventState(*this);
    auto report = GetAnalyticsParameters(/*reset=*/false, /*streakOffset=*/0);
    // The total is used because a lost level does not lower it. With 3 points needed, three wins
    // and then a loss leave CurrentScore at 0 but TotalScore at 3, and the event still counts as
    // complete.
    report.Set("event_complete_status", state->TotalScore < fullBombScore ? "0" : "1");
    report.Set("completed_rounds", std::to_string(state->CurrentRound));
    return report;
}

namespace superbomb {

void SuperBombEventState::Describe(Fields& f) {
    STORED(CurrentRound, CurrentScore, TotalScore, TriggerActivated, ClearScoreInQuit, RoundAttemptNumber);
}

// --- the charge

Saving SuperBombEventManager::AddScore(const std::string& eventId, CancelToken ct) {
    auto evt = FindEvent(eventId);
    if (!evt) return FromResult(EventRequestResponse::InvalidEventId);
    return ChangeState(
        eventId,
        [full = evt->fullBombScore](SuperBombEventState& state) {
            ++state.TotalScore;
            // True just for the win that reaches the mark. With 3 points needed, the third win
            // raises the flag and adds a round. The fourth brings the score to 4, lowers the flag
            // again and leaves the round count alone, though the bomb is still full.
            state.TriggerActivated = ++state.CurrentScore == full;
            state.ClearScoreInQuit = false;
            if (state.TriggerActivated) ++state.CurrentRound;
        },
        ct);
}

Saving SuperBombEventManager::ClearActivatedState(const std::string& eventId, CancelToken ct) {
    return ChangeState(
        eventId,
        [](SuperBombEventState& state) {
            // The exchange lets a filled bomb count once as seen. A second call finds the flag
            // down and adds nothing.
            if (std::exchange(state.TriggerActivated, false)) ++state.RoundAttemptNumber;
        },
        ct);
}

Saving SuperBombEventManager::ClearState(std::string eventId, CancelToken ct) {
    auto evt = FindEvent(eventId);
    if (!evt) return FromResult(EventRequestResponse::InvalidEventId);
    return ChangeState(
        eventId,
        [full = evt->fullBombScore](SuperBombEventState& state) {
            // With 5 points needed, a score of 4 survives a lost level, but 5 or 7 goes back to 0.
            // TotalScore and CurrentRound are kept.
            if (state.CurrentScore >= full) state.CurrentScore = 0;
            state.ClearScoreInQuit = false;
        },
        ct);
}

void SuperBombEventManager::ResetWinStreak(const std::string& eventId) {
    auto evt = FindEvent(eventId);
    if (!evt) return;
    ClearState(eventId).Forget();
    m_analytics->SendAnalytics("event_progress", evt->GetAnalyticsParameters(/*reset=*/true, /*streakOffset=*/0));
}

// Puts back the points alone. Rounds, total and TriggerActivated stay as they are, so a restored
// full bomb is not counted as a newly filled one. A streak below 1 changes nothing and still
// reports NoError.
Saving SuperBombEventManager::RestoreWinStreak(std::string eventId, int streak, CancelToken ct) {
    if (streak < 1) return FromResult(EventRequestResponse::NoError);
    return ChangeState(eventId, [streak](SuperBombEventState& state) { state.CurrentScore = streak; }, ct);
}

// --- what is asked about it

bool SuperBombEventManager::Accepts(const Event& evt) const {
    if (!EventManagerBase::Accepts(evt)) return false;
    // GetProgressToNextReward divides by this number, and with 0 points needed IsFull would hold
    // before the first win.
    bool isSound = Typed(evt).fullBombScore > 0;
    if (!isSound) LogWarning("The super bomb " + evt.Id() + " needs no points, and is skipped.");
    return isSound;
}

bool SuperBombEventManager::IsSuperBombActive() {
    return std::ranges::any_of(
        Events(), [&](auto& evt) { return IsEventJoined(*evt) && evt->IsPlayerEligible() && Typed(*evt).IsFull(); });
}

namespace {

class SuperBombRules : public EventRules {
public:
    SuperBombRules() : EventRules(EventType::SuperBomb) {}

    // The points are in the state, so the level hands in none.
    bool OnLevelWon(const Ref<Event>& ev, const Stats&) override {
        // The report goes out before AddScore, and its offset of 1 makes up for the missing point.
        // Whoever swaps the two must drop the offset, or the win is counted twice.
        Report(*ev, /*reset=*/false, /*streakOffset=*/1);
        m_manager->AddScore(ev->Id()).Forget();
        return false;
    }

    int Points(const Ref<Event>&, const Stats&) override { return 0; }

    void OnLevelFailed(const Ref<Event>& ev) override {
        if (!m_gameModeService->Rules().SuperBombLostOnFail) return;
        // Reported first, while the state still has the score that is about to be lost.
        Report(*ev, /*reset=*/true, /*streakOffset=*/0);
        m_manager->ClearState(ev->Id()).Forget();
    }

    // The play popup has a badge for it instead. Only a full bomb is lost.
    std::optional<bool> ShowsTokens(const Event& ev, TokenList list) override {
        // Lists other than LossAversion get a definite false, not an empty optional.
        return list == TokenList::LossAversion && dynamic_cast<const SuperBombEvent&>(ev).IsFull() &&
               m_gameModeService->Rules().SuperBombLostOnFail;
    }

    std::optional<PreLevelEntry> PreLevelToken(const Event&, bool, int) override { return PreLevelEntry{}; }

    std::optional<std::string> LossText(const Event&) override { return ""; }

    // SuperBombEvent ignores the leaderboard helper, so null will do here.
    std::optional<Parameters> EndParameters(const Event& ev) override { return ev.GetEndAnalyticsParameters(nullptr); }

    bool ReportsEndWithoutBundle() override { return true; }

private:
    void Report(const Event& ev, bool reset, int streakOffset) {
        auto& bomb = dynamic_cast<const SuperBombEvent&>(ev);
        m_analytics->SendAnalytics("event_progress", bomb.GetAnalyticsParameters(reset, streakOffset));
    }

    Inject<SuperBombEventManager> m_manager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<IEventFrameworkAnalytics> m_analytics;
};

void InstallSuperBomb(Container& c) {
    c.Single<SuperBombEventManager, EventKindManager, contracts::ISuperBombAnalytics>();
    c.Single<SuperBombRules, EventRules>();
}

EVENT_CLASS(SuperBombEvent);
// Nobody reads the constant. Its initialiser is what registers the interface, when the program
// starts.
[[maybe_unused]] const bool s_isInterfaceKnown =
    EventClass::RegisterInterface<contracts::ISuperBombEvent, SuperBombEvent>("ISuperBombEvent");
EVENT_LIST(25, "superBombEvents", SuperBombEvent);
INSTALLER("App", InstallSuperBomb, 1034);

}  // namespace
}  // namespace superbomb
}  // namespace game::events
