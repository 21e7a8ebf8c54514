/*
 * Adapts the icon lock to objects instead of bubbles: it corrects the goal kind on loading,
 * reports the collection's start and end, and plays the pig's animations. Counting stays in
 * LockBase, which calls the animation and opening hooks from here as items land or the last one is
 * counted.
 */
#include "core/mechanics/locks/ObjectLock.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "shared/skins/SeasonalSkin.h"

namespace game::mechanics {

using level::ObjectLockData;

void ObjectLock::Apply(const ObjectLockData& data) {
    auto record = data;
    // The record's default is bubbles, which this lock never collects.
    if (record.GoalTarget == level::GoalTarget::Matchable) record.GoalTarget = level::GoalTarget::Spawnable;
    ApplyRecord(record);
}

void ObjectLock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // The level has to be set before the start of the collection is announced.
    OnLockLoaded(level);
    SendCollectionStart();
}

void ObjectLock::OnStart() {
    IconLock::OnStart();
    if (m_animation) m_animation->SetAnimation({"Idle", /*loop=*/true}, 0, /*clearTracks=*/false);
}

void ObjectLock::AddRemainingWork(level::ProgressCount& count) {
    count.AddObjectLock(m_goal.TargetGuid, AmountToCollect());
}

std::string ObjectLock::Validate() {
    if (!Level()) return "TevikLevel instance not found for validation";
    return CanLevelProvideItems() ? "" : "Couldn't find objects to open lock. Are you using matchable as the target?";
}

void ObjectLock::UpdateVisuals() {
    IconLock::UpdateVisuals();
    auto skin = m_animation ? m_animation->GetSkinName() : "";
    // The seasonal prefix is put in front of the skin left by the base, so this must follow the
    // base call.
    if (!skin.empty()) m_animation->SetSkin(skins::SeasonalSkinHelper::PigLockSkinPrefix() + skin);
}

void ObjectLock::PlayCollectAnimation() {
    if (!m_animation) return;
    m_animation->ClearStack();
    // Idle waits on the stack for Collect to end. Clearing first keeps quick arrivals from piling
    // up idles.
    m_animation->PushAnimation({"Idle", /*loop=*/true}, 0, /*clearTracks=*/false);
    m_animation->SetAnimation({"Collect"}, 0, /*clearTracks=*/false);
}

void ObjectLock::PlayDestroyAnimation() {
    if (!m_animation) return;
    m_animation->ClearStack();
    // Nothing is pushed here, so the opened lock does not return to Idle.
    m_animation->SetAnimation({"Unlock"}, 0, /*clearTracks=*/false);
}

// The late update goes on, so queued items still fly to the opened lock.
void ObjectLock::OnOpened() { SendCollectionComplete(); }

COMPONENT(ObjectLock);
LEVEL_DATA_KIND(ObjectLock, ObjectLockData, ObjectLockDatas, 3, 3, 3);
LEVEL_OBJECT_PART(ObjectLock, objects::ComponentType::ObjectLock);

}  // namespace game::mechanics
