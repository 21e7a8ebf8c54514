#include "foundation/records/GameModes.h"

#include "engine/core/Game.h"

namespace game::records {

GameModeRules GameModeRules::WithAllowances(bool preLevelBoosters, bool inLevelPowerUps, bool adMoves) const {
    auto rules = *this;
    rules.PreLevelBoostersAllowed = preLevelBoosters;
    rules.InLevelPowerUpsAllowed = inLevelPowerUps;
    rules.AdMovesAllowed = adMoves;
    return rules;
}

GameModeRules GameModeRules::WithStreaks(bool superBomb, bool winStreak) const {
    auto rules = *this;
    rules.SuperBombUsable = rules.SuperBombLostOnFail = superBomb;
    rules.WinStreakUsable = rules.WinStreakLostOnFail = winStreak;
    return rules;
}

static GameModeRules SagaRules() {
    return {.Mode = LevelType::Saga,
            .AnalyticsName = GameModeRulesTable::SagaAnalyticsName,
            .PreLevelBoostersAllowed = true,
            .InLevelPowerUpsAllowed = true,
            .AdMovesAllowed = true,
            .SuperBombUsable = true,
            .SuperBombLostOnFail = true,
            .WinStreakUsable = true,
            .WinStreakLostOnFail = true,
            .AffectsSagaProgress = true,
            .AffectsOtherEvents = true,
            .SpawnsEventTokens = true,
            .LevelHistoryScope = LevelHistoryScope::Shared,
            .MoveCountSource = MoveCountSource::StreakBasedDifficulty,
            .DynamicDifficultyModifiersAllowed = true,
            .LossAversionScope = LossAversionScope::All,
            .OwnLossAversionState = LossAversionState::None,
            .OutOfMovesCloseIsGiveUp = false,
            .RetryOfferedAfterFail = true,
            .ConsumesLife = true,
            .LevelTransitionStyle = LevelTransitionStyle::Matchables};
}

static GameModeRules NimbraPeakRules() {
    auto rules = SagaRules();
    rules.Mode = LevelType::NimbraPeak;
    rules.AnalyticsName = GameModeRulesTable::NimbraPeakAnalyticsName;
    rules.AffectsSagaProgress = false;
    return rules;
}

static GameModeRules EditorRules() {
    auto rules = SagaRules();
    rules.Mode = LevelType::EditorMode;
    rules.AnalyticsName = GameModeRulesTable::EditorAnalyticsName;
    rules.SuperBombLostOnFail = rules.WinStreakLostOnFail = false;
    rules.AffectsSagaProgress = rules.SpawnsEventTokens = false;
    rules.LevelHistoryScope = LevelHistoryScope::Isolated;
    rules.MoveCountSource = MoveCountSource::None;
    return rules;
}

static GameModeRules ExpertModeRules() {
    return {.Mode = LevelType::ExpertMode,
            .AnalyticsName = GameModeRulesTable::ExpertModeAnalyticsName,
            .PreLevelBoostersAllowed = false,
            .InLevelPowerUpsAllowed = false,
            .AdMovesAllowed = false,
            .SuperBombUsable = false,
            .SuperBombLostOnFail = false,
            .WinStreakUsable = false,
            .WinStreakLostOnFail = false,
            .AffectsSagaProgress = false,
            .AffectsOtherEvents = false,
            .SpawnsEventTokens = false,
            .LevelHistoryScope = LevelHistoryScope::Isolated,
            .MoveCountSource = MoveCountSource::ExpertModeDailyCurve,
            .DynamicDifficultyModifiersAllowed = false,
            .LossAversionScope = LossAversionScope::OwnModeOnly,
            .OwnLossAversionState = LossAversionState::ExpertMode,
            .OutOfMovesCloseIsGiveUp = true,
            .RetryOfferedAfterFail = false,
            .ConsumesLife = false,
            .LevelTransitionStyle = LevelTransitionStyle::Clouds};
}

const GameModeRules& GameModeRulesTable::For(LevelType mode) {
    static const GameModeRules SAGA = SagaRules(), NIMBRA_PEAK = NimbraPeakRules(), EDITOR = EditorRules(),
                               EXPERT = ExpertModeRules();
    switch (mode) {
        case LevelType::EditorMode: return EDITOR;
        case LevelType::Saga: return SAGA;
        case LevelType::NimbraPeak: return NIMBRA_PEAK;
        case LevelType::ExpertMode: return EXPERT;
    }
    LogError("GameModeRulesTable has no rules for " + ToString(mode) + ".");
    return SAGA;
}

}  // namespace game::records
