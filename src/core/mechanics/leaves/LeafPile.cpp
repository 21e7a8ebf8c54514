/*
 * Freezes the level objects that lie under an outline and gives them back when the lock on the
 * same object opens. LevelDataLoaded passes the objects inside the outline to Cover, which records
 * in m_covered what it changed, and Uncover later undoes it from that record. The lock's
 * onDestroyed signal starts the opening: the colliders go off at once, and a routine then releases
 * the pieces, plays the burst and destroys the pile. CleanUp takes a shorter path to the same end,
 * and m_isOpening lets just one of the two run. Whoever gives pieces back empties m_covered first,
 * so no piece is uncovered twice.
 */
#include "core/mechanics/leaves/LeafPile.h"

#include "audio/Core.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/chains/Chain.h"
#include "core/mechanics/dispensers/DispenserBase.h"
#include "core/mechanics/grounds/TerrainPathObject.h"
#include "core/mechanics/locks/LockMechanism.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Ground.h"

namespace game::mechanics {

using level::LeafPileData;
using objects::ComponentType;
using objects::LevelObject;

constexpr auto INSIDE = LevelObject::LevelObjectFlags::InsideLeafPile;

void LeafPile::Describe(Fields& f) {
    f("m_lockBody", m_lockBody)("m_leafPileTerrainMaterial", m_leafPileTerrainMaterial);
    f("m_leafPileDestroyParticleSystem", m_leafPileDestroyParticleSystem);
    f("m_gapBetweenDestroyParticlePoints", m_gapBetweenDestroyParticlePoints);
}

void LeafPile::Apply(const LeafPileData& data) { m_lockBody->SetPosition({data.LockPosX, data.LockPosY}); }

void LeafPile::SaveTo(LeafPileData& data) const {
    data.LockPosX = m_lockBody->Position().x;
    data.LockPosY = m_lockBody->Position().y;
}

Ref<LockMechanism> LeafPile::GetLockMechanism() const { return Find<LockMechanism>(); }

std::vector<Ref<ParticleSystem>> LeafPile::GetPrewarmedParticles(int, int) { return {m_leafPileDestroyParticleSystem}; }

void LeafPile::OnAwake() {
    if (auto ground = Find<Ground>()) ground->SetLook(m_leafPileTerrainMaterial);
}

void LeafPile::OnStart() {
    if (auto lock = GetLockMechanism()) lock->onDestroyed.Add(this, &LeafPile::OnLockOpened);
    Owner()->SetLocalDepth(Z_OFFSET);
    // Without a level no points are computed, and the burst then has nothing to emit.
    if (m_leafPileDestroyParticleSystem && Level()) FindPositionsForParticleDestroy();
}

// Covered pieces may be pooled for another level, so they must not stay frozen.
void LeafPile::OnDestroyed() {
    // After a normal opening the list is already empty. Otherwise the pieces that have left the
    // life in which they were covered are restored here, and the others are left as they are.
    for (auto& covered : std::exchange(m_covered, {}))
        if (covered.object && !covered.life) Uncover(covered);
    SceneBehaviour::OnDestroyed();
}

// --- Covering

void LeafPile::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    SetLevel(level);
    // The lock is centred on its body, which the level data can place away from the pile's own
    // position.
    if (auto lock = GetLockMechanism()) lock->SetOverrideCenter(m_lockBody->Position());
    auto outline = Find<PolygonCollider>();
    if (!outline) return;
    // The object's position decides, however far its shape reaches over the edge. Piles are
    // skipped, so this one does not cover itself.
    for (auto& [id, object] : level->LevelObjectInstances())
        if (object && !object->Find<LeafPile>() && outline->Contains(object->Owner()->Position())) Cover(object);
}

void LeafPile::Cover(const Ref<LevelObject>& object) {
    using enum ComponentType;
    Covered covered{.object = object, .life = InThisLife(object->Owner())};
    // Objects of other types stay visible and active under the pile, but their bodies, locks and
    // dispensers can still be stopped below.
    covered.isHidden = object->HasType(Interactable | Spawnable | Booster | Chain | Matchable | PaintObject);
    if (covered.isHidden) {
        object->Owner()->SetActive(false);
        object->AddFlag(INSIDE);
    }
    // A body that is already kinematic is left alone, and so is that of a rescuable. Their
    // bodyType stays empty, which tells Uncover not to touch them.
    if (auto body = object->Find<Body>(); body && body->Type() != BodyType::Kinematic && !object->HasType(Rescuable)) {
        covered.bodyType = body->Type();
        body->SetType(BodyType::Kinematic);
        body->SetSimulated(false);
    }
    if (auto lock = object->Find<LockBase>()) lock->SetIsLockActive(false);
    if (auto dispenser = object->Find<DispenserBase>()) dispenser->SetIsDispenserActive(false);
    m_covered.push_back(std::move(covered));
}

void LeafPile::Uncover(const Covered& covered) {
    auto& object = covered.object;
    object->RemoveFlag(INSIDE);
    // A piece that has since begun another life is not switched on from here.
    if (covered.isHidden && covered.life) object->Owner()->SetActive(true);
    if (covered.bodyType) {
        // A fixed piece is loose once it is free, but its next life begins as its template says.
        object->Find<Body>()->SetType(covered.life ? BodyType::Dynamic : *covered.bodyType);
        object->Find<Body>()->SetSimulated(true);
    }
    if (auto lock = object->Find<LockBase>()) lock->SetIsLockActive(true);
    if (auto dispenser = object->Find<DispenserBase>()) dispenser->SetIsDispenserActive(true);
}

void LeafPile::ReleaseAll() {
    // The list is taken out first, so a second call, or OnDestroyed later, finds nothing to
    // release.
    auto all = std::exchange(m_covered, {});
    // Objects may have gone while they were covered, and both loops below use the object without a
    // check.
    std::erase_if(all, [](auto& covered) { return !covered.object; });
    for (auto& covered : all) Uncover(covered);
    // Chains wait for a second pass, because pieces that they link may come later in the list than
    // the chain itself.
    for (auto& covered : all) {
        auto chain = covered.object->AsChain();
        if (!chain) continue;
        chain->RegenerateChainLinks();
        chain->UpdateVisuals();
    }
}

// --- Opening

void LeafPile::FindPositionsForParticleDestroy() {
    constexpr float MARGIN = 2;
    if (!Find<TerrainPathObject>()) return LogError("TerrainPathDecoFiller - Can not find terrainPath target.");
    auto outline = Find<Collider>();
    if (!outline) return LogError("TerrainPathDecoFiller - TerrainPath target does not have a collider.");
    // Shrinks the gap until a whole number of steps fits the size plus the margin. A size of 2
    // with a gap of 0.3 gives 4 / (13 + 1), about 0.286. The gap must be above zero, or the step
    // would be 0 and the loops below would not end.
    auto stepFor = [](float size, float gap) { return (size + MARGIN) / (std::floor((size + MARGIN) / gap) + 1); };
    Area bounds = outline->Bounds();
    Vec2 step{stepFor(bounds.Size().x, m_gapBetweenDestroyParticlePoints.x),
              stepFor(bounds.Size().y, m_gapBetweenDestroyParticlePoints.y)};
    for (float x = bounds.min.x; x <= bounds.max.x; x += step.x)
        for (float y = bounds.min.y; y <= bounds.max.y; y += step.y)
            if (outline->Contains({x, y})) m_decoPositions.emplace_back(x, y);
}

void LeafPile::OnLockOpened() {
    // If CleanUp or an earlier signal got here first, the pile is already on its way out.
    if (std::exchange(m_isOpening, true)) return;
    // The pile stops being an obstacle in this frame, although its pieces come back later in
    // Scatter.
    if (auto outline = Find<Collider>()) outline->SetEnabled(false);
    if (auto ground = Find<Ground>()) ground->SetEnabled(false);
    m_lockBody->SetActive(false);
    StartRoutine(Scatter());
}

// It waits so that the match or blast that opened the lock does not hit what was under the pile.
Routine LeafPile::Scatter() {
    co_await EndOfFrame();
    ReleaseAll();
    audio::Core::PostEvent("gameplay/leafpile/sfx_lock_break", Owner());
    if (auto& particles = Level()->ParticleManagerRef())
        for (Vec2 position : m_decoPositions)
            particles->EmitParticles(m_leafPileDestroyParticleSystem, position, /*delay=*/0);
    Destroy(Owner());
}

void LeafPile::CleanUp() {
    // The level is tested first, so a call without one leaves the flag unset and the lock can
    // still open the pile. There is no wait, sound or burst on this path.
    if (!Level() || std::exchange(m_isOpening, true)) return;
    ReleaseAll();
    Destroy(Owner());
}

COMPONENT(LeafPile);
LEVEL_DATA_KIND(LeafPile, LeafPileData, LeafPileDatas, 28, 28, 26);

}  // namespace game::mechanics
