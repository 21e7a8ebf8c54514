// The assistants that change the number of moves that a level starts with, each for one feature.
#pragma once
#include <string>

#include "engine/core/Ref.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::contracts {
class IWinStreakForCore;
}  // namespace game::contracts

namespace game::level {
class CoreManager;
class LevelGoalsDataRuntime;
}  // namespace game::level

namespace game::rules {

// Remembers an attempt in the player's user data, so that a retry can get the same number of moves.
class MoveCountAssistant : public Object {
public:
    bool IsNewLevel() const;
    std::string GetLevelNumberString() const;
    bool IsSameSession() const;
    bool IsCooldownActive(int cooldownSeconds) const;

protected:
    explicit MoveCountAssistant(const std::string& feature);

    bool IsEditorLevel() const;
    bool IsPeakMode() const;
    void StoreAttempt();
    void StoreSession();
    bool HasAttempt() const;
    void ClearAttempt();

    Inject<bases::UserDataBase> m_userData;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::IInventory> m_inventory;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreManager> m_coreManager;

private:
    const std::string m_lastLevelKey, m_lastSessionKey, m_lastTimeKey;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

class LevelGoalsSuperBombMoveCountAssistant : public MoveCountAssistant {
public:
    static constexpr int DefaultMoveOverrideCooldown = 600;  // This is in seconds.

    LevelGoalsSuperBombMoveCountAssistant() : MoveCountAssistant("Super_Bomb") {}

    void OnLevelGoalsInit(const Ref<level::LevelGoalsDataRuntime>& currentGoals, bool superBombActive);

    bool HasLastSuperBombData() const { return HasAttempt(); }

    void ClearLastSuperBombData() { ClearAttempt(); }
};

class LevelGoalsWinStreakMoveCountAssistant : public MoveCountAssistant {
public:
    static constexpr auto LastStreakKey = "Last_Streak_With_WinStreak_Moves";

    LevelGoalsWinStreakMoveCountAssistant() : MoveCountAssistant("WinStreak_Moves") {}

    void OnLevelGoalsInit(const Ref<level::LevelGoalsDataRuntime>& currentGoals);
    bool HasLastStreakData() const;
    void ClearLastWinStreakMoveCountData();
    void ResetAnalyticsValues();
    void AppendWinStreakMoveCountInfo(contracts::Parameters& parameters) const;

private:
    const parameters::StreakBasedDifficultySetup* GetApplicableSetup(
        const parameters::StreakBasedDifficulty& config) const;
    bool ShouldUsePastStreak(const parameters::StreakBasedDifficulty& config) const;
    int ChooseStreak(const parameters::StreakBasedDifficulty& config);
    int GetRawChangeForStreak(const parameters::StreakBasedDifficultySetup& setup, int streak, int moves) const;

    Inject<contracts::IWinStreakForCore> m_winStreakManager;
    Inject<contracts::IPlayerStatistics> m_playerStatistics;
    int m_moveCountChangeRaw = 0, m_moveCountChangeActual = 0;
    bool m_cooldownActive = false;
};

class LevelGoalsExpertModeMoveCountAssistant : public Object {
public:
    static constexpr int MinMoves = 1;

    struct Result {
        bool Applied = false;
        int BaseMoves = 0;
        float Modification = 0;
        int MovesChange = 0;
    };

    void OnLevelGoalsInit(const Ref<level::LevelGoalsDataRuntime>& currentGoals);

    const Result& LastResult() const { return m_result; }

    static int CalculateMoves(int baseMoves, float modification);

private:
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<level::CoreManager> m_coreManager;
    Result m_result;
};

}  // namespace game::rules
