#include "shared/assets/SharedTemplateProvider.h"

#include "engine/core/Game.h"
#include "shared/ui/floaters/RewardObjectFloater.h"

namespace game::assets {

void SharedTemplateProvider::Describe(Fields& f) {
    f("InventoryItemFloaterTemplate", InventoryItemFloaterTemplate)("MultiplierBar", MultiplierBar);
}

static void InstallSharedTemplates(Container& c) {
    c.TransientFrom<SharedTemplateProvider>(
        [](Container&) { return Assets::Get<SharedTemplateProvider>("config/SharedTemplates"); });
}

CONFIG_ASSET(SharedTemplateProvider);
INSTALLER("App", InstallSharedTemplates);

}  // namespace game::assets
