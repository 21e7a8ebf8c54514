/*
 * Carries out a rescue once the piece reaches its area: sound, listeners, particles at its place,
 * and then removal. Removal goes through the spawner that Init gave, or to the object pool if
 * there is none. The counting methods file a piece as placed or as spawnable, depending on the
 * scope. The duck adds animations, which wait until its animator is ready.
 */
#include "core/objects/elements/Rescuable.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/GoalElement.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/Spawnable.h"
#include "core/rules/safeguard/Counting.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "foundation/records/enums/AudioEnums.h"
#include "framework/runtime/SceneObjectPool.h"

namespace game::objects {

void Rescuable::Describe(Fields& f) {
    Spawnable::Describe(f);
    f("m_particle", m_particle)("m_disableWaterCollision", m_disableWaterCollision);
}

void Rescuable::OnStart() {
    // With no parts listed, the search of the scene is skipped. The water is the collider found on
    // the gravity field.
    auto field = m_disableWaterCollision.empty() ? nullptr : Scenes::Find<IGravityField>().As<Component>();
    auto water = field ? field->Find<Collider>() : nullptr;
    if (!water) return;
    for (auto& part : m_disableWaterCollision)
        for (auto& collider : part->FindAll<Collider>()) Physics::Ignore(collider, water);
}

bool Rescuable::OnRescueAreaReached() {
    if (m_audioGameplaySystem)
        m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Custom, "rescued");
    // The list is emptied before its handlers run, so each runs once, and one that is added during
    // the call stays for later.
    std::exchange(onRescued, {})();
    if (auto particles = Scenes::Find<boosters::ParticleManager>())
        particles->EmitParticles(m_particle, Owner()->Position(), 0);
    // This comes last because the steps above still need the piece and its position.
    CleanUp();
    return true;
}

void Rescuable::CleanUp() {
    if (m_spawner)
        m_spawner->DestroySpawnable(this, /*predisposed=*/false);
    else
        runtime::SceneObjectPool::Dispose(Owner());
}

void Rescuable::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) {
    level->UnlinkObjectFromChains(Owner());
}

ILevelGoal::OverrideCountResult Rescuable::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    bool isPlaced = data.GoalTarget == level::GoalTarget::LevelObject;
    // Another kind of target leaves the total as it is and still reports success.
    if (isPlaced && Destroyable::CheckOverrideCountGuidValidity(data, Scenes::Find<level::TevikLevel>())) ++totalFound;
    return OverrideCountResult::Successful;
}

rules::CountResult Rescuable::OnCount(const rules::ObjectScope& scope) {
    int found = scope.IsSameElement() ? 1 : 0;
    return scope.IsPotential() ? rules::CountResult{.SpawnableFound = found}
                               : rules::CountResult{.PrePlacedFound = found};
}

COMPONENT(Rescuable);

void RescuableDuck::Animations::Describe(Fields& f) { f("idle", idle)("spawn", spawn); }

void RescuableDuck::Describe(Fields& f) {
    Rescuable::Describe(f);
    f("m_animator", m_animator)("m_animations", m_animations);
}

void RescuableDuck::Init(const Ref<rules::SpawnableSpawner>& spawner) {
    Rescuable::Init(spawner);
    StartRoutine(UpdateVisuals());
}

Routine RescuableDuck::UpdateVisuals() {
    while (!m_animator->HasInitialized()) co_await Frames(1);
    m_animator->ClearStack();
    // The idle is pushed first so that it can follow the spawn animation.
    m_animator->PushAnimation(m_animations.idle, 0, /*clearTracks=*/false);
    m_animator->SetAnimation(m_animations.spawn, 0, /*clearTracks=*/false);
}

COMPONENT(RescuableDuck);

}  // namespace game::objects
