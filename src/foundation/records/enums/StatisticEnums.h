// Enumerations for statistics and level summaries.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(SummaryTrigger, Undefined, LevelCompleted, LevelFailed, ExitWithLevelFailure, ExitEarly, AppLostFocus,
     AppGainedFocus, AppPaused, AppUnpaused, MoveUsed)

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
