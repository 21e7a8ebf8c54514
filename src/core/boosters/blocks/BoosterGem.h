// BoosterGem is a coloured block that blasts after three matches beside it, or at once after a match of its colour.
#pragma once
#include <string>
#include <vector>

#include "core/boosters/BoosterBlock.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "engine/Forward.h"
#include "engine/core/Fields.h"
#include "engine/scene/Entity.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class SkeletalAnimator;
}

namespace game::boosters {

class BoosterGem : public BoosterBlock,
                   public objects::IData<level::BoosterGemData>,
                   public objects::IMeshedInteractable,
                   public objects::IPreWarmable,
                   public objects::IColor {
public:
    // Two matches of other colours bring this down to 1, the one value at which the gem can go
    // off.
    static constexpr int FULL_HEALTH = 3;

    void Describe(Fields& f) override;
    void OnEnabled() override;

    bool Chained() const { return m_chained; }

    // Changes the flag alone. The chain's sprite follows at the next UpdateVisuals.
    void SetChained(bool chained) { m_chained = chained; }

    int Health() const { return m_health; }

    // The match index and the colour are the same number. The skin follows at the next
    // UpdateVisuals.
    void SetMatchIndex(int index) override { SetIndex(index); }

    int GetMatchIndex() override { return Index(); }

    void UpdateVisuals();

    ExplodedBy BlastsAs() override { return ExplodedBy::Gem; }

    bool CanBeActivated() override { return !m_chained && m_health == 1 && BoosterBlock::CanBeActivated(); }

    void OnMatchInNeighbor(const OnMatchInNeighborData& data) override;
    void OnBlast(const OnBlastData& data) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    // A gem that has a rigid body is kept when it leaves the view.
    bool DestroyWhenOutOfView() override { return !RigidBody2D(); }

    void CleanUp() override;
    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;

    // Each point of health has room for one targeter: at health 3 a third is accepted and a fourth
    // is not.
    bool AllowTargeting() override { return static_cast<int>(Targeters().size()) < m_health; }

    bool DelayActivation() override;
    bool Activate(bool initial, Action<> callback) override;

    Ref<game::Renderer> Renderer() override;

    // The argument is ignored, because the renderer is always the one of m_animator.
    void SetRenderer(const Ref<game::Renderer>&) override {}

    std::vector<Ref<Entity>> GetPrewarmedObjects() override { return {}; }

    // Both arguments are ignored and the particles of all colours are returned.
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    void SaveTo(level::BoosterGemData& data) const override;

protected:
    // Takes over chain and index. Health and look are set later, in LevelDataLoaded.
    void Apply(const level::BoosterGemData& data) override;

    int DestroyedMatchIndex() const override { return Index(); }

private:
    void UpdateAnimation();
    // healthLeft is the new health, not the loss. byOwnColor selects the particle list and adds
    // the "match" sound.
    void Damage(int healthLeft, bool byOwnColor);
    void PostAudio(records::AudioGameplayTrigger trigger, const std::string& key = "");

    Ref<SpriteRenderer> m_chainSprite;
    Ref<ParticleSystem> m_chainBreakParticle;
    // These three lists are indexed by colour.
    std::vector<Ref<ParticleSystem>> m_colorDamageParticles, m_colorPerfectMatchParticles;
    std::vector<std::string> m_animationSkinNames;
    Ref<objects::SkeletalAnimator> m_animator;
    // While it is set, matches nearby have no effect and the gem cannot go off.
    bool m_chained = false;
    // It runs from 3 down to 1 and stays at 1 when the gem goes off.
    int m_health = FULL_HEALTH;
};

}  // namespace game::boosters
