/*
 * Runs a block that loses one health per hit and pays out extra moves when it breaks. Apply fills
 * the fields from the record, and LevelDataLoaded then brings them into range and resets the
 * state, so it has to come second. TakeDamage leads to DestroySelf, which gives the block back to
 * the spawner or the pool before FlyReward sends a floater to the moves display. GrantMoves pays
 * when the floater lands, or at once if none can fly.
 */
#include "core/mechanics/moves/PlusMovesBlock.h"

#include <fmt/format.h>

#include "core/boosters/effects/ParticleManager.h"
#include "core/hud/widgets/MovesInfo.h"
#include "core/level/analytics/PlusMovesTotal.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "core/rules/flyers/FlyingGoalObjectManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Scene.h"
#include "engine/text/RichText.h"
#include "foundation/records/enums/AudioEnums.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::mechanics {

using level::PlusMovesBlockData;
using objects::ComponentType;
using records::AudioGameplayTrigger;

void PlusMovesBlock::Describe(Fields& f) {
    Interactable::Describe(f);
    f("m_flyingGoalObjectManagerVariable", m_flyingGoalObjectManagerVariable);
    f("m_collectionFloater", m_collectionFloater)("m_damageParticles", m_damageParticles);
    f("m_numberText", m_numberText)("m_animator", m_animator)("m_meshVisuals", m_meshVisuals);
    f("m_health", m_health)("AudioData", m_audioData);
}

void PlusMovesBlock::RegisterComponentTypes() {
    Interactable::RegisterComponentTypes();
    Cache()->AddComponentTypes(ComponentType::PlusMovesBlock);
}

void PlusMovesBlock::Apply(const PlusMovesBlockData& data) {
    m_unlinkHealthFromRewards = data.UnlinkHPFromRewards;
    m_health.health = data.Health;
    m_moveRewards = data.MoveRewards;
}

void PlusMovesBlock::SaveTo(PlusMovesBlockData& data) const {
    data.UnlinkHPFromRewards = m_unlinkHealthFromRewards;
    data.Health = m_health.health;
    data.MoveRewards = m_moveRewards;
}

void PlusMovesBlock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    // With three damage states a loaded health of 5 becomes 3, and 0 becomes 1. The starting
    // health is kept apart because the skin is named after it while the current health falls.
    m_startingHealth = m_health.health = Clamp(m_health.health, 1, GetMaxHealth());
    // A spawn definition without a variant gives -1, which must not cost the player a move.
    if (!m_unlinkHealthFromRewards || m_moveRewards < 0) m_moveRewards = m_health.health;
    // Blocks are pooled, so this one may still carry the flag from an earlier life, and TakeDamage
    // would then ignore every hit.
    m_destroyed = false;
    OnReset();
    UpdateVisuals(/*damaged=*/false);
    // The reward is added after the correction above, so the total holds what the block will
    // really pay.
    if (m_total) m_total->TotalPossibleMovesGiven += m_moveRewards;
}

int PlusMovesBlock::GetMaxHealth() {
    // There is one damage state per point of health, so their number is the limit. Without any,
    // the editor's maximum applies.
    return m_health.damageStates.empty() ? EDITOR_MAX_HEALTH : static_cast<int>(m_health.damageStates.size());
}

void PlusMovesBlock::EditorSetHealth(int health) {
    m_startingHealth = m_health.health = Clamp(health, 1, GetMaxHealth());
    if (!m_unlinkHealthFromRewards) m_moveRewards = m_health.health;
    // The record is written back too, so that the edited health and reward are saved and not just
    // shown.
    SaveTo(Data());
    UpdateVisuals(/*damaged=*/false);
}

// A block accepts as many targeters as it has health: with 2 health a third one is refused.
bool PlusMovesBlock::AllowTargeting() { return std::ssize(Targeters()) < m_health.health; }

void PlusMovesBlock::OnReset() {
    SetSelected(false);
    SetTargetable(true);
    ClearTargeters();
}

// The list is emptied before it is called, so the listeners hear of it once, and a later
// destruction does not reach them again.
void PlusMovesBlock::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>&) { std::exchange(onDestroyed, {})(); }

// --- Damage and reward

void PlusMovesBlock::TakeDamage() {
    if (m_destroyed) return;
    EmitParticles(m_damageParticles);
    // A block with 2 health survives the first hit with 1 left and breaks on the second.
    if (--m_health.health < 1) return DestroySelf();
    PostAudio(AudioGameplayTrigger::Damaged);
    UpdateVisuals(/*damaged=*/true);
    SetSelected(false);
}

void PlusMovesBlock::DestroySelf() {
    m_destroyed = true;
    // The position is saved before the owner goes back to the pool, because the reward takes off
    // from it afterwards.
    Vec2 position = Owner()->Position();
    PostAudio(AudioGameplayTrigger::Destroyed);
    if (auto placed = GetLevelObject())
        Signals::Send(contracts::DestroyedEvent{
            .TemplateGuid = placed->Data().TemplateGuid, .MatchIndex = -1, .DestroyableObject = Owner()});
    // Selection and targeters are cleared while the block is still in play, so that they don't go
    // with it into the pool.
    OnReset();
    // A spawned block has to be returned through its spawner, while others go straight to the
    // pool.
    if (auto spawnable = GetSpawnable())
        Level()->Spawner()->DestroySpawnable(spawnable, /*predisposed=*/false);
    else
        runtime::SceneObjectPool::Dispose(Owner());
    std::exchange(onDestroyed, {})();
    FlyReward(position);
}

// The goals know about the floater, so that the level does not run out of moves while it flies.
void PlusMovesBlock::FlyReward(Vec2 from) {
    auto host = m_flyingGoalObjectManagerVariable ? m_flyingGoalObjectManagerVariable->CurrentValue() : nullptr;
    auto manager = host ? host->Find<rules::FlyingGoalObjectManager>() : nullptr;
    auto movesInfo = Scenes::Find<hud::MovesInfo>();
    // Without a manager or a moves display nothing can fly, so the moves are paid directly and the
    // player does not lose them.
    if (!manager || !movesInfo) return GrantMoves(m_moveRewards);

    // The number links the floater's entry in the goals to its removal on arrival, even with
    // several floaters in the air.
    int number = s_flyerCounter++;
    auto goals = Level()->LevelGoals();
    // The reward is captured by value, because the pooled block may be loaded with a different one
    // before the floater lands.
    auto arrive = [self = Ref(this), goals, number, moves = m_moveRewards] {
        // The moves are granted before the flyer is removed. In the other order the goals could
        // for a moment see neither moves nor a flyer.
        if (self) self->GrantMoves(moves);
        if (goals) goals->RemovePlusMovesFlyer(number);
    };
    // The exchange returns the former flag, so this is true only for the first flyer of this moves
    // display.
    bool isFirst = !std::exchange(movesInfo->FirstPlusMovesFlyerSpawned, true);
    auto floater = manager->SpawnFlyingObject(m_collectionFloater, from, movesInfo->Owner()->Position(),
                                              /*isWorldPosition=*/false, arrive, isFirst);
    // No floater means no arrival, so the reward is paid here instead.
    if (!floater) return GrantMoves(m_moveRewards);
    goals->AddPlusMovesFlyer(number, floater);
    if (auto label = floater->Owner()->FindInChildren<RichText>()) label->SetText(fmt::format("+{}", m_moveRewards));
    if (auto figure = floater->Owner()->FindInChildren<ui::SkeletalGraphicAnimator>())
        figure->SetSkin(AnimationSkinName());
}

// Rewards of 1 or 2 sound small, 3 and 4 medium, and 5 or more large.
void PlusMovesBlock::GrantMoves(int moves) {
    Signals::Send(contracts::MoveCountEvent{.Moves = moves, .Type = records::MoveEventType::PlusMovesBlock});
    PostAudio(AudioGameplayTrigger::Custom, moves < 3   ? "collected_small"
                                            : moves > 4 ? "collected_large"
                                                        : "collected_medium");
}

// --- Looks and sounds

std::string PlusMovesBlock::AnimationSkinName() const { return fmt::format("{} Moves", m_startingHealth); }

void PlusMovesBlock::UpdateVisuals(bool damaged) {
    int lives = m_health.health, number = 0;
    if (m_numberText) m_numberText->SetText(fmt::format("+{}", m_moveRewards));
    // The states are numbered from 1, so with 2 health left the second one is shown and all others
    // are hidden.
    for (auto& state : m_health.damageStates) state->SetActive(++number == lives);
    if (!m_animator) return;
    m_animator->SetSkin(AnimationSkinName());
    m_animator->ClearStack();
    auto idle = fmt::format("{}HP", lives);
    // The idle waits on the stack to follow the damage animation set below.
    if (damaged) m_animator->PushAnimation(idle, 0, /*clearTracks=*/false);
    // After a hit that leaves 2 health this plays 3hpTo2hp. The name assumes a loss of exactly one
    // point, as in TakeDamage.
    m_animator->SetAnimation(damaged ? fmt::format("{}hpTo{}hp", lives + 1, lives) : idle, 0, /*clearTracks=*/false);
}

void PlusMovesBlock::EmitParticles(const Ref<ParticleSystem>& particles) {
    if (particles && Level() && Level()->ParticleManagerRef())
        Level()->ParticleManagerRef()->EmitParticles(particles, Owner()->Position(), /*delay=*/0);
}

void PlusMovesBlock::PostAudio(AudioGameplayTrigger trigger, const std::string& key) {
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnProcessEvent(this, trigger, key);
}

void PlusMovesBlock::OnCollisionEnter(const Contact& contact) {
    // Static blocks make no collision sounds, nor do blocks without audio data.
    if (m_audioCollisionHandler && m_audioData && !HasType(ComponentType::IsStatic))
        m_audioCollisionHandler->ProcessCollision(this, contact);
}

COMPONENT(PlusMovesBlock);
LEVEL_DATA_KIND(PlusMovesBlock, PlusMovesBlockData, PlusMovesBlockDatas, 23, 24, 25);

}  // namespace game::mechanics
