/*
 * Keeps one record for each explosion and uses the count of explosions so far as the index of the
 * current one. Past the last record the answer is no.
 */
#include "core/objects/elements/MultiExplosion.h"

#include "engine/core/Game.h"

namespace game::objects {

void MultiExplosionData::Describe(Fields& f) { f("m_canTriggerBooster", CanTriggerBooster); }

void MultiExplosionBoosterComponent::Describe(Fields& f) {
    f("m_explosionDatas", m_explosionDatas)("m_currentExplosionCount", m_currentExplosionCount);
}

std::optional<MultiExplosionData> MultiExplosionBoosterComponent::GetExplosionData(int index) const {
    // With three records, 0 to 2 are valid and 3 gives an empty result.
    if (index < 0 || index >= MaxExplosionsCount()) return {};
    return m_explosionDatas[static_cast<std::size_t>(index)];
}

bool MultiExplosionBoosterComponent::CurrentExplosionCanTriggerBoosters() const {
    auto data = GetExplosionData(m_currentExplosionCount);
    return data && data->CanTriggerBooster;
}

COMPONENT(MultiExplosionBoosterComponent);

}  // namespace game::objects
