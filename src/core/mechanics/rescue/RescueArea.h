// RescueArea is the zone into which eggs and ducks must be brought.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "core/objects/LevelElement.h"
#include "engine/physics/Contact.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class Collider;
}

namespace game::mechanics {

class RescueArea : public runtime::SceneBehaviour,
                   public objects::IData<level::RescueAreaData>,
                   public ITriggerListener {
public:
    void Describe(Fields& f) override;
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void SaveTo(level::RescueAreaData& data) const override;

protected:
    void Apply(const level::RescueAreaData& data) override;

private:
    bool m_countRescuable = true, m_countMatchable = false;
};

}  // namespace game::mechanics
