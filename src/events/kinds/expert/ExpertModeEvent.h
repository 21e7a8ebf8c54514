// The expert mode: a daily challenge of hard levels that are played in their order and without help. One lost level
// ends the run. Completing all levels opens a chest.
#pragma once
#include "events/framework/EventKindManager.h"
#include "events/framework/EventStates.h"
#include "events/framework/KindAnalytics.h"
#include "events/framework/SinglePlayerEvent.h"

namespace game::events::expert {

class ExpertModeEventManager;

struct ExpertModeLevelDifficultyModifier {
    int consecutiveWins = 0;                      // The streak from which on this curve applies.
    std::optional<std::vector<float>> modifiers;  // By level. The last one serves all later levels too.

    void Describe(Fields& f) { f("consecutiveWins", consecutiveWins)("modifiers", modifiers); }
};

struct ExpertModeRetrySettings {
    bool allowed = false;  // Whether a lost run may be repeated on the same day.
    int cooldownInSeconds = 3600;
    int timerSkipCoinPricePerMinute = 0;  // If it is 0, the player cannot buy the retry.

    void Describe(Fields& f) {
        f("allowed", allowed)("cooldownInSeconds", cooldownInSeconds);
        f("timerSkipCoinPricePerMinute", timerSkipCoinPricePerMinute);
    }
};

struct ExpertModeEnabledFeatures {
    bool preBoosters = false, powerups = false, plus3WithAds = false, winStreak = false, superBomb = false;

    void Describe(Fields& f) {
        f("preBoosters", preBoosters)("powerups", powerups)("plus3WithAds", plus3WithAds);
        f("winStreak", winStreak)("superBomb", superBomb);
    }
};

class ExpertModeEvent : public SinglePlayerEvent {  // Its score counts the levels won in the current run.
public:
    std::vector<int> levelsToPlay;  // The numbers of the levels, in their order.
    std::vector<ExpertModeLevelDifficultyModifier> eventLevelDifficultyModifiers;
    ExpertModeRetrySettings retrySettings;
    ExpertModeEnabledFeatures enabledFeatures;
    int warningTimeMinutes = 0;

    ExpertModeEvent() { eventType = records::EventType::ExpertMode; }

    void Describe(Fields& f) override;

    std::string PlayerPrefsName() const override { return "ExpertMode"; }

    std::string AnalyticsName() const override { return "DailyChallenge"; }

    int GetMaxScore() const override { return static_cast<int>(levelsToPlay.size()); }

    float GetProgressToNextReward(int score) const override;
    bool IsRewardClaimable(int rewardIndex) const override;
    bool DontClearOnEnd() const override;

    NotificationType Notification() const override;
    BadgeCTA CallToAction() const override;
    bool IsBadgeTappable() const override;
    bool ShowProgressRingInBadge() const override;

    bool ShowMetaFlyers() const override { return false; }

    bool RequiresToShowPopup(bool& handled) const override;

    std::pair<std::string, std::string> GetTriggerDataForPopupAnalytics() const override { return {"badge_tap", ""}; }

    // Minutes before the end from which on the screens warn of it.
    int WarningTimeMinutes() const { return warningTimeMinutes < 1 ? 10 : warningTimeMinutes; }

    const std::vector<Item>& ChestRewards() const;  // They are those of the last tier, and empty without one.

    // The share by which a level's moves change. It depends on the player's streak of completed challenges.
    float GetMovesModification(int consecutiveWins, int levelIndex) const;

private:
    Ref<ExpertModeEventManager> ExpertManager() const;
};

struct ExpertModeEventState : EventStateBase {  // All times are milliseconds since 1970 by the server's clock, or 0.
    int LastScoreShown = 0;
    int64_t PlayerJoinedTime = 0, AttemptStartedTime = 0;
    int AttemptsUsedToday = 0;  // The runs that were started on the day of AttemptStartedTime.
    int RunsStarted = 0;
    IntBoolean ChallengeFailed;  // The current run was lost.
    int64_t ChallengeFailedTime = 0;
    int FailedLevelIndex = 0;
    IntBoolean FailureShown, IntroShown, CountdownShown, LevelInProgress, ChestClaimed, LostRunDismissed;

    void Describe(Fields& f) override;
};

// When a lost run may be repeated, and for how many coins at once. Days are those of UTC.
struct ExpertModeRetryRules {
    using Evt = const ExpertModeEvent&;
    using State = const ExpertModeEventState&;

    static bool AllowsMultipleAttempts(Evt evt) { return evt.retrySettings.allowed; }

    static int64_t GetFailedTimeMs(State state);
    static int64_t GetNextDayMs(State state);
    static int64_t GetCooldownEndMs(Evt evt, State state);
    static bool IsSameDayRetryAvailable(Evt evt, State state);
    static bool IsRetryPurchasable(Evt evt, State state);
    static int64_t GetRetryAvailableTimeMs(Evt evt, State state);
    static int GetRetryPrice(Evt evt, State state, int64_t nowMs);  // In coins. It falls while the cooldown runs.
};

class ExpertModeEventManager : public EventManagerBase<ExpertModeEvent, ExpertModeEventState>,
                               public IRoundEventAnalytics {
public:
    using Evt = const ExpertModeEvent&;
    using Saving = Task<EventRequestResponse>;
    using Stats = OrderedMap<std::string, int>;

    static constexpr const char* LEVEL_RESULT_OPERATION_ID = "ExpertModeLevel";

    ExpertModeEventManager() : EventManagerBase("ExpertModeEventManager", records::EventType::ExpertMode) {}

    bool HasJoined(Evt evt) { return GetEventState(evt)->PlayerJoinedTime > 0; }

    bool HasFailed(Evt evt) { return GetEventState(evt)->ChallengeFailed; }

    bool HasLevelInProgress(Evt evt) { return GetEventState(evt)->LevelInProgress; }

    bool IsCountdownPending(Evt evt);  // The run is lost, and the player has not seen yet how long the wait is.
    bool HasAttemptLeftToday(Evt evt);
    int GetLevelsCompleted(Evt evt);  // After a loss, those of the lost run.

    int GetTotalLevels(Evt evt) { return evt.GetMaxScore(); }

    int GetCurrentRun(Evt evt) { return GetEventState(evt)->RunsStarted; }

    bool IsChallengeCompleted(Evt evt);

    bool IsChestClaimed(Evt evt) { return GetEventState(evt)->ChestClaimed; }

    bool KeepsAfterEnd(Evt evt);
    bool CanRetrySameDay(Evt evt);
    bool CanPurchaseRetry(Evt evt);
    int64_t GetRetryAvailableTime(Evt evt);
    bool IsRetryCooldownOver(Evt evt);  // It is false unless the run is lost.
    bool IsSingleTryLost(Evt evt);      // The run is lost, and cannot be repeated on the same day.

    // --- changes. One that does not fit the state of the run does nothing and succeeds.
    Saving Join(Evt evt, CancelToken ct = {});
    Saving MarkLevelInProgress(Evt evt, CancelToken ct = {});
    Saving MarkLevelCompleted(Evt evt, const Stats& stats, CancelToken ct = {});
    Saving MarkChallengeFailed(Evt evt, bool exited, CancelToken ct = {});  // Whether the player left the level.
    Saving MarkCountdownShown(Evt evt, CancelToken ct = {});
    Saving RestartRun(Evt evt, CancelToken ct = {});
    Saving MarkChestClaimed(Evt evt, CancelToken ct = {});
    Saving MarkLostRunDismissed(Evt evt, CancelToken ct = {});

    void ReportLevelExitedEarly(Evt evt);  // It changes nothing.

    // --- analytics
    contracts::Parameters GetEventEndAnalytics(const Event& evt) override;

    int GetRoundsTotal(const Event& evt) override { return GetTotalLevels(Typed(evt)); }

    int GetRoundCurrent(const Event& evt) override;

    int RoundAttemptNumber(const Event& evt) override { return GetCurrentRun(Typed(evt)); }

protected:
    bool Accepts(const Event& evt) const override;

    bool IsEventJoined(const Event& evt) override { return HasJoined(Typed(evt)) && IsEventOnTime(evt); }

    bool IsEventEnded(const Event& evt) override;
    bool ApplyOperation(Event& evt, const std::string& operationId, const Json& payload) override;

    std::string GetEventAnalyticsName(const Event& evt) override { return evt.AnalyticsName(); }

    std::string IsEventRequirePlayerInteraction(const Event&) override { return "active"; }

private:
    struct LevelResult {
        bool success;
        int levelIndex;
        Stats stats{};
    };

    Saving SendLevelResult(Evt evt, const LevelResult& result, const Ref<ExpertModeEventState>& state, CancelToken ct);
    void ReportAction(Evt evt, const char* action, int run);
    void ReportProgress(Evt evt, const char* action, int levelIndex, int levelsCompleted, bool isReset);

    Inject<IEventFrameworkAnalytics> m_analytics;
};

}  // namespace game::events::expert
