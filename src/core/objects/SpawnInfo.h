// SpawnInfo: what an element holds and releases when it breaks.
#pragma once
#include "core/level/format/SpawnRecords.h"
#include "core/objects/LevelElement.h"
#include "core/rules/safeguard/Counting.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::objects {

// Having both counting interfaces lets an outer SpawnInfo find this one on its template and
// include nested contents.
class SpawnInfo : public runtime::SceneBehaviour,
                  public IData<level::SpawnInfoData>,
                  public rules::ISpawnerCountProvider,
                  public rules::IMatchableSpawnerCountProvider {
public:
    void Describe(Fields& f) override;

    const std::string& SpawnGuid() const { return m_spawnGuid; }  // It is empty for bubbles.

    int SpawnIndex() const { return m_spawnIndex; }  // Their colour.

    // For bubbles, a value of 4 or more means a large one when they are counted.
    int SpawnHealthOrState() const { return m_spawnHealthOrState; }

    int SpawnAmount() const { return m_amount; }

    // An amount above 1 also raises m_allowMultiple, without which SaveTo does not write the
    // amount.
    void SetSpawnAmount(int amount);

    // This value has no field here. It is read from the stored record, so Apply does not copy it.
    uint32_t ExtraData() const { return Data().ExtraData; }

    rules::CountResult OnSpawnerCount(const rules::ObjectScope& scope) override;
    rules::CountResult CountSpawnerMatchables(const rules::ObjectScope& scope) override;
    void SaveTo(level::SpawnInfoData& data) const override;

protected:
    void Apply(const level::SpawnInfoData& data) override;

private:
    std::string m_spawnGuid;
    // Until an amount is set, the 0 makes both counts come out as zero.
    int m_spawnIndex = -1, m_spawnHealthOrState = 0, m_amount = 0;
    bool m_allowMultiple = false;
};

}  // namespace game::objects
