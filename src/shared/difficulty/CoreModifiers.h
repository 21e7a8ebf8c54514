// Core modifiers help a struggling player with more moves, bigger boosters or a kinder order of bubbles.
// CoreModifiersManager decides when one is triggered.
#pragma once
#include "engine/core/Fields.h"
#include "shared/Forward.h"

namespace game::difficulty {

ENUM(CoreModifierTypes, DynamicMoves = 1, BoosterSize, DynamicSequencer)
ENUM(TriggerTypes, NewSession, FirstDailySession, NewAttempt, PurchaseIAP, PurchasePlusMoves, FirstAttemptOOMLess,
     FirstAttemptOOMMore, MovesLeft)

// Maps a difficulty name, or "all", to the help amounts by the number of failures on the current level.
using HelpAmounts = OrderedMap<std::string, std::vector<float>>;

// One entry of such a map, as a record of its own.
struct ModifierData {
    std::string DifficultyName;
    std::vector<float> Modifier;

    void Describe(Fields& f) { f("DifficultyName", DifficultyName)("Modifier", Modifier); }
};

// Says which players a modifier is for, how much it helps them and for how long.
struct Targeting {
    int Priority = 0;          // The lowest number is served.
    int DifficultyGroup = -1;  // Only reported to analytics.
    bool SuperBombLevelStartReq = false;
    int64_t TimeDurationSeconds = 0;
    int LevelsDuration = 0;
    int LevelWindowSize = 0;  // Events are summed over so many recent levels; 0 means the current level.
    int FailsToRelease = -1, FailWindowSize = -1;  // So many failed levels in this window disqualify the player.
    int MinSagaLevel = 0, MaxSagaLevel = 0;        // A bound below 1 is no bound.
    int EventsToTrigger = 1, EventsToRelease = -1;
    HelpAmounts DifficultyModifier, BoosterWidthModifier, BoosterGuskModifier;

    void Describe(Fields& f);
};

class CoreModifierBase {
public:
    static constexpr float NO_HELP_AMOUNT = -99;

    virtual ~CoreModifierBase() = default;
    virtual void Describe(Fields& f);

    virtual CoreModifierTypes ModifierType() const = 0;

    virtual float CurrentModifierAmount() const { return m_currentModifierAmount; }

    float TotalHelpAmount() const { return CurrentModifierAmount(); }

    virtual bool Apply(contracts::ICoreManager& core) = 0;  // Returns whether it took effect.
    virtual void Reset(contracts::ICoreManager& core) = 0;
    virtual void Initialize(int triggerAmount, const std::string& difficultyName, const Targeting& targeting);
    virtual float GetHelpAmount(int triggerAmount, const std::string& difficultyName, const Targeting& targeting) const;
    virtual bool MatchDifficulty(const std::string& difficultyName, const Targeting& targeting) const;

    std::string ClassName() const { return ToString(ModifierType()) + "Modifier"; }

    bool TriggerInLevel() const;
    bool CountsOutOfMoves() const;  // The other triggers count failures.
    bool IsActive() const;
    bool IsExpired() const;
    bool NoTimeOrLevelLimitation() const;
    int64_t TimeLeft() const;  // In seconds.

    int LevelsDuration() const { return CurrentTargeting ? CurrentTargeting->LevelsDuration : 0; }

    int EventsToTrigger() const { return CurrentTargeting ? CurrentTargeting->EventsToTrigger : -1; }

    int64_t TimeDurationSeconds() const { return CurrentTargeting ? CurrentTargeting->TimeDurationSeconds : -1; }

    // Returns the name of a level's difficulty number, or an empty text for an unknown number.
    static std::string DifficultyName(std::optional<int> difficulty);
    // Returns null when the map has no amounts for the difficulty.
    static const std::vector<float>* GetModifierForDifficulty(const HelpAmounts& map,
                                                              const std::string& difficultyName);
    // An index beyond the list uses the last value.
    static float GetChangeAmount(const std::vector<float>& values, int failIndex);

    bool EnabledForSaga = false, EnabledForNimbraPeak = false;
    std::string GroupName;  // At most one modifier of each group and kind is active.
    TriggerTypes TriggerType = TriggerTypes::NewSession;
    std::vector<Targeting> Targetings;

    // These are set when the modifier is triggered.
    int LevelsCompleted = 0;
    int64_t TriggerTime = 0;  // Server time, in seconds.
    std::optional<Targeting> CurrentTargeting;

private:
    float m_currentModifierAmount = 0;
};

// The amount is the share of the level's moves that is added.
class DynamicMovesModifier : public CoreModifierBase {
public:
    static constexpr float MinimumModifierValue = -0.3f;

    CoreModifierTypes ModifierType() const override { return CoreModifierTypes::DynamicMoves; }

    bool Apply(contracts::ICoreManager& core) override;

    void Reset(contracts::ICoreManager&) override {}
};

// It has two amounts: one widens the bands of blasts, the other enlarges round blasts.
class BoosterSizeModifier : public CoreModifierBase {
public:
    CoreModifierTypes ModifierType() const override { return CoreModifierTypes::BoosterSize; }

    float CurrentModifierAmount() const override { return m_widthAmount + m_guskAmount; }

    bool Apply(contracts::ICoreManager& core) override;
    void Reset(contracts::ICoreManager& core) override;
    void Initialize(int triggerAmount, const std::string& difficultyName, const Targeting& targeting) override;
    float GetHelpAmount(int triggerAmount, const std::string& difficultyName,
                        const Targeting& targeting) const override;
    bool MatchDifficulty(const std::string& difficultyName, const Targeting& targeting) const override;

    float CurrentHelpAmountWidth() const { return m_widthAmount; }

    float CurrentHelpAmountGusk() const { return m_guskAmount; }

private:
    float m_widthAmount = 0, m_guskAmount = 0;
};

// The whole part of the amount is a SpawnDefinitionsAdjustType.
class DynamicSequencerModifier : public CoreModifierBase {
public:
    void Describe(Fields& f) override;

    CoreModifierTypes ModifierType() const override { return CoreModifierTypes::DynamicSequencer; }

    bool Apply(contracts::ICoreManager& core) override;
    void Reset(contracts::ICoreManager& core) override;
    int SequencerType() const;
    bool MovesLeftValidate(bool tevikLevelLoaded, int initialMovesAmount, int leftAmount) const;

    int ExtraLeftLimit = 0;  // The MovesLeft trigger fires when at most this percentage of the moves is left.
};

}  // namespace game::difficulty
