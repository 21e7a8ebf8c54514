/*
 * Lists the fields under which each parameter group is stored, and answers the few questions that
 * need more than reading a field. Those answers come from lists in the configuration: modifiers
 * and timeouts are chosen by a count, limiter settings and event triggers by a name. A count
 * outside its list takes the nearest entry, and an empty list or an unknown name has its own
 * fallback. The lookups leave the records unchanged, so they can be called in any order.
 */
#include "shared/parameters/ParameterRecords.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/ILimiter.h"

namespace game::parameters {

void BoosterExplodeTargetAmount::Describe(Fields& f) {
    STORED(enabled, loggingEnabled, maxCheckAmount, maxTargetAmount, delayInMillis);
}

void ChargedBoosterConfig::Describe(Fields& f) {
    STORED(enabled, useEventConfig, collectingMethod, persistBetweenLevels, launchWhenCharged, maxCharges,
           chargesPerBoosterType, chargesPerPowerUpType, chargesPerMatchSize, spawnedBoosters);
}

void SelfNudgerSetup::Describe(Fields& f) {
    STORED(Enabled, SelfNudgeInterval, SelfNudgeStrength, MoveBasedNudgeStrength);
}

// The three nudger setups are references and may be null, which means that such a piece does not
// nudge itself.
void LevelStuckPreventionConfig::Describe(Fields& f) {
    STORED(Enabled, Logging, PushForce, PushForceMassFactor, ReCheckOffScreenTime, TotalStuckCheckSequenceCounter,
           ReSpawnIfStuckInWall, EnableTrappedHoleCheck, TrappedHoleCheckDistance, SwapToNoFriction,
           SwapToNoFrictionCounter, TopScreenStuckCheck, PufferFishStuckPrevention, HorizontalViewThreshold,
           VerticalViewThreshold, RespawnSlippedNonMatchableTime, RespawnSlippedNonMatchableVerticalThreshold,
           SelfNudgerEgg, SelfNudgerDuck, SelfNudgerKey);
}

void RescuableHelperForceConfig::Describe(Fields& f) {
    STORED(Enabled, ForceOnFall, VacuumForce, ForceOnWall, VacuumForceRadius, VacuumForceSpeedMax);
}

void MoveCountChangeByStreak::Describe(Fields& f) { STORED(Streak, MoveCountChangePercentage); }

void StreakBasedDifficultySetup::Describe(Fields& f) {
    STORED(Enabled, CategoryOverrideMoveCountChanges, DefaultMoveCountChanges, DifficultyBasedDecreaseMultipliers);
}

void StreakBasedDifficultyRangeSetup::Describe(Fields& f) {
    // The derived Describe hides the one of the base, so it has to call it. Without this line, a
    // range would lose its Enabled flag, its move count changes and its multipliers.
    StreakBasedDifficultySetup::Describe(f);
    STORED(MinSagaLevel, MaxSagaLevel);
}

void StreakBasedDifficulty::Describe(Fields& f) {
    STORED(Enabled, MinMoves, MaxMoveCountDecrease, MaxMoveCountIncrease, MoveCountCooldownSeconds,
           CanResetMoveCountDuringSession, NimbraPeakSetup, RangeSetups);
}

void WinStreakV2Config::Describe(Fields& f) { STORED(BeamThickness, GuskExplosionSize); }

// The price increase is an amount that ExtraMovesPurchasePrice adds to the base price, not a
// factor.
void OfferModifier::Describe(Fields& f) { STORED(priceIncrease, extraBoosters); }

void ConsecutiveAttemptsProgressionConfig::Describe(Fields& f) {
    STORED(Enabled, RequiredPlayerLevel, RequiredSagaLevel, RequiredFailureCount, IncreaseInExtraMovesPerAttempt,
           MaximumExtraMoves);
}

// The order of ModifiersByOomCount carries meaning: the entry at place 0 serves a purchase streak
// of 0, the next one a streak of 1, and the last one all longer streaks.
void ConsecutiveOomsProgressionConfig::Describe(Fields& f) { STORED(Enabled, ModifiersByOomCount); }

void OutOfMovesProgressionParameters::Describe(Fields& f) {
    STORED(ConsecutiveAttemptsProgression, ConsecutiveOomsProgression);
}

// The maximum for the scroller matters only while showScrollingOffers is set; otherwise
// MaxOffersToShow answers 1.
void ScrollingOffersParameters::Describe(Fields& f) {
    STORED(showScrollingOffers, autoScrollingInMs, restartScrollingInMs, maxOffersInScroller, firstScrollDelayInMs);
}

void PowerupAdviceParameters::Describe(Fields& f) {
    STORED(IsFeatureEnabled, HighlightDurationSeconds, IsSoundEnabled, IsOnlyInLastScreenWithWaypointCamera,
           IsOnlyInLastScreenWithDynamicCamera, MinSecondsSinceLastAction, MaxAmountOfMovesLeft, MinPowerupCount,
           MinFailedAttempts, MinFailedAttemptsSinceLastHighlight, MinTimeSinceLastHighlightMins,
           MinTimeSinceLastUsedPowerupMins);
}

void PreLevelBoosterAdviceParameters::Describe(Fields& f) {
    STORED(IsEnabledForOutOfMoves, IsEnabledForExitLevel, MinBoosterCount, MinFailedAttempts,
           MinFailedAttemptsSinceLastAdvice, MinTimeSinceLastAdviceMins, MinTimeSinceLastUsedBoosterMins);
}

void DailyRewardSettings::Describe(Fields& f) { STORED(dailyRewardSwitch, dailyRewardsSagaLevel, showReward); }

void PassLevelRewards::Describe(Fields& f) { STORED(normal, hard, extreme); }

// The discount is a percentage, and IsFree holds for exactly 100, not for larger values.
void PassDiscount::Describe(Fields& f) {
    STORED(eligibleForDiscountAfterStartTime, discountAmount, oneTimeOnlyLabelEnabled);
}

void TokenConversionValues::Describe(Fields& f) {
    STORED(convertFromItemId, convertToItemId, minConvertedAmount, maxConvertedAmount, conversionRate);
}

void PlayerXpThreshold::Describe(Fields& f) { STORED(fromLevel, gainPerLevel); }

void IngameProduct::Describe(Fields& f) {
    STORED(productID, itemType, itemID, amount, costItemType, costItemID, costAmount);
}

void EventBadgeReminderSettings::Describe(Fields& f) {
    STORED(Enabled, TutorialTriggerLevelThreshold, LeaderboardReminderCooldownLevels, MinutesLeftThresholds);
}

void TransitionScreenTutorial::Describe(Fields& f) {
    STORED(LevelNumber, EnterFromMeta, QuitLevel, RetryLevel, CompleteLevel);
}

void HapticFeedbackParameters::Describe(Fields& f) {
    STORED(IsFeatureEnabled, IsEnabledByDefaultForNewUsers, IsEnabledByDefaultForOldUsers);
}

void DevicePerformanceConfig::Describe(Fields& f) {
    STORED(LowTierEnabled, ParticleOptimizationsEnabled, PhysicsOptimizationsEnabled);
}

void LimiterSettings::Describe(Fields& f) { STORED(failThreshold, resetTimeInSeconds); }

// The keys of limiterSettings must equal what LimiterName returns, since ApplySettingsTo looks the
// settings up by that name.
void LimiterParameters::Describe(Fields& f) { STORED(timeoutInSeconds, limiterSettings); }

void ThrottlingParameters::Describe(Fields& f) {
    STORED(maxOperationsPerFlush, flushWaitTimeWhenThrottling, clearQueueOnConsecutivePartialRejects,
           maxConsecutivePartialRejects);
}

void EventTrigger::Describe(Fields& f) { STORED(eventName, reportName, triggerValue); }

void SingularServiceParameters::Describe(Fields& f) {
    STORED(LevelPassedEventsLimit, FirstSessionLevelTarget, LevelPassedOrIAPEventsLevels, EnableTrackedEvents,
           StopSendingTrackedEventsAfter, EventTriggers);
}

void TrackingAuthorizationParameters::Describe(Fields& f) {
    STORED(maximumRequestTimes, requestPlacement, afterLevel, showCloseButton, skipCustomPopup);
}

// The entry at the place, or the nearest one.
template <class T> static const T& AtOrNearest(const std::vector<T>& list, int place) {
    // The list must not be empty: its upper bound would be -1 and no valid entry exists, so
    // callers check first. With three entries, places -1, 1 and 7 read entries 0, 1 and 2. The
    // result refers into the list and is valid only as long as the list is unchanged.
    return list[static_cast<std::size_t>(Clamp(place, 0, static_cast<int>(list.size()) - 1))];
}

OfferModifier OutOfMovesProgressionParameters::GetOomOfferModifier(int currentPurchaseStreak) const {
    auto& modifiers = ConsecutiveOomsProgression.ModifiersByOomCount;
    // Handles the empty list before AtOrNearest sees it. A disabled progression gives the same
    // neutral modifier, with no price increase and no extra boosters, even if entries are
    // configured.
    if (!ConsecutiveOomsProgression.Enabled || modifiers.empty()) return {};
    return AtOrNearest(modifiers, currentPurchaseStreak);
}

void LimiterParameters::ApplySettingsTo(const Ref<contracts::ILimiter>& limiter) const {
    // A null limiter and a name without an entry both end as a null pointer here, and then the
    // limiter is left alone rather than reset to zeros.
    auto* settings = limiter ? limiterSettings.Find(limiter->LimiterName()) : nullptr;
    if (settings) limiter->ApplySettings(*settings);
}

int LimiterParameters::GetCurrentTimeout(int failCount) const {
    static const std::vector<int> BUILT_IN{30, 45, 60};
    // A configured list replaces the built-in one as a whole; the two are never mixed. With the
    // built-in list, a failCount of 0 gives 30 seconds, 1 gives 45, and 2 or more gives 60. A
    // configured list of one entry gives the same timeout for every count.
    return AtOrNearest(timeoutInSeconds.empty() ? BUILT_IN : timeoutInSeconds, failCount);
}

// Both trigger getters search through here, so they agree on which entry counts: the first with
// exactly this name. An empty name finds nothing, even if an entry was configured without a name.
// The pointer leads into the given vector and must not be kept once that changes.
static const EventTrigger* FindTrigger(const std::vector<EventTrigger>& triggers, const std::string& eventName) {
    for (auto& trigger : triggers)
        if (!eventName.empty() && trigger.eventName == eventName) return &trigger;
    return nullptr;
}

int SingularServiceParameters::GetTriggerValue(const std::string& eventName) const {
    auto* trigger = FindTrigger(EventTriggers, eventName);
    // A trigger configured with the value -1 cannot be told apart from a missing one.
    return trigger ? trigger->triggerValue : -1;
}

std::string SingularServiceParameters::GetEventReportName(const std::string& eventName) const {
    auto* trigger = FindTrigger(EventTriggers, eventName);
    // The event's own name stands in only if there is no trigger. An entry whose reportName was
    // left empty yields the empty string.
    return trigger ? trigger->reportName : eventName;
}

}  // namespace game::parameters
