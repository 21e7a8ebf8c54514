// GameParameterData: the tunable numbers, switches and addresses of the whole game. A field's name is its key in the
// remote configuration; the defaults here hold for keys that it does not send, whatever the game shipped with.
#pragma once
#include "foundation/records/Items.h"
#include "foundation/records/Presentation.h"
#include "framework/runtime/Config.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::parameters {

struct GameParameterData : runtime::IConfigurable {
    std::string ID;
    bool UseNewSpawnBatching = true;
    bool UseTimeSinceStartupTimeTracking = true;

    // Boosters. Sizes are 0 small, 1 medium, 2 big.
    int boosterMinimumSize = 0;
    bool boosterMergeSizeIncrease = false;
    float boosterTriggerRadius = 0.2f;                // Two boosters merge within it.
    bool boosterGuskMediumSizeSupport = false;        // Without it, medium ones become big.
    bool boosterGuskAllowSmallSizeFromMerge = false;  // Without it, small ones become medium.
    float boosterBeamThicknessBase = 0;
    std::vector<float> AddedThicknessByBoosterSize;
    float boosterGuskSizeBase = 1.2f;
    std::vector<float> AddedRadiusByBoosterGuskSize;
    BoosterExplodeTargetAmount BoosterExplodeTargetAmountConfig;
    Ref<records::SpellData> BrandedSpellData;
    bool ClearEventsCacheAtStart = false, ClearOffersCacheAtStart = false;
    // Parts of the margin outside the view in which things still count as on the screen, with a dynamic camera.
    float DynamicCameraSpawnOutOffScreenModifier = 0.5f, DynamicCameraSpawnOutOffScreenCriticalObjectModifer = 1.7f;
    Ref<parameters::ChargedBoosterConfig> ChargedBoosterConfig;
    bool EnableChinaMode = false;

    // Win streaks, and what levels count.
    int AdsCrashProtectionDurationMins = 0, GeneralWinStreakProtectionDurationMins = 0;
    // Both ends are included.
    int GeneralWinStreakProtectionLevelRangeMin = 0, GeneralWinStreakProtectionLevelRangeMax = 0;
    int MovesQualityMinMovesThreshold = 10, MovesQualityMaxBadMovesThreshold = 5;
    bool PurchaseProtectionEnabled = false;
    int CoinShopConfirmPurchase = 0;  // 0: never asks, 1: at an event's first purchase, 2: at each
    int CoinShopPurchaseLimit = 0, CoinShopMinimumPrice = 0;
    int ClearFirstTryEventMovesLimit = 3;
    bool disableChainUnlinkFix = false, lockDynamicActivationLeewayEnabled = false, enableNewWater = false;
    bool moveQualityTracking = false;
    int superBombMoveCountCooldownSeconds = 0;
    bool superBombCanResetMoveCountDuringSession = false;
    int superBombForeshadowingThresholdLevels = 0;
    bool SwapPhysicsMaterial = false;
    float CollectionQueueCameraPositionLeewayDispenser = 1.75f, CollectionQueueCameraPositionLeewayLock = 1.75f;
    bool breakDownBigItemsWhenSceneClearing = false;

    // Events, passes and purchases.
    Ref<DailyRewardSettings> dailyRewardsSettings;
    int DirectIAPRequiredSagaLevel = 0, FastSpringDirectIAPPopupBonusAmount = 0;
    bool nimbraPeakCrownEnabled = false, nimbraPeakSpecialLevels = false;
    int nimbraPeakRandomLevelStartLimit = -1;    // -1: levels are never picked at random
    std::vector<int> specialItemBasePercentage;  // The index is the difficulty. A missing one counts as 0.
    std::string HelpShiftKeyTowerOfFortune;
    int TowerOfFortuneAutoPopupMaxPerSession = 3;
    Ref<PassLevelRewards> passLevelRewards;
    Ref<PassDiscount> passDiscount;
    bool firstTryBonusEnabled = false;
    std::vector<TokenConversionValues> passTokenConversionsValues;
    std::vector<int> tokenRewardsIconThresholds;  // From these amounts on, the larger icons are used.
    bool ShowLevelLockedBadge = false, ShowMetaBackgroundLockedState = false, ShowMetaBackgroundTooltips = false;
    Ref<EventBadgeReminderSettings> KiteFestivalReminderSettings;
    int FacebookPromptFirstLevel = 0, FacebookPromptLevelCooldown = 0, FacebookPromptMaxTimes = 0;
    std::string FacebookUrl;  // Only the number of the page.
    std::string FacebookUrliOS, FacebookUrlAndroid, FacebookUrlBrowser;
    bool FirebaseServiceEnabled = true;
    std::string FlashRaceRerunVideoRewardPlacement;

    // Consents and the player's safety.
    int GdprConsentDialog = 0;     // 0: none, 1: all four buttons, 2: without declining, 3: declining closes it
    int GdprConsentPlacement = 0;  // 0: at the start, 1: before the first rewarding video
    bool GdprConsentSkipATTCheck = false, TCFSkipATTCheck = false;
    bool AgeCheckEnabled = false, CombineAgeCheckWithTos = false;
    bool RespectFEVs = false, TcfConsentDialogEnabled = false;
    bool GooglePlayGameStatsEnabled = false;
    bool PlayerSafetyEnabled = true;
    // This and the next one protect the player's data plan, so no configuration changes them.
    int64_t MaxTotalDownloadSizeMb = 1024;
    int MaxTotalDownloadAttempts = 5;
    Ref<HapticFeedbackParameters> HapticFeedback;
    bool HelpshiftNewPlayer = false, HelpshiftEarlySpender = false, HelpshiftBigSpender = false;
    std::string HelpshiftEnableContactUs;

    // Levels and lives.
    bool ShowNewTutorialFlow = true;
    int showInterstitialAfterLevel = 5;  // Advertisements follow later ones.
    int IntroCutsceneSagaLevel = 0;      // It is shown after this level, with 0 never, with -1 at the first start.
    std::vector<records::InventoryItemStacked> startingInventoryItems;
    std::string leaderboardServerUrl;
    bool paintSpinnerUpdateEnabled = false, magicSpinnerUpdateEnabled = false;
    bool enableLevelCompletionMetrics = false;
    int LevelSummaryCacheThrottleMoves = -1;  // The moves between two writes. With -1, nothing is written.
    parameters::LevelStuckPreventionConfig LevelStuckPreventionConfig;
    RescuableHelperForceConfig levelRescuableHelperForce;
    bool leaguesEventForceDisable = false;
    Ref<LimiterParameters> limiterParameters;
    int secondsToLifeRefill = 1200;
    int maxLives = 5;
    bool useManageRuleRecommendations = true;
    int levelHistoryStart = 0, levelHistoryEnd = 0, levelRecommendationStart = 0, levelRecommendationEnd = 0;
    std::string levelRecommendationLabel;
    bool MemoryManagerEnabled = true;
    std::string MinVersionNumber = "1.0.0", MinVersionNumberSoft = "1.0.0";  // The second one may be put off.
    int SoftUpdateShowCountMax = 0;
    float OfferWiggleChance = 0;  // 1: always

    // No moves left.
    std::vector<float> safetyNetAdChances;  // In percent, by attempt. The last one stays.
    std::string outOfMovesPlacement;
    int extraMovesAmount = 3;          // A video gives them.
    int extraMovesPurchaseAmount = 5;  // Coins buy them.
    int extraMovesPrice = 10;
    int extraMovesAdMaxCount = 1;  // The limit for an attempt. A negative one means none.
    int clearEventStateScoreOnQuitMoveLimit = 3;
    int levelEndEventPopupPriorityTimeLeftMinutes = 1440;
    bool MultiTokenLossAversionEnabled = false;
    std::vector<std::string> lossAversionIgnoredEvents;
    bool showEventPassOfferOnFailScreen = true;
    Ref<parameters::ScrollingOffersParameters> ScrollingOffersParameters;
    Ref<parameters::OutOfMovesProgressionParameters> OutOfMovesProgressionParameters;
    bool disableOutOfCoinsPopup = false, chargedBoosterHideFromMeta = false;

    // The player's experience, messages, power-ups and boosters.
    int playerXpFromLevelComplete = 100, playerLevelCap = 100;
    std::vector<PlayerXpThreshold> playerXpThresholds;
    bool sendPopupAnalytics = false;
    int portfolioPromoMinSagaLevel = 0, portfolioPromoNewPlayerFlowMinSagaLevel = 0;
    bool PositiveMessagingEnabled = false;  // It praises large groups. Thresholds of 0 keep the scene's own.
    int PositiveMessagingSmallThreshold = 0, PositiveMessagingMediumThreshold = 0, PositiveMessagingBigThreshold = 0;
    std::vector<int> PowerUpsUnlockLevels;  // They have the order of the buttons.
    std::vector<int> PowerUpsOrder;         // 1 comet, 2 hammer, 3 shuffle, 4 charged booster
    Ref<PowerupAdviceParameters> PowerupAdvice;
    bool EnablePreLevelBoosterPurchasing = false;
    int UnlockPreLevelBoosterAtSagaLevel = 0;
    std::vector<int> PreLevelBoosterLevels, WinStreakBoosterLevels;  // The sizes of the three.
    Ref<PreLevelBoosterAdviceParameters> PreLevelBoosterAdvice;
    int PreLevelBoosterAdButton = 0;  // 0: none, 1: a booster that is shown, 2: a surprise
    int PreLevelBoosterAdButtonSagaUnlock = 0;
    std::vector<int> PreLevelBoosterAdButtonWeights;
    std::string PreLevelVideoRewardPlacement;
    std::vector<IngameProduct> ingameProducts;
    bool PushNotificationsEnabled = false, UseNewSeasonPassVIPFlow = false;
    std::string RatingPromptSagaLevel = "[]";  // A JSON list of levels.

    // The loyalty club.
    bool HalvexEnabled = false;
    int HalvexEnabledSagaLevel = 10;
    bool HalvexInShopEnabled = true;
    int HalvexMetaBadgeVisibilityHardCurrencyLimit = 0;
    std::string HalvexUrl = "https://club.example.com";

    int ReloginAfterPausedForSeconds = 600;
    int levelHistorySize = 20;
    // A pause comes after so many pieces. With 0, it comes after each, with -1 never.
    int spawnBatchSingleObjectCoolDownSizeLimit = 40;
    float spawnBatchSingleObjectCoolDown = 0.015f;  // In seconds, like the next two.
    float spawnOutOfBoundsObjectCoolDown = 0.015f, spawnSingleObjectOutOfBoundsCoolDown = 0.15f;
    std::string SeasonalSkinActive, SeasonalSkinDownload, SeasonalCoreSkinActive, SeasonalCoreSkinDownload;
    bool ServicesPaymentActForced = false, ServicesPaymentActForcedDisabled = false;
    std::string serverUrl;
    std::string SignInPromptSagaLevel = "[]";  // A JSON list of levels.
    bool SingularServiceEnabled = false;
    Ref<SingularServiceParameters> SingularParameters;
    std::string storeUrlApple, storeUrlGoogle, storeUrlAmazon;
    bool UseNewShop = true, UseGridInShop = true;
    float SuggestionBeforeShowSeconds = 4, SuggestionPauseSeconds = 10;

    // Teams and chat.
    int TeamRequiredSagaLevel = 22, TeamCreateCost = 150, TeamJoinReward = 150;
    int teamJoinCooldownMinutes = 1440, teamLivesRequestIntervalMins = 1440, teamLivesDonateReward = 1;
    int MaxInboxMessages = 10, MaxTeamRaceJoins = 2;
    std::string teamChatServerUrl;
    int teamChatMessageLimit = 3, teamChatMessageLimitTimeout = 5;  // So many messages are allowed in so many seconds.
    int teamChatMessageSpamTimeout = 5;  // Whoever sends more must be silent for these seconds.
    bool tapToContinue = false;
    std::string OrbRoomAssetBundle = "nimbrapass-orbroom";
    bool NimbraPassPopupUsePartnershipTitle = false, NimbraPassBannerUsePartnershipTitle = false;

    // The network.
    Ref<ThrottlingParameters> throttlingParameters;
    int requestsPerIntervalThreshold = 5, operationsPerIntervalThreshold = 32, maxPacketSizePerIntervalBytes = 8192;
    int netRequestsMonitoringIntervalMS = 10000;
    Ref<TrackingAuthorizationParameters> trackingAuthorizationParameters;
    bool tutorialLabelVisualsEnabled = false;
    std::vector<TransitionScreenTutorial> LoadingTutorials;
    bool forceDisableCallsToAttributionService = false, wagerMomentsAudioEnabled = false;
    std::string videoRewardChestPlacement;
    int videoRewardChestMinSagaLevel = 5;
    bool useWinStreakCounter = false;
    float winStreakHatchlingsOverrideExplosionSize = -1;  // It counts only if it is positive.
    int winStreakHatchlingsExplosionParticleIndex = 0;
    Ref<StreakBasedDifficulty> WinStreakBasedDifficulty;
    Ref<WinStreakV2Config> WinStreakVersion2Config;
    parameters::DevicePerformanceConfig DevicePerformanceConfig;
    std::vector<std::string> disabledNetworkLoginProviders;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { ID = newID; }

    bool UseAgeCheckCombinedWithTos() const { return AgeCheckEnabled && CombineAgeCheckWithTos; }

    const std::string& StoreUrlForActivePlatform() const;
};

}  // namespace game::parameters
