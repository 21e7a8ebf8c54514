#include "core/mechanics/obstacles/GenericGlassTrappedBlock.h"

#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/locks/Collecting.h"
#include "core/objects/Matchable.h"
#include "core/objects/SpawnInfo.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "core/rules/spawn/BubbleKind.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/render/SpriteRenderer.h"

namespace game::mechanics {
namespace {

using rules::BubbleKind;

rules::SpawnUnit UnitOf(const objects::SpawnInfo& contents) {
    int index = contents.SpawnIndex(), healthOrState = contents.SpawnHealthOrState();
    if (contents.SpawnGuid().empty()) return rules::SpawnUnit::Bubble(index, BubbleKind(healthOrState));
    return rules::SpawnUnit::Thing(contents.SpawnGuid(), {.variant = index, .health = healthOrState});
}

}  // namespace

void GenericGlassTrappedBlock::Describe(Fields& f) {
    FragileBlock::Describe(f);
    f("m_overrideSpriteMapping", m_overrideSpriteMapping)("m_goalSpriteMapping", m_goalSpriteMapping);
    f("m_levelElementEqualityMapping", m_levelElementEqualityMapping)("m_matchableReference", m_matchableReference);
    f("m_spawnObjectPreview", m_spawnObjectPreview)("m_spawnObjectChainPreview", m_spawnObjectChainPreview);
}

const objects::SpawnInfo& GenericGlassTrappedBlock::Contents() {
    if (!m_spawnInfo) m_spawnInfo = Find<objects::SpawnInfo>();
    return *m_spawnInfo;
}

void GenericGlassTrappedBlock::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    FragileBlock::LevelDataLoaded(level);
    // The mapping lists this block's template, so the template cannot name the mapping in turn.
    if (!m_levelElementEqualityMapping)
        m_levelElementEqualityMapping = rules::LevelElementEqualityMapping::GetElementEqualityMappingAsset(level);
    ShowSpawnPreview();
}

void GenericGlassTrappedBlock::OnReset() {
    FragileBlock::OnReset();
    m_spawned = false;
}

// --- Releasing the contents

void GenericGlassTrappedBlock::SpawnContents() {
    // The level document sets the amount, and all pieces are made in one place within one frame.
    constexpr int MOST_PIECES = 30;
    auto& contents = Contents();
    bool isEmpty = contents.SpawnGuid().empty() && contents.SpawnIndex() < 0;
    if (isEmpty || !Level() || !Level()->IsLevelRunning() || std::exchange(m_spawned, true)) return;
    for (int i = 0; i < std::min(contents.SpawnAmount(), MOST_PIECES); ++i)
        Level()->Spawner()->SpawnObjectManually(UnitOf(contents), Owner()->Position());
}

void GenericGlassTrappedBlock::DestroySelf() {
    if (!m_destroyed) SpawnContents();
    FragileBlock::DestroySelf();
}

void GenericGlassTrappedBlock::CleanUp() {
    if (!m_destroyed) SpawnContents();
    FragileBlock::CleanUp();
}

std::vector<Ref<Entity>> GenericGlassTrappedBlock::GetPrewarmedObjects() {
    auto objects = FragileBlock::GetPrewarmedObjects();
    auto templates = GetTemplateManager(Level());
    if (!templates || Contents().SpawnGuid().empty()) return objects;
    if (auto held = templates->GetSpawnableTemplateSceneObjectByGuid(Contents().SpawnGuid())) objects.push_back(held);
    return objects;
}

// --- The preview

Ref<Sprite> GenericGlassTrappedBlock::PreviewPicture() {
    auto guid = Contents().SpawnGuid();
    int index = Contents().SpawnIndex(), state = Contents().SpawnHealthOrState();
    if (guid.empty()) return m_matchableReference->GetMatchableSprite(index, BubbleKind(state).magic);
    if (auto picture = m_overrideSpriteMapping ? m_overrideSpriteMapping->GetGoalSprite(guid, index, state) : nullptr)
        return picture;
    if (m_levelElementEqualityMapping) guid = m_levelElementEqualityMapping->GetEqualObjectsListFirst(guid);
    return m_goalSpriteMapping->GetGoalSprite(guid, index, state);
}

void GenericGlassTrappedBlock::ShowSpawnPreview() {
    if (!m_goalSpriteMapping || !m_spawnObjectPreview) return;
    if (m_spawnObjectChainPreview) m_spawnObjectChainPreview->SetEnabled(false);
    auto picture = PreviewPicture();
    m_spawnObjectPreview->SetEnabled(static_cast<bool>(picture));
    bool chained = Contents().SpawnGuid().empty() && BubbleKind(Contents().SpawnHealthOrState()).chained;
    if (picture) SetPreview(m_spawnObjectPreview, m_spawnObjectChainPreview, picture, chained);
}

void GenericGlassTrappedBlock::SetPreview(const Ref<SpriteRenderer>& renderer, const Ref<SpriteRenderer>& chainRenderer,
                                          const Ref<Sprite>& sprite, bool chained) {
    ShowAtSameHeight(renderer, sprite);
    if (chainRenderer) chainRenderer->SetEnabled(chained);
}

COMPONENT(GenericGlassTrappedBlock);

}  // namespace game::mechanics
