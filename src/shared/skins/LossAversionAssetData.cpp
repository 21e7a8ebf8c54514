/*
 * Goes from an event to its configuration, on to its skin and then to the skin for loss screens.
 */
#include "shared/skins/LossAversionAssetData.h"

#include "engine/core/Game.h"
#include "shared/contracts/IEventConfiguration.h"
#include "shared/skins/EventSkin.h"

namespace game::skins {

std::optional<Skin> LossAversionAssetData::GetAllSprites(const Ref<contracts::IEvent>& ev) {
    auto configuration = m_eventConfigurationProvider->GetConfiguration(ev);
    auto skin = configuration ? configuration->Skin() : nullptr;
    // A missing configuration, skin or loss skin all give the same empty result.
    return skin ? skin->LossAversionSprites() : std::nullopt;
}

COMPONENT(LossAversionAssetData);

}  // namespace game::skins
