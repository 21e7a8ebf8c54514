// BirdBlock is a block of ice that frees a booster bird when it breaks. Its match index chooses the bird.
#pragma once
#include <vector>

#include "core/objects/Destroyable.h"
#include "engine/core/Fields.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class BoosterAnimator;
}

namespace game::mechanics {

class BirdBlock : public objects::Destroyable {
public:
    void Describe(Fields& f) override;

    Ref<Entity> SeparableVisuals() override { return m_visualsRoot; }

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    void OnMatchInNeighbor(const OnMatchInNeighborData&) override { TakeDamage(/*blast=*/false); }

    void UpdateVisuals() override;
    void DestroySelf() override;
    void SpawnBooster();

private:
    std::vector<Ref<objects::BoosterAnimator>> m_animators;  // There is one for each bird.
    Ref<Entity> m_visualsRoot;
};

}  // namespace game::mechanics
