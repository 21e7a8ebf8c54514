// JumboJelly is a jumbo block with a colour. It releases jellies and takes part in their chain reactions.
#pragma once
#include "core/mechanics/jelly/JellyLike.h"
#include "core/mechanics/jelly/JumboBlock.h"

namespace game::objects {
class SkeletalAnimator;
}

namespace game::mechanics {

class JumboJelly : public JellyLike<JumboBlock> {
public:
    struct JumboColliderDataPerHP {
        float ColliderSize = 0;
        Vec2 Offset;

        void Describe(Fields& f) { f("m_colliderSize", ColliderSize)("m_offset", Offset); }
    };

    struct ColorLook {
        std::vector<std::string> skins;  // The first is for released jellies with a health of 1.
        Ref<ParticleSystem> destroyed, path;
        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnEnabled() override;

    int GetMaxHealth() override { return EDITOR_MAX_HEALTH; }

    Ref<Entity> SeparableVisuals() override { return m_visualBody; }

    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void UpdateVisuals() override;
    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

protected:
    Ref<Entity> GetLastBody() override { return m_visualBody; }

    Ref<CircleCollider> NextJumboCollider() override { return m_collider2D; }

    void OnObjectSpawn(const Ref<Entity>& spawned) override;
    void OnChainHit(const ChainHit& hit) override;

private:
    void UpdateSkin();

    int m_jellyHealth = 1;
    std::vector<ColorLook> m_colorLooks;
    std::vector<std::string> m_animations;  // This list and the next begin with a health of 1.
    std::vector<JumboColliderDataPerHP> m_circleColliderSizes;
    Ref<objects::SkeletalAnimator> m_skeletalAnimator;
    Ref<CircleCollider> m_collider2D;
    Ref<Entity> m_visualBody;
};

}  // namespace game::mechanics
