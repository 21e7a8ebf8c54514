/*
 * Runs a piece of ground that drops its held objects when it ends and can pass a cave-in on to the
 * ground above. DestroySelf on a Collapsible ground calls NotifyNeighbors, which calls
 * OnNeighborDestroyed on those in reach. Each one that loses its support is destroyed or turns
 * Dynamic, and then tells its own neighbours. The chain only climbs, because a ground reacts only
 * to a position below its own.
 */
#include "core/mechanics/grounds/DestroyableGround.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/SpawnInfo.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/SpriteRenderer.h"

namespace game::mechanics {

void DestroyableGround::PreviewLayout::Describe(Fields& f) { f("root", root)("previews", previews)("chains", chains); }

void DestroyableGround::Describe(Fields& f) {
    Destroyable::Describe(f);
    m_held.Describe(f);
    f("m_visualsRoot", m_visualsRoot)("m_spawnObjectContainer", m_spawnObjectContainer);
    f("m_previewLayouts", m_previewLayouts)("m_destroyWhenUnsupported", m_destroyWhenUnsupported);
}

void DestroyableGround::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::DestroyableGround);
}

void DestroyableGround::OnAwake() {
    Destroyable::OnAwake();
    if (auto circle = Find<CircleCollider>()) m_radius = circle->Radius();
    // A box takes precedence if both colliders are there. A box of 3 by 4 gives 2.5.
    if (auto box = Find<BoxCollider>()) m_radius = box->Size().Length() / 2;
}

// The record stores the version in the place of a colour. The ground itself has no colour.
void DestroyableGround::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // A number outside the range goes to the nearest version, so -1 becomes Static and 7 becomes
    // Dynamic.
    SetVersion(static_cast<Version>(Clamp(Data().MatchIndex, 0, static_cast<int>(Version::Dynamic))));
    m_matchIndex = -1;
    Destroyable::LevelDataLoaded(level);
    m_held.Load(Find<objects::SpawnInfo>());
    // The preview reads m_held, so it has to come after the load.
    ShowPreview(level);
}

void DestroyableGround::SaveTo(level::DestroyableData& data) const {
    Destroyable::SaveTo(data);
    // The base class fills the record first, and the version then replaces its match index.
    data.MatchIndex = static_cast<int>(m_version);
}

void DestroyableGround::SetVersion(Version version) {
    m_version = version;
    // A Collapsible ground stays kinematic like a Static one until it loses its support.
    if (auto body = RigidBody2D()) body->SetType(version == Version::Dynamic ? BodyType::Dynamic : BodyType::Kinematic);
}

// The sprite takes the height of the place that the template gives it.
static void SetPreview(SpriteRenderer& renderer, const Ref<Sprite>& sprite) {
    float height = renderer.Size().y;
    renderer.SetSprite(sprite);
    // Both sides are scaled alike to keep the proportions. A sprite of 3 by 4 in a place of height
    // 2 is shown at 1.5 by 2.
    renderer.SetSize(sprite->Size() * (height / sprite->Size().y));
}

void DestroyableGround::ShowPreview(const Ref<level::TevikLevel>& level) {
    constexpr float MOST_DEGREES = 15;
    auto [sprite, chained] = m_held.FindPreview(level);
    m_spawnObjectContainer->SetActive(static_cast<bool>(sprite));
    if (!sprite) return;
    for (auto& layout : m_previewLayouts) layout.root->SetActive(false);
    // With three layouts, an amount of 2 picks the second and an amount of 5 the last. The amount
    // and the number of layouts must be at least 1, because 0 - 1 wraps around and at() throws.
    auto& shown = m_previewLayouts.at(std::min(static_cast<std::size_t>(m_held.Amount()), m_previewLayouts.size()) - 1);
    for (auto& preview : shown.previews) {
        SetPreview(*preview, sprite);
        preview->Owner()->SetLocalAngle(objects::SkeletalAnimator::Dice().Range(-MOST_DEGREES, MOST_DEGREES));
    }
    for (auto& chain : shown.chains) chain->Owner()->SetActive(chained);
    shown.root->SetActive(true);
}

// --- The end

void DestroyableGround::DestroySelf() {
    if (Destroyed()) return;
    // The neighbours are told while this ground still has its position and colliders.
    if (Collapsible()) NotifyNeighbors();
    m_held.Release(Level(), Owner()->Position());
    Destroyable::DestroySelf();
}

void DestroyableGround::CleanUp() {
    // The held objects come free here too, but the neighbours are not told.
    m_held.Release(Level(), Owner()->Position());
    Destroyable::CleanUp();
}

void DestroyableGround::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) {
    Destroyable::DisconnectWhenMovingToGameArea(level);
    OnUnsupported();
}

// --- Caving in

void DestroyableGround::OnUnsupported() {
    // This setting applies to every version, while the fall below is for Collapsible ground only.
    if (m_destroyWhenUnsupported)
        DestroySelf();
    else if (Collapsible())
        SetVersion(Version::Dynamic);
}

void DestroyableGround::NotifyNeighbors() {
    constexpr float MAX_NEIGHBOR_DISTANCE = 0.4f;
    Vec2 position = Owner()->Position();
    // A radius of 0.5 searches as far as 0.9, which bridges small gaps between the pieces.
    float reach = m_radius + MAX_NEIGHBOR_DISTANCE;
    PhysicsFilter filter{Layers::Mask({"MatchInteractable"})};
    Physics::Found found;
    if (Find<CircleCollider>())
        Physics::InCircle(position, reach, found, filter);
    else if (Find<BoxCollider>())
        Physics::InBox(position, {reach, reach}, Owner()->Angle(), found, filter);
    // The search may find this ground too. Its own position is not below itself, so
    // OnNeighborDestroyed ignores it.
    for (auto& collider : found)
        if (auto ground = collider->Find<DestroyableGround>(); ground && ground->Collapsible() && !ground->Destroyed())
            ground->OnNeighborDestroyed(position);
}

void DestroyableGround::OnNeighborDestroyed(Vec2 position) {
    Vec2 way = position - Owner()->Position();
    // For a ground at (0, 1) with radius 0.5, a loss at (0.3, 0) counts as lost support. One at
    // (0.6, 0) is too far to the side.
    if (way.y >= 0 || std::abs(way.x) > m_radius) return;
    OnUnsupported();
    // DestroySelf has already told the neighbours of a destroyed ground, so only a surviving one
    // does it here.
    if (!Destroyed()) NotifyNeighbors();
}

COMPONENT(DestroyableGround);

}  // namespace game::mechanics
