#include "core/mechanics/obstacles/BlastSwitch.h"

#include "audio/Core.h"
#include "core/level/format/ElementRecords.h"
#include "core/level/root/LevelDataKinds.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/LevelObject.h"
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "framework/data/ValidationResult.h"

namespace game::mechanics {

using level::BlastSwitchData;

void BlastSwitch::Describe(Fields& f) {
    Interactable::Describe(f);
    f("ActiveParent", m_activeParent)("InactiveParent", m_inactiveParent);
}

void BlastSwitch::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    m_connectedActivable = level->LevelObjectInstances().Get(Data().ConnectedActivableId);
    PassOnState();
}

void BlastSwitch::SaveTo(BlastSwitchData& data) const {
    data.IsActive = m_isActive;
    data.ConnectedActivableId = m_connectedActivable ? m_connectedActivable->Data().InstanceId : -1;
}

void BlastSwitch::ToggleActivation() {
    m_isActive = !m_isActive;
    audio::Core::PostEvent("gameplay/switch/flip", Owner());
    PassOnState();
}

Ref<IActivable> BlastSwitch::Activable() const {
    return m_connectedActivable ? m_connectedActivable->Find<IActivable>() : nullptr;
}

void BlastSwitch::PassOnState() {
    m_activeParent->SetActive(m_isActive);
    m_inactiveParent->SetActive(!m_isActive);
    if (auto activable = Activable()) activable->OnActivate(m_isActive);
}

data::ValidationResult BlastSwitch::Validate() const {
    if (Activable()) return {};
    return {/*isValid=*/false, Scenes::Find<level::TevikLevel>() ? "Couldn't find Connected activable object"
                                                                 : "TevikLevel instance not found for validation"};
}

COMPONENT(BlastSwitch);
LEVEL_DATA_KIND(BlastSwitch, BlastSwitchData, BlastSwitchDatas, level::NOT_IN_PASS, 14, 15);

}  // namespace game::mechanics
