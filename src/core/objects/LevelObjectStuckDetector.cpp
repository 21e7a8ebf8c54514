/*
 * Frees pieces that come to rest in unwanted places. OnLateFrame runs the timers and, once the
 * camera rests after the preview scroll, judges the piece's place. A doubtful place switches on
 * the position sampling in OnPhysicsStep, whose verdict in m_isStuck then leads to a push or to
 * the handling of a piece stuck in a wall. Both kinds of help set m_reCheckOffScreenTimer, which
 * pauses further help while it runs. Setup must come first, since it supplies the body, collider,
 * camera and level.
 */
#include "core/objects/LevelObjectStuckDetector.h"

#include <fmt/format.h>

#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelElement.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/PhysicsHelpers.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "core/rules/stability/StuckPrevention.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsMaterial.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "shared/parameters/ParameterRecords.h"

namespace game::objects {

void LevelObjectStuckDetector::Setup(const parameters::LevelStuckPreventionConfig& config, const Ref<Body>& body,
                                     const Ref<Collider>& collider, const Ref<LevelCamera>& levelCamera) {
    m_config = config;
    m_rigidBody = body;
    m_objectCollider = collider;
    m_levelCamera = levelCamera;
    m_tevikLevel = Scenes::Find<level::TevikLevel>();
    m_enablePositionStuckCheck = false;
    m_isPufferFish = static_cast<bool>(Find<IPufferfish>());
    auto tracker = m_tevikLevel ? m_tevikLevel->StuckObjectTracker() : nullptr;
    // The tracker's number tells apart pieces of the same name. Without a tracker the negated
    // object id takes its place, as in "Ball_-42".
    m_objectId = fmt::format("{}_{}", Owner()->Name(), tracker ? tracker->RecordStuckDetectorAdd() : -Owner()->Id());
    SetEnabled(config.Enabled && m_levelCamera && m_tevikLevel);
}

void LevelObjectStuckDetector::StartSpawnedWallCheck() {
    if (!IsEnabled()) return;
    // The random wait spreads the wall checks of pieces that spawn together, and it holds back
    // other help meanwhile.
    m_reCheckOffScreenTimer = Random::Shared().Range(1.5f, 2.5f);
    m_spawnObjectWallCheck = true;
}

// Going up with both thresholds at 0.1, (3, 1.2) is valid because it lies ahead, whatever its x.
// (0.5, -0.05) is valid within the margin, and (0.5, -0.2) is behind the view and invalid.
bool LevelObjectStuckDetector::IsConsideredBeingInValidArea(Vec2 viewport, bool goingUp, float horizontalThreshold,
                                                            float verticalThreshold) {
    auto within = [](float share, float threshold) { return share > -threshold && share < 1 + threshold; };
    bool isAhead = goingUp ? viewport.y > 1 + verticalThreshold : viewport.y < -verticalThreshold;
    return isAhead || (within(viewport.x, horizontalThreshold) && within(viewport.y, verticalThreshold));
}

// --- Watching

void LevelObjectStuckDetector::OnPhysicsStep() {
    constexpr float CHECK_SECONDS = 0.33f, MIN_MOVEMENT = 0.1f, MIN_SPEED = 0.001f;
    constexpr std::size_t HISTORY_SIZE = 4;
    if (!m_enablePositionStuckCheck || (m_positionCheckTimer += Time::FixedStep()) < CHECK_SECONDS) return;
    m_positionCheckTimer = 0;
    m_positionHistory.push_back(Owner()->Position());
    if (m_positionHistory.size() < HISTORY_SIZE) return;
    // Four samples span three intervals of 0.33 seconds, so the first and last must lie within 0.1
    // units over about a second. Dropping the oldest afterwards gives a new verdict at every later
    // sample.
    m_isStuck = m_rigidBody->Velocity().Length() < MIN_SPEED &&
                Distance(m_positionHistory.front(), m_positionHistory.back()) < MIN_MOVEMENT;
    m_positionHistory.pop_front();
}

void LevelObjectStuckDetector::OnLateFrame() {
    // The timers run before the camera test, so they go on while the camera moves.
    if (!m_levelCamera || !m_tevikLevel || CountDownTimers()) return;
    if (m_levelCamera->PrelevelScrollComplete() && !m_levelCamera->IsCameraMoving()) HelpIfStuck();
}

// Returns whether helping pauses in this frame.
bool LevelObjectStuckDetector::CountDownTimers() {
    if (m_swapMaterialTimer > 0 && (m_swapMaterialTimer -= Time::Delta()) <= 0)
        m_objectCollider->SetMaterial(m_defaultMaterial);
    if (m_reCheckOffScreenTimer <= 0) return false;
    m_reCheckOffScreenTimer -= Time::Delta();
    // std::exchange uses up the request, so one spawn gives one check, made when the wait ends.
    if (m_reCheckOffScreenTimer <= 0 && std::exchange(m_spawnObjectWallCheck, false) &&
        IsStuckInsideWallOrHoleInTheWall(/*forceWallCheck=*/true))
        HandleStuckInWallObject();
    return true;
}

void LevelObjectStuckDetector::HelpIfStuck() {
    constexpr float TOP_OF_SCREEN = 0.92f, PUFFERFISH_BOTTOM = 0.2f;
    Vec2 view = m_levelCamera->Camera()->ToViewport(Owner()->Position());
    bool goingUp = m_levelCamera->DoWaypointsGoUp();
    bool isValid =
        IsConsideredBeingInValidArea(view, goingUp, m_config.HorizontalViewThreshold, m_config.VerticalViewThreshold);
    bool isAtTop = view.y > TOP_OF_SCREEN && m_config.TopScreenStuckCheck;
    bool isSunk = m_isPufferFish && view.y < PUFFERFISH_BOTTOM && m_config.PufferFishStuckPrevention;
    if (isValid && !isAtTop && !isSunk) return;
    // The first verdict takes about a second of samples, so help comes later than the first sight
    // of a doubtful place. Sampling then stays on until HandleStuckInWallObject or Setup turns it
    // off.
    m_enablePositionStuckCheck = true;
    if (!m_isStuck) return;
    if (!isValid && IsStuckInsideWallOrHoleInTheWall(/*forceWallCheck=*/false))
        HandleStuckInWallObject();
    else
        ApplyPushForce(goingUp);
}

// --- Helping

void LevelObjectStuckDetector::ApplyPushForce(bool goingUp) {
    constexpr float WIDER_PER_RETRY = 0.1f, FRICTIONLESS_SECONDS = 3;
    float aside = Random::Shared().Range(-0.5f, 0.5f), back = Random::Shared().Range(0.5f, 1.0f);
    // Earlier pushes widen the angle away from the centre. After 3 of them, 0.2 becomes 0.5 and
    // -0.2 becomes -0.5; from 10 on, the clamp holds it at 1 or -1.
    aside += std::copysign(WIDER_PER_RETRY * static_cast<float>(m_reCheckOffScreenCounter), aside);
    Vec2 direction = Vec2(Clamp(aside, -1.0f, 1.0f), goingUp ? -back : back).Normalized();
    // An impulse changes speed by impulse / mass, so the mass term keeps heavy pieces moving. With
    // a force of 2, a factor of 0.5 and a mass of 4, the impulse is 4 and the speed gained is 1.
    m_rigidBody->AddImpulse(direction * (m_config.PushForce + m_rigidBody->Mass() * m_config.PushForceMassFactor));
    auto& tracker = m_tevikLevel->StuckObjectTracker();
    if (tracker) tracker->RecordPushHelp(m_objectId);
    m_reCheckOffScreenTimer = m_config.ReCheckOffScreenTime;
    ++m_reCheckOffScreenCounter;

    // The counter already includes this push, so a SwapToNoFrictionCounter of 3 swaps at the
    // third. A running swap must not start again, or m_defaultMaterial would store the
    // frictionless material and the real one would be lost.
    if (!m_config.SwapToNoFriction || m_reCheckOffScreenCounter < m_config.SwapToNoFrictionCounter ||
        m_swapMaterialTimer > 0)
        return;
    m_defaultMaterial = m_objectCollider->Material();
    m_objectCollider->SetMaterial(New<PhysicsMaterial>(/*friction=*/0.0f));
    m_swapMaterialTimer = FRICTIONLESS_SECONDS;
    if (tracker) tracker->RecordFrictionHelp(m_objectId);
}

// The two checks take turns among the retries.
bool LevelObjectStuckDetector::IsStuckInsideWallOrHoleInTheWall(bool forceWallCheck) const {
    // With a sequence of 3, the wall check has retries 0, 3 and 6 and the hole check 2, 5 and 8;
    // at 1 and 4 neither runs. Zero is tested apart because a remainder by zero is undefined, and
    // it leaves one wall check at retry 0.
    auto isTurn = [&, every = m_config.TotalStuckCheckSequenceCounter](int retry) {
        return forceWallCheck || (every == 0 ? retry == 0 : retry % every == 0);
    };
    if (isTurn(m_reCheckOffScreenCounter) && IsInsideWall()) return true;
    return m_config.EnableTrappedHoleCheck && isTurn(m_reCheckOffScreenCounter + 1) && IsTrappedInsideHole();
}

bool LevelObjectStuckDetector::IsInsideWall() const {
    constexpr std::array SAMPLES{0.0f, 0.25f, 0.5f, 0.75f, 1.0f};
    std::vector<Contact> contacts;
    m_rigidBody->Contacts(contacts);
    if (contacts.empty() || contacts[0].other->Owner()->Layer() != Layers::Find("Ground")) return false;
    Area bounds = m_objectCollider->Bounds();
    // The 25 points form a grid over the bounding box, edges included. One point outside the first
    // contact's collider is enough to refuse, so a piece half in a wall does not count.
    for (float x : SAMPLES)
        for (float y : SAMPLES)
            if (!contacts[0].other->Contains(bounds.min + bounds.Size() * Vec2(x, y))) return false;
    return true;
}

bool LevelObjectStuckDetector::IsTrappedInsideHole() const {
    PhysicsFilter ground{.layers = Layers::Mask({"Ground"}), .triggers = false};
    // Eight rays, 45 degrees apart, must all hit ground within the distance; one gap means there
    // is a way out.
    for (float angle = 0; angle < 360; angle += 45)
        if (!Physics::Ray(Owner()->Position(), Vec2(1, 0).Turned(angle), m_config.TrappedHoleCheckDistance, ground))
            return false;
    return true;
}

void LevelObjectStuckDetector::HandleStuckInWallObject() {
    constexpr float PAUSE_SECONDS = 20;
    if (auto& tracker = m_tevikLevel->StuckObjectTracker()) tracker->RecordWallStuck(m_objectId);
    m_enablePositionStuckCheck = m_isStuck = false;
    m_reCheckOffScreenTimer = PAUSE_SECONDS;
    // From zero, the wall check has its turn again at the next help.
    m_reCheckOffScreenCounter = 0;
    if (!m_config.ReSpawnIfStuckInWall) return;
    if (auto cooldown = Find<OutOfBoundsCooldownHandler>())
        cooldown->SetCooldown(m_tevikLevel->GetOutOfBoundsCooldown());
    Owner()->SetPosition(m_tevikLevel->Spawner()->GetSpawnPosition(m_levelCamera->CurrentSpawnScreen(), 0));
    auto cleanable = Find<ICleanable>();
    if (cleanable && !cleanable->HasManualCleanUpRoutine()) cleanable->DisconnectWhenMovingToGameArea(m_tevikLevel);
}

COMPONENT(LevelObjectStuckDetector);

}  // namespace game::objects
