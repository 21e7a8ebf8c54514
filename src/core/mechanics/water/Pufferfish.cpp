#include "core/mechanics/water/Pufferfish.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "core/rules/flyers/InGameFlyerManager.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

using records::AudioGameplayTrigger;

void Pufferfish::Describe(Fields& f) {
    SpongeColorless::Describe(f);
    f("m_positionCurve", m_positionCurve)("m_flightDuration", m_flightDuration)("m_flyer", m_flyer);
    f("m_flyerSprite", m_flyerSprite);
}

// --- Flying in

void Pufferfish::AnimateFromPosition(Vec2 worldPosition, const Ref<level::TevikLevel>& level) {
    constexpr float TRAIL_SECONDS = 0.3f;
    if (!level || !Owner()->IsActive()) return;
    SetIsActive(true);
    auto flyers = level->IngameFlyerManagerRef();
    rules::FlyerSettings flight{.target = Owner(),
                                .startPosition = worldPosition,
                                .flightPath = m_positionCurve->CurrentValue(),
                                .duration = m_flightDuration,
                                .startScale = 0.5f,
                                .preventRotation = true};
    flight.onEnd = [self = Ref(this), flyers](Ref<Entity> flyer, Ref<Entity>) {
        if (flyer) flyer->Find<SpriteRenderer>()->SetEnabled(false);
        flyers->DisposeAfterDelay(flyer, TRAIL_SECONDS);
        if (self) self->FlightEndCallback();
    };
    flyers->SpawnFlyer(m_flyer, flight,
                       [self = Ref(this)](Ref<Entity> flyer, Ref<Entity>) { self->FlightStartCallback(flyer); });
}

void Pufferfish::FlightStartCallback(const Ref<Entity>& flyer) {
    auto sprite = flyer->Find<SpriteRenderer>();
    sprite->SetSprite(m_flyerSprite);
    sprite->SetEnabled(true);
    m_animation->Owner()->SetActive(false);
}

void Pufferfish::FlightEndCallback() {
    m_animation->Owner()->SetActive(true);
    PlaySpawnAnimation();
    SetIsActive(false);
    m_preDestroyStarted = false;
}

// --- Being hit

void Pufferfish::TakeDamage(bool) {
    if (IsActive() || std::exchange(m_preDestroyStarted, true)) return;
    Signals::Send<contracts::DestroyableDamagedEvent>();
    PostAudio(AudioGameplayTrigger::Damaged);
    StartRoutine(DelayedDestroySelf());
}

void Pufferfish::Suck() {
    SpongeColorless::Suck();
    ChangeWater();
}

// DestroySelf raises the audio trigger of the destruction.
Routine Pufferfish::DelayedDestroySelf() {
    co_await PlaySuckAnimation();
    DestroySelf();
}

COMPONENT(Pufferfish);

}  // namespace game::mechanics
