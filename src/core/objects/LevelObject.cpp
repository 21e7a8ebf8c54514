/*
 * Carries an object's state between its level record and the scene, and freezes its body on
 * request. Apply and SaveTo choose between sprite size and transform scale by the same test, so a
 * saved record loads back alike. Mechanics on the same object come through a static registry:
 * source files add finders to it, RegisterComponentTypes runs them against the owner, and PartOf
 * answers from the resulting list.
 */
#include "core/objects/LevelObject.h"

#include "core/objects/PhysicsHelpers.h"
#include "core/objects/Spawnable.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

// The list is a local static so that it exists at the first registration: RegisterPart is called
// from static initializers in other source files, whose order C++ leaves open.
static std::vector<std::pair<ComponentType, LevelObject::FindPart>>& PartKinds() {
    static std::vector<std::pair<ComponentType, LevelObject::FindPart>> kinds;
    return kinds;
}

bool LevelObject::RegisterPart(ComponentType kind, FindPart find) {
    PartKinds().emplace_back(kind, find);
    return true;
}

void LevelObject::Describe(Fields& f) { f("data", Data()); }

void LevelObject::OnEnabled() {
    CoreSceneObject::OnEnabled();
    EnsureOutOfBoundsCooldownHandler();
    if (std::exchange(m_isFrozen, false)) Rigidbody2D()->SetType(BodyType::Dynamic);  // Its last life has frozen it.
}

void LevelObject::EnsureOutOfBoundsCooldownHandler() {
    m_cooldownHandler = Owner()->FindOrAdd<OutOfBoundsCooldownHandler>();
}

void LevelObject::Init(const std::string& templateGuid, int instanceId) { Data().Init(templateGuid, instanceId); }

void LevelObject::RegisterComponentTypes() {
    RegisterInterfaceTypes();
    auto& cache = *Cache();
    cache.AddComponentTypes(ComponentType::LevelObject);
    // A repeated call starts afresh, so no part is listed twice.
    m_parts.clear();
    for (auto& [kind, find] : PartKinds()) {
        auto part = find(*Owner());
        if (!part) continue;
        m_parts.emplace_back(kind, part);
        cache.AddComponentTypes(kind);
    }
}

AnyRef LevelObject::PartOf(ComponentType kind) const {
    for (auto& [partKind, part] : m_parts)
        if (partKind == kind) return part;
    return {};
}

// --- its record

static bool HasDrawnSize(const Ref<SpriteRenderer>& renderer) {
    // A sprite that is not Simple is drawn at its own size, so the record's Scale then holds that
    // size and not the transform scale.
    return renderer && renderer->Shape().mode != SpriteMode::Simple;
}

void LevelObject::Apply(const level::LevelObjectData& data) {
    auto object = Owner();
    object->SetLocalPosition3(data.Position);
    if (HasDrawnSize(RootSpriteRenderer())) {
        RootSpriteRenderer()->SetSize(data.Scale);
        if (auto box = RootBoxCollider()) box->SetSize(data.Scale);
    } else {
        object->SetLocalScale(data.Scale);
    }
    object->SetLocalAngle(data.Rotation);
}

void LevelObject::SaveTo(level::LevelObjectData& data) const {
    auto object = Owner();
    data.Position = object->LocalPosition3();
    data.Scale = HasDrawnSize(RootSpriteRenderer()) ? RootSpriteRenderer()->Size() : object->LocalScale();
    data.Rotation = object->LocalAngle();
}

// --- under leaves

void LevelObject::AddFlag(LevelObjectFlags flag) {
    m_flags = static_cast<LevelObjectFlags>(static_cast<int>(m_flags) | static_cast<int>(flag));
}

void LevelObject::RemoveFlag(LevelObjectFlags flag) {
    // The time is taken while the flag is still set, because removing a flag that was not there
    // must not count as a release.
    if (flag == LevelObjectFlags::InsideLeafPile && IsInsideLeafPile()) m_revealedFromLeafPileTime = Time::Real();
    m_flags = static_cast<LevelObjectFlags>(static_cast<int>(m_flags) & ~static_cast<int>(flag));
}

bool LevelObject::WasJustReleasedFromLeafPile() const {
    return Time::Real() - m_revealedFromLeafPileTime < RecentlyRevealedFromLeafPileThreshold;
}

// --- to the camera. Objects made during play may have none: they appear where it looks.

bool LevelObject::IsVisibleOnPlayArea() const {
    if (!m_levelCamera) return true;
    auto range = m_levelCamera->GetTargetPosRange();
    float height = Owner()->Position().y;
    // One edge is tested, the one the level moves towards. Going up with a range of 0 to 10, a
    // height of 12 fails but -3 passes.
    return m_levelCamera->DoWaypointsGoUp() ? height < range.max : height > range.min;
}

bool LevelObject::IsWithinCameraRange(float leeway, CameraRangeLimit limit) const {
    return !m_levelCamera || m_levelCamera->IsObjectWithinCameraRange(Owner(), leeway, limit);
}

void LevelObject::SetRigidbodyFrozenState(bool freeze, bool isWaterLevel) {
    // A release is not refused here, so a body frozen earlier can still be let go.
    if (freeze && IsFreezingForbidden(isWaterLevel)) return;
    // This comes after the test above, so on a water level the first call after the preview scroll
    // can still freeze, and later ones cannot.
    if (m_levelCamera && m_levelCamera->PrelevelScrollComplete()) m_rigidBodyFreezeCheckedOnceAfterPreview = true;
    auto body = Rigidbody2D();
    // Others make bodies kinematic, too, such as for a flight: only what was frozen here is released.
    if (freeze == m_isFrozen || (freeze && body->Type() != BodyType::Dynamic)) return;
    m_isFrozen = freeze;
    if (freeze) {
        // A kinematic body keeps moving at its velocity, so the motion must be cleared for it to
        // stand still.
        body->SetVelocity({});
        body->SetAngularVelocity(0);
    }
    body->SetType(freeze ? BodyType::Kinematic : BodyType::Dynamic);
}

std::string TemplateGuidOf(const Ref<Entity>& object) {
    // The level record wins over Spawnable when an object has both.
    if (auto placed = object->Find<LevelObject>()) return placed->Data().TemplateGuid;
    auto spawnable = object->Find<Spawnable>();
    return spawnable ? spawnable->TemplateGuid : "";
}

COMPONENT(LevelObject);

}  // namespace game::objects
