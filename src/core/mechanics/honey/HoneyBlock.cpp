/*
 * Runs a honey block that may hold a bee and lets the bee out when the block goes. Loading settles
 * from the level's record whether there is a bee, and sets the health, state and picture to match.
 * The last hit on a block with a bee and the clean-up of an active one both lead to ReleaseBee,
 * which spawns the bee first and removes the block after it. While that routine runs,
 * m_spawningBee makes Kill, TakeDamage and CleanUp return at once, so one block cannot release two
 * bees.
 */
#include "core/mechanics/honey/HoneyBlock.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/mechanics/Releasing.h"
#include "core/mechanics/honey/BeePig.h"
#include "core/objects/LevelObject.h"
#include "core/rules/safeguard/HeldTemplate.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

static const Animation RESTING{"Onblock_idle",
                               /*loop=*/true,
                               1,
                               {{"Onblock_idle-activity1", false, 0.1f}, {"Onblock_idle-activity2", false, 0.1f}}};

void HoneyBlock::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_beeSkeletalAnimator", m_beeSkeletalAnimator)("m_beePigTemplate", m_beePigTemplate)("m_hasBee", m_hasBee);
    f("m_beeContainer", m_beeContainer)("m_beeHealthVisualHp2Addon", m_beeHealthVisualHp2Addon);
    f("m_beeHealthVisualHp3Addon", m_beeHealthVisualHp3Addon)("m_hp2DamageParticleSystem", m_hp2DamageParticleSystem);
    f("m_hp3DamageParticleSystem", m_hp3DamageParticleSystem);
}

void HoneyBlock::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::HoneyBlock);
}

void HoneyBlock::ReadBeeFromRecord() {
    enum ExtraData { OldFormat, NoBee, Bee };

    auto extra = Data().ExtraData;
    // In the old format the health tells of the bee: a record with ExtraData 0 and health 3 gives
    // a block with a bee and health 1. Otherwise 1 means no bee, 2 means a bee, and other values
    // fall back to the template's m_hasBee.
    m_holdsBee = extra == OldFormat ? CurrentHealth() > 1 : extra == Bee || (extra != NoBee && m_hasBee);
    // This must come after the line above, which still needs the recorded health.
    if (extra == OldFormat) SetCurrentHealth(1);
}

void HoneyBlock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Destroyable::LevelDataLoaded(level);
    ReadBeeFromRecord();
    // The picture depends on the health, which ReadBeeFromRecord may just have changed.
    UpdateVisuals();
    SetState(m_holdsBee ? HoneyBlockState::WithBee : HoneyBlockState::WithoutBee);
    m_spawningBee = false;
    m_beeThatIsTargetingThisBlock = {};
    // The rest concerns only the bee's picture, so a block without an animator is finished here.
    if (!m_beeSkeletalAnimator) return;
    if (!m_beeContainer) m_beeContainer = m_beeSkeletalAnimator->Owner()->Parent();
    m_beeSkeletalAnimator->Owner()->SetAngle(0);
    m_beeContainer->SetActive(m_holdsBee);
    if (m_holdsBee) PlayThen(m_beeSkeletalAnimator, {"Onblock_spawns"}, RESTING);
}

void HoneyBlock::UpdateVisuals() {
    Destroyable::UpdateVisuals();
    if (!m_beeHealthVisualHp2Addon || !m_beeHealthVisualHp3Addon) return;
    // The add-ons build on each other: health 3 shows both, health 2 shows the first and health 1
    // shows neither.
    m_beeHealthVisualHp2Addon->Owner()->SetActive(CurrentHealth() >= 2);
    m_beeHealthVisualHp3Addon->Owner()->SetActive(CurrentHealth() >= 3);
}

bool HoneyBlock::CanBeTargeted() const {
    return !IsBroken() && !IsDestroyed() && !IsBeingTargetedByBee() && IsActiveAndEnabled();
}

void HoneyBlock::SetBeeTargeting(const Ref<BeePig>& bee) { m_beeThatIsTargetingThisBlock = InThisLife(bee->Owner()); }

// --- Hits

void HoneyBlock::Kill() {
    if (m_spawningBee) return;
    m_beeThatIsTargetingThisBlock = {};
    // With health 1 a single ordinary hit finishes the block, provided that m_matchDamage is at
    // least 1. Going through TakeDamage instead of DestroySelf means that a resting bee is still
    // released.
    SetCurrentHealth(1);
    TakeDamage(/*blast=*/false);
}

void HoneyBlock::TakeDamage(bool blast) {
    if (m_spawningBee) return;
    // The particles are chosen by the health before the hit, so this must stand ahead of any
    // change to it.
    m_damageParticles = CurrentHealth() == 3 ? m_hp3DamageParticleSystem : m_hp2DamageParticleSystem;
    int healthLeft = CurrentHealth() - (blast ? m_blastDamage : m_matchDamage);
    // Only a final hit on a block in the WithBee state is handled below. All other hits take the
    // usual path of the base class.
    if (healthLeft >= 1 || m_honeyBlockState != HoneyBlockState::WithBee) return Destroyable::TakeDamage(blast);

    Signals::Send<contracts::DestroyableDamagedEvent>();
    SetCurrentHealth(healthLeft);
    // The block stays in the level until the animation ends. This state keeps bees from choosing
    // it as a target during that time.
    SetState(HoneyBlockState::Destroyed);
    StartRoutine(ReleaseBee(/*cleanUp=*/false));
}

void HoneyBlock::OnDamaged() {
    if (m_holdsBee) PlayThen(m_beeSkeletalAnimator, {"Hit"}, RESTING);
}

void HoneyBlock::CleanUp() {
    if (m_spawningBee) return;
    // An inactive block starts no routine and is cleaned up at once, without releasing its bee.
    if (m_holdsBee && Owner()->IsActive())
        StartRoutine(ReleaseBee(/*cleanUp=*/true));
    else
        Destroyable::CleanUp();
}

Routine HoneyBlock::ReleaseBee(bool cleanUp) {
    // This is set before the first wait, so hits that land during the animation change nothing.
    m_spawningBee = true;
    PlayAlone(m_beeSkeletalAnimator, {"Hit"});
    co_await WaitForAnimation(m_beeSkeletalAnimator);
    if (m_beeContainer) m_beeContainer->SetActive(false);
    // The bee appears where the block is, so it is spawned before the block is removed. If no bee
    // could be spawned, the block still goes.
    if (auto bee = SpawnReleased(Level(), m_beePigTemplate, Owner()->Position())) bee->Find<BeePig>()->OnSpawn();
    // From here on HasBee and OnSpawnerCount no longer report the bee as held by the block.
    m_spawningBee = m_holdsBee = false;
    if (cleanUp)
        Destroyable::CleanUp();
    else
        DestroySelf();
}

// --- Pools and counting

std::vector<Ref<Entity>> HoneyBlock::GetPrewarmedObjects() {
    if (!m_holdsBee || !m_beePigTemplate) return {};
    // The bee's flyer is listed beside the bee, because its emergence needs both.
    return {m_beePigTemplate->Find<BeePig>()->Flier(), m_beePigTemplate};
}

std::vector<Ref<ParticleSystem>> HoneyBlock::GetPrewarmedParticles(int index, int extraIndex) {
    auto all = Destroyable::GetPrewarmedParticles(index, extraIndex);
    // A block of health 3 can show both effects on its way down, and one of health 2 only the
    // first.
    if (CurrentHealth() > 1 && m_hp2DamageParticleSystem) all.push_back(m_hp2DamageParticleSystem);
    if (CurrentHealth() > 2 && m_hp3DamageParticleSystem) all.push_back(m_hp3DamageParticleSystem);
    return all;
}

objects::ILevelGoal::OverrideCountResult HoneyBlock::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    if (data.GoalTarget == level::GoalTarget::LevelObject && CheckOverrideCountGuidValidity(data, Level()))
        ++totalFound;
    bool asksForBees =
        data.GoalTarget == level::GoalTarget::Spawnable && data.Targeting && data.Targeting->Find<BeePig>();
    // The question about bees goes to the block found on data.LevelObject, which need not be this
    // one. The two counts in this method ask for different goal targets, so one call adds at most
    // one.
    auto counted = asksForBees && data.LevelObject ? data.LevelObject->Find<HoneyBlock>() : nullptr;
    if (counted && counted->HasBee()) ++totalFound;
    return OverrideCountResult::Successful;
}

rules::CountResult HoneyBlock::OnSpawnerCount(const rules::ObjectScope& scope) {
    // A held bee is counted through its template, as it does not exist as an object until
    // ReleaseBee spawns it.
    return m_holdsBee ? rules::CountHeldTemplate(m_beePigTemplate, MatchIndex(), scope) : rules::CountResult();
}

COMPONENT(HoneyBlock);

}  // namespace game::mechanics
