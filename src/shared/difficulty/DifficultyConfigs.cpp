/*
 * Ties the difficulty settings to the names they have in the configuration and makes both configs
 * available through the container. The Describe methods pair each quoted name with its field, so a
 * name changed here no longer matches existing configuration data. Code that is given a config
 * then reads it through CoreModifiersList or GetDynamicMovesData.
 */
#include "shared/difficulty/DifficultyConfigs.h"

#include "engine/core/Game.h"

namespace game::difficulty {

void CoreModifiersConfigData::Describe(Fields& f) {
    f("Id", Id)("FeatureEnabled", FeatureEnabled)("FirstDailySessionHourTrigger", FirstDailySessionHourTrigger);
    f("DynamicMovesModifiersPool", DynamicMovesModifiersPool)("BoosterSizeModifiersPool", BoosterSizeModifiersPool);
    f("DynamicSequencerModifiersPool", DynamicSequencerModifiersPool);
}

// The list refers to the same modifier objects as the pools, so a change made through it shows
// there too. Pool entries without a modifier are skipped, and callers need not check for null.
std::vector<Ref<CoreModifierBase>> CoreModifiersConfigData::CoreModifiersList() const {
    std::vector<Ref<CoreModifierBase>> list;
    auto append = [&](auto& pool) {
        for (auto& [name, modifier] : pool)
            if (modifier) list.push_back(modifier);
    };
    append(DynamicMovesModifiersPool);
    append(BoosterSizeModifiersPool);
    append(DynamicSequencerModifiersPool);
    return list;
}

void DynamicDifficultyData::Describe(Fields& f) {
    f("SkipOnLevelComplete", SkipOnLevelComplete)("MovesMultiplier", MovesMultiplier);
    f("BonusBoosterWidth", BonusBoosterWidth)("BonusGuskSize", BonusGuskSize)("FailAmountTrigger", FailAmountTrigger);
    f("LevelWindowSize", LevelWindowSize)("LevelsDuration", LevelsDuration)("MaxLevel", MaxLevel);
}

void DynamicDifficultyConfigData::Describe(Fields& f) {
    f("Id", Id)("FeatureEnabled", FeatureEnabled)("EnabledForSaga", EnabledForSaga);
    f("EnabledForNimbraPeak", EnabledForNimbraPeak)("TriggerType", TriggerType);
    f("BaseDynamicMoves", BaseDynamicMoves)("PremiumDynamicMoves", PremiumDynamicMoves);
}

// The result is also empty if the chosen set is not configured: a missing premium set does not
// fall back to the base one. The switches for Saga and NimbraPeak are not looked at here, so they
// are left to the caller.
std::optional<DynamicDifficultyData> LegacyDynamicDifficultyConfig::GetDynamicMovesData(bool premium) const {
    if (!m_data.FeatureEnabled) return std::nullopt;
    return premium ? m_data.PremiumDynamicMoves : m_data.BaseDynamicMoves;
}

CONFIG_ASSET(CoreModifiersConfig);
CONFIG_ASSET(LegacyDynamicDifficultyConfig);

static void InstallDifficultyConfigs(Container& c) {
    c.TransientFrom<CoreModifiersConfig>(
        [](Container&) { return Assets::Get<CoreModifiersConfig>("config/CoreModifiers"); });
    c.TransientFrom<LegacyDynamicDifficultyConfig>(
        [](Container&) { return Assets::Get<LegacyDynamicDifficultyConfig>("config/LegacyDynamicDifficulty"); });
}

INSTALLER("App", InstallDifficultyConfigs);

}  // namespace game::difficulty
