// What a level of each game mode may use and what it touches.
#pragma once
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/LossAversionEnums.h"

namespace game::records {

ENUM(LevelHistoryScope, Shared, Isolated)  // Tells whether attempts count in the common history.
ENUM(MoveCountSource, None, StreakBasedDifficulty, ExpertModeDailyCurve)
ENUM(LossAversionScope, All, OwnModeOnly)
ENUM(LevelTransitionStyle, Matchables, Clouds)

struct GameModeRules {
    LevelType Mode;
    std::string AnalyticsName;
    bool PreLevelBoostersAllowed, InLevelPowerUpsAllowed, AdMovesAllowed;
    bool SuperBombUsable, SuperBombLostOnFail, WinStreakUsable, WinStreakLostOnFail;
    bool AffectsSagaProgress, AffectsOtherEvents, SpawnsEventTokens;
    records::LevelHistoryScope LevelHistoryScope;
    records::MoveCountSource MoveCountSource;
    bool DynamicDifficultyModifiersAllowed;
    records::LossAversionScope LossAversionScope;
    LossAversionState OwnLossAversionState;
    bool OutOfMovesCloseIsGiveUp, RetryOfferedAfterFail, ConsumesLife;
    records::LevelTransitionStyle LevelTransitionStyle;

    GameModeRules WithAllowances(bool preLevelBoosters, bool inLevelPowerUps, bool adMoves) const;
    GameModeRules WithStreaks(bool superBomb, bool winStreak) const;  // A streak that can be used can also be lost.
};

struct GameModeRulesTable {
    static inline const std::string EditorAnalyticsName = "editor", SagaAnalyticsName = "saga",
                                    NimbraPeakAnalyticsName = "nimbra_peak",
                                    ExpertModeAnalyticsName = "daily_challenge";
    static const GameModeRules& For(LevelType mode);  // An unknown mode is logged and gets the saga's.
};

}  // namespace game::records
