// LevelCamera: shows one screen of the level at a time and moves up or down with the play: from waypoint to waypoint,
// or smoothly after what happens. Before that it shows the whole level once.
#pragma once
#include "core/objects/LevelObject.h"
#include "engine/Forward.h"
#include "foundation/records/Levels.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::objects {

class LevelCamera : public runtime::SceneBehaviour {
public:
    struct WaypointReached {};  // These are signals.

    struct ScreenSizeChanged {};  // The camera itself sends it.

    struct Range {  // They are heights in the world.
        float min = 0, max = 0;
    };

    static constexpr float FIXED_ASPECT_RATIO = 0.5625f;  // 9:16
    // They are half the view.
    static constexpr float REFERENCE_ORTHOGRAPHIC_WIDTH = 1.6875f, REFERENCE_ORTHOGRAPHIC_SIZE = 3;
    static constexpr float CAMERA_TRANSITION_SPEED = 8;  // The speed of the first look at the level, in units a second.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnPhysicsStep() override;

    // --- the level's data
    const Ref<records::LevelCameraData>& Data();
    void SetData(const Ref<records::LevelCameraData>& data);  // Null means that the level was cleared.

    std::vector<records::LevelCameraData::Waypoint>& Waypoints() { return Data()->Waypoints; }

    void SetWaypoints(std::vector<records::LevelCameraData::Waypoint> waypoints);
    float LastWaypointDepth();  // 0 without waypoints
    float WaypointProgress();   // 0 to 1

    int CurrentWaypointIndex() const { return m_currentWaypointIndex; }  // -1 before the first

    int CurrentSpawnScreen() const { return m_currentWaypointIndex + 2; }

    // --- the first look at the level
    void StartInitialMove();
    void FinishInitialMove();
    void InitializeCameraPosition();
    bool AdvancePrelevelScroll(float step);  // Returns false once it has ended.

    bool IsPreviewCompleted() const { return m_prelevelScrollComplete; }

    bool PrelevelScrollComplete() const { return m_prelevelScrollComplete; }

    // --- moving
    bool IsCameraMoving() const { return m_isCameraMoving; }

    void SetIsCameraMoving(bool moving);  // Sends a signal if the value changes.
    void SetCameraPosition(Vec2 position);
    void MoveToWaypoint(int index);
    bool MoveToNextWaypoint();  // Returns false at the last one.
    bool DoWaypointsGoUp();     // Returns true if the level scrolls upwards.
    bool IsMovingUp();

    // --- what it shows: one screen around a height
    Range GetDepthRange(float depth) const;

    Range GetWaypointRange(int index) { return GetDepthRange(WaypointDepth(index)); }

    Range GetTargetPosRange();  // It rests there or will come to rest there.
    float GetCurrentLowestPos();
    float GetCurrentHighestPos();

    Range GetCurrentWaypointPosRange() { return GetWaypointRange(m_currentWaypointIndex); }

    Range GetTargetWaypointPosRange() { return GetWaypointRange(m_targetWaypointIndex); }

    Range GetTargetDepthPosRange() { return GetDepthRange(m_targetDepth); }

    float GetCurrentWaypointHighestPos() { return GetCurrentWaypointPosRange().max; }

    float GetCurrentWaypointLowestPos() { return GetCurrentWaypointPosRange().min; }

    float GetTargetWaypointLowestPos() { return GetTargetWaypointPosRange().min; }

    float GetTargetWaypointHighestPos() { return GetTargetWaypointPosRange().max; }

    float GetTargetDepthCameraTop() { return GetTargetDepthPosRange().max; }

    float GetTargetDepthCameraBottom() { return GetTargetDepthPosRange().min; }

    float GetCurrentWaypointDepth() { return WaypointDepth(m_currentWaypointIndex); }

    bool IsPositionWithinCameraRange(Vec2 position, float leeway, CameraRangeLimit limit);
    bool IsObjectWithinCameraRange(const Ref<Entity>& object, float leeway, CameraRangeLimit limit);
    bool IsInView(const Ref<Entity>& object);

    // Whether something steers the camera; a reference width of 0 lets all do so.
    static bool IsWithinWidth(float referenceWidth, Vec2 position) {
        return referenceWidth == 0 || std::abs(position.x) < referenceWidth;
    }

    Vec2 GetGameViewSize(bool updateOrthoSize);
    Area GetScreenBounds(int spawnScreen);

    const Ref<game::Camera>& Camera() const { return m_camera; }

    const Ref<game::Camera>& HighlightCamera() const { return m_highlightCamera; }

private:
    float WaypointDepth(int index);  // 0 before the first
    void SetPrelevelScrollStart();
    void CompletePrelevelScroll();

    void OnScreenSizeChanged() { GetGameViewSize(true); }

    bool AdvanceTime();  // It follows the waypoints. Like the next two, it returns true while it moves.
    bool AdvanceTimeDynamic(float step);  // It follows what happens.
    bool MoveToTarget(float step);
    void UpdateTargetUp();
    void UpdateTargetDown();
    bool ShouldMoveOn();
    float ReferenceWidth();
    Range GetBoosterRange();
    float WaterSurface(float withoutWater) const;

    Vec2 m_baseOffset;  // It begins there.
    Ref<game::Camera> m_camera, m_highlightCamera;
    Ref<level::TevikLevel> m_tevikLevel;
    Ref<records::LevelCameraData> m_levelCameraData;
    float m_cameraSnapDistance = 0.01f;
    Curve m_movement = Curve::Smooth(0, 0, 1.2f, 1);  // The progress over the seconds of a move to a waypoint.
    float m_dynamicMovementMaxVelocity = 3, m_dynamicMovementMinVelocity = 0.3f;  // In units a second.
    float m_dynamicDistanceVelocityScaling = 1;                                   // The speed for each unit of the way.
    float m_dynamicCameraBottomOffset = 0;
    float m_dynamicCameraDeadzoneSize = 0.3f;  // A resting camera lets the target move this far.
    float m_dynamicCameraLockOffset = 1, m_dynamicCameraMoveDelay = 0.2f;
    bool m_dynamicCameraMoving = false;
    float m_dynamicCameraMoveDelayTimer = 0;
    bool m_isCameraMoving = false;
    int m_currentWaypointIndex = -1, m_targetWaypointIndex = -1;
    float m_prelevelScrollDelay = 2;  // The seconds that are left.
    bool m_prelevelScrollComplete = false;
    Vec2 m_cameraStartPosition;
    double m_movementStartTime = 0;
    int m_frames = 0;  // The frames without movement.
    Ref<TweenSequence> m_initialMoveSequence;
    float m_targetDepth = 0, m_cameraVelocity = 0;  // They belong to the dynamic camera.
    Ref<IWaterSurface> m_water;
    Token m_screenChanged;
};

}  // namespace game::objects
