#include "core/mechanics/HeldObject.h"

#include "core/boosters/BoosterBlock.h"
#include "core/level/root/TemplateManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/mechanics/Releasing.h"
#include "core/objects/SpawnInfo.h"
#include "core/objects/elements/FireSpirit.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "core/rules/flyers/GoalSpriteMapping.h"
#include "core/rules/spawn/BubbleKind.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/render/Sprite.h"

namespace game::mechanics {

using rules::BubbleKind;
using rules::SpawnUnit;

void HeldObject::Describe(Fields& f) {
    f("m_goalSpriteMapping", m_goalSpriteMapping)("m_overrideSpriteMapping", m_overrideSpriteMapping);
    f("m_levelElementEqualityMapping", m_levelElementEqualityMapping);
}

void HeldObject::Load(const Ref<objects::SpawnInfo>& info) {
    m_spawnInfo = info;
    m_spawned = false;
}

int HeldObject::Amount() const {
    bool holdsAnything = m_spawnInfo && (!m_spawnInfo->SpawnGuid().empty() || m_spawnInfo->SpawnIndex() >= 0);
    return holdsAnything ? Clamp(m_spawnInfo->SpawnAmount(), 0, MOST_RELEASED_AT_ONCE) : 0;
}

HeldObject::Preview HeldObject::FindPreview(const Ref<level::TevikLevel>& level) const {
    if (!m_goalSpriteMapping || Amount() == 0) return {};
    if (!m_spawnInfo->SpawnGuid().empty()) return PreviewOfTemplate(level);
    BubbleKind state(m_spawnInfo->SpawnHealthOrState());
    return {m_goalSpriteMapping->GetMatchableSprite(m_spawnInfo->SpawnIndex(), state.magic), state.chained};
}

HeldObject::Preview HeldObject::PreviewOfTemplate(const Ref<level::TevikLevel>& level) const {
    auto& guid = m_spawnInfo->SpawnGuid();
    int index = m_spawnInfo->SpawnIndex(), health = m_spawnInfo->SpawnHealthOrState();
    if (auto sprite = m_overrideSpriteMapping ? m_overrideSpriteMapping->GetGoalSprite(guid, index, health) : nullptr)
        return {sprite};

    auto group = m_levelElementEqualityMapping ? m_levelElementEqualityMapping->GetEqualObjectsListFirst(guid) : guid;
    auto held = level->TemplateManagerRef()->GetSpawnableTemplateSceneObjectByGuid(guid, group);
    auto block = held ? held->Find<boosters::BoosterBlock>() : nullptr;
    if (!block || block.As<objects::FireSpirit>() || block->BlastsAs() == boosters::ExplodedBy::BoomClam)
        return {m_goalSpriteMapping->GetGoalSprite(guid, group, index, health)};
    if (index < SpawnUnit::CHAINED_GEM - 1) return {};
    return {m_goalSpriteMapping->GetGoalSprite(guid, group, index - SpawnUnit::CHAINED_GEM, health), /*chained=*/true};
}

void HeldObject::Release(const Ref<level::TevikLevel>& level, Vec2 position) {
    if (Amount() == 0 || !level || !level->IsLevelRunning() || std::exchange(m_spawned, true)) return;
    auto& info = *m_spawnInfo;
    int index = info.SpawnIndex(), healthOrState = info.SpawnHealthOrState();
    auto unit = info.SpawnGuid().empty()
                    ? SpawnUnit::Bubble(index, BubbleKind(healthOrState))
                    : SpawnUnit::Thing(info.SpawnGuid(),
                                       {.variant = index, .health = healthOrState, .extraData = info.ExtraData()});
    for (int i = 0; i < Amount(); ++i) level->Spawner()->SpawnObjectManually(unit, position);
}

}  // namespace game::mechanics
