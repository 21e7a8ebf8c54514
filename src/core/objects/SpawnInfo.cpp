/*
 * Stores what an element releases and counts how much of it meets a goal. Apply and SaveTo move
 * the values between the record and the fields. The two counting methods pass an adjusted copy of
 * the scope to the held object's template and multiply the answer by the amount. A template can
 * hold contents of its own, so a count may descend through several layers. Bubbles have an empty
 * guid and are counted here without a template.
 */
#include "core/objects/SpawnInfo.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TemplateManager.h"
#include "core/objects/Matchable.h"
#include "core/rules/LevelElementEqualityMapping.h"
#include "engine/core/Game.h"

namespace game::objects {

using level::SpawnInfoData;
using rules::CountResult;
using rules::ObjectScope;

void SpawnInfo::Describe(Fields& f) {
    f("m_spawnGuid", m_spawnGuid)("m_spawnIndex", m_spawnIndex)("m_spawnHealthOrState", m_spawnHealthOrState);
    f("m_amount", m_amount)("m_allowMultiple", m_allowMultiple)("data", Data());
}

void SpawnInfo::SetSpawnAmount(int amount) {
    m_amount = amount;
    // The flag is only ever raised here: setting 3 and then 1 leaves it on.
    if (amount > 1) m_allowMultiple = true;
}

void SpawnInfo::Apply(const SpawnInfoData& data) {
    m_spawnGuid = data.SpawnGuid;
    m_spawnIndex = data.SpawnIndex;
    m_spawnHealthOrState = data.SpawnHealthOrState;
    SetSpawnAmount(data.SpawnAmount);
}

void SpawnInfo::SaveTo(SpawnInfoData& data) const {
    data.SpawnGuid = m_spawnGuid;
    data.SpawnIndex = m_spawnIndex;
    data.SpawnHealthOrState = m_spawnHealthOrState;
    // While the flag is off, 1 is written whatever the amount, even for 0.
    data.SpawnAmount = m_allowMultiple ? m_amount : 1;
    data.ExtraData = ExtraData();
}

// --- counting what it holds: its template is asked as if it stood in the level

static Ref<Entity> TemplateOf(const std::string& guid, const ObjectScope& scope) {
    return scope.TemplateManager ? scope.TemplateManager->GetSceneObjectByGuid(guid) : nullptr;
}

CountResult SpawnInfo::OnSpawnerCount(const ObjectScope& scope) {
    if (!scope.IsInstantiated()) return {};
    auto held = TemplateOf(m_spawnGuid, scope);
    if (!held) return {};
    // Working on a copy leaves the caller's scope unchanged for the next element it asks.
    ObjectScope inside = scope;
    inside.ScopeKind = ObjectScope::Kind::Potential;
    inside.CheckerGuid = m_spawnGuid;
    inside.CheckerMatchIndex = Data().SpawnIndex;
    inside.HpOrState = Data().SpawnHealthOrState;

    CountResult result;
    // Only SpawnableFound is taken from the object itself; its other results are dropped.
    if (auto itself = held->Find<rules::IMechanicCounterProvider>())
        result.SpawnableFound = itself->OnCount(inside).SpawnableFound;
    if (auto contents = held->Find<rules::ISpawnerCountProvider>()) result += contents->OnSpawnerCount(inside);
    // The amount covers the object and its contents: 3 objects that count 1 each and hold 2 more
    // give (1 + 2) * 3 = 9.
    result.SpawnableFound *= m_amount;
    return result;
}

CountResult SpawnInfo::CountSpawnerMatchables(const ObjectScope& scope) {
    if (!scope.IsInstantiated()) return {};
    if (m_spawnGuid.empty()) {
        constexpr int LARGE_FROM = 4;  // From this state on, a bubble is large.
        int worth = m_spawnHealthOrState >= LARGE_FROM ? Matchable::LARGE_MATCHABLE_COUNTS_AS : 1;
        // Two bubbles in state 4 give 5 * 2 = 10 if their colour is the target, and 0 if it is
        // not.
        return {.MatchableFound = scope.TargetMatchIndex == m_spawnIndex ? worth * m_amount : 0};
    }
    auto held = TemplateOf(m_spawnGuid, scope);
    auto bubbles = held ? held->Find<rules::IMatchableSpawnerCountProvider>() : nullptr;
    if (!bubbles) return {};
    ObjectScope inside = scope;
    inside.ScopeKind = ObjectScope::Kind::Potential;
    // Both guids are cleared, while TargetMatchIndex stays, so the wanted colour still reaches the
    // template.
    inside.TargetGuid = inside.CheckerGuid = std::nullopt;
    inside.CheckerMatchIndex = m_spawnIndex;
    inside.HpOrState = 0;
    auto result = bubbles->CountSpawnerMatchables(inside);
    result.MatchableFound *= m_amount;
    return result;
}

COMPONENT(SpawnInfo);
LEVEL_DATA_KIND(SpawnInfo, SpawnInfoData, SpawnInfoDatas, 18, 19, 20);

}  // namespace game::objects
