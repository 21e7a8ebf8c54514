// The configuration of both kinds of dynamic difficulty. The remote configuration replaces what ships with the game.
#pragma once
#include "framework/runtime/Config.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/difficulty/CoreModifiers.h"

namespace game::difficulty {

struct CoreModifiersConfigData : runtime::IConfigurable, contracts::ICoreModifiersConfigData {
    std::string Id;
    bool FeatureEnabled = false;
    int FirstDailySessionHourTrigger = 0;  // From this local hour on, a session counts as the first of the day.
    OrderedMap<std::string, Ref<DynamicMovesModifier>> DynamicMovesModifiersPool;
    OrderedMap<std::string, Ref<BoosterSizeModifier>> BoosterSizeModifiersPool;
    OrderedMap<std::string, Ref<DynamicSequencerModifier>> DynamicSequencerModifiersPool;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { Id = newID; }

    std::vector<Ref<CoreModifierBase>> CoreModifiersList() const;  // The three pools, one after the other.
};

class CoreModifiersConfig : public runtime::ConfigContainerBase<CoreModifiersConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }
};

// One set of values of the legacy bonus.
struct DynamicDifficultyData {
    bool SkipOnLevelComplete = false;
    float MovesMultiplier = 0;  // The share of the level's moves that is added.
    float BonusBoosterWidth = 0, BonusGuskSize = 0;
    int FailAmountTrigger = 0;
    int LevelWindowSize = 0;  // Failures are summed over so many levels. It is also the cool-down after a bonus starts.
    int LevelsDuration = 0;
    int MaxLevel = 0;  // Below 1 there is no limit.

    void Describe(Fields& f);
};

ENUM(TriggerType, NewAttempt, NewLevel, NewSession)

struct DynamicDifficultyConfigData : runtime::IConfigurable, contracts::IDynamicMovesConfigData {
    std::string Id;
    bool FeatureEnabled = false, EnabledForSaga = false, EnabledForNimbraPeak = false;
    difficulty::TriggerType TriggerType = TriggerType::NewAttempt;
    std::optional<DynamicDifficultyData> BaseDynamicMoves, PremiumDynamicMoves;

    void Describe(Fields& f);

    void SetID(const std::string& newID) override { Id = newID; }
};

class LegacyDynamicDifficultyConfig : public runtime::ConfigContainerBase<DynamicDifficultyConfigData> {
public:
    runtime::IConfigurable& Configurable() override { return m_data; }

    std::optional<DynamicDifficultyData> GetDynamicMovesData(bool premium) const;  // Nothing while the feature is off.
};

}  // namespace game::difficulty
