// A WaterContainer sits beside an element that changes the water level once, when it is used up.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class WaterContainer : public runtime::SceneBehaviour, public objects::IData<level::WaterContainerData> {
public:
    void Describe(Fields& f) override { f("m_waterLevelChange", WaterLevelChange); }

    void OnEnabled() override { ResetWaterLevelTriggerState(); }

    void SaveTo(level::WaterContainerData& data) const override { data.WaterLevelChange = WaterLevelChange; }

    void TriggerWaterLevelChange();

    void ResetWaterLevelTriggerState() { m_waterLevelChangeTriggered = false; }

    float WaterLevelChange = 0;  // This is in world units. A positive change raises the water.

protected:
    void Apply(const level::WaterContainerData& data) override { WaterLevelChange = data.WaterLevelChange; }

private:
    bool m_waterLevelChangeTriggered = false;
};

}  // namespace game::mechanics
