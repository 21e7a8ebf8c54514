// The power-ups that an offer makes free in this level. They are shown when the level begins, and then fly to their
// buttons.
#pragma once
#include "framework/ui/controls/ControlBase.h"
#include "shared/Forward.h"
#include "shared/contracts/IPowerUps.h"

namespace game::bases {
class ShopSpriteMappingBase;
}

namespace game::boosters {
class PowerUpManager;
}

namespace game::hud {

struct FreePowerUpsHolderModel {
    std::vector<contracts::IPowerUpFreeProvider::PowerUp> PowerUpItemIds;
    Ref<boosters::PowerUpManager> PowerUpManager;
};

class FreePowerUpsHolder : public ui::ModelControlBase<FreePowerUpsHolderModel> {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;

    void SpawnFlyers();  // One flies to each power-up that has a button.

protected:
    void OnModelUpdate(const Ref<FreePowerUpsHolderModel>& model) override;

private:
    Routine ShowAndFly();

    Ref<Entity> m_powerUpTemplate, m_powerUpsHolder;
    std::vector<Ref<Entity>> m_powerUps;
    Inject<contracts::IPowerUpFreeProvider> m_freePowerUps;
    Inject<contracts::IFlyingTrophiesSpawner> m_flyingTrophiesSpawner;
    Inject<bases::ShopSpriteMappingBase> m_sprites;
};

}  // namespace game::hud
