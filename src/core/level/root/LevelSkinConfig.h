// LevelSkinConfig chooses a level's skin by name, by its water and by its number.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Fields.h"
#include "engine/scene/Assets.h"
#include "shared/Forward.h"

namespace game::level {

struct LevelSkinDefinition {
    std::string Name;
    Ref<skins::CoreLevelSkin> Skin;  // Without one, the skin follows the cycle.

    void Describe(Fields& f);
};

class LevelSkinConfig : public ConfigAsset {
public:
    static constexpr int LevelsPerAutomationCycle = 100;

    void Describe(Fields& f) override;

    const std::vector<LevelSkinDefinition>& Skins() const { return m_skins; }

    Ref<skins::CoreLevelSkin> GetSkin(const std::string& selectedSkinName, int levelIndex, bool isWaterLevel,
                                      const Ref<skins::CoreLevelSkin>& waterLevelSkin) const;

private:
    Ref<skins::CoreLevelSkin> m_defaultSkin;
    std::vector<LevelSkinDefinition> m_skins;
    std::vector<Ref<skins::CoreLevelSkin>> m_automationSkinCycle;
};

}  // namespace game::level
