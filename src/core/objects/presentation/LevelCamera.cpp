/*
 * Moves the camera in one of three ways. Until the preview is complete, a tween scrolls it to
 * height 0 and the physics step only reports movement. After that the level's data chooses between
 * AdvanceTime, which plays a curve between two waypoints, and AdvanceTimeDynamic, which lets a
 * spring chase m_targetDepth. SetData or SetWaypoints must come before StartInitialMove, which
 * takes the camera's position at that moment as the start of its scroll.
 */
#include "core/objects/presentation/LevelCamera.h"

#include <limits>

#include "core/boosters/BoosterManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Spawnable.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Smooth.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Layout.h"
#include "framework/data/ListExt.h"

namespace game::objects {

using records::LevelCameraData;

constexpr float FAR = std::numeric_limits<float>::max();

void LevelCamera::Describe(Fields& f) {
    f("BaseOffset", m_baseOffset)("cam", m_camera)("m_highlightCamera", m_highlightCamera)("tevikLevel", m_tevikLevel);
    f("m_cameraSnapDistance", m_cameraSnapDistance)("m_movement", m_movement);
    f("m_dynamicMovementMaxVelocity", m_dynamicMovementMaxVelocity);
    f("m_dynamicMovementMinVelocity", m_dynamicMovementMinVelocity);
    f("m_dynamicDistanceVelocityScaling", m_dynamicDistanceVelocityScaling);
    f("m_dynamicCameraBottomOffset", m_dynamicCameraBottomOffset);
    f("m_dynamicCameraDeadzoneSize", m_dynamicCameraDeadzoneSize);
    f("m_dynamicCameraLockOffset", m_dynamicCameraLockOffset)("m_dynamicCameraMoveDelay", m_dynamicCameraMoveDelay);
    f("m_prelevelScrollDelay", m_prelevelScrollDelay);
}

static void TellScreenSize() { Signals::Send<LevelCamera::ScreenSizeChanged>(); }

// Tells the camera when the element on its object is resized, which a new safe area can do without a new screen size.
class ScreenSizeChangeListener : public Component, public IResized {
public:
    void OnResized() override { TellScreenSize(); }
};

COMPONENT(ScreenSizeChangeListener);

void LevelCamera::OnAwake() {
    if (!m_tevikLevel) m_tevikLevel = Scenes::Find<level::TevikLevel>();
    GetGameViewSize(true);
    InitializeCameraPosition();
    m_camera->Owner()->FindOrAdd<Smooth>();
}

void LevelCamera::OnEnabled() {
    Signals::Connect<ScreenSizeChanged>(this, &LevelCamera::OnScreenSizeChanged);
    m_screenChanged = Screen::OnChanged().Add(&TellScreenSize);
}

void LevelCamera::OnDisabled() {
    Signals::Disconnect<ScreenSizeChanged>(this, &LevelCamera::OnScreenSizeChanged);
    m_screenChanged.Dispose();
}

void LevelCamera::OnPhysicsStep() {
    float step = Time::FixedStep();
    if (!m_prelevelScrollComplete)
        SetIsCameraMoving(AdvancePrelevelScroll(step));
    else
        SetIsCameraMoving(Data()->Dynamic ? AdvanceTimeDynamic(step) : AdvanceTime());
}

// --- the level's data

const Ref<LevelCameraData>& LevelCamera::Data() {
    // Empty data stands in after a null SetData, so callers can use the result unchecked.
    if (!m_levelCameraData) m_levelCameraData = New<LevelCameraData>();
    return m_levelCameraData;
}

void LevelCamera::SetData(const Ref<LevelCameraData>& data) {
    m_levelCameraData = data;
    if (data) SetPrelevelScrollStart();
}

void LevelCamera::SetWaypoints(std::vector<LevelCameraData::Waypoint> waypoints) {
    Waypoints() = std::move(waypoints);
    SetPrelevelScrollStart();
}

float LevelCamera::LastWaypointDepth() { return Waypoints().empty() ? 0 : Waypoints().back().depth; }

float LevelCamera::WaypointProgress() {
    if (Waypoints().empty()) return 0;
    float last = LastWaypointDepth();
    return last == 0 ? 1 : m_targetDepth / last;
}

float LevelCamera::WaypointDepth(int index) { return data::ListExt::At(Waypoints(), index).depth; }

bool LevelCamera::DoWaypointsGoUp() { return LastWaypointDepth() > 0; }

bool LevelCamera::IsMovingUp() {
    int count = static_cast<int>(Waypoints().size());
    if (count == 0) return false;
    // At the last waypoint the final leg is judged again: with three waypoints and index 2, it
    // compares 1 with 2. A single waypoint is compared with the start, index -1.
    int from = std::min(m_currentWaypointIndex, count - 2);
    return WaypointDepth(from) < WaypointDepth(from + 1);
}

// --- the first look at the level

void LevelCamera::InitializeCameraPosition() { m_cameraStartPosition = m_camera->Owner()->Position(); }

void LevelCamera::SetCameraPosition(Vec2 position) { m_camera->Owner()->SetPosition(position); }

void LevelCamera::SetPrelevelScrollStart() {
    if (Waypoints().empty()) return;
    auto goals = m_tevikLevel ? m_tevikLevel->LevelGoals() : nullptr;
    // A level with a reward goal leaves the camera where it is; others begin the preview at the
    // far end.
    if (!goals || !goals->HasRewardGoal()) SetCameraPosition(m_baseOffset + Vec2(0, LastWaypointDepth()));
}

void LevelCamera::StartInitialMove() {
    m_water = Scenes::Find<IWaterSurface>();
    auto camera = m_camera->Owner();
    Vec2 from = camera->Position();
    m_initialMoveSequence = TweenSequence::Make(camera);
    // OnPhysicsStep counts this delay down even before the sequence is made, so 0.5 seconds of
    // earlier steps leave a wait of 1.5 out of 2.
    m_initialMoveSequence->AppendWait(m_prelevelScrollDelay);
    auto scroll = MoveTo(camera, {from.x, 0}, std::abs(from.y) / CAMERA_TRANSITION_SPEED);
    scroll->SetEase(Ease::InOutCubic);
    m_initialMoveSequence->Append(scroll);
    m_initialMoveSequence->OnComplete(this, &LevelCamera::CompletePrelevelScroll);
}

void LevelCamera::FinishInitialMove() {
    if (m_prelevelScrollComplete) return;
    auto camera = m_camera->Owner();
    // The tweens must end first, or they could move the camera away from the height set below.
    if (m_initialMoveSequence) m_initialMoveSequence->Kill();
    Tween::KillAll(camera);
    SetCameraPosition({camera->Position().x, 0});
    CompletePrelevelScroll();
}

void LevelCamera::CompletePrelevelScroll() {
    m_prelevelScrollComplete = true;
    Signals::Send<contracts::PreLevelScrollCompleted>();
    // Without waypoints no later arrival can announce the last one, so it happens here.
    if (Waypoints().empty()) Signals::Send<contracts::LastCameraWaypointReached>();
}

bool LevelCamera::AdvancePrelevelScroll(float step) {
    if (m_prelevelScrollComplete) return false;
    m_prelevelScrollDelay = std::max(0.0f, m_prelevelScrollDelay - step);
    return true;
}

// --- from waypoint to waypoint

void LevelCamera::SetIsCameraMoving(bool moving) {
    // Stores the new value and goes on only if the old one differed, so a call on every step sends
    // one event for each start and stop.
    if (std::exchange(m_isCameraMoving, moving) == moving) return;
    Signals::Send(contracts::CameraMovementEvent{moving, m_camera, m_prelevelScrollComplete});
}

void LevelCamera::MoveToWaypoint(int index) {
    if (index < 0) {
        m_currentWaypointIndex = m_targetWaypointIndex = index;
        SetCameraPosition(m_baseOffset);
    } else if (index < static_cast<int>(Waypoints().size()) && index != m_currentWaypointIndex) {
        m_targetWaypointIndex = index;
    }
    m_movementStartTime = Time::Now();
}

bool LevelCamera::MoveToNextWaypoint() {
    int next = m_currentWaypointIndex + 1;
    if (next >= static_cast<int>(Waypoints().size())) return false;
    MoveToWaypoint(next);
    return true;
}

bool LevelCamera::AdvanceTime() {
    if (m_currentWaypointIndex == m_targetWaypointIndex) {
        constexpr int FRAMES_BETWEEN_LOOKS = 4;
        // A resting camera looks only on every fourth step. The move itself begins on the step
        // after.
        if (++m_frames % FRAMES_BETWEEN_LOOKS == 0 && ShouldMoveOn()) MoveToNextWaypoint();
        return false;
    }
    // The move starts at the depth of the waypoint before the target, not at the camera's height,
    // so it suits steps of one waypoint. For target 0 that is index -1 with depth 0.
    float from = WaypointDepth(m_targetWaypointIndex - 1), to = WaypointDepth(m_targetWaypointIndex);
    auto elapsed = static_cast<float>(Time::Now() - m_movementStartTime);
    bool isOver = elapsed >= m_movement.Length();
    // Past the curve's length the progress is forced to 1, so the move ends even if the curve
    // stops short of it.
    float height = Lerp(from, to, isOver ? 1 : Clamp01(m_movement.Evaluate(elapsed)));
    // Making the indices equal turns the next step into a resting one, so an arrival is announced
    // once. From 0 to 6, a progress of 0.999 gives 5.994, which is within 0.01 and becomes 6.
    if (std::abs(height - to) < m_cameraSnapDistance) {
        height = to;
        m_currentWaypointIndex = m_targetWaypointIndex;
        Signals::Send<WaypointReached>();
        if (m_currentWaypointIndex == static_cast<int>(Waypoints().size()) - 1)
            Signals::Send<contracts::LastCameraWaypointReached>();
    }
    SetCameraPosition({m_cameraStartPosition.x, height});
    return true;
}

// As soon as something has left the screen in the direction of the next waypoint.
bool LevelCamera::ShouldMoveOn() {
    int next = m_currentWaypointIndex + 1;
    if (!m_tevikLevel || !m_tevikLevel->Spawner() || next >= static_cast<int>(Waypoints().size())) return false;
    Ref<Spawnable> lowest, highest;
    auto [low, high] = m_tevikLevel->Spawner()->GetSpawnablePositionMinMax(ReferenceWidth(), lowest, highest,
                                                                           /*ignorePreplaced=*/false);
    auto boosters = GetBoosterRange();
    auto screen = GetCurrentWaypointPosRange();
    // Downwards, the bottom edge must lie above both the water and the lowest piece or booster.
    // With the bottom at -3 and a piece at -3.5, water at -4 lets the camera go on, while water at
    // -2 holds it. Upwards the same holds for the top edge, mirrored.
    if (WaypointDepth(next) < GetCurrentWaypointDepth())
        return screen.min > std::max(std::min(low, boosters.min), WaterSurface(-FAR));
    return screen.max < std::min(std::max(high, boosters.max), WaterSurface(FAR));
}

float LevelCamera::ReferenceWidth() { return Data()->FollowOutOfBoundsObjects ? 0 : 3; }  // 0: wherever they are

LevelCamera::Range LevelCamera::GetBoosterRange() {
    auto boosters = m_tevikLevel->Boosters();
    // This inverted range changes nothing when callers combine it with the pieces by min and max.
    if (!boosters) return {FAR, -FAR};
    auto [low, high] = boosters->GetBoosterPositionMinMax(ReferenceWidth());
    return {low, high};
}

float LevelCamera::WaterSurface(float withoutWater) const {
    return m_water ? m_water->SurfacePosition() : withoutWater;
}

// --- after what happens

bool LevelCamera::AdvanceTimeDynamic(float step) {
    m_dynamicCameraMoving = MoveToTarget(step);
    if (!m_tevikLevel || !m_tevikLevel->Spawner()) return m_dynamicCameraMoving;
    float before = m_targetDepth;
    if (DoWaypointsGoUp())
        UpdateTargetUp();
    else
        UpdateTargetDown();
    // A new target makes a resting camera wait before it sets off; a moving one follows at once.
    if (before != m_targetDepth && m_dynamicCameraMoveDelayTimer <= 0 && !m_dynamicCameraMoving)
        m_dynamicCameraMoveDelayTimer = m_dynamicCameraMoveDelay;
    return m_dynamicCameraMoving;
}

// A spring without swing that reaches its goal after about twice the smoothing time.
static float Follow(float from, float to, float& velocity, float smoothingTime, float speedLimit, float step) {
    // Solves a critically damped spring for one step. Cutting the distance to speedLimit times
    // smoothingTime bounds the speed: a limit of 3 and a time of 0.1 let at most 0.3 units pull,
    // however far away the goal is.
    float strength = 2 / smoothingTime, most = speedLimit * smoothingTime;
    float away = Clamp(from - to, -most, most), decay = std::exp(-strength * step);
    float pull = (velocity + strength * away) * step;
    velocity = (velocity - strength * pull) * decay;
    return from - away + (away + pull) * decay;
}

bool LevelCamera::MoveToTarget(float step) {
    if (m_dynamicCameraMoveDelayTimer > 0) {
        m_dynamicCameraMoveDelayTimer -= step;
        return false;
    }
    bool up = DoWaypointsGoUp();
    float last = LastWaypointDepth(), height = m_camera->Owner()->Position().y;
    bool isLast = up ? m_targetDepth >= last : m_targetDepth <= last;
    // By default a resting camera ignores a target up to 0.3 away. A moving one, or one bound for
    // the last depth, closes the whole gap, or it could stop short of the last waypoint.
    float patience = isLast || m_dynamicCameraMoving ? 0 : m_dynamicCameraDeadzoneSize;
    float distance = std::abs(m_targetDepth - height);
    if (distance <= patience + 1e-6f) return false;

    // With the defaults, 0.05 units to go would give 0.15 a second and is raised to 0.3, 0.5 gives
    // 1.5, and 2 is cut from 6 to 3.
    float limit = Clamp(m_dynamicMovementMaxVelocity * m_dynamicDistanceVelocityScaling * distance,
                        m_dynamicMovementMinVelocity, m_dynamicMovementMaxVelocity);
    height = Follow(height, m_targetDepth, m_cameraVelocity, 0.1f, limit, step);
    // Velocity left over from earlier steps could carry the spring past the target.
    height = up ? std::min(height, m_targetDepth) : std::max(height, m_targetDepth);
    if (std::abs(m_targetDepth - height) < m_cameraSnapDistance) {
        height = m_targetDepth;
        m_cameraVelocity = 0;
        m_currentWaypointIndex = m_targetWaypointIndex;
        Signals::Send<WaypointReached>();
        // CompletePrelevelScroll has already sent this signal if there are no waypoints.
        if (isLast && !Waypoints().empty()) Signals::Send<contracts::LastCameraWaypointReached>();
    }
    SetCameraPosition({m_cameraStartPosition.x, height});
    return true;
}

constexpr float TRACKED_MARGIN = 2.4f;  // The distance between what it follows and the middle of the screen.

void LevelCamera::UpdateTargetUp() {
    auto& spawner = m_tevikLevel->Spawner();
    Ref<Spawnable> lowest, highest;
    float high =
        spawner->GetSpawnablePositionMinMax(ReferenceWidth(), lowest, highest, /*ignorePreplaced=*/true).second;
    // With the defaults and no water, a highest piece at 5 loses 0.5 and then the margin of 2.4.
    // The target becomes 2.1, which puts the top edge at 5.1, just above the piece.
    high = std::max({high, GetBoosterRange().max, m_tevikLevel->GetActiveLockPositionRange().second});
    high = std::min(high - 0.5f * m_dynamicCameraLockOffset, WaterSurface(FAR));
    float margin = TRACKED_MARGIN - m_dynamicCameraBottomOffset;
    high -= margin;
    // The target only rises, up to the last waypoint, so a piece that falls back does not pull the
    // camera down.
    if (m_targetDepth < high) m_targetDepth = std::min(high, LastWaypointDepth());
    // What may not steer the camera must not get lost above it.
    float limit = m_targetDepth + spawner->NonMatchableSlipPreventionRespawningVerticalThreshold();
    if (highest && limit < highest->Owner()->Position().y - margin)
        highest->Owner()->SetPosition(spawner->GetSpawnPosition());
}

void LevelCamera::UpdateTargetDown() {
    auto& spawner = m_tevikLevel->Spawner();
    Ref<Spawnable> lowest;
    float low = spawner->GetLowestSpawnablePosition(ReferenceWidth(), lowest);
    if (auto& boosters = m_tevikLevel->Boosters())
        low = std::min(low, boosters->GetLowestBoosterPosition(ReferenceWidth()));
    low = std::min(low, m_tevikLevel->GetActiveLockPositionRange().first + m_dynamicCameraLockOffset);
    // Water stops the descent: a surface at -4 keeps this at -5 or above, so by default it asks
    // for no target deeper than -2.6.
    low = std::max(low, WaterSurface(-FAR) - m_dynamicCameraLockOffset);
    float margin = TRACKED_MARGIN - m_dynamicCameraBottomOffset;
    // The inner min lets the target only sink, and the outer max stops it at the last waypoint.
    // Without waypoints that depth is 0, so a target of 0 stays there.
    m_targetDepth = std::max(std::min(m_targetDepth, low + margin), LastWaypointDepth());
    float limit = m_targetDepth - spawner->NonMatchableSlipPreventionRespawningVerticalThreshold();
    if (lowest && limit > lowest->Owner()->Position().y + margin)
        lowest->Owner()->SetPosition(spawner->GetSpawnPosition());
}

// --- what it shows

LevelCamera::Range LevelCamera::GetDepthRange(float depth) const {
    // Uses the reference half height even when a narrow screen shows more: a depth of -6 spans -9
    // to -3.
    return {depth - REFERENCE_ORTHOGRAPHIC_SIZE, depth + REFERENCE_ORTHOGRAPHIC_SIZE};
}

LevelCamera::Range LevelCamera::GetTargetPosRange() {
    return Data()->Dynamic ? GetTargetDepthPosRange() : GetTargetWaypointPosRange();
}

float LevelCamera::GetCurrentLowestPos() {
    // With waypoints this stays with the one the camera is leaving until it arrives, unlike
    // GetTargetPosRange.
    return Data()->Dynamic ? GetTargetDepthCameraBottom() : GetCurrentWaypointLowestPos();
}

float LevelCamera::GetCurrentHighestPos() {
    return Data()->Dynamic ? GetTargetDepthCameraTop() : GetCurrentWaypointHighestPos();
}

bool LevelCamera::IsPositionWithinCameraRange(Vec2 position, float leeway, CameraRangeLimit limit) {
    auto range = GetTargetPosRange();
    bool aboveBottom = position.y > range.min - leeway, belowTop = position.y < range.max + leeway;
    // A limit of Top or Bottom tests that edge alone. Around height 0 with a leeway of 0.5, a y of
    // -3.4 passes, and with Top any lower y does too.
    return (limit == CameraRangeLimit::Top || aboveBottom) && (limit == CameraRangeLimit::Bottom || belowTop);
}

bool LevelCamera::IsObjectWithinCameraRange(const Ref<Entity>& object, float leeway, CameraRangeLimit limit) {
    return IsPositionWithinCameraRange(object->Position(), leeway, limit);
}

bool LevelCamera::IsInView(const Ref<Entity>& object) {
    // Asks the camera where it is now, sideways as well, whereas the range checks above use the
    // height it is bound for.
    Vec2 at = m_camera->ToViewport(object->Position());
    return at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1;
}

Vec2 LevelCamera::GetGameViewSize(bool updateOrthoSize) {
    if (!m_camera) return {1, 1};
    if (updateOrthoSize) {
        // Keeps the width on screens narrower than 9:16: an aspect of 0.45 gives a half height of
        // 3 * 1.25 = 3.75, and 3.75 * 0.45 is again 1.6875. Wider screens keep 3 and show more at
        // the sides.
        float size = REFERENCE_ORTHOGRAPHIC_SIZE * std::max(1.0f, FIXED_ASPECT_RATIO / m_camera->Aspect());
        m_camera->SetHalfHeight(size);
        if (m_highlightCamera) m_highlightCamera->SetHalfHeight(size);
    }
    return {2 * REFERENCE_ORTHOGRAPHIC_WIDTH, 2 * REFERENCE_ORTHOGRAPHIC_SIZE};
}

Area LevelCamera::GetScreenBounds(int spawnScreen) {
    // Screen 1 is the start, index -1, and screen 2 is waypoint 0, which matches
    // CurrentSpawnScreen. Numbers past the end give the last waypoint's screen.
    int waypoint = std::min(spawnScreen - 2, static_cast<int>(Waypoints().size()) - 1);
    auto range = GetWaypointRange(spawnScreen < 2 ? -1 : waypoint);
    return {{-REFERENCE_ORTHOGRAPHIC_WIDTH, range.min}, {REFERENCE_ORTHOGRAPHIC_WIDTH, range.max}};
}

COMPONENT(LevelCamera);

}  // namespace game::objects
