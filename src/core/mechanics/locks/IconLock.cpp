/*
 * Holds the goal of a lock that shows an icon, counts the objects that meet it and draws the icon
 * and number. The goal comes from the level record through ApplyRecord. Destroy and rescue signals
 * are then checked against it, and each hit adds one to the collected amount. Bubble goals are
 * turned away here, so subclasses have to count those themselves.
 */
#include "core/mechanics/locks/IconLock.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/Collecting.h"
#include "core/objects/CoreSceneObject.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/text/RichText.h"

namespace game::mechanics {

using level::GoalTarget;

void IconLock::Describe(Fields& f) {
    LockBase::Describe(f);
    f("m_goalSprite", m_goalSprite)("m_levelElementEqualityMapping", m_levelElementEqualityMapping);
}

void IconLock::ApplyRecord(const level::ObjectLockData& data) {
    m_goal = {.Type = data.GoalType, .Target = data.GoalTarget, .TargetId = data.MatchIndex};
    // A bubble goal is told by its colour alone, so its guid stays empty even if the record has
    // one.
    if (data.GoalTarget != GoalTarget::Matchable) m_goal.TargetGuid = data.TargetGuid;
    SetRequiredAmount(data.RequiredAmount);
    m_capSpawns = data.CapSpawns;
    m_spawnLeeway = data.SpawnLeeway;
    m_includePreplaced = data.IncludePreplaced;
}

void IconLock::SaveRecord(level::ObjectLockData& data) const {
    data.GoalType = m_goal.Type;
    data.GoalTarget = m_goal.Target;
    data.MatchIndex = m_goal.TargetId;
    data.TargetGuid = m_goal.TargetGuid;
    data.RequiredAmount = m_requiredAmount;
    data.CapSpawns = m_capSpawns;
    data.SpawnLeeway = m_spawnLeeway;
    data.IncludePreplaced = m_includePreplaced;
}

// Start and completion carry the same instance id and guid, so a listener can pair them.
void IconLock::SendCollectionStart() { Signals::Send(contracts::GoalCollectionStart{InstanceId(), m_goal.TargetGuid}); }

void IconLock::SendCollectionComplete() {
    Signals::Send(contracts::GoalCollectionComplete{InstanceId(), m_goal.TargetGuid});
}

// An inactive lock, such as one under a leaf pile, does not count what happens meanwhile.
bool IconLock::CollectsObjects(records::GoalType type) const {
    return IsLockActive() && !m_destroyed && m_goal.Target != GoalTarget::Matchable && m_goal.Type == type;
}

// Signals may carry no object, or one that is not a core scene object. Neither counts.
static bool IsPiece(const Ref<Entity>& object) { return object && object->Find<objects::CoreSceneObject>(); }

void IconLock::OnDestroyableDestroyed(contracts::DestroyedEvent& e) {
    // What a clean-up destroys counts only while the lock is active.
    if (!CollectsObjects(records::GoalType::Collect) || (e.CleanUp && !IsActive())) return;
    // A negative id accepts every colour.
    if (m_goal.TargetId >= 0 && m_goal.TargetId != e.MatchIndex) return;
    // Templates that the level treats as the same count too, not just the exact one.
    if (IsPiece(e.DestroyableObject) && Level()->CountsAsSame(m_goal.TargetGuid, e.TemplateGuid))
        AddCollectedAmount(1, e.DestroyableObject);
}

void IconLock::RescueAreaReached(contracts::RescueAreaReachedEvent& e) {
    // Neither the guid nor the colour is compared, so any rescued piece counts.
    if (CollectsObjects(records::GoalType::Rescue) && IsPiece(e.rescuable)) AddCollectedAmount(1, e.rescuable);
}

void IconLock::UpdateVisuals() {
    // The number comes first, so it is shown even when there is no sprite mapping.
    SetNumber(m_requiredAmount, /*soundEffect=*/false);
    if (!m_goalSpriteMapping) return;
    if (m_goal.Target == GoalTarget::Matchable)
        return ShowAtSameHeight(m_goalSprite,
                                m_goalSpriteMapping->GetMatchableSprite(m_goal.TargetId, /*magic=*/false));
    auto guid = m_goal.TargetGuid;
    // Objects that count as equal share the icon of the first in their list.
    if (m_levelElementEqualityMapping) guid = m_levelElementEqualityMapping->GetEqualObjectsListFirst(guid);
    ShowAtSameHeight(m_goalSprite, m_goalSpriteMapping->GetGoalSprite(guid, m_goal.TargetId, /*health=*/1));
}

void IconLock::OnLockActiveStateChange(bool state) {
    LockBase::OnLockActiveStateChange(state);
    if (m_goalSprite) m_goalSprite->Owner()->SetActive(state);
}

void IconLock::SetNumber(int number, bool soundEffect) {
    if (m_text) m_text->SetText(std::to_string(number));
    // The subclass hears of the change even if the lock has no text.
    PlayNumberUpdateAudio(soundEffect);
}

Ref<Entity> IconLock::GetFlyTarget() { return m_goalSprite ? m_goalSprite->Owner() : nullptr; }

}  // namespace game::mechanics
