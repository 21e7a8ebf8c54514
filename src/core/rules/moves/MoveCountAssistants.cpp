#include "core/rules/moves/MoveCountAssistants.h"

#include <charconv>

#include "core/level/facade/CoreManager.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/enums/LevelEnums.h"
#include "framework/data/ListExt.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/parameters/ParameterRecords.h"
#include "shared/services/LevelHelpers.h"

namespace game::rules {

using bases::ClientOperationManagerBase;
using level::LevelGoalsDataRuntime;
using parameters::MoveCountChangeByStreak;
using parameters::StreakBasedDifficulty;
using parameters::StreakBasedDifficultySetup;

// --- The remembered attempt

static std::optional<int64_t> ParseNumber(const std::string& text) {
    int64_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

MoveCountAssistant::MoveCountAssistant(const std::string& feature)
    : m_lastLevelKey("Last_Level_With_" + feature),
      m_lastSessionKey("Last_Session_With_" + feature),
      m_lastTimeKey("Last_Time_With_" + feature) {}

bool MoveCountAssistant::IsEditorLevel() const {
    return m_coreManager->CurrentLevelType() == records::LevelType::EditorMode;
}

bool MoveCountAssistant::IsPeakMode() const {
    return m_gameModeService->ActiveMode() == records::LevelType::NimbraPeak;
}

std::string MoveCountAssistant::GetLevelNumberString() const {
    return IsPeakMode() ? std::to_string(m_nimbraPeakManager->CurrentEventLevelCount()) + "!"
                        : std::to_string(m_inventory->GetCurrentLevel());
}

bool MoveCountAssistant::IsNewLevel() const { return m_userData->GetString(m_lastLevelKey) != GetLevelNumberString(); }

bool MoveCountAssistant::IsSameSession() const {
    return ParseNumber(m_userData->GetString(m_lastSessionKey)) == m_osprinServices->SessionCount();
}

bool MoveCountAssistant::IsCooldownActive(int cooldownSeconds) const {
    auto last = ParseNumber(m_userData->GetString(m_lastTimeKey));
    return last && *last > ClientOperationManagerBase::ServerUtcTime() - int64_t{cooldownSeconds} * 1000;
}

void MoveCountAssistant::StoreAttempt() {
    m_userData->Set(m_lastLevelKey, GetLevelNumberString());
    m_userData->Set(m_lastTimeKey, ClientOperationManagerBase::ServerUtcTime());
    StoreSession();
}

void MoveCountAssistant::StoreSession() { m_userData->Set(m_lastSessionKey, m_osprinServices->SessionCount()); }

bool MoveCountAssistant::HasAttempt() const {
    return std::ranges::none_of(std::array{m_lastLevelKey, m_lastTimeKey, m_lastSessionKey},
                                [&](auto& key) { return m_userData->GetString(key).empty(); });
}

void MoveCountAssistant::ClearAttempt() {
    for (auto& key : {m_lastLevelKey, m_lastTimeKey, m_lastSessionKey}) m_userData->Delete(key);
}

// --- The super bomb

void LevelGoalsSuperBombMoveCountAssistant::OnLevelGoalsInit(const Ref<LevelGoalsDataRuntime>& currentGoals,
                                                             bool superBombActive) {
    int moves = currentGoals->SuperBombMovesAmount();
    if (moves < 1 || !m_gameModeService->Rules().SuperBombUsable) return;
    if (superBombActive) {
        currentGoals->SetMovesAmount(moves);
        return StoreAttempt();
    }
    if (IsEditorLevel() || IsNewLevel()) return;
    auto parameters = m_gameParameters->Data();
    if (!parameters->superBombCanResetMoveCountDuringSession && IsSameSession())
        return currentGoals->SetMovesAmount(moves);
    int cooldown = parameters->superBombMoveCountCooldownSeconds;
    if (!IsCooldownActive(cooldown > 0 ? cooldown : DefaultMoveOverrideCooldown)) return;
    currentGoals->SetMovesAmount(moves);
    StoreSession();
}

// --- Streaks of wins and losses

void LevelGoalsWinStreakMoveCountAssistant::OnLevelGoalsInit(const Ref<LevelGoalsDataRuntime>& currentGoals) {
    ResetAnalyticsValues();
    auto config = m_gameParameters->Data()->WinStreakBasedDifficulty;
    if (!config || !config->Enabled || IsEditorLevel() || !m_gameModeService->Rules().WinStreakUsable) return;
    auto* setup = GetApplicableSetup(*config);
    if (!setup) return;
    int before = currentGoals->MovesAmount();
    int raw = m_moveCountChangeRaw = GetRawChangeForStreak(*setup, ChooseStreak(*config), before);
    int change = raw < 0 ? std::max(raw, -config->MaxMoveCountDecrease) : std::min(raw, config->MaxMoveCountIncrease);
    if (raw == 0 || change == 0) return;
    currentGoals->SetMovesAmount(std::max({before + change, config->MinMoves, 1}));
    m_moveCountChangeActual = currentGoals->MovesAmount() - before;
}

const StreakBasedDifficultySetup* LevelGoalsWinStreakMoveCountAssistant::GetApplicableSetup(
    const StreakBasedDifficulty& config) const {
    if (IsPeakMode())
        return config.NimbraPeakSetup && config.NimbraPeakSetup->Enabled ? config.NimbraPeakSetup.Get() : nullptr;
    int level = std::max(m_inventory->GetCurrentLevel(), 0);
    for (auto& range : config.RangeSetups)
        if (range.Enabled && level >= range.MinSagaLevel && (range.MaxSagaLevel < 1 || level <= range.MaxSagaLevel))
            return &range;
    return nullptr;
}

bool LevelGoalsWinStreakMoveCountAssistant::ShouldUsePastStreak(const StreakBasedDifficulty& config) const {
    return !IsNewLevel() && ((!config.CanResetMoveCountDuringSession && IsSameSession()) ||
                             IsCooldownActive(config.MoveCountCooldownSeconds));
}

// A negative streak counts failed attempts.
int LevelGoalsWinStreakMoveCountAssistant::ChooseStreak(const StreakBasedDifficulty& config) {
    auto history = m_playerStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared);
    int streak = std::max(m_winStreakManager->GetStreak(/*limitToEventBoosterAmount=*/false),
                          history->LevelsCompletedConsecutive);
    if (streak > 0) {
        StoreAttempt();
        m_userData->Set(LastStreakKey, streak);
        return streak;
    }
    m_cooldownActive = ShouldUsePastStreak(config);
    if (m_cooldownActive) return m_userData->GetInt(LastStreakKey);
    auto* last = history->Last();
    return last && !last->Completed ? -last->Attempts : streak;
}

static const MoveCountChangeByStreak* GetMoveCountChangeByStreak(int streak,
                                                                 const std::vector<MoveCountChangeByStreak>& entries) {
    const MoveCountChangeByStreak* best = nullptr;
    for (auto& entry : entries) {
        bool applies = entry.Streak >= 0 ? streak >= entry.Streak : streak <= entry.Streak;
        if (applies && (!best || std::abs(entry.Streak) > std::abs(best->Streak))) best = &entry;
    }
    return best;
}

static int NoChange(const std::string& reason) {
    LogError(reason + " No move count change will be applied.");
    return 0;
}

int LevelGoalsWinStreakMoveCountAssistant::GetRawChangeForStreak(const StreakBasedDifficultySetup& setup, int streak,
                                                                 int moves) const {
    static const std::vector<std::string> NAMES{"veryEasy", "easy",    "average",  "tough",
                                                "hard",     "extreme", "tutorial", "flextreme"};
    auto difficulty = m_coreManager->CurrentDifficulty();
    auto name = data::ListExt::At(NAMES, difficulty.value_or(-1));
    if (name.empty())
        return NoChange("Difficulty name not found for " + (difficulty ? std::to_string(*difficulty) : "") + ".");

    auto* overrides = setup.CategoryOverrideMoveCountChanges.Find(name);
    auto* overridden = overrides ? GetMoveCountChangeByStreak(streak, *overrides) : nullptr;
    auto* entry = overridden ? overridden : GetMoveCountChangeByStreak(streak, setup.DefaultMoveCountChanges);
    if (!entry) return 0;
    float raw = static_cast<float>(moves) * entry->MoveCountChangePercentage;
    if (!overridden && raw < 0) {
        auto& multipliers = setup.DifficultyBasedDecreaseMultipliers;
        if (multipliers.Empty()) return NoChange("Difficulty based decrease multipliers not defined.");
        if (!multipliers.Contains(name))
            return NoChange("Difficulty " + name + " not found in range setup difficulty multipliers.");
        raw *= multipliers.At(name);
    }
    return services::MoveCountUtils::RoundMoveCountChange(raw);
}

bool LevelGoalsWinStreakMoveCountAssistant::HasLastStreakData() const {
    return HasAttempt() && !m_userData->GetString(LastStreakKey).empty();
}

void LevelGoalsWinStreakMoveCountAssistant::ClearLastWinStreakMoveCountData() {
    ClearAttempt();
    m_userData->Delete(LastStreakKey);
}

void LevelGoalsWinStreakMoveCountAssistant::ResetAnalyticsValues() {
    m_moveCountChangeRaw = m_moveCountChangeActual = 0;
    m_cooldownActive = false;
}

void LevelGoalsWinStreakMoveCountAssistant::AppendWinStreakMoveCountInfo(contracts::Parameters& parameters) const {
    auto flag = [](bool on) { return on ? "True" : "False"; };
    auto config = m_gameParameters->Data()->WinStreakBasedDifficulty;
    parameters.TryAdd("streak_based_difficulty_enabled", config ? flag(config->Enabled) : "false");
    parameters.TryAdd("streak_moves_on_cooldown", flag(m_cooldownActive));
    parameters.TryAdd("streak_moves_change_actual", std::to_string(m_moveCountChangeActual));
    parameters.TryAdd("streak_moves_change_raw", std::to_string(m_moveCountChangeRaw));
}

// --- The expert mode

void LevelGoalsExpertModeMoveCountAssistant::OnLevelGoalsInit(const Ref<LevelGoalsDataRuntime>& currentGoals) {
    m_result = {};
    if (!currentGoals || m_gameModeService->Rules().MoveCountSource != records::MoveCountSource::ExpertModeDailyCurve)
        return;
    auto source = m_coreManager->ActiveLevelSource();
    float modification = source ? source->GetMovesModification() : 0;
    int before = currentGoals->MovesAmount(), moves = CalculateMoves(before, modification);
    m_result = {.Applied = true, .BaseMoves = before, .Modification = modification, .MovesChange = moves - before};
    currentGoals->SetMovesAmount(moves);
}

int LevelGoalsExpertModeMoveCountAssistant::CalculateMoves(int baseMoves, float modification) {
    // The product is taken in decimal digits: in binary, 0.7 of 10 moves would be 6.9999999 and lose a move.
    constexpr double SEVEN_DIGITS = 1e6;
    if (modification == 0 || !std::isfinite(modification)) return std::max(MinMoves, baseMoves);
    double scale = SEVEN_DIGITS * std::pow(10.0, -std::floor(std::log10(std::abs(double{modification}))));
    return std::max(MinMoves, ToInt(baseMoves + std::trunc(baseMoves * std::round(modification * scale) / scale)));
}

static void InstallMoveCountAssistants(Container& c) {
    c.Single<LevelGoalsSuperBombMoveCountAssistant>();
    c.Single<LevelGoalsWinStreakMoveCountAssistant>();
    c.Single<LevelGoalsExpertModeMoveCountAssistant>();
}

INSTALLER("CoreLevel", InstallMoveCountAssistants);

}  // namespace game::rules
