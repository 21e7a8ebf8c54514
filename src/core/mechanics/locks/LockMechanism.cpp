/*
 * Counts bubbles for a lock that is part of another element. The three bubble handlers lead
 * through Collect to AddCollectedAmount of the base, and two of them first ask whether the lock is
 * switched on. When enough is gathered, DestroySelf tells the owner through onDestroyed and
 * reports the collection as complete, without the base's animation, signal or timed removal.
 */
#include "core/mechanics/locks/LockMechanism.h"

#include "audio/Core.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/Collecting.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/tween/ClipPlayer.h"

namespace game::mechanics {

using level::LockMechanismData;

void LockMechanism::Describe(Fields& f) {
    IconLock::Describe(f);
    f("m_matchIndex", m_goal.TargetId)("m_body", m_body)("m_leafPile", m_leafPile)("m_maxPitch", m_maxPitch);
}

void LockMechanism::OnStart() {
    if (Level()) SendCollectionStart();
    IconLock::OnStart();
}

void LockMechanism::SetDataFromLock(const LockMechanism& other) {
    // Starts from a copy of its own record, so whatever the other lock's SaveTo leaves unwritten
    // keeps its value.
    auto record = Data();
    other.SaveTo(record);
    SetData(record);
    UpdateVisuals();
}

bool LockMechanism::IsActive() {
    // The base asks the LevelObject for its range. This one tests GetCenter, so an override centre
    // set by the owner decides whether the lock is in view.
    return !m_destroyed && IsEnabled() &&
           Level()->LevelCamera()->IsPositionWithinCameraRange(GetCenter(), 0, objects::CameraRangeLimit::Both);
}

bool LockMechanism::IsPortalExit() {
    auto portal = Find<objects::IData<level::PortalData>>();
    return portal && !portal->Data().Entrance;
}

std::string LockMechanism::Validate() {
    if (!Level()) return "TevikLevel instance not found for validation";
    if (CanLevelProvideItems()) return "";
    return "Couldn't find objects to open lock at " + Owner()->Name() + ". Are you using matchable as the target?";
}

template <class Event> void LockMechanism::Collect(const Event& e) {
    if (!m_destroyed && m_goal.Target == level::GoalTarget::Matchable)
        AddCollectedAmount(BubblesOf(e, m_goal.TargetId));
}

// Matches count even under a leaf pile.
void LockMechanism::MatchablesMatched(contracts::MatchablesMatchedEvent& e) { Collect(e); }

void LockMechanism::MatchablesBlasted(contracts::MatchablesBlastedEvent& e) {
    if (IsLockActive()) Collect(e);
}

void LockMechanism::MatchablesRemoved(contracts::MatchablesRemovedByPowerUpEvent& e) {
    if (IsLockActive()) Collect(e);
}

void LockMechanism::PlayCollectAnimation() {
    if (auto clips = m_body ? m_body->Find<ClipPlayer>() : nullptr) clips->Play("Collect");
}

void LockMechanism::PlayNumberUpdateAudio(bool soundEffect) {
    // This check also guards the division below against a required amount of 0.
    if (!soundEffect || m_currentUpdateCount >= m_requiredAmount) return;
    // With 5 required and a top pitch of 1.5, the sounds play at 1.0, 1.1, 1.2, 1.3 and 1.4, and
    // later updates are silent.
    float progress = static_cast<float>(m_currentUpdateCount++) / static_cast<float>(m_requiredAmount);
    audio::Core::PostEvent(m_leafPile ? "gameplay/leafpile/sfx_lock" : "gameplay/lock_counter")
        ->SetPitch(Lerp(1.0f, m_maxPitch, progress));
}

// The base version is not called, since its delayed routine would drop and destroy the entity,
// which here belongs to the owner.
void LockMechanism::DestroySelf() {
    if (std::exchange(m_destroyed, true)) return;
    onDestroyed();
    OnOpened();
    SendCollectionComplete();
}

COMPONENT(LockMechanism);
LEVEL_DATA_KIND(LockMechanism, LockMechanismData, LockMechanismDatas, level::NOT_IN_PASS, 27, 4);
LEVEL_OBJECT_PART(LockMechanism, objects::ComponentType::LockMechanism);

}  // namespace game::mechanics
