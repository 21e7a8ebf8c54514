/*
 * Shows a bubble of one colour inside a block and puts a real bubble of that colour into the level
 * when the block goes. The colour is m_matchIndex; a change of it or of the level leads to
 * UpdateVisuals, which picks the picture from the level's templates. A match beside it leads to
 * DestroySelf, while CleanUp is the other way out; both make the bubble through SpawnMatchable as
 * long as m_destroyed is not set.
 */
#include "core/objects/TrappedMatchable.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Matchable.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"

namespace game::objects {

void TrappedMatchable::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_matchableRenderer", m_matchableRenderer)("m_visualsRoot", m_visualsRoot);
}

void TrappedMatchable::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(ComponentType::TrappedMatchable);
}

void TrappedMatchable::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    Destroyable::LevelDataLoaded(level);
    auto spawnable = GetSpawnable();
    // A block from the level document takes over its template's guid and starts as not yet
    // revealed. Any other is handed to the spawner's list, if the level has a spawner.
    if (auto placed = LevelObject()) {
        spawnable->IsPrePlaced = true;
        spawnable->HasBeenRevealed = false;
        spawnable->TemplateGuid = placed->Data().TemplateGuid;
    } else if (level->Spawner()) {
        level->Spawner()->AddToSpawnedObjects(spawnable);
    }
    spawnable->SetIndex(m_matchIndex);
    UpdateVisuals();
}

// --- the bubble inside

void TrappedMatchable::SetLevel(const Ref<level::TevikLevel>& level) {
    Destroyable::SetLevel(level);
    UpdateVisuals();
}

void TrappedMatchable::SetMatchIndex(int index) {
    Destroyable::SetMatchIndex(index);
    UpdateVisuals();
}

void TrappedMatchable::UpdateVisuals() {
    if (!m_matchableRenderer) return;
    m_matchableRenderer->SetEnabled(m_matchIndex >= 0);
    // Without a level there are no templates, and the picture stays as it was until SetLevel calls
    // this again.
    auto templates = GetTemplateManager(Level());
    auto bubble = templates ? templates->GetMatchable(false) : nullptr;
    if (bubble)
        m_matchableRenderer->SetSprite(bubble->Find<Matchable>()->GetMatchableSprite(m_matchIndex, /*magic=*/false));
}

void TrappedMatchable::SpawnMatchable() {
    auto spawner = Level() ? Level()->Spawner() : nullptr;
    // A negative index means that there is no bubble inside, so nothing is made; the same goes for
    // a missing level or spawner.
    auto object =
        m_matchIndex >= 0 && spawner ? spawner->CreateMatchable(Owner()->Position(), /*large=*/false) : nullptr;
    if (!object) return;
    object->SetParent(Level()->PlayAreaRoot());
    if (auto bubble = object->Find<Matchable>()) {
        bubble->Init(m_matchIndex, false, false, false);
        bubble->SetColorLocked(true);
        spawner->AddToSpawnedObjects(bubble);
    }
    object->SetFirstSibling();
    object->SetPosition(Owner()->Position());
}

rules::CountResult TrappedMatchable::CountSpawnerMatchables(const rules::ObjectScope& scope) {
    // An instantiated block answers with its own colour, otherwise the scope supplies one. With
    // colour 2 and target 2 it counts 1, with target 3 it counts 0.
    int index = scope.IsInstantiated() ? m_matchIndex : scope.CheckerMatchIndex;
    return {.MatchableFound = index == scope.TargetMatchIndex ? 1 : 0};
}

// --- its end: any match beside it will do

void TrappedMatchable::OnMatchInNeighbor(const OnMatchInNeighborData&) { DestroySelf(); }

void TrappedMatchable::DestroySelf() {
    if (!m_destroyed) SpawnMatchable();
    Destroyable::DestroySelf();
}

void TrappedMatchable::CleanUp() {
    // The flag is set before the bubble is made, so that a further CleanUp or DestroySelf makes no
    // second one while it stays set.
    if (!std::exchange(m_destroyed, true)) SpawnMatchable();
    Destroyable::CleanUp();
}

COMPONENT(TrappedMatchable);

}  // namespace game::objects
