#include "shared/difficulty/CoreModifiers.h"

#include "engine/core/Game.h"
#include "shared/bases/ClientOperationManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::difficulty {

using contracts::ICoreManager;
using records::SpawnDefinitionsAdjustType;

static std::optional<float> FindAmount(const HelpAmounts& map, const std::string& difficultyName, int triggerAmount) {
    auto* values = CoreModifierBase::GetModifierForDifficulty(map, difficultyName);
    if (!values) return std::nullopt;
    return CoreModifierBase::GetChangeAmount(*values, triggerAmount);
}

void Targeting::Describe(Fields& f) {
    f("Priority", Priority)("DifficultyGroup", DifficultyGroup)("SuperBombLevelStartReq", SuperBombLevelStartReq);
    f("TimeDurationSeconds", TimeDurationSeconds)("LevelsDuration", LevelsDuration)("LevelWindowSize", LevelWindowSize);
    f("FailsToRelease", FailsToRelease)("FailWindowSize", FailWindowSize);
    f("MinSagaLevel", MinSagaLevel)("MaxSagaLevel", MaxSagaLevel);
    f("EventsToTrigger", EventsToTrigger)("EventsToRelease", EventsToRelease)("DifficultyModifier", DifficultyModifier);
    f("BoosterWidthModifier", BoosterWidthModifier)("BoosterGuskModifier", BoosterGuskModifier);
}

// --- What all kinds have in common.

void CoreModifierBase::Describe(Fields& f) {
    f("EnabledForSaga", EnabledForSaga)("EnabledForNimbraPeak", EnabledForNimbraPeak)("GroupName", GroupName);
    f("TriggerType", TriggerType)("Targeting", Targetings);
    f("LevelsCompleted", LevelsCompleted)("TriggerTime", TriggerTime)("CurrentTargeting", CurrentTargeting);
}

std::string CoreModifierBase::DifficultyName(std::optional<int> difficulty) {
    static constexpr std::array DifficultyTriggers = {"veryEasy", "easy",    "average",  "tough",
                                                      "hard",     "extreme", "tutorial", "flextreme"};
    auto index = static_cast<std::size_t>(difficulty.value_or(-1));
    return index < DifficultyTriggers.size() ? DifficultyTriggers[index] : "";
}

const std::vector<float>* CoreModifierBase::GetModifierForDifficulty(const HelpAmounts& map,
                                                                     const std::string& difficultyName) {
    for (auto& [name, values] : map)
        if (name == difficultyName || name == "all") return values.empty() ? nullptr : &values;
    return nullptr;
}

float CoreModifierBase::GetChangeAmount(const std::vector<float>& values, int failIndex) {
    return values.at(static_cast<std::size_t>(Clamp(failIndex, 0, static_cast<int>(values.size()) - 1)));
}

void CoreModifierBase::Initialize(int triggerAmount, const std::string& difficultyName, const Targeting& targeting) {
    auto amount = FindAmount(targeting.DifficultyModifier, difficultyName, triggerAmount);
    if (!amount) return;
    CurrentTargeting = targeting;
    m_currentModifierAmount = *amount;
}

float CoreModifierBase::GetHelpAmount(int triggerAmount, const std::string& difficultyName,
                                      const Targeting& targeting) const {
    return FindAmount(targeting.DifficultyModifier, difficultyName, triggerAmount).value_or(NO_HELP_AMOUNT);
}

bool CoreModifierBase::MatchDifficulty(const std::string& difficultyName, const Targeting& targeting) const {
    return GetModifierForDifficulty(targeting.DifficultyModifier, difficultyName);
}

bool CoreModifierBase::TriggerInLevel() const {
    using enum TriggerTypes;
    return TriggerType == PurchaseIAP || TriggerType == PurchasePlusMoves || TriggerType == MovesLeft;
}

bool CoreModifierBase::CountsOutOfMoves() const {
    return TriggerType == TriggerTypes::FirstAttemptOOMLess || TriggerType == TriggerTypes::FirstAttemptOOMMore;
}

bool CoreModifierBase::IsActive() const {
    return NoTimeOrLevelLimitation() || LevelsCompleted < LevelsDuration() || TimeLeft() > 0;
}

bool CoreModifierBase::IsExpired() const { return !IsActive() && LevelsCompleted >= LevelsDuration(); }

bool CoreModifierBase::NoTimeOrLevelLimitation() const { return LevelsDuration() < 1 && TimeDurationSeconds() < 1; }

int64_t CoreModifierBase::TimeLeft() const {
    if (TimeDurationSeconds() < 1) return 0;
    int64_t now = bases::ClientOperationManagerBase::ServerUtcTimeSeconds();
    return std::max<int64_t>(0, TriggerTime + TimeDurationSeconds() - now);
}

// --- More moves.

bool DynamicMovesModifier::Apply(ICoreManager& core) {
    if (!core.IsTevikLevelLoaded()) return false;
    if (TotalHelpAmount() == 0) return true;
    float share = std::max(TotalHelpAmount(), MinimumModifierValue);
    int change = ToInt(share * static_cast<float>(core.InitialMovesCount()));
    Signals::Send(contracts::MoveCountEvent{
        .Moves = change, .Type = records::MoveEventType::DynamicMoves, .InstantUpdateUI = true});
    core.SetReliefMovesAdded(change);
    return true;
}

// --- Bigger boosters.

void BoosterSizeModifier::Initialize(int triggerAmount, const std::string& difficultyName, const Targeting& targeting) {
    CurrentTargeting = targeting;
    if (!MatchDifficulty(difficultyName, targeting)) return;
    m_widthAmount = FindAmount(targeting.BoosterWidthModifier, difficultyName, triggerAmount).value_or(0);
    m_guskAmount = FindAmount(targeting.BoosterGuskModifier, difficultyName, triggerAmount).value_or(0);
}

float BoosterSizeModifier::GetHelpAmount(int triggerAmount, const std::string& difficultyName,
                                         const Targeting& targeting) const {
    if (!MatchDifficulty(difficultyName, targeting)) return NO_HELP_AMOUNT;
    return FindAmount(targeting.BoosterWidthModifier, difficultyName, triggerAmount).value_or(0) +
           FindAmount(targeting.BoosterGuskModifier, difficultyName, triggerAmount).value_or(0);
}

bool BoosterSizeModifier::MatchDifficulty(const std::string& difficultyName, const Targeting& targeting) const {
    return GetModifierForDifficulty(targeting.BoosterWidthModifier, difficultyName) ||
           GetModifierForDifficulty(targeting.BoosterGuskModifier, difficultyName);
}

bool BoosterSizeModifier::Apply(ICoreManager& core) {
    if (!core.IsTevikLevelLoaded()) return false;
    core.ApplyBoosterModifier(m_widthAmount, m_guskAmount);
    return true;
}

void BoosterSizeModifier::Reset(ICoreManager& core) {
    if (!core.IsTevikLevelLoaded() || !core.IsLevelRunning()) return;
    m_widthAmount = m_guskAmount = 0;
    core.ApplyBoosterModifier(0, 0);
}

// --- A kinder order of bubbles.

void DynamicSequencerModifier::Describe(Fields& f) {
    CoreModifierBase::Describe(f);
    f("ExtraLeftLimit", ExtraLeftLimit);
}

int DynamicSequencerModifier::SequencerType() const { return ToInt(std::max(0.0f, TotalHelpAmount())); }

bool DynamicSequencerModifier::Apply(ICoreManager& core) {
    auto type = static_cast<SpawnDefinitionsAdjustType>(SequencerType());
    bool isKnown = type >= SpawnDefinitionsAdjustType::SmallGroups && type <= SpawnDefinitionsAdjustType::Mixed;
    if (!isKnown || !core.HasTevikLevelInstance()) return false;
    core.AdjustSpawnDefinitions(type);
    return true;
}

void DynamicSequencerModifier::Reset(ICoreManager& core) {
    core.AdjustSpawnDefinitions(SpawnDefinitionsAdjustType::Reset);
}

bool DynamicSequencerModifier::MovesLeftValidate(bool tevikLevelLoaded, int initialMovesAmount, int leftAmount) const {
    if (!tevikLevelLoaded || initialMovesAmount < 1 || leftAmount < 1) return false;
    return TriggerType != TriggerTypes::MovesLeft ||
           ExtraLeftLimit >= std::ceil(100.0 * leftAmount / initialMovesAmount);
}

}  // namespace game::difficulty
