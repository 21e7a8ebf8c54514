/*
 * Runs up to three kinds of help in the physics step: an impulse for a piece without support, an
 * impulse away from walls for ducks, and a steady pull towards a goal. OnEnabled() copies the
 * configuration, and IsAllowed() gates all the rest, so the later methods use the configuration,
 * level and body without checking them again. Separate timers space out the checks. The pull has
 * two parts: a slow search that stores a target point and a confidence count, and a movement in
 * each permitted step that uses both.
 */
#include "core/mechanics/rescue/RescuableHelperForce.h"

#include "core/level/root/TevikLevel.h"
#include "core/mechanics/rescue/RescueArea.h"
#include "core/objects/LevelObject.h"
#include "core/objects/MechanicHooks.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Contact.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::mechanics {

// These are the seconds between two checks.
static constexpr float DROP_CHECK_FREQUENCY = 0.1f, WALL_CHECK_FREQUENCY = 0.2f, VACUUM_FORCE_CHECK_FREQUENCY = 1;
// Two unit vectors count as pointing the same way when their dot product is above this.
static constexpr float DIRECTION_LIMIT = 0.7f;

// Adds one fixed step and reports true once the sum exceeds the interval. Callers can set the
// timer below zero to get a pause: from -2 with an interval of 0.1, the next check comes after a
// little more than 2.1 seconds.
static bool IsDue(float& timer, float frequency) {
    timer += Time::FixedStep();
    if (timer <= frequency) return false;
    timer = 0;
    return true;
}

static bool IsOnLayer(const Ref<Collider>& collider, const char* layer) {
    return collider->Owner()->Layer() == Layers::Find(layer);
}

void RescuableHelperForce::Describe(Fields& f) {
    f("m_dropImpulseForce", m_dropImpulseForce)("m_rescuableType", m_rescuableType);
}

// An early return leaves the configuration empty, and that alone keeps the component idle.
void RescuableHelperForce::OnEnabled() {
    m_config.reset();
    if (!m_gameParameters || m_rescuableType == RescuableType::None) return;
    if (auto& config = m_gameParameters->Data()->levelRescuableHelperForce; config.Enabled) m_config = config;
    m_level = Scenes::Find<level::TevikLevel>();
    m_body = Find<Body>();
    // A pooled one must not be pulled to the target of its last life.
    m_vacuumTargetConfidence = 0;
}

// The configuration, level and body are tested before the camera is fetched, so a true result
// guarantees all of them. The piece must also be inside the camera range, measured at the top
// limit when the camera moves up and at the bottom limit otherwise.
bool RescuableHelperForce::IsAllowed() const {
    using objects::CameraRangeLimit;
    auto camera = m_config && m_level && m_body ? m_level->LevelCamera() : nullptr;
    return camera && camera->PrelevelScrollComplete() &&
           camera->IsPositionWithinCameraRange(Owner()->Position(), 0,
                                               camera->IsMovingUp() ? CameraRangeLimit::Top : CameraRangeLimit::Bottom);
}

void RescuableHelperForce::OnPhysicsStep() {
    if (!IsAllowed()) return;
    if (m_config->ForceOnFall && IsDue(m_dropCheckTimer, DROP_CHECK_FREQUENCY)) PushWhenHanging();
    if (m_config->ForceOnWall && m_rescuableType == RescuableType::Duck &&
        IsDue(m_wallCheckTimer, WALL_CHECK_FREQUENCY))
        PushOffWalls();
    if (!m_config->VacuumForce) return;
    // The search runs about once a second, but the pull below runs in each permitted step and
    // reuses the stored point in between.
    if (IsDue(m_vacuumCheckTimer, VACUUM_FORCE_CHECK_FREQUENCY)) UpdateVacuumTarget();
    PullTowardsTarget();
}

// Refills one shared buffer and returns a reference to it, so a result is valid only until the
// next call.
const std::vector<Contact>& RescuableHelperForce::Contacts() {
    m_contacts.clear();
    m_body->Contacts(m_contacts);
    return m_contacts;
}

// Gives one impulse per loss of support. A contact whose normal points along "back" counts as
// support and arms the push again. With the camera not moving up and no force field, back is (0,
// 1), so a piece with nothing beneath it gets (0, -10) at the default strength.
void RescuableHelperForce::PushWhenHanging() {
    constexpr float PAUSE_SECONDS = 2;
    Vec2 back{0, m_level->LevelCamera()->IsMovingUp() ? -1.0f : 1.0f};
    back = objects::ForceFields(m_level).DirectionAt(Owner()->Position()).value_or(back);
    if (std::ranges::any_of(Contacts(), [&](auto& contact) { return Dot(contact.normal, back) > DIRECTION_LIMIT; })) {
        m_dropForceApplied = false;
    } else if (!std::exchange(m_dropForceApplied, true)) {
        m_body->AddImpulse(-back * m_dropImpulseForce);
        // This must come after IsDue(), which has just set the timer to zero.
        m_dropCheckTimer = -PAUSE_SECONDS;
    }
}

void RescuableHelperForce::PushOffWalls() {
    constexpr float WALL_PUSH_DISTANCE = 0.1f, PAUSE_SECONDS = 1, STRENGTH = 2;
    float height = Owner()->Position().y;
    // A piece that has moved less than 0.1 in height since its last push gets no new one yet.
    // Pushed at 3.0 and now at 3.05, it waits a little over 1.2 seconds for the next check.
    if (std::abs(height - m_previousWallPushYPosition) < WALL_PUSH_DISTANCE) {
        m_wallCheckTimer = -PAUSE_SECONDS;
        return;
    }
    for (auto& contact : Contacts()) {
        if (!IsOnLayer(contact.other, "Ground") || std::abs(contact.normal.x) <= DIRECTION_LIMIT) continue;
        m_body->AddImpulse(contact.normal * STRENGTH);
        m_previousWallPushYPosition = height;
        // One push per check is enough; several wall contacts would otherwise add up.
        return;
    }
}

void RescuableHelperForce::UpdateVacuumTarget() {
    Vec2 position = Owner()->Position();
    // A rescue area is a trigger, so triggers are searched for all types but the key, whose goal
    // is a lock.
    PhysicsFilter filter{.layers = ~Layers::Mask({"Ground", "MatchInteractable", "Touchable"}),
                         .triggers = m_rescuableType != RescuableType::Key};
    Physics::Found found;
    Physics::InCircle(position, m_config->VacuumForceRadius * (m_level->LevelStable() ? 0.5f : 1), found, filter);
    auto target = std::ranges::find_if(found, [&](auto& collider) { return IsValidTarget(collider); });
    // One miss drops the count to zero, which stops the pull even though the old point stays
    // stored. The first valid collider in the result wins, not the nearest one.
    m_vacuumTargetConfidence = target == found.end() ? 0 : m_vacuumTargetConfidence + 1;
    if (target != found.end()) m_vacuumForceTarget = (*target)->Closest(position);
}

bool RescuableHelperForce::IsValidTarget(const Ref<Collider>& collider) {
    auto lock = collider->Owner()->FindInParents<objects::ICollector>();
    bool isWanted = m_rescuableType == RescuableType::Key
                        ? lock && lock->CollectorKind() == objects::ICollector::Kind::Lock && lock->RequiresKey()
                        : static_cast<bool>(collider->Find<RescueArea>());
    if (!isWanted) return false;
    Vec2 way = collider->Closest(Owner()->Position()) - Owner()->Position();
    auto isInTheWay = [&](const Contact& contact) {
        return Dot(contact.normal, way.Normalized()) >= DIRECTION_LIMIT && !IsOnLayer(contact.other, "Ground") &&
               !IsOnLayer(contact.other, "Touchable");
    };
    return std::ranges::none_of(Contacts(), isInTheWay) && IsPathClear(way);
}

bool RescuableHelperForce::IsPathClear(Vec2 way) const {
    constexpr float MIN_BLOCKER_DISTANCE = 0.01f, SHARE_OF_THE_WAY = 0.9f;
    Vec2 position = Owner()->Position();
    std::vector<RayHit> hits;
    // The line stops at 90 percent of the way so that the goal itself does not count as a blocker:
    // for a goal 2 units away it ends at 1.8. Hits on objects within 0.01 of this position are
    // ignored, which covers the piece's own collider.
    Physics::LineAll(position, position + way * SHARE_OF_THE_WAY, hits);
    return std::ranges::all_of(hits, [&](auto& hit) {
        return IsOnLayer(hit.collider, "Touchable") ||
               Distance(hit.collider->Owner()->Position(), position) <= MIN_BLOCKER_DISTANCE;
    });
}

void RescuableHelperForce::PullTowardsTarget() {
    constexpr float STEP_PER_CONFIDENCE = 0.01f;
    if (m_vacuumTargetConfidence < 1) return;
    Vec2 way = m_vacuumForceTarget - Owner()->Position();
    // The step is a distance per physics step, not per second. It grows by 0.01 with each
    // successful search: at confidence 3 it is 0.03 if the maximum allows it, but with 0.02 left
    // to go it is 0.02, so the piece does not overshoot.
    float step = std::min({way.Length(), m_config->VacuumForceSpeedMax,
                           STEP_PER_CONFIDENCE * static_cast<float>(m_vacuumTargetConfidence)});
    Owner()->SetPosition(Owner()->Position() + way.Normalized() * step);
}

COMPONENT(RescuableHelperForce);

}  // namespace game::mechanics
