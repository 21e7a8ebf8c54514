// The points that a bird brings to the wager, shown where it forms.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Component.h"
#include "events/framework/LeaderboardEvent.h"
#include "shared/contracts/IBoosters.h"

namespace game::events::wager {

class WagerEventBoosterEffect : public Component, public contracts::IBoosterCollectEffect {
public:
    void Describe(Fields& f) override;
    void SetupMultipliers(const std::vector<BoosterMultiplier>& multipliers);
    Vec2 BoosterSpawned(int boosterType, Vec2 position) override;

private:
    struct BoosterMultiplierEffect {
        int Amount = 0;
        float SideMovement = 0;  // In world units.
    };

    Ref<RichText> m_text;
    std::vector<BoosterMultiplierEffect> m_multipliers;  // One for each bird.
};

}  // namespace game::events::wager
