// RockCandy is an obstacle that ignores matches while it is whole. Once it is cracked, a match beside it breaks it.
#pragma once
#include <string>

#include "core/objects/Destroyable.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

class RockCandy : public objects::Destroyable {
public:
    static constexpr int MAX_HEALTH = 2;

    void Describe(Fields& f) override;
    Ref<Entity> SeparableVisuals() override;

    int GetMaxHealth() override { return MAX_HEALTH; }

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;
    void OnReset() override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnDamaged() override;
    void DestroySelf() override;

protected:
    void RegisterComponentTypes() override;

private:
    void Play(const std::string& transition);
    Routine Crumble();

    Ref<objects::SkeletalAnimator> m_skeletalAnimator;
    bool m_isStatic = false;
    RoutineHandle m_crumbling;
};

}  // namespace game::mechanics
