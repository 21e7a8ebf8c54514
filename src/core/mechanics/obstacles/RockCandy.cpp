/*
 * Runs the candy's two-step life: whole at 2 health, cracked at 1, then a short crumbling before
 * it is really destroyed. Play joins each transition to the idle loop for the current health.
 * DestroySelf only starts the Crumble routine, which calls the base class at its end.
 */
#include "core/mechanics/obstacles/RockCandy.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/ComponentType.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"

namespace game::mechanics {

void RockCandy::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_skeletalAnimator", m_skeletalAnimator)("m_isStatic", m_isStatic);
}

void RockCandy::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::RockCandy);
}

Ref<Entity> RockCandy::SeparableVisuals() { return m_skeletalAnimator->Owner(); }

void RockCandy::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Destroyable::LevelDataLoaded(level);
    // The skin depends on m_isStatic alone and is chosen once the base class has loaded.
    m_skeletalAnimator->SetSkin(m_isStatic ? "Static" : "Basic");
}

// It always starts whole, whatever its record says.
void RockCandy::OnLevelLoaded(const Ref<level::TevikLevel>&) {
    SetCurrentHealth(MAX_HEALTH);
    Play("Spawn");
}

void RockCandy::OnReset() {
    Destroyable::OnReset();
    SetCurrentHealth(MAX_HEALTH);
}

// The health must be set before this call, because the idle's name is built from it. At 1 health
// that gives "1HP" and "1HP_Idle-activity1".
void RockCandy::Play(const std::string& transition) {
    auto idle = std::to_string(CurrentHealth()) + "HP";
    m_skeletalAnimator->ClearStack();
    m_skeletalAnimator->PushAnimation({idle, /*loop=*/true, 1, {{idle + "_Idle-activity1", /*loop=*/false, 0.1f}}}, 0,
                                      /*clearTracks=*/false);
    m_skeletalAnimator->SetAnimation(transition, 0, /*clearTracks=*/true);
}

void RockCandy::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    // At full health the match is dropped here, so only other kinds of damage can make the first
    // crack.
    if (CurrentHealth() < MAX_HEALTH) Destroyable::OnMatchInNeighbor(data);
}

void RockCandy::OnDamaged() { Play("1HP_Transition"); }

void RockCandy::DestroySelf() {
    // A second call while the candy crumbles must not start another routine, which would destroy
    // it twice.
    if (!m_crumbling && !m_destroyed) m_crumbling = StartRoutine(Crumble());
}

Routine RockCandy::Crumble() {
    constexpr float LONGEST_SECONDS = 0.5f;
    m_skeletalAnimator->ClearStack();
    m_skeletalAnimator->SetAnimation({"1HP_Destroy"}, 0, /*clearTracks=*/false);
    // The wait ends with the animation or after half a second, whichever comes first, so a long
    // animation cannot hold up the removal.
    for (float time = 0; time < LONGEST_SECONDS && !m_skeletalAnimator->CurrentAnimationEnded(); time += Time::Delta())
        co_await Frames(1);
    Destroyable::DestroySelf();
}

COMPONENT(RockCandy);

}  // namespace game::mechanics
