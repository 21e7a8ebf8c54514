/*
 * Carries a physics body from waypoint to waypoint, one segment at a time. Apply records the start
 * and OnStart chooses what sets the platform going: at once, a match event, or a switch through
 * OnActivate. Each physics step then moves it by way of UpdatePlatform and Place. FinishSegment
 * picks the next target and, for the match and switch triggers, stops unless an activation is
 * queued.
 */
#include "core/mechanics/grounds/DynamicPlatform.h"

#include "audio/Core.h"
#include "core/level/root/LevelDataKinds.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "shared/contracts/IGameplayAudio.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

using contracts::MatchablesMatchedEvent;
using level::DynamicPlatformData;

void DynamicPlatform::Describe(Fields& f) { f("m_audioEvent", m_audioEvent); }

void DynamicPlatform::Apply(const DynamicPlatformData&) {
    // Waypoints are offsets from this point, so it must not be taken again from a platform that is
    // already moving.
    if (!m_updating) m_startPoint = {Owner()->LocalPosition3(), Owner()->LocalScale(), Owner()->LocalAngle()};
}

void DynamicPlatform::OnStart() {
    if (AdvanceTrigger() == Triggers::AfterMove)
        Signals::Connect<MatchablesMatchedEvent>(this, &DynamicPlatform::Activate);
    else if (AdvanceTrigger() != Triggers::Switch)
        m_updating = true;
}

void DynamicPlatform::OnDestroyed() {
    StopAudio();
    Signals::Disconnect<MatchablesMatchedEvent>(this, &DynamicPlatform::Activate);
    SceneBehaviour::OnDestroyed();
}

void DynamicPlatform::Activate() {
    // Of three calls to a resting platform, the first starts a segment and the other two are
    // queued.
    if (std::exchange(m_updating, true)) ++m_queuedActivationCount;
}

void DynamicPlatform::OnActivate(bool active) {
    // Switching on and switching off each start a segment. Repeating the same state does nothing.
    if (AdvanceTrigger() == Triggers::Switch && std::exchange(m_isSwitchedOn, active) != active) Activate();
}

void DynamicPlatform::OnPhysicsStep() {
    UpdatePlatform();
    UpdateAudio();
}

void DynamicPlatform::UpdatePlatform() {
    auto& waypoints = Data().Waypoints;
    int count = static_cast<int>(waypoints.size());
    // The index reaches the count at the end of a path that does not loop, and the platform then
    // rests there. An empty path never moves.
    if (!m_updating || m_targetIndex >= count) return;
    auto at = [&](int index) { return index < 0 ? Waypoint() : waypoints[static_cast<std::size_t>(index)]; };

    float duration = Data().AdvanceDuration, elapsed = m_timer;
    m_timer += Time::FixedStep();
    bool hasArrived = m_timer >= duration;
    // With three looping waypoints the targets run 0, 1, 2, -1 and then 0 again. Target 0 starts
    // from index -1, the start, and target -1 from index 2. A duration of 0 arrives at once, so
    // the division is never reached.
    Place(at(m_targetIndex < 0 ? count - 1 : m_targetIndex - 1), at(m_targetIndex),
          hasArrived ? 1 : elapsed / duration);
    if (hasArrived) FinishSegment();
}

// The platform always turns the shorter way, so ShortestRotation, which adds whole turns, changes nothing.
void DynamicPlatform::Place(const Waypoint& from, const Waypoint& to, float progress) {
    constexpr float FULL_TURN = 360;
    // From 350 to 10 degrees the remainder is 20, so halfway the angle is 360 and not 180.
    float turn = from.Rotation + std::remainder(to.Rotation - from.Rotation, FULL_TURN) * progress;
    Vec2 position = m_startPoint.Position.XY() + Lerp(from.Position.XY(), to.Position.XY(), progress);
    // The scale of a waypoint is added and not multiplied, so 1 with an offset of 0.5 gives 1.5.
    Vec2 scale = m_startPoint.Scale + Lerp(from.Scale, to.Scale, progress);
    if (scale != Owner()->LocalScale()) Owner()->SetLocalScale(scale);
    auto body = Find<Body>();
    // The offsets are local to the parent, but the body moves in world space.
    body->MoveTo(Owner()->Parent()->ToWorld(position));
    body->TurnTo(m_startPoint.Rotation + turn);
}

void DynamicPlatform::FinishSegment() {
    m_timer = 0;
    // Without a loop the index stays at the count, which stops UpdatePlatform. From -1 it steps to
    // 0.
    if (++m_targetIndex == std::ssize(Data().Waypoints) && Data().Loop) m_targetIndex = -1;
    if (AdvanceTrigger() != Triggers::AfterMove && AdvanceTrigger() != Triggers::Switch) return;
    m_updating = m_queuedActivationCount > 0;
    if (m_updating) --m_queuedActivationCount;
}

void DynamicPlatform::UpdateAudio() {
    // The sound plays only while the platform is in view, and starts anew when it comes back.
    if (!m_audioGameplaySystem || !m_audioGameplaySystem->IsPositionInViewport(Owner()->Position()))
        StopAudio();
    else if (!m_audioPlayback)
        m_audioPlayback = audio::Core::PostEvent(m_audioEvent, Owner());
}

void DynamicPlatform::StopAudio() {
    // Clearing the handle makes a second stop harmless and lets UpdateAudio start the sound again.
    if (auto playback = std::exchange(m_audioPlayback, nullptr)) playback->StopAllPlayback();
}

COMPONENT(DynamicPlatform);
LEVEL_DATA_KIND(DynamicPlatform, DynamicPlatformData, DynamicPlatformDatas, 6, 6, 7);

}  // namespace game::mechanics
