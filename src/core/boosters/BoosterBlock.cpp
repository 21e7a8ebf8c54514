/*
 * Carries a block booster from loading to its blast. A match beside it does not blast it at once:
 * OnMatchInNeighbor hands it to the manager's queue, DelayActivation makes it pulse while it
 * waits, and ActivationRoutine plays the explosion clip, reports the destruction and calls back to
 * start the blast. The flags m_activated and m_isExploding are shared with Booster and tell other
 * code which stage the block is in. Counting for goals is separate from this path and changes
 * nothing on the block except its level reference.
 */
#include "core/boosters/BoosterBlock.h"

#include "core/boosters/BoosterManager.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Destroyable.h"
#include "core/objects/LevelObject.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/tween/ClipPlayer.h"

namespace game::boosters {

using records::AudioGameplayTrigger;

void BoosterBlock::Describe(Fields& f) {
    Booster::Describe(f);
    f("m_activationAnimation", m_activationAnimation)("m_visuals", m_visuals)("m_sprite", m_sprite);
    f("m_activationPulseAnimationName", m_activationPulseAnimationName);
    f("m_activationExplosionAnimationName", m_activationExplosionAnimationName);
    f("m_triggeredParticle", m_triggeredParticle)("m_initialBlastDelay", m_initialBlastDelay);
}

// The flags are cleared because a block that is enabled again would otherwise still count as going
// off, and CanEnterPortal would refuse it. The clip stops before tint, scale and angle are put
// back, so it cannot write over them afterwards. Without a clip the sprite is left as it is.
void BoosterBlock::OnEnabled() {
    Booster::OnEnabled();
    m_activated = m_isExploding = false;
    if (m_triggeredParticle) m_triggeredParticle->SetActive(false);
    if (!m_activationAnimation) return;
    m_activationAnimation->Stop();
    if (!m_sprite) return;
    m_sprite->SetTint({});
    m_sprite->Owner()->SetLocalScale({1, 1});
    m_sprite->Owner()->SetLocalAngle(0);
}

void BoosterBlock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetSelected(false);
    IsPrePlaced = !Spawned;
    // Spawned must be set before this call, since it picks the list. Only a block from the level
    // document goes on below, where it takes the guid that TellDestroyed reports later.
    if (Spawned) return level->Spawner()->AddToSpawnedObjects(this);
    level->Spawner()->AddToPreplacedBoosterBlocks(this);
    HasBeenRevealed = false;
    if (auto placed = LevelObject()) TemplateGuid = placed->Data().TemplateGuid;
}

bool BoosterBlock::IsStatic() const {
    auto body = RigidBody2D();
    return !body || body->Type() == BodyType::Static;
}

// --- going off

bool BoosterBlock::CanBeActivated() { return Owner()->IsActive(); }

void BoosterBlock::OnMatchInNeighbor(const OnMatchInNeighborData&) {
    if (!m_boosterManager) return;
    m_boosterManager->AddActivatedBoostersToQueue({this});
    m_boosterManager->SetInitialBoosterBlockActivationThisTurn(true);
}

void BoosterBlock::OnBlast(const OnBlastData&) { SetSelected(false); }

bool BoosterBlock::DelayActivation() {
    // The flag goes up while the block still waits for its turn, so from here on it cannot enter a
    // portal.
    m_isExploding = true;
    if (m_triggeredParticle) m_triggeredParticle->SetActive(true);
    if (m_activationAnimation) m_activationAnimation->Play(m_activationPulseAnimationName);
    return true;
}

bool BoosterBlock::Activate(bool initial, Action<> callback) {
    // A block that was switched off while it waited declines here, before the base gets the
    // callback, so no blast starts.
    return Owner()->IsActive() && Booster::Activate(initial, std::move(callback));
}

Routine BoosterBlock::ActivationRoutine(bool initial, Action<> callback) {
    if (m_triggeredParticle) m_triggeredParticle->SetActive(true);
    if (m_activationAnimation) m_activationAnimation->Play(m_activationExplosionAnimationName);
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, AudioGameplayTrigger::Custom, "activated");
    PulseHighlightedMatchables();
    // The test is >= 0, so even a block without the initial delay waits one frame. With 0.7
    // seconds and frames of 0.2, left runs 0.7, 0.5, 0.3, 0.1 and the wait ends after four frames.
    for (float left = initial ? m_initialBlastDelay : 0; left >= 0; left -= Time::Delta()) co_await Frames(1);

    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, AudioGameplayTrigger::Destroyed);
    // Listeners hear of the destruction before the callback starts the blast.
    TellDestroyed();
    if (callback) callback();
    ClearTargeters();
}

void BoosterBlock::TellDestroyed() {
    auto placed = LevelObject();
    // The block's own TemplateGuid wins; the record of the level document only fills in when that
    // is empty.
    Signals::Send(contracts::DestroyedEvent{
        .TemplateGuid = TemplateGuid.empty() && placed ? placed->Data().TemplateGuid : TemplateGuid,
        .MatchIndex = DestroyedMatchIndex(),
        .DestroyableObject = Owner(),
        .DeltaCount = DeltaCount(),
        .CleanUp = false});
    onDestroyed();
}

Routine BoosterBlock::GetBoosterActivationParticles(Ref<ParticleManager> particleManager) {
    Spawnable::EmitParticles(particleManager);
    co_await Frames(1);
}

void BoosterBlock::EmitParticles(const Ref<ParticleSystem>& particles) {
    auto level = m_boosterManager ? m_boosterManager->Level() : nullptr;
    if (particles && level && level->ParticleManagerRef())
        level->ParticleManagerRef()->EmitParticles(particles, Owner()->Position(), 0);
}

// Calls the block's own listeners without sending DestroyedEvent, so those who listen to the
// signal do not take the move for a destruction.
void BoosterBlock::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) { onDestroyed(); }

// --- counting for goals

rules::CountResult BoosterBlock::OnCount(const rules::ObjectScope& scope) {
    if (!scope.IsSameElement()) return {};
    // A potential count asks what a spawner could make, so it tests the index of the checker;
    // otherwise the block's own index decides. Either way one block adds at most 1.
    if (scope.IsPotential()) return {.SpawnableFound = scope.HasIndex(scope.CheckerMatchIndex) ? 1 : 0};
    return {.PrePlacedFound = scope.HasIndex(Index()) ? 1 : 0};
}

objects::ILevelGoal::OverrideCountResult BoosterBlock::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    if (!Level()) SetLevel(Scenes::Find<level::TevikLevel>());  // Templates are asked, too.
    auto templates = GetTemplateManager(Level());
    auto guid = templates ? templates->GetSpawnableTemplateGuid(Owner()) : "";
    // totalFound is a running sum of the caller: it is raised by one on a match and is not reset
    // here. The result is Successful in both cases, so only the sum tells whether the block
    // counted.
    if (objects::Destroyable::CheckOverrideCountGuidValidity(data, Level(), guid)) ++totalFound;
    return OverrideCountResult::Successful;
}

COMPONENT(BoosterBlock);

}  // namespace game::boosters
