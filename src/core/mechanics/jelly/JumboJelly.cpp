/*
 * Gives the jumbo block a colour, and a health for the jellies it releases. Loading the level data
 * settles both values, and they then choose the skin, the particles and the trail. One collider is
 * resized with the health, in place of a separate collider for each state. Matches of the same
 * colour damage the jelly and are passed on to its neighbours under a time key, which stops the
 * same reaction from hitting it twice through a match.
 */
#include "core/mechanics/jelly/JumboJelly.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/ElementAnimation.h"
#include "core/mechanics/jelly/Jelly.h"
#include "core/objects/Spawnable.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"

namespace game::mechanics {

void JumboJelly::ColorLook::Describe(Fields& f) { f("skins", skins)("destroyed", destroyed)("path", path); }

void JumboJelly::Describe(Fields& f) {
    JumboBlock::Describe(f);
    f("m_colorLooks", m_colorLooks)("m_animations", m_animations)("m_circleColliderSizes", m_circleColliderSizes);
    f("m_skeletalAnimator", m_skeletalAnimator)("m_collider2D", m_collider2D)("m_visualBody", m_visualBody);
}

void JumboJelly::OnEnabled() {
    JumboBlock::OnEnabled();
    UpdateVisuals();
}

void JumboJelly::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // The extra data holds the health of the released jellies, not that of this block. A value of
    // 0 becomes 1, and a value that is too large becomes the maximum.
    m_jellyHealth = static_cast<int>(std::clamp<uint32_t>(Data().ExtraData, 1, Jelly::EDITOR_MAX_HEALTH));
    Destroyable::LevelDataLoaded(level);
    if (auto spawnable = GetSpawnable()) {
        // A jelly without a colour draws one here, before UpdateSkin() needs it to choose the
        // look.
        if (MatchIndex() < 0) SetMatchIndex(rules::SpawnDefinitions::GetRandomMatchableColor(level));
        spawnable->SetIndex(MatchIndex());
    }
    UpdateSkin();
    UpdateVisuals();
}

// An unknown colour shows the first skin and has no particles.
void JumboJelly::UpdateSkin() {
    // A negative colour wraps to a huge index and so counts as unknown.
    auto color = static_cast<std::size_t>(MatchIndex());
    auto* look = color < m_colorLooks.size() ? &m_colorLooks[color] : nullptr;
    m_destroyParticles = m_damageParticles = look ? look->destroyed : nullptr;
    // This field belongs to the base class, and SpawnAt() reads it for each trail. When it is
    // null, the objects appear without a trail.
    m_jumboBlockData.PathParticleSystem = look ? look->path : nullptr;
    m_skeletalAnimator->SetSkin(look ? look->skins.at(static_cast<std::size_t>(m_jellyHealth - 1))
                                     : m_colorLooks.at(0).skins.at(0));
}

void JumboJelly::UpdateVisuals() {
    JumboBlock::UpdateVisuals();
    // Fall() hides this body as the last one, so a jelly that is used again must show it.
    m_visualBody->SetActive(true);
    // A health of 0 wraps past the end of both lists, which leaves the animation and the collider
    // as they are.
    auto index = static_cast<std::size_t>(CurrentHealth() - 1);
    if (index < m_animations.size()) PlayAlone(m_skeletalAnimator, m_animations[index]);
    // The chain still reaches what touched the jelly before it shrank.
    Reaction()->SetChainReactionRadius(m_collider2D->Radius() + 0.1f);
    if (index >= m_circleColliderSizes.size()) return;
    // SpawnOnPointDirection() measures from this collider, so the radius has to fit the new health
    // before the objects are released.
    m_collider2D->SetRadius(m_circleColliderSizes[index].ColliderSize);
    m_collider2D->SetOffset(m_circleColliderSizes[index].Offset);
}

void JumboJelly::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    if (MatchIndex() >= 0) {
        if (data.MatchIndex != MatchIndex() || Reaction()->Contains(data.TimeKey)) return;
        // The key is stored before the neighbours hear of it, so that a match they send back with
        // the same key is ignored.
        Reaction()->AddTimeKey(data.TimeKey);
        Reaction()->NotifyNeighbors(data.TimeKey, MatchIndex());
    }
    JumboBlock::OnMatchInNeighbor(data);
}

void JumboJelly::OnChainHit(const ChainHit& hit) {
    if (!IsStanding()) return;
    TakeDamage(/*blast=*/false);
    // A chain hit goes straight towards the point of damage, without the check for chains that a
    // match goes through.
    SpawnOnPointDirection(hit.PositionOfDamage);
}

void JumboJelly::OnObjectSpawn(const Ref<Entity>& spawned) {
    JumboBlock::OnObjectSpawn(spawned);
    // The released jelly takes over the colour and the stored jelly health, whatever health the
    // jumbo has left.
    if (auto jelly = spawned->Find<Jelly>()) jelly->Become(MatchIndex(), m_jellyHealth);
}

objects::ILevelGoal::OverrideCountResult JumboJelly::OnOverrideCount(const CountOverrideData& data, int& totalFound) {
    // A goal for another colour leaves the total untouched and still reports success.
    return GoalAcceptsColor(data, MatchIndex()) ? JumboBlock::OnOverrideCount(data, totalFound)
                                                : OverrideCountResult::Successful;
}

COMPONENT(JumboJelly);

}  // namespace game::mechanics
