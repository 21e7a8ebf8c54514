/*
 * Lists the parameters that the configuration may set, and chooses the store address from them.
 * Describe first names the older keys that are still accepted, then the current fields in groups
 * that roughly follow the header. A field that is declared in the header but not listed here keeps
 * its default, whatever the configuration sends.
 */
#include "shared/parameters/GameParameterData.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "shared/parameters/BuildConfig.h"

namespace game::parameters {

// A new parameter needs two changes: the field with its default in the header, and its name in one
// of these lists. The grouping is only for readers.
void GameParameterData::Describe(Fields& f) {
    STORED(ID, UseNewSpawnBatching, UseTimeSinceStartupTimeTracking);
    // Each of these four lines ties an older key to the field that now holds its value, so data
    // that still uses the Bomb names reaches the Gusk fields. The fields are listed under their
    // current names as well.
    f.Former("boosterBombMediumSizeSupport", boosterGuskMediumSizeSupport);
    f.Former("boosterBombAllowSmallSizeFromMerge", boosterGuskAllowSmallSizeFromMerge);
    f.Former("boosterBombSizeBase", boosterGuskSizeBase);
    f.Former("AddedRadiusByBoosterBombSize", AddedRadiusByBoosterGuskSize);
    // The name of a field is also its key, so its spelling is part of the data format, as with
    // DynamicCameraSpawnOutOffScreenCriticalObjectModifer. Whoever renames a field should add a
    // Former line like those above, or values under the older key no longer arrive.
    STORED(boosterMinimumSize, boosterMergeSizeIncrease, boosterTriggerRadius, boosterGuskMediumSizeSupport,
           boosterGuskAllowSmallSizeFromMerge, boosterBeamThicknessBase, AddedThicknessByBoosterSize,
           boosterGuskSizeBase, AddedRadiusByBoosterGuskSize, BoosterExplodeTargetAmountConfig, BrandedSpellData,
           ClearEventsCacheAtStart, ClearOffersCacheAtStart, DynamicCameraSpawnOutOffScreenModifier,
           DynamicCameraSpawnOutOffScreenCriticalObjectModifer, ChargedBoosterConfig, EnableChinaMode);
    STORED(AdsCrashProtectionDurationMins, GeneralWinStreakProtectionDurationMins,
           GeneralWinStreakProtectionLevelRangeMin, GeneralWinStreakProtectionLevelRangeMax,
           MovesQualityMinMovesThreshold, MovesQualityMaxBadMovesThreshold, PurchaseProtectionEnabled,
           CoinShopConfirmPurchase, CoinShopPurchaseLimit, CoinShopMinimumPrice, ClearFirstTryEventMovesLimit,
           disableChainUnlinkFix, lockDynamicActivationLeewayEnabled, enableNewWater, moveQualityTracking,
           superBombMoveCountCooldownSeconds, superBombCanResetMoveCountDuringSession,
           superBombForeshadowingThresholdLevels, SwapPhysicsMaterial, CollectionQueueCameraPositionLeewayDispenser,
           CollectionQueueCameraPositionLeewayLock, breakDownBigItemsWhenSceneClearing);
    // Entries such as dailyRewardsSettings, passLevelRewards and passDiscount are references
    // without a default object in the header. Code that uses them must expect null when the
    // configuration does not send them.
    STORED(dailyRewardsSettings, DirectIAPRequiredSagaLevel, FastSpringDirectIAPPopupBonusAmount,
           nimbraPeakCrownEnabled, nimbraPeakSpecialLevels, nimbraPeakRandomLevelStartLimit, specialItemBasePercentage,
           HelpShiftKeyTowerOfFortune, TowerOfFortuneAutoPopupMaxPerSession, passLevelRewards, passDiscount,
           firstTryBonusEnabled, passTokenConversionsValues, tokenRewardsIconThresholds, ShowLevelLockedBadge,
           ShowMetaBackgroundLockedState, ShowMetaBackgroundTooltips, KiteFestivalReminderSettings,
           FacebookPromptFirstLevel, FacebookPromptLevelCooldown, FacebookPromptMaxTimes, FacebookUrl, FacebookUrliOS,
           FacebookUrlAndroid, FacebookUrlBrowser, FirebaseServiceEnabled, FlashRaceRerunVideoRewardPlacement);
    // MaxTotalDownloadSizeMb and MaxTotalDownloadAttempts stand between these fields in the header
    // but are left out here on purpose. Adding them would let the configuration raise the limits
    // on the player's data use.
    STORED(GdprConsentDialog, GdprConsentPlacement, GdprConsentSkipATTCheck, TCFSkipATTCheck, AgeCheckEnabled,
           CombineAgeCheckWithTos, RespectFEVs, TcfConsentDialogEnabled, GooglePlayGameStatsEnabled,
           PlayerSafetyEnabled, HapticFeedback, HelpshiftNewPlayer, HelpshiftEarlySpender, HelpshiftBigSpender,
           HelpshiftEnableContactUs);
    // LevelStuckPreventionConfig and levelRescuableHelperForce are held by value, so they exist
    // even if nothing is sent, while limiterParameters is a reference. The default of
    // secondsToLifeRefill, 1200, is 20 minutes, so five lives refilled one after another take 100
    // minutes.
    STORED(ShowNewTutorialFlow, showInterstitialAfterLevel, IntroCutsceneSagaLevel, startingInventoryItems,
           leaderboardServerUrl, paintSpinnerUpdateEnabled, magicSpinnerUpdateEnabled, enableLevelCompletionMetrics,
           LevelSummaryCacheThrottleMoves, LevelStuckPreventionConfig, levelRescuableHelperForce,
           leaguesEventForceDisable, limiterParameters, secondsToLifeRefill, maxLives, useManageRuleRecommendations,
           levelHistoryStart, levelHistoryEnd, levelRecommendationStart, levelRecommendationEnd,
           levelRecommendationLabel, MemoryManagerEnabled, MinVersionNumber, MinVersionNumberSoft,
           SoftUpdateShowCountMax, OfferWiggleChance);
    // levelEndEventPopupPriorityTimeLeftMinutes is in minutes, and its default of 1440 is one day.
    STORED(safetyNetAdChances, outOfMovesPlacement, extraMovesAmount, extraMovesPurchaseAmount, extraMovesPrice,
           extraMovesAdMaxCount, clearEventStateScoreOnQuitMoveLimit, levelEndEventPopupPriorityTimeLeftMinutes,
           MultiTokenLossAversionEnabled, lossAversionIgnoredEvents, showEventPassOfferOnFailScreen,
           ScrollingOffersParameters, OutOfMovesProgressionParameters, disableOutOfCoinsPopup,
           chargedBoosterHideFromMeta);
    // RatingPromptSagaLevel is a string that holds a JSON list, so it passes through here as plain
    // text. A malformed list is not noticed until something parses it.
    STORED(playerXpFromLevelComplete, playerLevelCap, playerXpThresholds, sendPopupAnalytics,
           portfolioPromoMinSagaLevel, portfolioPromoNewPlayerFlowMinSagaLevel, PositiveMessagingEnabled,
           PositiveMessagingSmallThreshold, PositiveMessagingMediumThreshold, PositiveMessagingBigThreshold,
           PowerUpsUnlockLevels, PowerUpsOrder, PowerupAdvice, EnablePreLevelBoosterPurchasing,
           UnlockPreLevelBoosterAtSagaLevel, PreLevelBoosterLevels, WinStreakBoosterLevels, PreLevelBoosterAdvice,
           PreLevelBoosterAdButton, PreLevelBoosterAdButtonSagaUnlock, PreLevelBoosterAdButtonWeights,
           PreLevelVideoRewardPlacement, ingameProducts, PushNotificationsEnabled, UseNewSeasonPassVIPFlow,
           RatingPromptSagaLevel);
    // HalvexInShopEnabled is on by default and HalvexEnabled is off, so a configuration that sends
    // only HalvexEnabled as true leaves both on.
    STORED(HalvexEnabled, HalvexEnabledSagaLevel, HalvexInShopEnabled, HalvexMetaBadgeVisibilityHardCurrencyLimit,
           HalvexUrl);
    // SignInPromptSagaLevel is JSON text too, like RatingPromptSagaLevel. Pauses here are in
    // seconds, some with fractions: 600 before a new login is ten minutes, and 0.015 between
    // spawns is 15 milliseconds.
    STORED(ReloginAfterPausedForSeconds, levelHistorySize, spawnBatchSingleObjectCoolDownSizeLimit,
           spawnBatchSingleObjectCoolDown, spawnOutOfBoundsObjectCoolDown, spawnSingleObjectOutOfBoundsCoolDown,
           SeasonalSkinActive, SeasonalSkinDownload, SeasonalCoreSkinActive, SeasonalCoreSkinDownload,
           ServicesPaymentActForced, ServicesPaymentActForcedDisabled, serverUrl, SignInPromptSagaLevel,
           SingularServiceEnabled, SingularParameters, storeUrlApple, storeUrlGoogle, storeUrlAmazon, UseNewShop,
           UseGridInShop, SuggestionBeforeShowSeconds, SuggestionPauseSeconds);
    // Units differ within this group: the join cooldown and the interval for requesting lives are
    // in minutes, 1440 being a day, but the chat timeouts are in seconds.
    STORED(TeamRequiredSagaLevel, TeamCreateCost, TeamJoinReward, teamJoinCooldownMinutes, teamLivesRequestIntervalMins,
           teamLivesDonateReward, MaxInboxMessages, MaxTeamRaceJoins, teamChatServerUrl, teamChatMessageLimit,
           teamChatMessageLimitTimeout, teamChatMessageSpamTimeout, tapToContinue, OrbRoomAssetBundle,
           NimbraPassPopupUsePartnershipTitle, NimbraPassBannerUsePartnershipTitle);
    // netRequestsMonitoringIntervalMS is in milliseconds, so its default of 10000 is ten seconds.
    STORED(throttlingParameters, requestsPerIntervalThreshold, operationsPerIntervalThreshold,
           maxPacketSizePerIntervalBytes, netRequestsMonitoringIntervalMS, trackingAuthorizationParameters,
           tutorialLabelVisualsEnabled, LoadingTutorials, forceDisableCallsToAttributionService,
           wagerMomentsAudioEnabled, videoRewardChestPlacement, videoRewardChestMinSagaLevel, useWinStreakCounter,
           winStreakHatchlingsOverrideExplosionSize, winStreakHatchlingsExplosionParticleIndex,
           WinStreakBasedDifficulty, WinStreakVersion2Config, DevicePerformanceConfig, disabledNetworkLoginProviders);
}

// The comparison ignores case, so "Amazon" and "amazon" give the same address, and any other
// channel gets storeUrlGoogle. storeUrlApple is never chosen here. The result refers to a field of
// this object, so it must not outlive it, and it is empty until the configuration sends an
// address.
const std::string& GameParameterData::StoreUrlForActivePlatform() const {
    return EqualsIgnoreCase(BuildConfig::DistributionChannel, "amazon") ? storeUrlAmazon : storeUrlGoogle;
}

}  // namespace game::parameters
