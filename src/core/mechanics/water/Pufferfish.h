// A Pufferfish flies in from its dispenser. Any hit makes it gulp water and burst.
#pragma once
#include "core/mechanics/water/Sponge.h"
#include "core/objects/MechanicHooks.h"
#include "engine/Forward.h"

namespace game::runtime {
class AnimationCurveVariable;
}

namespace game::mechanics {

class Pufferfish : public SpongeColorless, public objects::IPufferfish {
public:
    void Describe(Fields& f) override;
    void TakeDamage(bool blast) override;

    // A level may depend on its water, so it is never cleaned up.
    void CleanUp() override {}

    // The pufferfish ignores hits until it has arrived.
    void AnimateFromPosition(Vec2 worldPosition, const Ref<level::TevikLevel>& level);

protected:
    void Suck() override;
    Routine DelayedDestroySelf() override;

private:
    void FlightStartCallback(const Ref<Entity>& flyer);
    void FlightEndCallback();

    Ref<runtime::AnimationCurveVariable> m_positionCurve;
    float m_flightDuration = 1;  // The flight takes this many seconds.
    Ref<Entity> m_flyer;
    Ref<Sprite> m_flyerSprite;
};

}  // namespace game::mechanics
