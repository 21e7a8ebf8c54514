#include "core/level/root/LevelSkinConfig.h"

#include "engine/core/Game.h"
#include "shared/skins/CoreLevelSkin.h"

namespace game::level {

void LevelSkinDefinition::Describe(Fields& f) { f("Name", Name)("Skin", Skin); }

void LevelSkinConfig::Describe(Fields& f) {
    f("m_defaultSkin", m_defaultSkin)("m_skins", m_skins)("m_automationSkinCycle", m_automationSkinCycle);
}

Ref<skins::CoreLevelSkin> LevelSkinConfig::GetSkin(const std::string& selectedSkinName, int levelIndex,
                                                   bool isWaterLevel,
                                                   const Ref<skins::CoreLevelSkin>& waterLevelSkin) const {
    auto definition = std::ranges::find(m_skins, selectedSkinName, &LevelSkinDefinition::Name);
    bool isDefined = definition != m_skins.end();
    if (isDefined && definition->Skin) return definition->Skin;
    if (isWaterLevel) return waterLevelSkin;
    if (!isDefined || m_automationSkinCycle.empty()) return m_defaultSkin;
    auto step = static_cast<std::size_t>(std::max(0, levelIndex) / LevelsPerAutomationCycle);
    return m_automationSkinCycle[step % m_automationSkinCycle.size()];
}

CONFIG_ASSET(LevelSkinConfig);

}  // namespace game::level
