// RescueArea is the zone into which eggs and ducks must be brought.
// Its trigger is on the layer "Zone", which no camera sees, so that it does not take the taps on bubbles inside it.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "engine/Forward.h"
#include "engine/physics/Contact.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class RescueArea : public runtime::SceneBehaviour,
                   public objects::IData<level::RescueAreaData>,
                   public ITriggerListener {
public:
    void Describe(Fields& f) override;
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void SaveTo(level::RescueAreaData& data) const override;

protected:
    void Apply(const level::RescueAreaData& data) override;

private:
    bool m_countRescuable = true, m_countMatchable = false;
};

}  // namespace game::mechanics
