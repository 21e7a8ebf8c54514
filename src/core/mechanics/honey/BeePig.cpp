/*
 * Takes a bee from its emergence to its attack on a honey block. A hit that leaves it no health
 * does not destroy it at once: TakeDamage starts TakeOff, which picks a block and calls
 * SetFlightPath. That starts Fly, and the end of the flight starts Sting. DestroySelf closes the
 * sequence, whether a block was found or not. m_isDestroyingSelf marks that the attack has begun,
 * and OnEnabled clears it for the next use.
 */
#include "core/mechanics/honey/BeePig.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/honey/HoneyBlock.h"
#include "core/objects/LevelObject.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Sprite.h"
#include "engine/tween/Tween.h"
#include "framework/runtime/Config.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

static const Animation IDLE{
    "Idle",
    /*loop=*/true,
    1,
    {{"Idle-activity1", false, 0.1f}, {"Idle-activity2", false, 0.1f}, {"Idle-activity3", false, 0.1f}}};

void BeePig::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_positionCurve", m_emergeFlight.curve)("m_flier_flightDuration", m_emergeFlight.duration);
    f("m_flyer", m_emergeFlight.flyer)("m_flyerSprite", m_emergeFlight.sprite);
    f("m_beeFlightDuration", m_beeFlightDuration)("m_skeletalAnimator", m_skeletalAnimator)("m_trail", m_trail);
}

void BeePig::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::BeePig);
}

void BeePig::OnEnabled() {
    Destroyable::OnEnabled();
    m_isDestroyingSelf = false;
    // SetFlightPath switches the trail on and tilts the picture, so both are put back here before
    // the bee is used again.
    m_trail->SetActive(false);
    SeparableVisuals()->SetActive(true);
    SeparableVisuals()->SetTilt({});
}

void BeePig::OnLevelLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    // The flight takes the bee out of the physics. Without this line a reused bee would stay
    // without a collider.
    SetSolid(true);
    SetIdle();
}

Ref<Entity> BeePig::SeparableVisuals() { return m_skeletalAnimator->Owner(); }

void BeePig::SetSolid(bool solid) {
    Find<CircleCollider>()->SetEnabled(solid);
    RigidBody2D()->SetSimulated(solid);
}

void BeePig::SetIdle() { PlayAlone(m_skeletalAnimator, IDLE); }

void BeePig::OnSpawn() { StartSpawnAnimation(Owner()->Position(), Level()); }

void BeePig::StartSpawnAnimation(Vec2 position, const Ref<level::TevikLevel>& level) {
    if (!level || !Owner()->IsActive()) return;
    SetIsActive(true);
    m_emergeFlight.Start(level, position, Owner(), SeparableVisuals(), [self = Ref(this)](float) {
        // If the bee was hit while it was still emerging, the spawn animation would replace the
        // one that the attack is playing or waiting for.
        if (!self->m_isDestroyingSelf) PlayThen(self->m_skeletalAnimator, {"Spawns"}, IDLE);
    });
}

// --- The attack on a honey block

void BeePig::TakeDamage(bool blast) {
    // The result of the hit is worked out first. With health 2 and damage 1 one health is left and
    // the base class handles the hit. With health 1 nothing is left and the bee takes off instead.
    int healthLeft = CurrentHealth() - (blast ? m_blastDamage : m_matchDamage);
    if (healthLeft >= 1) return Destroyable::TakeDamage(blast);
    Signals::Send<contracts::DestroyableDamagedEvent>();
    SetCurrentHealth(healthLeft);
    // The exchange sets the flag and gives back its old value, so later hits start no second
    // attack. On an inactive bee the test stops before the exchange, and the flag stays unset.
    if (Owner()->IsActive() && !std::exchange(m_isDestroyingSelf, true)) StartRoutine(TakeOff());
}

Routine BeePig::TakeOff() {
    co_await Seconds(0.05f);
    PlayAlone(m_skeletalAnimator, {"Hit"});
    co_await WaitForAnimation(m_skeletalAnimator);
    auto block = PickTarget();
    if (!block) {
        DestroySelf();
        co_return;
    }
    // The block is claimed before the flight starts, so CanBeTargeted turns other bees away from
    // it in the meantime.
    block->SetBeeTargeting(this);
    SetFlightPath(block->Owner(),
                  [self = Ref(this), target = InThisLife(block->Owner())] { self->StartRoutine(self->Sting(target)); });
}

Ref<HoneyBlock> BeePig::PickTarget() const {
    auto rank = [&](const Ref<HoneyBlock>& block) {
        // Pairs compare by health first and by the negated distance second. Health 3 at distance 5
        // beats health 2 at distance 1, and between two blocks of health 3 the nearer wins, since
        // -2 is greater than -5.
        return std::pair(block->CurrentHealth(), -Distance(block->Owner()->Position(), Owner()->Position()));
    };
    Ref<HoneyBlock> best;
    for (auto& [id, object] : Level()->LevelObjectInstances()) {
        auto block = object ? object->Find<HoneyBlock>() : nullptr;
        if (block && block->CanBeTargeted() && object->IsVisibleOnPlayArea() && (!best || rank(block) > rank(best)))
            best = block;
    }
    // This is null when no block qualifies, and TakeOff then destroys the bee without a flight.
    return best;
}

void BeePig::SetFlightPath(const Ref<Entity>& target, Action<> onComplete) {
    SetSolid(false);
    Owner()->SetLastSibling();
    PlayAlone(m_skeletalAnimator, {"flying_loop", /*loop=*/true});
    PostAudio(records::AudioGameplayTrigger::Custom, "fly");
    m_trail->SetActive(true);
    SeparableVisuals()->SetTilt({0, target->Position().x > Owner()->Position().x ? -180.0f : 0.0f});
    StartRoutine(Fly(target->Position(), std::move(onComplete)));
}

Routine BeePig::Fly(Vec2 destination, Action<> onComplete) {
    constexpr float GRACE_SECONDS = 0.5f;
    Ref<Tween> flight = MoveTo(Owner(), destination, m_beeFlightDuration)->SetEase(Ease::Linear)->SetUnscaled();
    // The deadline lets the attack go on even if the tween never reports its end. With a flight of
    // 1 second the loop stops after 1.5 seconds at the latest. The tween and the deadline both run
    // on unscaled time, so they stay in step when the time scale changes.
    double latest = Time::Unscaled() + double(m_beeFlightDuration + GRACE_SECONDS);
    while (flight->IsRunning() && Time::Unscaled() < latest) co_await Frames(1);
    PlayAlone(m_skeletalAnimator, {"Hit"});
    onComplete();
}

Routine BeePig::Sting(InThisLife block) {
    if (block) co_await WaitForAnimation(m_skeletalAnimator);
    // The block is tested again because it may have gone while the animation played. The bee is
    // destroyed in either case.
    if (auto honey = block ? block->Find<HoneyBlock>() : nullptr; honey && !honey->IsBroken()) honey->Kill();
    DestroySelf();
}

objects::ILevelGoal::OverrideCountResult BeePig::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    // With a level object in the data, both it and the targeting must carry a BeePig. Without one,
    // the check of the guid decides.
    bool counts = data.LevelObject
                      ? data.Targeting && data.Targeting->Find<BeePig>() && data.LevelObject->Find<BeePig>()
                      : CheckOverrideCountGuidValidity(data, Level());
    if (counts) ++totalFound;
    return OverrideCountResult::Successful;
}

COMPONENT(BeePig);

}  // namespace game::mechanics
