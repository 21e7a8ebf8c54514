#include "core/mechanics/water/WaterContainer.h"

#include "core/level/root/LevelDataKinds.h"
#include "core/mechanics/water/WaterController.h"
#include "engine/core/Game.h"

namespace game::mechanics {

using level::WaterContainerData;

void WaterContainer::TriggerWaterLevelChange() {
    if (!std::exchange(m_waterLevelChangeTriggered, true))
        Signals::Send(WaterController::WaterLevelSignal{WaterLevelChange});
}

COMPONENT(WaterContainer);
LEVEL_DATA_KIND(WaterContainer, WaterContainerData, WaterContainerDatas, 21, 22, 23);

}  // namespace game::mechanics
