/*
 * Keeps a player's run through a fixed list of levels, from joining to claiming the chest or
 * losing and trying again. The wins of the run are the event's score, and the rest is in
 * ExpertModeEventState. The manager checks whether a change fits the run, then sends it as an
 * operation, and ApplyOperation turns a level result into the new score. A run goes through Join,
 * MarkLevelInProgress and MarkLevelCompleted, and after a loss through MarkChallengeFailed and
 * RestartRun. The retry rules compute from event, state and time, and ExpertModeRules answers the
 * hub out of the manager.
 */
#include "events/kinds/expert/ExpertModeEvent.h"

#include "engine/core/Game.h"
#include "events/framework/EventClass.h"
#include "events/hub/EventOperations.h"
#include "events/hub/EventRules.h"
#include "framework/data/StoredFields.h"
#include "server/operations/EventOperation.h"
#include "server/operations/LevelCompleteOperations.h"
#include "server/state/PlayerStateResponse.h"
#include "shared/contracts/IEventServices.h"

namespace game::events::expert {

using records::EventStatus;
using records::EventType;
using Saving = ExpertModeEventManager::Saving;
using State = ExpertModeEventState;

// The answer of a change that does not fit the run. Nothing is sent, and the caller sees NoError
// as after a successful save.
static Saving Unchanged() { return FromResult(EventRequestResponse::NoError); }

// --- The event

void ExpertModeEvent::Describe(Fields& f) {
    SinglePlayerEvent::Describe(f);
    STORED(levelsToPlay, eventLevelDifficultyModifiers, retrySettings, enabledFeatures, warningTimeMinutes);
}

void ExpertModeEventState::Describe(Fields& f) {
    // The list names every field that the struct declares, so a new field has to be added here as
    // well.
    STORED(LastScoreShown, PlayerJoinedTime, AttemptStartedTime, AttemptsUsedToday, RunsStarted, ChallengeFailed,
           ChallengeFailedTime, FailedLevelIndex, FailureShown, IntroShown, CountdownShown, LevelInProgress,
           ChestClaimed, LostRunDismissed);
}

Ref<ExpertModeEventManager> ExpertModeEvent::ExpertManager() const { return Manager().As<ExpertModeEventManager>(); }

// The share of levels won, so 2 wins of 5 give 0.4. Without levels the maximum is 0, and the check
// avoids dividing by it.
float ExpertModeEvent::GetProgressToNextReward(int score) const {
    return levelsToPlay.empty() ? 0 : Clamp01(static_cast<float>(score) / static_cast<float>(GetMaxScore()));
}

// The base alone would judge by the reward. Here the whole list of levels has to be won first.
bool ExpertModeEvent::IsRewardClaimable(int rewardIndex) const {
    return ExpertManager()->IsChallengeCompleted(*this) && SinglePlayerEvent::IsRewardClaimable(rewardIndex);
}

bool ExpertModeEvent::DontClearOnEnd() const { return ExpertManager()->KeepsAfterEnd(*this); }

NotificationType ExpertModeEvent::Notification() const {
    if (!IsBadgeTappable()) return NotificationType::None;
    if (Manager()->IsOffline()) return NotificationType::Offline;
    auto usual = SinglePlayerEvent::Notification();
    // Once the player has seen the start of a running event, the exclamation mark is dropped.
    // Other notifications of the base pass through.
    bool isKnown = StatusMatches(EventStatus::StartSeen) && !StatusMatches(EventStatus::Ended);
    return isKnown && usual == NotificationType::Exclamation ? NotificationType::None : usual;
}

BadgeCTA ExpertModeEvent::CallToAction() const {
    if (StatusMatches(EventStatus::Ended)) return SinglePlayerEvent::CallToAction();
    // AttemptStartedTime is set when the first level of a run begins, so a player who has joined
    // but not played still gets Play.
    bool isNew = ExpertManager()->GetEventState(*this)->AttemptStartedTime < 1;
    return isNew && !Manager()->IsOffline() ? BadgeCTA::Play : BadgeCTA::Timer;
}

// After the end the badge reacts only for a completed challenge, whose chest may still be waiting.
bool ExpertModeEvent::IsBadgeTappable() const {
    return !StatusMatches(EventStatus::Ended) || ExpertManager()->IsChallengeCompleted(*this);
}

bool ExpertModeEvent::ShowProgressRingInBadge() const { return ExpertManager()->HasJoined(*this); }

bool ExpertModeEvent::RequiresToShowPopup(bool& handled) const {
    // The base is asked before the status is looked at, so it receives handled in every case.
    bool isUsuallyRequired = SinglePlayerEvent::RequiresToShowPopup(handled);
    return isUsuallyRequired || !(StatusMatches(EventStatus::Ended) || StatusMatches(EventStatus::StartSeen));
}

const std::vector<SinglePlayerEvent::Item>& ExpertModeEvent::ChestRewards() const {
    // The function returns a reference, so the empty list has to outlive the call.
    static const std::vector<Item> s_none;
    return Rewards().empty() ? s_none : Rewards().back().items;
}

// Picks the curve with the highest threshold that the streak reaches. With curves from 0, 3 and 7,
// a streak of 5 uses the one from 3. Of two equal thresholds the first wins, and curves without
// modifiers are passed over.
float ExpertModeEvent::GetMovesModification(int consecutiveWins, int levelIndex) const {
    const ExpertModeLevelDifficultyModifier* curve = nullptr;
    for (auto& each : eventLevelDifficultyModifiers)
        if (each.modifiers && each.consecutiveWins <= consecutiveWins &&
            (!curve || each.consecutiveWins > curve->consecutiveWins))
            curve = &each;
    if (levelIndex < 0 || !curve || curve->modifiers->empty()) return 0;
    // A level beyond the curve takes its last value: with three modifiers, level index 5 reads
    // index 2. The check for an empty curve above keeps size() - 1 from wrapping around.
    return (*curve->modifiers)[std::min(static_cast<std::size_t>(levelIndex), curve->modifiers->size() - 1)];
}

// --- Retries

constexpr int64_t RETRY_SAFETY_LIMIT = 30 * MINUTE;  // A retry that began later could hardly be finished.

// Dividing by DAY numbers the days, so 23:59 and 00:01 differ although they are two minutes apart.
// A time of 0 means that nothing was stored and matches no day.
static bool IsSameUtcDay(int64_t stored, int64_t now) { return stored >= 1 && stored / DAY == now / DAY; }

// Falls back to the start of the run when no time of loss is stored.
int64_t ExpertModeRetryRules::GetFailedTimeMs(State state) {
    return state.ChallengeFailedTime >= 1 ? state.ChallengeFailedTime : state.AttemptStartedTime;
}

// The first midnight UTC after the loss. A loss at exactly midnight counts for the day that
// begins, so the result is a full day later.
int64_t ExpertModeRetryRules::GetNextDayMs(State state) {
    return (std::max<int64_t>(GetFailedTimeMs(state), 0) / DAY + 1) * DAY;
}

// The cooldown never reaches past midnight. After a loss at 23:30 with 3600 seconds it ends at
// 00:00, not at 00:30.
int64_t ExpertModeRetryRules::GetCooldownEndMs(Evt evt, State state) {
    return std::min(GetFailedTimeMs(state) + evt.retrySettings.cooldownInSeconds * SECOND, GetNextDayMs(state));
}

// The event has to last for 30 more minutes after the cooldown. After a loss at 10:00 with an
// hour's cooldown, it must end at 11:30 or later.
bool ExpertModeRetryRules::IsSameDayRetryAvailable(Evt evt, State state) {
    return state.ChallengeFailed && evt.retrySettings.allowed &&
           evt.end >= GetCooldownEndMs(evt, state) + RETRY_SAFETY_LIMIT;
}

bool ExpertModeRetryRules::IsRetryPurchasable(Evt evt, State state) {
    return evt.retrySettings.timerSkipCoinPricePerMinute >= 1 && IsSameDayRetryAvailable(evt, state);
}

// Without a retry on the same day, the wait lasts until the next midnight UTC, whatever the
// cooldown says.
int64_t ExpertModeRetryRules::GetRetryAvailableTimeMs(Evt evt, State state) {
    return IsSameDayRetryAvailable(evt, state) ? GetCooldownEndMs(evt, state) : GetNextDayMs(state);
}

int ExpertModeRetryRules::GetRetryPrice(Evt evt, State state, int64_t nowMs) {
    int64_t waiting = GetRetryAvailableTimeMs(evt, state) - nowMs;
    // Started seconds count in full, and at least one is charged, even if the wait is already
    // over.
    int64_t seconds = std::max<int64_t>(1, (waiting + SECOND - 1) / SECOND);
    int64_t perMinute = std::max(0, evt.retrySettings.timerSkipCoinPricePerMinute);
    // Rounds up to whole coins. At 10 coins a minute, 90 seconds cost (900 + 59) / 60 = 15, and 61
    // seconds cost 11 instead of 10. The product is computed in 64 bits and capped before it
    // becomes an int.
    return static_cast<int>(std::min<int64_t>(INT32_MAX, (seconds * perMinute + 59) / 60));
}

// --- The state of a run

bool ExpertModeEventManager::Accepts(const Event& evt) const {
    auto challenge = dynamic_cast<const ExpertModeEvent*>(&evt);
    if (!challenge) return false;
    auto& levels = challenge->levelsToPlay;
    // all_of is true for an empty list, so emptiness needs its own check.
    bool isSound = !levels.empty() && std::ranges::all_of(levels, [](int level) { return level >= 1; });
    if (!isSound) LogWarning("The challenge " + evt.Id() + " has no levels that can be played, and is skipped.");
    return isSound;
}

bool ExpertModeEventManager::IsCountdownPending(Evt evt) {
    auto state = GetEventState(evt);
    return state->ChallengeFailed && !state->CountdownShown && !IsRetryCooldownOver(evt);
}

// A lost run has to be restarted before it offers an attempt again. Without retries, one run a day
// is allowed. AttemptsUsedToday is not cleared at midnight, so it counts only if
// AttemptStartedTime lies on the current day.
bool ExpertModeEventManager::HasAttemptLeftToday(Evt evt) {
    auto state = GetEventState(evt);
    if (state->ChallengeFailed) return false;
    return evt.retrySettings.allowed || state->AttemptsUsedToday < 1 ||
           !IsSameUtcDay(state->AttemptStartedTime, m_timeProvider->GetTimeMs());
}

// A loss sets the score to 0, so the wins of a lost run are read from FailedLevelIndex. If the
// fourth level was lost, this stays 3 until RestartRun.
int ExpertModeEventManager::GetLevelsCompleted(Evt evt) {
    auto state = GetEventState(evt);
    return state->ChallengeFailed ? state->FailedLevelIndex : evt.score;
}

bool ExpertModeEventManager::IsChallengeCompleted(Evt evt) {
    // Without the first condition, an event with no levels would count as completed, since 0 >= 0.
    return GetTotalLevels(evt) >= 1 && GetLevelsCompleted(evt) >= GetTotalLevels(evt);
}

// Holds back the clearing of an ended event while something is open: a chest to claim, a level
// being played, or a loss whose countdown was not shown.
bool ExpertModeEventManager::KeepsAfterEnd(Evt evt) {
    bool hasUnclaimedChest = IsChallengeCompleted(evt) && !IsChestClaimed(evt);
    return hasUnclaimedChest || (HasJoined(evt) && (HasLevelInProgress(evt) || IsCountdownPending(evt)));
}

bool ExpertModeEventManager::CanRetrySameDay(Evt evt) {
    return ExpertModeRetryRules::IsSameDayRetryAvailable(evt, *GetEventState(evt));
}

bool ExpertModeEventManager::CanPurchaseRetry(Evt evt) {
    return ExpertModeRetryRules::IsRetryPurchasable(evt, *GetEventState(evt)) && !IsRetryCooldownOver(evt);
}

int64_t ExpertModeEventManager::GetRetryAvailableTime(Evt evt) {
    return ExpertModeRetryRules::GetRetryAvailableTimeMs(evt, *GetEventState(evt));
}

// The available time can be computed for an open run too, so the loss has to be checked first.
bool ExpertModeEventManager::IsRetryCooldownOver(Evt evt) {
    return HasFailed(evt) && m_timeProvider->GetTimeMs() >= GetRetryAvailableTime(evt);
}

bool ExpertModeEventManager::IsSingleTryLost(Evt evt) { return HasFailed(evt) && !CanRetrySameDay(evt); }

// For this player the event can end before its time: when the chest is claimed, or when a loss
// that allows no retry that day was dismissed.
bool ExpertModeEventManager::IsEventEnded(const Event& evt) {
    auto& challenge = Typed(evt);
    return (IsChallengeCompleted(challenge) && IsChestClaimed(challenge)) ||
           (GetEventState(evt)->LostRunDismissed && IsSingleTryLost(challenge)) || EventManagerBase::IsEventEnded(evt);
}

// --- Its changes

Saving ExpertModeEventManager::Join(Evt evt, CancelToken ct) {
    if (HasJoined(evt)) return Unchanged();
    // The run number is given as 1 because RunsStarted is set only by the change below.
    ReportAction(evt, "enter", 1);
    return ChangeState(
        evt.Id(),
        [this](State& state) {
            state.PlayerJoinedTime = m_timeProvider->GetTimeMs();
            state.RunsStarted = 1;
        },
        ct);
}

// A second call for the same level changes nothing, so the attempt is not counted twice.
Saving ExpertModeEventManager::MarkLevelInProgress(Evt evt, CancelToken ct) {
    if (HasLevelInProgress(evt) || HasFailed(evt)) return Unchanged();
    // With no level won yet, this is the first level, and a new attempt begins with it. Later
    // levels belong to the same attempt.
    bool beginsRun = GetLevelsCompleted(evt) < 1;
    return ChangeState(
        evt.Id(),
        [this, beginsRun](State& state) {
            state.LevelInProgress = true;
            if (!beginsRun) return;
            int64_t now = m_timeProvider->GetTimeMs();
            // This has to read the old AttemptStartedTime before the next line replaces it. A run
            // begun at 23:50 and one at 00:10 leave the count at 1, not 2.
            state.AttemptsUsedToday = IsSameUtcDay(state.AttemptStartedTime, now) ? state.AttemptsUsedToday + 1 : 1;
            state.AttemptStartedTime = now;
        },
        ct);
}

Saving ExpertModeEventManager::MarkLevelCompleted(Evt evt, const Stats& stats, CancelToken ct) {
    if (HasFailed(evt) || IsChallengeCompleted(evt)) return Unchanged();
    auto state = GetEventState(evt);
    // Remembers whether the mark was set. If not, the state has not changed and null is passed on,
    // so only the level result is sent.
    bool wasInProgress = std::exchange(state->LevelInProgress, IntBoolean(false));
    int index = GetLevelsCompleted(evt);
    ReportAction(evt, "complete", state->RunsStarted);
    ReportProgress(evt, "level_complete", index, index + 1, /*isReset=*/false);
    // The last level sends two reports. With 5 levels, index 4 gives "level_complete" and then
    // "complete".
    if (index + 1 >= GetTotalLevels(evt)) ReportProgress(evt, "complete", index, index + 1, /*isReset=*/false);
    return SendLevelResult(evt, {.success = true, .levelIndex = index, .stats = stats}, wasInProgress ? state : nullptr,
                           ct);
}

Saving ExpertModeEventManager::MarkChallengeFailed(Evt evt, bool exited, CancelToken ct) {
    auto state = GetEventState(evt);
    if (state->ChallengeFailed) return Unchanged();
    // The score is kept in FailedLevelIndex because the operation sent below sets it to 0.
    int index = evt.score;
    state->ChallengeFailed = true;
    state->ChallengeFailedTime = m_timeProvider->GetTimeMs();
    state->FailedLevelIndex = index;
    state->LevelInProgress = false;
    ReportAction(evt, "fail", state->RunsStarted);
    ReportProgress(evt, exited ? "level_exit" : "level_fail", index, index, /*isReset=*/true);
    // Result and state travel together, so the score is not reset without the mark of the loss.
    return SendLevelResult(evt, {.success = false, .levelIndex = index}, state, ct);
}

Saving ExpertModeEventManager::MarkCountdownShown(Evt evt, CancelToken ct) {
    return ChangeState(evt.Id(), [](State& state) { state.CountdownShown = true; }, ct);
}

// The loss has set the event's score back to 0, so the new run begins with the first level.
Saving ExpertModeEventManager::RestartRun(Evt evt, CancelToken ct) {
    // Only the loss is checked here. Whether the wait is over or was paid for has to be settled
    // before the call.
    if (!HasFailed(evt)) return Unchanged();
    // The report goes out before RunsStarted is raised, hence the + 1.
    ReportAction(evt, "retry", GetCurrentRun(evt) + 1);
    return ChangeState(
        evt.Id(),
        [](State& state) {
            // The marks of the lost run go, while the attempt count and its time stay.
            // MarkLevelInProgress updates those when the first level begins.
            state.ChallengeFailed = state.FailureShown = state.CountdownShown = false;
            state.LevelInProgress = state.LostRunDismissed = false;
            state.ChallengeFailedTime = 0;
            state.FailedLevelIndex = 0;
            ++state.RunsStarted;
        },
        ct);
}

Saving ExpertModeEventManager::MarkChestClaimed(Evt evt, CancelToken ct) {
    // IsEventEnded treats a completed and claimed challenge as over, so an early claim must not be
    // recorded.
    if (!IsChallengeCompleted(evt)) return Unchanged();
    return ChangeState(evt.Id(), [](State& state) { state.ChestClaimed = true; }, ct);
}

Saving ExpertModeEventManager::MarkLostRunDismissed(Evt evt, CancelToken ct) {
    if (!IsSingleTryLost(evt)) return Unchanged();
    return ChangeState(evt.Id(), [](State& state) { state.LostRunDismissed = true; }, ct);
}

// --- Their operation

namespace {

// Carries the result of one level. It stores the level number and the stats as well, but Payload
// hands on just the success and the index.
class ExpertModeLevelOperation : public server::EventOperation {
public:
    using Result = server::LevelCompletionResult;

    Result result;
    int levelIndex, levelNumber;
    ExpertModeEventManager::Stats stats;

    explicit ExpertModeLevelOperation(std::string eventId = "", bool success = true, int levelIndex = 0,
                                      int levelNumber = 0, ExpertModeEventManager::Stats stats = {})
        : EventOperation(ExpertModeEventManager::LEVEL_RESULT_OPERATION_ID, std::move(eventId)),
          result(success ? Result::Success : Result::Fail),
          levelIndex(levelIndex),
          levelNumber(levelNumber),
          stats(std::move(stats)) {}

protected:
    void DescribePayload(Fields& f) override { STORED(result, levelIndex, levelNumber, stats); }

    Json Payload() override {
        Json payload;
        payload.Set("success", result == Result::Success);
        payload.Set("levelIndex", levelIndex);
        return payload;
    }
};

// Starts from an empty map, so absent entries simply stay out of the stats.
ExpertModeEventManager::Stats StatsIn(const Json& json) {
    ExpertModeEventManager::Stats stats;
    ReadJson(json, stats);
    return stats;
}

OPERATION(ExpertModeLevelOperation, "m_expertModeLevelOperations");
// These keys have to match those that SendLevelResult writes.
EVENT_OPERATION("ExpertModeLevel", ExpertModeLevelOperation, payload.Bool("success"), payload.Int("levelIndex"),
                payload.Int("levelNumber"), StatsIn(payload.Entry("stats", Json::Object)));

}  // namespace

Saving ExpertModeEventManager::SendLevelResult(Evt evt, const LevelResult& result,
                                               const Ref<ExpertModeEventState>& state, CancelToken ct) {
    Json payload;
    payload.Set("success", result.success);
    payload.Set("levelIndex", result.levelIndex);
    bool isListed = result.levelIndex >= 0 && result.levelIndex < GetTotalLevels(evt);
    // An index outside the list gives level number 0 instead of reading past the vector.
    payload.Set("levelNumber", isListed ? evt.levelsToPlay[static_cast<std::size_t>(result.levelIndex)] : 0);
    payload.Set("stats", result.stats.Empty() ? Json().MakeObject() : WriteJson(result.stats));
    std::vector<OperationInfo> operations{{LEVEL_RESULT_OPERATION_ID, payload}};
    // Without a state, the stored one is left alone. With one, it follows the result in the same
    // request.
    if (state) operations.push_back({SET_EVENT_STATE_OPERATION_ID, CreateNewStatePayload(evt, *state, /*merge=*/true)});
    return SendOperations(evt.Id(), std::move(operations), ct);
}

bool ExpertModeEventManager::ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) {
    if (operationId != LEVEL_RESULT_OPERATION_ID) return EventManagerBase::ApplyOperation(evt, operationId, payload);
    // A payload without a proper success value counts as handled and leaves the score as it is.
    if (payload["success"].GetKind() != Json::Bool) return true;
    if (!payload["success"].AsBool())
        evt.score = 0;
    else if (payload["levelIndex"].GetKind() == Json::Int)
        evt.score = std::max(evt.score, static_cast<int>(payload["levelIndex"].AsInt()) + 1);
    return true;
}

// --- Analytics

void ExpertModeEventManager::ReportAction(Evt evt, const char* action, int run) {
    m_analytics->SendAnalytics("event_action", {{"event_name", evt.AnalyticsName()},
                                                {"event_id", evt.Id()},
                                                {"action", action},
                                                {"current_run", std::to_string(run)}});
}

void ExpertModeEventManager::ReportProgress(Evt evt, const char* action, int levelIndex, int levelsCompleted,
                                            bool isReset) {
    m_analytics->SendAnalytics("event_progress", {{"event_name", evt.AnalyticsName()},
                                                  {"event_id", evt.Id()},
                                                  {"action", action},
                                                  {"current_node", std::to_string(levelIndex + 1)},
                                                  {"levels_completed", std::to_string(levelsCompleted)},
                                                  {"event_progress_reset", isReset ? "1" : "0"},
                                                  {"current_run", std::to_string(GetCurrentRun(evt))}});
}

void ExpertModeEventManager::ReportLevelExitedEarly(Evt evt) {
    // Only an open run is reported. Unlike MarkChallengeFailed, this sends "level_exit" without
    // the reset mark, since the run goes on.
    if (!HasJoined(evt) || HasFailed(evt) || IsChallengeCompleted(evt)) return;
    int index = GetLevelsCompleted(evt);
    ReportProgress(evt, "level_exit", index, index, /*isReset=*/false);
}

contracts::Parameters ExpertModeEventManager::GetEventEndAnalytics(const Event& evt) {
    auto report = EventManagerBase::GetEventEndAnalytics(evt);
    report.Set("current_run", std::to_string(GetCurrentRun(Typed(evt))));
    return report;
}

int ExpertModeEventManager::GetRoundCurrent(const Event& evt) {
    // Counts from 1 and stops at the last level: after 2 wins of 5 it is 3, and after all 5 it
    // stays 5.
    return std::min(GetLevelsCompleted(Typed(evt)) + 1, GetTotalLevels(Typed(evt)));
}

// --- What the hub asks

namespace {

class ExpertModeRules : public EventRules {
public:
    ExpertModeRules() : EventRules(EventType::ExpertMode) {}

    bool RunsInOwnMode() override { return true; }

    // Joining is enough, so a lost run still counts as ongoing.
    bool IsOngoing(const Ref<Event>& ev) override { return m_manager->HasJoined(Challenge(*ev)); }

    bool OnLevelWon(const Ref<Event>&, const Stats&) override { return false; }

    std::optional<bool> ShowsTokens(const Event&, TokenList) override { return false; }

    bool CountsAsLoss(const Event&) override { return false; }

    std::optional<int> AtStake(const Ref<Event>& ev, int) override {
        return m_manager->GetLevelsCompleted(Challenge(*ev));  // The run itself is lost, even with the first level.
    }

    // The game may have been closed after the chest was marked as claimed and before it paid.
    bool IsOrphanBundle(const Event& ev, const std::string&) override {
        return m_manager->IsChestClaimed(Challenge(ev));
    }

private:
    // The cast to a reference throws for an event of another kind, so these rules must be given
    // expert mode events only.
    static const ExpertModeEvent& Challenge(const Event& ev) { return dynamic_cast<const ExpertModeEvent&>(ev); }

    Inject<ExpertModeEventManager> m_manager;
};

void InstallExpertMode(Container& c) {
    // ExpertModeRules has the manager injected, so both have to be registered.
    c.Single<ExpertModeEventManager, EventKindManager>();
    c.Single<ExpertModeRules, EventRules>();
}

EVENT_CLASS(ExpertModeEvent);
EVENT_LIST(35, "expertModeEvents", ExpertModeEvent);
INSTALLER("App", InstallExpertMode, 1042);

}  // namespace
}  // namespace game::events::expert
