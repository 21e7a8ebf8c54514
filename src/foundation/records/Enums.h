// The enumerations that all parts of the game share. Their names and numbers stand in stored data, on the wire and in
// analytics, and are spelled as they must stay.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

// Gives the shared enumerations their names and numbers. A value without a number is one more than
// the value before it, and the first is 0, so inserting or reordering changes the numbers that
// follow; new values belong at the end of a list or group. Some lists start below zero to line up
// with others: AudioBoosterType counts from -7, so None is -1 and Rusk is 0, as in BirdType. In
// BlastFlag the numbers work as bits: FourWay is 3, which is Horizontal 1 with Vertical 2, and
// Circle is 4. StatType leaves gaps between its groups for growth.
ENUM(AddLifeUpdateMode, None, Immediate, WaitForFloating)
ENUM(AlbumAction, ExchangeStars, OpenAlbum, OpenSet, OpenSnap, OpenBigRewardChest)
ENUM(AlbumLocation, InSetView, InSetName, InBigRewardChest)
ENUM(AudioBoosterType, ShootingStar = -7, Shuffle, Slingshot, Spell, Winstreak, SuperBomb, None, Rusk, Quillo, Gusk)
ENUM(AudioGameplayTrigger, Custom = -1, Animated, Damaged, Destroyed, Healed, Collision)
ENUM(AudioMusicContext, None, Meta, Core, Victory, OutOfMoves)
ENUM(AudioWorldContext, View, Meta, Core)
ENUM(AvatarFrameType, Default, Leagues)
ENUM(BirdType, None = -1, Rusk, Quillo, Gusk)
ENUM(BlastFlag, None, Horizontal, Vertical, FourWay, Circle)
FLAGS(BlastFlag)
ENUM(BoosterActionType, None = -1, Appear, Merge, Fuze, Attack)
ENUM(BoosterActivationType, UserActivated, ChainReaction)
ENUM(BoosterFormType, Matched, Fused, WinStreak, PreLevel, Unfrozen, PrePlaced)
ENUM(BoosterType, Rusk, MediumRusk, BigRusk, Quillo, MediumQuillo, BigQuillo, Gusk, MediumGusk, BigGusk, Hatchling)
ENUM(ButtonState, Disabled = -1, Locked, ShowMore, ShowCount, Selected, Unlimited)
ENUM(ClientOperationResult, Unknown, Succeed, Fail)
ENUM(ContentState, Loading, Ready, Error)
ENUM(CoreEvents, LoadCurrentSagaLevel)
ENUM(DifficultyLabelType, Normal, Hard, VeryHard, Tutorial)
ENUM(DifficultySkinTarget, InGameUI = 1, PowerupButtons)
ENUM(EnvelopeTier, Common, Uncommon, Rare, Epic, Legendary)
ENUM(EventBannerLocation, PlayPopup, LevelFail, LevelComplete, LevelGoals, LossAversion)
ENUM(GoalType, Rescue, Collect, Reward)
ENUM(HapticEffect, Selection, Light, Medium, Heavy, Rigid)
ENUM(HorizontalScrollDirection, Left, Right)
ENUM(ItemType, Currency, PowerUp, Progress, ChestToken, Avatar, PreLevelBooster, Timed, EventItem, Orb, Envelope)
ENUM(LeaguesEventState, Active, MaintenanceWithTimer, MaintenanceWithoutTimer, OldLeaderboardState, Ended,
     TutorialState, LockedState, EventJoinFlowState, EventWaitForJoinState, EventForceJoinState)
ENUM(LevelContentType, None = -1, BuiltIn, OsprinAssets)
ENUM(LevelType, EditorMode, Saga, NimbraPeak, ExpertMode)
ENUM(LossAversionPlayerAction, Open, Close, ExtraMovesPurchase, ExtraMovesVideo, PurchasedScrollingOffer)
ENUM(LossAversionState, None, OutOfMoves, ExitLevel, Wager, FirstAttempt, EventReward, EventProgress, End, NimbraHeist,
     Jigsaw, KiteFestival, GusksBallet, WinStreakRefreshed, Photoshoot, ReverOzuz, SuperBomb, Milestone,
     HatchlingHideaway, FlockRush, ZodidozUvovo, MultiToken, FlowerCoop, NimbraPass, ExpertMode)
ENUM(MedalTypes, gold, silver, bronze)
ENUM(MessageType, None = -1, Generic, Welcome, WelcomeBack, ServerError, FacebookLike, DoublerGift, Custom = 100)
ENUM(MoveEventSource, None, Purchase, VideoAd, Offer)
ENUM(MoveEventType, Total, Add, Remove, DynamicMoves, PlusMovesBlock)
ENUM(MoveQualityEvent, BirdCreated, BoosterActivated, DestroyableDamaged, GoalCollectorProgressed)
ENUM(NimbraAlbumChestTier, Bronze, Silver, Gold)
ENUM(OfferType, Small_2, Medium_3, Big_4, Common_1, Free_0, All_5, All_Dummy)
ENUM(PlayerResponseStatus, NA, Ok, Error, PartialReject, Invalid)
ENUM(PointerRotation, Up, Right, Down, Left)
ENUM(PreLevelBoosterID, Undefined, Booster1, Booster2, Booster3)
ENUM(ScoreSource, WinNormalLevel, WinHardLevel, WinExtremeLevel, UseBooster, UsePowerUp, MovesLeft, FirstTryWin)
ENUM(Screens, undefined, map, seamless_flow, failed_retry, pause_retry, completed = 100, failed, pause)
ENUM(SocialConnectPlacement, LoginFromMeta, LoginFromLevel)
ENUM(SocialConnectState, Disconnect, Connect, AccountKept, AccountChanged, DataLoaded, DataLoadingExit)
ENUM(SpawnDefinitionsAdjustType, Reset, SmallGroups, Grouped, Mixed)
ENUM(StoryBeatRevealMode, MaskReveal, StoriesList)
ENUM(StringComparisonType, Contains, StartsWith, EndsWith, Equals)
ENUM(SummaryTrigger, Undefined, LevelCompleted, LevelFailed, ExitWithLevelFailure, ExitEarly, AppLostFocus,
     AppGainedFocus, AppPaused, AppUnpaused, MoveUsed)
ENUM(SurveyPlacement, TransitionScreen, RewardClaim, SplashScreen)
ENUM(SyncStatus, Ok, Pending, Syncing, Failed)
ENUM(TransitionSource, Unknown, Meta, Retry, Quit, LevelComplete)
ENUM(TutorialType, BasicCoreGameplay, CoreMechanicTutorial, MetaFeature, PowerTutorial, Other)
ENUM(UnlockType, PlayerLevel)

// One in-level tutorial for each mechanic.
ENUM(TutorialTypeCore, CombineRusk, EscortEgg, PigBalloons, PigLockBall, NightmareCloud, MatchFourForRusk,
     CombineQuillo, PigLockKey, ChainedBalls, Rock, Jelly, Hummingbird, Glass, PaintJar, PaintSpinner, BirdProof,
     GlassWall, MagicMatchable, GlassBlock, BirdOnIce, Block2Hp, PigBell, MagicJar, MultiHPGlass, MultiHPRock, TNTBlock,
     TNTBlockGlass, TNTBlockChain, BirdProofChain, ObjectLockBlocks, ObjectDispenserBubbles, ObjectDispenserBlocks,
     Jawbreaker, Popcorn1, Popcorn2, MagicSpinner, PaintSpinnerNew, BreakableGroundBasic, BreakableGroundBuried,
     BreakableGroundHealth, Rope, RopeBirdProof, JellyHP, JellyRainbow, LargeMatchable, LargeMakingJar, FragilePigs,
     Wind, RewardCoin, JellyChain, RescueDuck, WaterBalloon, ColorlessWaterBalloon, WaterVault, Sponge, SpongeColorless,
     Pufferfish, GemBlock, PigBerry, RainbowLock, Honey, PlusMoves, KrindleBlock, Dandelion, JumboRock, JumboIce,
     JumboBush, KrindleTNT, KrindleRock, BrambleBird, Portals, Portals2, MagicCloud, FireSpirit, HolderClam, BoomClam,
     ShrinkingObjectBirdProof, PortalsBirdProof, KrindleBirdProof, Quilt, KrindleJelly, JumboJelly, RockHoneycomb,
     JellyHoneycomb, HoneycombHP, RockhiveHP, MegaBomb, PopcornBag, Beehive, JumboPaintJar, RockCandy, JumboMagicJar,
     BlastStopperClam)

// Statistics of the player and of a level, in groups by hundreds.
ENUM(StatType, LevelsCompleted, LivesSent, VideoAdsWatched, QuestsCompleted, TeamTrophiesWon, ChampionLeaguesWon,
     EventTokensSpent, FirstTryWins, Booster1SpawnedS = 100, Booster1SpawnedM, Booster1SpawnedL, Booster2SpawnedS,
     Booster2SpawnedM, Booster2SpawnedL, Booster3SpawnedS, Booster3SpawnedM, Booster3SpawnedL, Booster1BlownS = 150,
     Booster1BlownM, Booster1BlownL, Booster2BlownS, Booster2BlownM, Booster2BlownL, Booster3BlownS, Booster3BlownM,
     Booster3BlownL, BoostersBlown1 = 200, BoostersBlown2, BoostersBlown3, RocksDestroyed = 300, GlassDestroyed,
     LocksOpen, EventCollectableDestroyed0 = 350, EventCollectableDestroyed1, EventCollectableDestroyed2,
     EventCollectableDestroyed3, EventCollectableDestroyed4, GoalTarget1 = 400, GoalTarget2, GoalTarget3, GoalTarget4,
     GoalCollected1, GoalCollected2, GoalCollected3, GoalCollected4, PowerUp1Used, PowerUp2Used, PowerUp3Used,
     PowerUp4Used, BallCollected1 = 1000, BallCollected2, BallCollected3, BallCollected4, BallCollected5,
     BallCollected6, MatchesMade = 2000, Match2Count, Match3Count, Match4Count, Match5Count, Match6Count, Match7Count,
     Match8Count, Match9Count, Match10Count, MovesUsed, MovesAcquired, Plus5MovesAcquired, Plus3MovesAcquired,
     AttemptCount, AutoBalancerMoves, DynamicMovesAdded, MovesAddedCoins, MovesAddedAds, BonusMovesShown, MovesLeft,
     RewardCoins, MovesAddedMedallion, MovesAddedIAP, BoosterSequencesByType, CoinNuggetSpawned)

}  // namespace game::records
