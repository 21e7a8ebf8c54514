/*
 * Looks up the arc settings for a number of elements; a table with 4 entries answers for 0 to 3.
 */
#include "core/hud/widgets/RadialSettingsContainer.h"

#include "engine/core/Game.h"

namespace game::hud {

RadialData RadialSettingsContainer::GetRadialData(int numElements) const {
    bool has = numElements >= 0 && static_cast<std::size_t>(numElements) < m_perElementRadialSettings.size();
    return has ? m_perElementRadialSettings[static_cast<std::size_t>(numElements)] : RadialData();
}

COMPONENT(RadialSettingsContainer);

}  // namespace game::hud
