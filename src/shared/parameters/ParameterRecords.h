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

struct BoosterExplodeTargetAmount {  // whether an explosion has enough in its reach to be worth a wait
    bool enabled = true, loggingEnabled = true;
    int maxCheckAmount = 4, maxTargetAmount = 90;
    int delayInMillis = 450;
    void Describe(Fields& f);
};

ENUM(ChargedBoosterCollectingMethods, BoosterExplosion, Matching, MatchingAndBoosters)

struct ChargedBoosterConfig {
    bool enabled = false;
    bool useEventConfig = false;  // the live event says all that follows
    ChargedBoosterCollectingMethods collectingMethod = ChargedBoosterCollectingMethods::BoosterExplosion;
    bool persistBetweenLevels = false, launchWhenCharged = false;
    int maxCharges = 0;
    std::vector<int> chargesPerBoosterType, chargesPerPowerUpType, chargesPerMatchSize;
    std::vector<records::BoosterType> spawnedBoosters;  // by using it
    void Describe(Fields& f);
};

struct SelfNudgerSetup {  // pieces that free themselves
    bool Enabled = true;
    float SelfNudgeInterval = 1;  // seconds
    float SelfNudgeStrength = 5, MoveBasedNudgeStrength = 10;
    void Describe(Fields& f);
};

struct LevelStuckPreventionConfig {
    bool Enabled = true, Logging = false;
    float PushForce = 0.75f, PushForceMassFactor = 0.75f;
    float ReCheckOffScreenTime = 4;          // seconds
    int TotalStuckCheckSequenceCounter = 3;  // checks until a piece inside a wall enters anew
    bool ReSpawnIfStuckInWall = true;
    bool EnableTrappedHoleCheck = true;
    float TrappedHoleCheckDistance = 0.7f;
    bool SwapToNoFriction = true;
    int SwapToNoFrictionCounter = 3;  // pushes before
    bool TopScreenStuckCheck = true, PufferFishStuckPrevention = true;
    float HorizontalViewThreshold = 0, VerticalViewThreshold = -0.15f;
    float RespawnSlippedNonMatchableTime = 10;  // seconds
    float RespawnSlippedNonMatchableVerticalThreshold = 3;
    Ref<SelfNudgerSetup> SelfNudgerEgg, SelfNudgerDuck, SelfNudgerKey;  // null: these do not nudge themselves
    void Describe(Fields& f);
};

struct RescuableHelperForceConfig {  // what helps rescuables to their exit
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
    std::vector<MoveCountChangeByStreak> DefaultMoveCountChanges;  // of categories without their own
    OrderedMap<std::string, float> DifficultyBasedDecreaseMultipliers;
    void Describe(Fields& f);
};

struct StreakBasedDifficultyRangeSetup : StreakBasedDifficultySetup {
    int MinSagaLevel = 0, MaxSagaLevel = 0;
    void Describe(Fields& f);
};

struct StreakBasedDifficulty {  // the more wins in a row, the fewer moves
    bool Enabled = false;
    int MinMoves = 0;  // no level is left with fewer
    int MaxMoveCountDecrease = 0, MaxMoveCountIncrease = 0;
    int MoveCountCooldownSeconds = 0;
    bool CanResetMoveCountDuringSession = false;
    Ref<StreakBasedDifficultySetup> NimbraPeakSetup;
    std::vector<StreakBasedDifficultyRangeSetup> RangeSetups;  // of the saga
    void Describe(Fields& f);
};

struct WinStreakV2Config {
    float BeamThickness = 0, GuskExplosionSize = 0;
    void Describe(Fields& f);
};

// --- no moves left

struct OfferModifier {
    int priceIncrease = 0;  // coins
    std::vector<records::BoosterType> extraBoosters;
    void Describe(Fields& f);
};

struct ConsecutiveAttemptsProgressionConfig {  // more extra moves for those who fail a level again and again
    bool Enabled = false;
    int RequiredPlayerLevel = 0, RequiredSagaLevel = 0, RequiredFailureCount = 0;
    int IncreaseInExtraMovesPerAttempt = 0, MaximumExtraMoves = 0;
    void Describe(Fields& f);
};

struct ConsecutiveOomsProgressionConfig {  // a dearer and better offer each time that an attempt runs out of moves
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
    int dailyRewardsSagaLevel = 0;  // the first with them
    bool showReward = true;
    void Describe(Fields& f);
};

struct PassLevelRewards {  // tokens, by the level's difficulty
    int normal = 0, hard = 0, extreme = 0;
    void Describe(Fields& f);
};

struct PassDiscount {
    int eligibleForDiscountAfterStartTime = 0;  // since the pass began
    int discountAmount = 0;                     // percent
    bool oneTimeOnlyLabelEnabled = false;
    void Describe(Fields& f);

    bool IsFree() const { return discountAmount == 100; }
};

struct TokenConversionValues {  // how tokens left over become others
    std::string convertFromItemId, convertToItemId;
    int minConvertedAmount = 0, maxConvertedAmount = 0;
    float conversionRate = 0;
    void Describe(Fields& f);
};

struct PlayerXpThreshold {
    int fromLevel = 0, gainPerLevel = 0;
    void Describe(Fields& f);
};

struct IngameProduct {  // bought with what the player owns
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

struct TransitionScreenTutorial {  // the texts over the clouds, by the way that led into them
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
    bool LowTierEnabled = false;  // else weak devices count as medium ones
    bool ParticleOptimizationsEnabled = false, PhysicsOptimizationsEnabled = false;  // on weak devices
    void Describe(Fields& f);
};

struct LimiterSettings {
    int failThreshold = 0, resetTimeInSeconds = 0;
    void Describe(Fields& f);
};

struct LimiterParameters {
    std::vector<int> timeoutInSeconds;  // by the number of failures; empty: 30, 45, 60
    OrderedMap<std::string, LimiterSettings> limiterSettings;
    void Describe(Fields& f);
    void ApplySettingsTo(const Ref<contracts::ILimiter>& limiter) const;
    int GetCurrentTimeout(int failCount) const;  // seconds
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
    std::string GetEventReportName(const std::string& eventName) const;  // else the event's own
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
