#include "core/mechanics/water/Waterfall.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/water/WaterContainer.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/tween/Tween.h"

namespace game::mechanics {

void Waterfall::Describe(Fields& f) {
    f("m_disableOnComplete", m_disableOnComplete)("m_waterfall", m_waterfall);
    f("m_waterfallParticle", m_waterfallParticle)("m_waterfallActivationDuration", m_waterfallActivationDuration);
    f("m_additionalWaterDelay", m_additionalWaterDelay)("m_completionParticle", m_completionParticle);
    f("m_completionParticlePositionReference", m_completionParticlePositionReference);
}

void Waterfall::OnStart() {
    if (m_waterfall)
        m_waterfall->Overrides().floats[FxAnim] = -1;
    else if (m_waterfallParticle)
        m_waterfallParticle->SetActive(false);
}

void Waterfall::Open(const Ref<level::TevikLevel>& level) {
    auto place = m_completionParticlePositionReference ? m_completionParticlePositionReference : Owner();
    level->ParticleManagerRef()->EmitParticles(m_completionParticle, place->Position(), 0);
    for (auto& part : m_disableOnComplete) part->SetActive(false);
    if (m_waterfall)
        StartRoutine(Pour());
    else if (m_waterfallParticle)
        m_waterfallParticle->SetActive(true);
}

Routine Waterfall::Pour() {
    for (float time = 0; time < m_waterfallActivationDuration; time += Time::Delta()) {
        m_waterfall->Overrides().floats[FxAnim] = time / m_waterfallActivationDuration - 1;
        co_await Frames(1);
    }
    m_waterfall->Overrides().floats[FxAnim] = 0;
}

Routine Waterfall::ReleaseWaterAndVanish(Action<> onReleased) {
    constexpr float POURING_SECONDS = 5, SHRINKING_SECONDS = 0.2f;
    co_await Seconds(m_waterfallActivationDuration + m_additionalWaterDelay);
    if (auto container = Find<WaterContainer>()) container->TriggerWaterLevelChange();
    onReleased();
    co_await Seconds(POURING_SECONDS);
    if (m_waterfallParticle) m_waterfallParticle->SetActive(false);
    // Physics refuses a collider that has shrunk to nothing.
    for (auto& collider : Owner()->FindAllInChildren<Collider>()) collider->SetEnabled(false);
    ScaleTo(Owner(), 0, SHRINKING_SECONDS)->SetEase(Ease::Linear)->OnComplete([lock = Owner()] { Destroy(lock); });
}

COMPONENT(Waterfall);

}  // namespace game::mechanics
