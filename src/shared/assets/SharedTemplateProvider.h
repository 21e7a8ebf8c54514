// SharedTemplateProvider names the templates that several features copy.
#pragma once
#include "engine/scene/Assets.h"
#include "shared/Forward.h"

namespace game::assets {

class SharedTemplateProvider : public ConfigAsset {
public:
    Ref<ui::RewardObjectFloater> InventoryItemFloaterTemplate;  // The icon that flies when an item is received.
    Ref<Entity> MultiplierBar;                                  // The bar of the win streak's multiplier.

    void Describe(Fields& f) override;
};

}  // namespace game::assets
