// The groups of game parameters: one record for each feature that needs several.
#pragma once
#include "engine/core/Fields.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/ItemEnums.h"

namespace game::contracts {
class ILimiter;
}

namespace game::parameters {

// --- the level

// A booster that another one has set off waits while its blast would hit few objects.
struct BoosterExplodeTargetAmount {
    bool enabled = true, loggingEnabled = true;
    int maxCheckAmount = 4, maxTargetAmount = 90;
    int delayInMillis = 450;
    void Describe(Fields& f);
};

ENUM(ChargedBoosterCollectingMethods, BoosterExplosion, Matching, MatchingAndBoosters)

struct ChargedBoosterConfig {
    bool enabled = false;
    bool useEventConfig = false;  // The live event then sets all that follows.
    ChargedBoosterCollectingMethods collectingMethod = ChargedBoosterCollectingMethods::BoosterExplosion;
    bool persistBetweenLevels = false, launchWhenCharged = false;
    int maxCharges = 0;
    std::vector<int> chargesPerBoosterType, chargesPerPowerUpType, chargesPerMatchSize;
    std::vector<records::BoosterType> spawnedBoosters;  // Its use makes these.
    void Describe(Fields& f);
};

struct SelfNudgerSetup {  // Its pieces free themselves.
    bool Enabled = true;
    float SelfNudgeInterval = 1;  // In seconds.
    float SelfNudgeStrength = 5, MoveBasedNudgeStrength = 10;
    void Describe(Fields& f);
};

struct LevelStuckPreventionConfig {
    bool Enabled = true, Logging = false;
    float PushForce = 0.75f, PushForceMassFactor = 0.75f;
    float ReCheckOffScreenTime = 4;          // In seconds.
    int TotalStuckCheckSequenceCounter = 3;  // After so many checks, a piece inside a wall enters anew.
    bool ReSpawnIfStuckInWall = true;
    bool EnableTrappedHoleCheck = true;
    float TrappedHoleCheckDistance = 0.7f;
    bool SwapToNoFriction = true;
    int SwapToNoFrictionCounter = 3;  // So many pushes come before it.
    bool TopScreenStuckCheck = true, PufferFishStuckPrevention = true;
    float HorizontalViewThreshold = 0, VerticalViewThreshold = -0.15f;
    float RespawnSlippedNonMatchableTime = 10;  // In seconds.
    float RespawnSlippedNonMatchableVerticalThreshold = 3;
    // A piece whose setup is null does not nudge itself.
    Ref<SelfNudgerSetup> SelfNudgerEgg, SelfNudgerDuck, SelfNudgerKey;
    void Describe(Fields& f);
};

struct RescuableHelperForceConfig {  // It helps rescuables to their exit.
    bool Enabled = true, ForceOnFall = true, VacuumForce = true, ForceOnWall = true;
    float VacuumForceRadius = 0.4f, VacuumForceSpeedMax = 0.04f;
    void Describe(Fields& f);
};

struct MoveCountChangeByStreak {
    int Streak = 0;
    float MoveCountChangePercentage = 0;
    void Describe(Fields& f);
};

struct StreakBasedDifficultySetup {
    bool Enabled = false;
    OrderedMap<std::string, std::vector<MoveCountChangeByStreak>> CategoryOverrideMoveCountChanges;
    std::vector<MoveCountChangeByStreak> DefaultMoveCountChanges;  // They serve categories without their own.
    OrderedMap<std::string, float> DifficultyBasedDecreaseMultipliers;
    void Describe(Fields& f);
};

struct StreakBasedDifficultyRangeSetup : StreakBasedDifficultySetup {
    int MinSagaLevel = 0, MaxSagaLevel = 0;
    void Describe(Fields& f);
};

struct StreakBasedDifficulty {  // More wins in a row mean fewer moves.
    bool Enabled = false;
    int MinMoves = 0;  // No level gets fewer.
    int MaxMoveCountDecrease = 0, MaxMoveCountIncrease = 0;
    int MoveCountCooldownSeconds = 0;
    bool CanResetMoveCountDuringSession = false;
    Ref<StreakBasedDifficultySetup> NimbraPeakSetup;
    std::vector<StreakBasedDifficultyRangeSetup> RangeSetups;  // They are for the saga.
    void Describe(Fields& f);
};

struct WinStreakV2Config {
    float BeamThickness = 0, GuskExplosionSize = 0;
    void Describe(Fields& f);
};

// --- no moves left

struct OfferModifier {
    int priceIncrease = 0;  // In coins.
    std::vector<records::BoosterType> extraBoosters;
    void Describe(Fields& f);
};

struct ConsecutiveAttemptsProgressionConfig {  // Whoever fails a level again and again gets more extra moves.
    bool Enabled = false;
    int RequiredPlayerLevel = 0, RequiredSagaLevel = 0, RequiredFailureCount = 0;
    int IncreaseInExtraMovesPerAttempt = 0, MaximumExtraMoves = 0;
    void Describe(Fields& f);
};

// Each time an attempt runs out of moves, the offer becomes dearer and better.
struct ConsecutiveOomsProgressionConfig {
    bool Enabled = false;
    std::vector<OfferModifier> ModifiersByOomCount;
    void Describe(Fields& f);
};

struct OutOfMovesProgressionParameters {
    ConsecutiveAttemptsProgressionConfig ConsecutiveAttemptsProgression;
    ConsecutiveOomsProgressionConfig ConsecutiveOomsProgression;
    void Describe(Fields& f);
    // A streak longer than the list uses the last entry.
    OfferModifier GetOomOfferModifier(int currentPurchaseStreak) const;
};

struct ScrollingOffersParameters {
    bool showScrollingOffers = false;
    int autoScrollingInMs = 0, restartScrollingInMs = 0, maxOffersInScroller = 0, firstScrollDelayInMs = 0;
    void Describe(Fields& f);

    int MaxOffersToShow() const { return showScrollingOffers ? maxOffersInScroller : 1; }
};

// --- advice, rewards and passes

struct PowerupAdviceParameters {
    bool IsFeatureEnabled = false;
    int HighlightDurationSeconds = 0;
    bool IsSoundEnabled = false;
    bool IsOnlyInLastScreenWithWaypointCamera = false, IsOnlyInLastScreenWithDynamicCamera = false;
    int MinSecondsSinceLastAction = 0, MaxAmountOfMovesLeft = 0, MinPowerupCount = 0;
    int MinFailedAttempts = 0, MinFailedAttemptsSinceLastHighlight = 0;
    int64_t MinTimeSinceLastHighlightMins = 0, MinTimeSinceLastUsedPowerupMins = 0;
    void Describe(Fields& f);
};

struct PreLevelBoosterAdviceParameters {
    bool IsEnabledForOutOfMoves = false, IsEnabledForExitLevel = false;
    int MinBoosterCount = 0, MinFailedAttempts = 0, MinFailedAttemptsSinceLastAdvice = 0;
    int64_t MinTimeSinceLastAdviceMins = 0, MinTimeSinceLastUsedBoosterMins = 0;
    void Describe(Fields& f);
};

struct DailyRewardSettings {
    bool dailyRewardSwitch = true;
    int dailyRewardsSagaLevel = 0;  // The first level with daily rewards.
    bool showReward = true;
    void Describe(Fields& f);
};

struct PassLevelRewards {  // These are tokens, by the level's difficulty.
    int normal = 0, hard = 0, extreme = 0;
    void Describe(Fields& f);
};

struct PassDiscount {
    int eligibleForDiscountAfterStartTime = 0;  // It counts from the pass's start.
    int discountAmount = 0;                     // In percent.
    bool oneTimeOnlyLabelEnabled = false;
    void Describe(Fields& f);

    bool IsFree() const { return discountAmount == 100; }
};

struct TokenConversionValues {  // Leftover tokens are exchanged for others by these values.
    std::string convertFromItemId, convertToItemId;
    int minConvertedAmount = 0, maxConvertedAmount = 0;
    float conversionRate = 0;
    void Describe(Fields& f);
};

struct PlayerXpThreshold {
    int fromLevel = 0, gainPerLevel = 0;
    void Describe(Fields& f);
};

struct IngameProduct {  // Players buy it with what they own.
    std::string productID;
    records::ItemType itemType = records::ItemType::Currency;
    std::string itemID;
    int amount = 0;
    records::ItemType costItemType = records::ItemType::Currency;
    std::string costItemID;
    int costAmount = 0;
    void Describe(Fields& f);
};

struct EventBadgeReminderSettings {
    bool Enabled = false;
    int TutorialTriggerLevelThreshold = 0, LeaderboardReminderCooldownLevels = 0;
    std::vector<int> MinutesLeftThresholds;
    void Describe(Fields& f);
};

struct TransitionScreenTutorial {  // The texts over the clouds, by the way that led into them.
    int LevelNumber = 0;
    std::string EnterFromMeta, QuitLevel, RetryLevel, CompleteLevel;
    void Describe(Fields& f);
};

// --- the device, the server and other services

struct HapticFeedbackParameters {
    bool IsFeatureEnabled = false, IsEnabledByDefaultForNewUsers = false, IsEnabledByDefaultForOldUsers = false;
    void Describe(Fields& f);
};

struct DevicePerformanceConfig {
    bool LowTierEnabled = false;  // Otherwise, weak devices count as medium ones.
    bool ParticleOptimizationsEnabled = false, PhysicsOptimizationsEnabled = false;  // Weak devices use them.
    void Describe(Fields& f);
};

struct LimiterSettings {
    int failThreshold = 0, resetTimeInSeconds = 0;
    void Describe(Fields& f);
};

struct LimiterParameters {
    std::vector<int> timeoutInSeconds;  // They count by the number of failures. An empty list means 30, 45, 60.
    OrderedMap<std::string, LimiterSettings> limiterSettings;
    void Describe(Fields& f);
    void ApplySettingsTo(const Ref<contracts::ILimiter>& limiter) const;
    int GetCurrentTimeout(int failCount) const;  // Returns seconds.
};

struct ThrottlingParameters {
    int maxOperationsPerFlush = 0;
    float flushWaitTimeWhenThrottling = 0;
    bool clearQueueOnConsecutivePartialRejects = true;
    int maxConsecutivePartialRejects = 3;
    void Describe(Fields& f);
};

struct EventTrigger {
    std::string eventName, reportName;
    int triggerValue = 0;
    void Describe(Fields& f);
};

struct SingularServiceParameters {
    int LevelPassedEventsLimit = 150, FirstSessionLevelTarget = 18;
    std::vector<int> LevelPassedOrIAPEventsLevels;
    bool EnableTrackedEvents = true;
    int StopSendingTrackedEventsAfter = 24;
    std::vector<EventTrigger> EventTriggers;
    void Describe(Fields& f);
    int GetTriggerValue(const std::string& eventName) const;             // -1: there is none
    std::string GetEventReportName(const std::string& eventName) const;  // The default is the event's own name.
};
ENUM(PermissionRequestPlacement, AfterVideoChestAd, AfterLevelComplete)

struct TrackingAuthorizationParameters {
    int maximumRequestTimes = 0;
    PermissionRequestPlacement requestPlacement = PermissionRequestPlacement::AfterVideoChestAd;
    int afterLevel = 0;
    bool showCloseButton = false, skipCustomPopup = false;
    void Describe(Fields& f);
};

}  // namespace game::parameters
