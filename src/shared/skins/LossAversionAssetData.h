// LossAversionAssetData: finds what an event puts on the screens that warn of a loss.
#pragma once
#include "engine/scene/Component.h"
#include "shared/Forward.h"
#include "shared/skins/Skin.h"

namespace game::skins {

class LossAversionAssetDataBase : public Component {
public:
    virtual std::optional<Skin> GetAllSprites(const Ref<contracts::IEvent>& ev) = 0;
};

class LossAversionAssetData : public LossAversionAssetDataBase {
public:
    std::optional<Skin> GetAllSprites(const Ref<contracts::IEvent>& ev) override;

private:
    Inject<contracts::IEventConfigurationProvider> m_eventConfigurationProvider;
};

}  // namespace game::skins
