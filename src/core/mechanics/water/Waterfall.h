// A Waterfall sits beside a water lock. It pours when the lock opens, changes the water level, and removes the lock.
#pragma once
#include <vector>

#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class Waterfall : public Component {
public:
    static constexpr const char* FxAnim = "_FxAnim";  // This shader value runs from -1 (closed) to 0 (open).

    void Describe(Fields& f) override;
    void OnStart() override;

    void Open(const Ref<level::TevikLevel>& level);
    // The callback runs when the water level has begun to change.
    Routine ReleaseWaterAndVanish(Action<> onReleased);

private:
    Routine Pour();

    std::vector<Ref<Entity>> m_disableOnComplete;
    Ref<SpriteRenderer> m_waterfall;
    Ref<Entity> m_waterfallParticle;  // It is used only when there is no sprite.
    float m_waterfallActivationDuration = 0.5f, m_additionalWaterDelay = 0.5f;  // Both are in seconds.
    Ref<ParticleSystem> m_completionParticle;
    Ref<Entity> m_completionParticlePositionReference;
};

}  // namespace game::mechanics
